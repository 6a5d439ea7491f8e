namespace PlumeGame.Login;

/// <summary>A reason for which a login ends without the player in the game.</summary>
/// <param name="Code">Below 0. Reports of players name it, so it never changes.</param>
/// <param name="Checkpoint">Likewise; the place in the login, as in <see cref="LoginCheckpoints"/>.</param>
readonly record struct LoginError(int Code, int Checkpoint, string English = "", string Chinese = "")
{
    internal static readonly LoginError
        Outdated = new(-1000, 1100, "The application has to be updated; the login ends", "应用需要更新，终止登录流程"),

        NoAnswerBeforeStop = new(-81, 1352), StopUnanswered = new(-82, 1364),
        NoAnswerBeforeLogOut = new(-91, 1394), LogOutUnanswered = new(-92, 1407),
        SignInFailed = new(-70, 1700, "The channel's sign-in failed", "登录失败"),
        SignInGivenUp = SignInFailed with { IsPlayersChoice = true },
        SignInTimedOut = new(-71, 1704, "The channel's sign-in took too long", "登录失败-超时"),
        SignInUnconfirmed = new(-101, 1737), SignInDenied = new(-100, 1766),

        ServerClosed = new(-201, 1818, "The game server is closed; its note says more", "服务器已关闭，登录失败，详细信息请查看服务器公告"),
        NoServer = new(-60, 1822, "No address of a game server is known", "游戏服务器地址未指定，无法登录"),
        NotConnected = new(-4, 1963, "No connection to the game server in time: ", "客户端连接服务器超时: "),
        NoKey = new(-5, 1978, "No key from the game server in time: ", "客户端与服务器建立完整通讯超时: "),
        Refused = new(-200, 2101, "The game server refused the login, for reason ", "游戏服登录失败！原因码："),
        KickedOut = new(-300, 2103, "The game server closed the line, for reason ", "被服务器踢下线，原因码："),
        NoVerdict = new(-6, 2118, "No answer to the login in time: ", "客户端登录服务器验证超时: "),
        NoGuide = new(-7, 2192, "No word about the player's guide in time: ", "获取玩家引导流程信息超时: ");

    /// <summary>An exception in the login's own code.</summary>
    internal static LoginError Broken(string message, int checkpoint) => new(-1, checkpoint, message, message);

    /// <summary>The player did not want to sign in: nothing is wrong.</summary>
    internal bool IsPlayersChoice { get; private init; }

    /// <summary>In the player's language.</summary>
    internal string Text => Words.Choose(English, Chinese);
}
