namespace PlumeGame.Login;

/// <summary>What becomes of the channel's account on the way back to the login.</summary>
public enum LogoutMode
{
    None = 0,
    WithLogout = 1,
    OnlyLogout = 2,
}
