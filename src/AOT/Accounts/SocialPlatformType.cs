namespace Morvek.SocialPlatforms;

public enum SocialPlatformType
{
    Unknown = 0,
    Local = 1,
    Engine = 2,
    GooglePlay = 3,
    AppleGameCenter = 4,
    Facebook = 5,
    Steam = 6,
    Oculus = 7,
    WeChat = 8,
    ByteDance = 9,
    Quick = 10,
    QuickGame = 11,
    Huawei = 12,
    Tovar = 13,
    Velka = 14,
    KuaiShou = 15,
}
