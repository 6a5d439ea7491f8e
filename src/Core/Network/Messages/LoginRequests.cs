/*
 * Turns requests to the game server into Datasets with the game's field names. A caller fills the
 * shared object of a class; FromInstance then takes a pooled Dataset and has Write copy the fields
 * into it. The keys come from nameof, so renaming a field changes its key. Values stay in the
 * shared object after a send, so set all of them again for the next one.
 */
using Morvek.Base;

namespace Network.Messages.PlumeGame.Bridge;

/// <summary>
/// Requests that the game's lower layers send. Their names are those of the game's messages. There is one object of each: fill it and send it.
/// </summary>
public abstract class LoginRequest<T> : BaseMessageSendData where T : LoginRequest<T>, new()
{
    /// <summary>
    /// A static of a generic class exists once for each T, so the request classes don't share one
    /// object.
    /// </summary>
    static T? s_sharedInstance;

    public static T sharedInstance => s_sharedInstance ??= new T();

    public override Dataset FromInstance()
    {
        // This method doesn't give the Dataset back to the pool; it passes to the caller with the
        // result.
        Dataset fields = Dataset.FromPool(Dataset.Type.Default);
        Write(fields);
        return fields;
    }

    protected abstract void Write(Dataset fields);
}

public sealed class U2G_LoginFast : LoginRequest<U2G_LoginFast>
{
    public LoginBaseInfo? m_info;
    public string m_sign = "";

    protected override void Write(Dataset fields)
    {
        fields.Set(nameof(m_sign), m_sign);
        // Needs m_info: the shared object starts without one, so set it before FromInstance is
        // called.
        fields.Set(nameof(m_info), NetProtoBridge.ToDataset(m_info!));
    }
}

public sealed class U2G_RequestLogin : LoginRequest<U2G_RequestLogin>
{
    public LoginBaseInfo? m_info;
    /// <summary>Parameters of the login channel: tokens, codes or signs.</summary>
    public string m_parm1 = "", m_parm2 = "", m_parm3 = "";
    public sbyte m_language;

    protected override void Write(Dataset fields)
    {
        fields.Set(nameof(m_info), NetProtoBridge.ToDataset(m_info!));
        fields.Set(nameof(m_parm1), m_parm1);
        fields.Set(nameof(m_parm2), m_parm2);
        fields.Set(nameof(m_parm3), m_parm3);
        fields.Set(nameof(m_language), m_language);
    }
}

public sealed class U2G_RequestLoginAndBind : LoginRequest<U2G_RequestLoginAndBind>
{
    public LoginBaseInfo? m_info;
    public string m_parm1 = "", m_parm2 = "", m_parm3 = "";
    public sbyte m_language;
    /// <summary>Names the guest whose progress the account takes over.</summary>
    public string m_bindToken = "";

    /// <summary>
    /// Writes the keys of U2G_RequestLogin and the bind token; a change to the keys there isn't
    /// taken over here.
    /// </summary>
    protected override void Write(Dataset fields)
    {
        fields.Set(nameof(m_info), NetProtoBridge.ToDataset(m_info!));
        fields.Set(nameof(m_parm1), m_parm1);
        fields.Set(nameof(m_parm2), m_parm2);
        fields.Set(nameof(m_parm3), m_parm3);
        fields.Set(nameof(m_language), m_language);
        fields.Set(nameof(m_bindToken), m_bindToken);
    }
}

public sealed class U2G_AdBegin : LoginRequest<U2G_AdBegin>
{
    public byte m_type;
    public int m_id;

    protected override void Write(Dataset fields)
    {
        fields.Set(nameof(m_type), m_type);
        fields.Set(nameof(m_id), m_id);
    }
}

public sealed class U2G_AdStatue : LoginRequest<U2G_AdStatue>
{
    public sbyte m_statue;

    protected override void Write(Dataset fields) => fields.Set(nameof(m_statue), m_statue);
}

public sealed class U2G_UserIsExist : LoginRequest<U2G_UserIsExist>
{
    public sbyte m_accountType;
    public string m_uid = "";

    protected override void Write(Dataset fields)
    {
        fields.Set(nameof(m_accountType), m_accountType);
        fields.Set(nameof(m_uid), m_uid);
    }
}
