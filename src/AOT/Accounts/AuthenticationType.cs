namespace Morvek.Services.Authentication;

/// <summary>The ways to sign in. Names and numbers are stored and sent.</summary>
public enum AuthenticationType
{
    Unknown = 0,
    Password = 1,
    Anonymous = 2,
    OpenID = 3,
    Local = 4,
    Engine = 5,
    Google = 6,
    GooglePlay = 7,
    Apple = 8,
    AppleGameCenter = 9,
    Facebook = 10,
    Steam = 11,
    Oculus = 12,
    WeChat = 13,
    WeChat_Velka = 14,
    WeChat_Ulvo = 15,
    ZarvoLand = 16,
    ByteDance = 17,
    Quick = 18,
    QuickGame = 19,
    Huawei_QuickApp = 20,
    Tovar = 21,
    Velka_WeChat = 22,
    Velka_ByteDance = 23,
    Velka_KuaiShou = 24,
    KuaiShou = 25,
}
