/*
 * Numbers a login in three ways: the way in that the player chose, the step where a LoginContext
 * stands, and the account type of the game server. The first and the last count differently,
 * WeChat being 7 in LoginMode and 3 in GameServerAccountType, so map one to the other and never
 * cast.
 */
namespace PlumeGame.Login;

/// <summary>The way in that the player chose.</summary>
public enum LoginMode
{
    Default = 0,
    Guest = 1,
    Apple = 2,
    AppleGameCenter = 3,
    Google = 4,
    GooglePlay = 5,
    Facebook = 6,
    WeChat = 7,
    WeChat_Velka = 8,
    WeChat_Ulvo = 9,
    ZarvoLand = 10,
    ByteDance = 11,
    Quick = 12,
    QuickGame = 13,
    Huawei_QuickApp = 14,
    Tovar = 15,
    Velka_WeChat = 16,
    Velka_ByteDance = 17,
    Velka_KuaiShou = 18,
    KuaiShou = 19,
}

/// <summary>Where a login stands.</summary>
public enum LoginActionId
{
    None = 0,
    Start = 1,
    InitSDK = 2,
    LoginSDK = 3,
    LoginSDKFinished = 4,
    Idle = 5,
    ConnectToLS = 6,
    ConnectToGS = 7,
    EnterGame = 8,
    Retry = 9,
    Finished = 10,
    Failed = 11,
    /// <summary>
    /// Equals the number of steps before it, 0 to 11, so a new step goes above it and raises it.
    /// </summary>
    Count = 12,
}

/// <summary>What the game server calls an account; the same numbers as <see cref="Morvek.Services.Authentication.ServerAccountType"/>.</summary>
public enum GameServerAccountType
{
    None = 0,
    Facebook_Android = 1,
    /// <summary>
    /// Guests have a number per platform here, 2 and 5, where LoginMode has one.
    /// </summary>
    Guest_Android = 2,
    WeChat = 3,
    Facebook_iOS = 4,
    Guest_iOS = 5,
    Apple = 6,
    AppleGameCenter = 7,
    Google = 8,
    GooglePlay = 9,
    WeChat_Ulvo = 10,
    WeChat_Velka = 11,
    ZarvoLand = 12,
    ByteDance = 13,
    Quick = 14,
    QuickGame = 15,
    Huawei_QuickApp = 16,
    Tovar = 17,
    Velka_WeChat = 18,
    Velka_ByteDance = 19,
    Velka_KuaiShou = 20,
    KuaiShou = 21,
}
