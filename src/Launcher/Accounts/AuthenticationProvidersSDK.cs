/*
 * Gives each sign-in package a type of its own, which passes itself to SDKAvailability. C# keeps
 * separate static fields for each closed generic type, so whatever the base holds statically is
 * not shared between two packages.
 */
namespace Morvek.Services.Authentication;

/// <summary>The packages behind the ways to sign in.</summary>
public static class AuthenticationProvidersSDK
{
    public sealed class Apple : SDKAvailability<Apple>;
    public sealed class Google : SDKAvailability<Google>;
    public sealed class WeChat_Ulvo : SDKAvailability<WeChat_Ulvo>;
    public sealed class WeChat_Velka : SDKAvailability<WeChat_Velka>;
    public sealed class ZarvoLand : SDKAvailability<ZarvoLand>;
    public sealed class Velka_WeChat : SDKAvailability<Velka_WeChat>;
    public sealed class Velka_ByteDance : SDKAvailability<Velka_ByteDance>;
    public sealed class Velka_KuaiShou : SDKAvailability<Velka_KuaiShou>;
    public sealed class Huawei_QuickApp : SDKAvailability<Huawei_QuickApp>;
    public sealed class KuaiShou : SDKAvailability<KuaiShou>;
}
