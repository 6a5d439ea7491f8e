namespace PlumeGame.Login;

public struct LoginServerIPAddress
{
    public int id;
    public string? ip;
    public int port;

    public void Reset() => this = new() { ip = "" };
}

/// <summary>What the channel said about the player.</summary>
public struct LoginAccountInfo
{
    public string? account, token, authCode;

    public void Reset() => (account, token, authCode) = ("", "", "");
}

/// <summary>What the game server said about the player.</summary>
public struct LoginResult
{
    public long m_userId;
    public string? m_sign, m_serverIp;
    public int m_port;

    public void Reset() => this = new() { m_sign = "", m_serverIp = "" };
}

public struct EnterWorldArgs
{
    public int worldId;
    public float x, y, z;

    public void Reset() => (worldId, x, y) = (0, z, z);
}

/// <summary>One login, from its start to the lobby.</summary>
public sealed class LoginContext
{
    // Fields: the login screen writes a typed account right into the record.
    public LoginServerIPAddress loginServerInfo;
    public LoginAccountInfo loginAccountInfo;
    public LoginResult loginResult;

    LoginActionId _curAction;

    public LoginContext() => Reset();

    public LoginMode mode { get; set; }
    public bool failed { get; set; }
    public LoginActionId lastAction { get; private set; }

    public LoginActionId curAction
    {
        get => _curAction;
        set
        {
            if (value != _curAction) (lastAction, _curAction) = (_curAction, value);
        }
    }

    public void Reset()
    {
        loginServerInfo.Reset();
        loginAccountInfo.Reset();
        loginResult.Reset();
        (_curAction, lastAction, mode, failed) = (LoginActionId.None, LoginActionId.None, LoginMode.Default, false);
    }
}

/// <summary>What the game asks of the next login.</summary>
public sealed class LoginArgs
{
    public bool autoStart;
    public LogoutMode logout;
}

/// <summary>The last login, kept for one without the channel.</summary>
public sealed class FastLoginInfo
{
    public string gameServerAddress = "", appVersion = "", deviceId = "", uid = "";
    public sbyte accountType;
}
