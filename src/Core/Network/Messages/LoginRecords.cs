namespace Network.Messages.PlumeGame.Bridge;

/// <summary>The account of a login, and the app and device that it comes from.</summary>
public sealed class LoginBaseInfo
{
    public sbyte m_accountType;
    public string m_appVersion = "", m_deviceId = "", m_uid = "";
}

/// <summary>How far a player is in one part of the introduction.</summary>
public sealed class GuideInfo
{
    public sbyte m_group, m_process;
}
