using System;
using System.Collections.Generic;

namespace NetProto;

/// <summary>
/// One kind of message. Its fields stand in the notation that scripts use too: the names, those of lists with "$" before them, then a letter
/// or digit for the type of each: n text, r and t whole numbers of 64 and 32 bits, w and x of 8 bits without and with a sign, y yes or no,
/// 1 to 9 the nested forms.
/// </summary>
sealed record MessageForm(ushort Id, string Name, string Fields, params MessageForm[] Nested)
{
    public string Fields { get; } = Fields.Split(',') is [.. var names, var types] && names.Length == types.Length ? Fields
        : throw new InvalidOperationException($"the message {Name} in MessageForms.cs needs one letter or digit for each of its fields: '{Fields}'");
}

/// <summary>
/// All that game and game server say to each other. Both are built with this file, but installed games have an older one until they are updated. These
/// pass over messages that they do not know, and misread those whose fields have changed: what is new goes into a new message.
/// </summary>
static class MessageForms
{
    static readonly MessageForm
        s_loginInfo = new(0, "LoginBaseInfo", "m_accountType,m_appVersion,m_deviceId,m_uid,xnnn"),
        s_guide = new(0, "GuideInfo", "m_group,m_process,xx"),
        s_wish = new(0, "Wish", "m_lantern,m_text,m_from,m_time,wnnt");

    internal static readonly IReadOnlyList<MessageForm> All =
    [
        new(101, "U2G_RequestLogin", "m_info,m_parm1,m_parm2,m_parm3,m_language,1nnnx", s_loginInfo),
        new(102, "U2G_RequestLoginAndBind", "m_info,m_parm1,m_parm2,m_parm3,m_language,m_bindToken,1nnnxn", s_loginInfo),
        new(103, "U2G_LoginFast", "m_sign,m_info,n1", s_loginInfo),
        new(104, "U2G_UserIsExist", "m_accountType,m_uid,xn"),
        new(105, "U2G_Reconect", "m_userId,m_sign,rn"),
        new(106, "U2G_GuideStep", "m_group,m_process,xx"),
        new(107, "U2G_AdBegin", "m_type,m_id,wt"),
        new(108, "U2G_AdStatue", "m_statue,x"),
        new(109, "U2G_Acorns", "m_count,t"),
        new(110, "U2G_Wish", "m_lantern,m_text,wn"),

        new(201, "G2U_ClientMsgKey", "$m_key,x"),
        new(202, "G2U_KickOut", "m_reason,x"),
        new(203, "G2U_LoginFailed", "m_failed,m_time,m_reason,xtn"),
        new(204, "G2U_LoginSuccess", "m_userId,m_timeZone,m_utcTime,m_newAccount,rtty"),
        new(205, "G2U_UserIsExistResult", "m_result,x"),
        new(206, "G2U_ReconectResult", "m_result,x"),
        new(207, "G2U_VisitorUid", "m_uid,n"),
        new(208, "G2U_ReconectSign", "m_sign,n"),
        new(209, "G2U_GuideInfoList", "$m_list,1", s_guide),
        new(210, "G2U_Acorns", "m_count,t"),
        new(211, "G2U_Wishes", "$m_list,1", s_wish),
    ];

    internal static readonly IReadOnlyDictionary<string, MessageForm> ByName = Index(static form => form.Name);
    internal static readonly IReadOnlyDictionary<ushort, MessageForm> ById = Index(static form => form.Id);

    static Dictionary<T, MessageForm> Index<T>(Func<MessageForm, T> key) where T : notnull
    {
        var forms = new Dictionary<T, MessageForm>();
        foreach (MessageForm form in All)
        {
            if (forms.TryAdd(key(form), form)) continue;
            MessageForm first = forms[key(form)];
            throw new InvalidOperationException(
                $"two messages in MessageForms.cs have the same name or number: {first.Name} ({first.Id}) and {form.Name} ({form.Id})");
        }
        return forms;
    }
}
