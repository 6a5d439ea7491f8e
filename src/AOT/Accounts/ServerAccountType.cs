namespace Morvek.Services.Authentication;

/// <summary>The kinds of account that the game server knows.</summary>
public enum ServerAccountType
{
    None = 0,
    Facebook_Android = 1,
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
