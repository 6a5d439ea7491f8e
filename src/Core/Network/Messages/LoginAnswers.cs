/*
 * Typed views of the answers that the game server gives around a login. NetMessageReg.BindProxy
 * finds the message id by the name of the class, makes a new proxy for each message and fills it
 * before the handler sees it. Each Read looks up its values in a Dataset under the names of the C#
 * fields, so renaming a class or a field here breaks the link to the game's message.
 */
using System.Collections.Generic;
using Morvek.Base;

namespace Network.Messages.PlumeGame.Bridge;

// Messages of the game server around a login. Their names are those of the game's messages.

public sealed class G2U_UserIsExistResult : BaseMessageProxy
{
    public sbyte m_result;

    protected override void Read(Dataset fields) => fields.Get(nameof(m_result), ref m_result);
}

public sealed class G2U_KickOut : BaseMessageProxy
{
    public sbyte m_reason;

    protected override void Read(Dataset fields) => fields.Get(nameof(m_reason), ref m_reason);
}

public sealed class G2U_LoginFailed : BaseMessageProxy
{
    public sbyte m_failed;
    public int m_time;
    public string m_reason = "";

    protected override void Read(Dataset fields)
    {
        fields.Get(nameof(m_failed), ref m_failed);
        fields.Get(nameof(m_time), ref m_time);
        fields.Get(nameof(m_reason), ref m_reason!);
    }
}

public sealed class G2U_LoginSuccess : BaseMessageProxy
{
    public long m_userId;
    public int m_timeZone, m_utcTime;
    public bool m_newAccount;

    /// <summary>
    /// The same number under a second name; it follows whatever Read puts into m_userId.
    /// </summary>
    public long m_playerId => m_userId;
    public int m_lineId => 0;

    protected override void Read(Dataset fields)
    {
        fields.Get(nameof(m_userId), ref m_userId);
        fields.Get(nameof(m_timeZone), ref m_timeZone);
        fields.Get(nameof(m_utcTime), ref m_utcTime);
        fields.Get(nameof(m_newAccount), ref m_newAccount);
    }
}

public sealed class G2U_ReconectResult : BaseMessageProxy
{
    public sbyte m_result;

    protected override void Read(Dataset fields) => fields.Get(nameof(m_result), ref m_result);
}

/// <summary>The name of a new guest account.</summary>
public sealed class G2U_VisitorUid : BaseMessageProxy
{
    public string m_uid = "";

    protected override void Read(Dataset fields) => fields.Get(nameof(m_uid), ref m_uid!);
}

/// <summary>The key that masks all that the client sends from then on.</summary>
public sealed class G2U_ClientMsgKey : BaseMessageProxy
{
    public List<sbyte>? m_key;

    protected override void Read(Dataset fields) => fields.Get(nameof(m_key), ref m_key);
}

/// <summary>The sign with which a player can log in again without a new password or token.</summary>
public sealed class G2U_ReconectSign : BaseMessageProxy
{
    public string m_sign = "";

    protected override void Read(Dataset fields) => fields.Get(nameof(m_sign), ref m_sign!);
}

public sealed class G2U_GuideInfoList : BaseMessageProxy
{
    public List<GuideInfo>? m_list;

    protected override void Read(Dataset fields)
    {
        // Set before the field is looked up, so a message without a list gives an empty one rather
        // than null.
        m_list = [];
        if (fields.Get<Dataset>(nameof(m_list)) is not { } list) return;
        for (int i = 0; i < list.GetArrayCount(); i++)
        {
            // Declared inside the loop so that each call starts from null and isn't handed the
            // entry before it.
            GuideInfo? info = null;
            m_list.Add(NetProtoBridge.FromDataset(list.Get<Dataset>(i)!, ref info));
        }
    }
}
