namespace PlumeGame.Login;

/// <summary>
/// The points at which a login waits, in their order. The log names them by their numbers, by which reports of players are compared; so a number
/// never changes.
/// </summary>
static class LoginCheckpoints
{
    /// <summary>Between these two the log counts its per cents.</summary>
    internal const int Begin = 448, End = 2231;

    // The channel tells who the player is.
    internal const int InitChannel = 1275;
    internal const int StartChannel = 1300, AskWhetherSignedIn = 1320, ChannelStarted = 1330;
    internal const int AskBeforeStop = 1349, StopChannel = 1361;
    internal const int AskBeforeLogOut = 1390, LogOut = 1403;
    internal const int ShowSignIn = 1650, SignIn = 1659, AskForUser = 1706;
    internal const int ConfirmSignIn = 1735, SignInConfirmed = 1753;

    // The game server lets the player in.
    internal const int BeginAttempt = 1790, CloseOldLine = 1798, OldLineClosed = 1801, NetworkUpdated = 1804;
    internal const int Connect = 1956, WaitForKey = 1971;
    internal const int AskForOwnGame = 2010, WaitForOwnGame = 2018, ShowBindQuestion = 2025, WaitForBindAnswer = 2034, BindAnswered = 2036;
    internal const int WaitForVerdict = 2093;
    internal const int WaitForGuide = 2185, GuideKnown = 2198, HandOver = 2200;
    internal const int NothingToConnect = 2219;
}
