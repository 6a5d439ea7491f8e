/*
 * Works out the address that the default bundles are fetched from. GetBundleRootURL prefers the
 * caller's download address and otherwise asks GetStreamingAssetsURL, which on web-style platforms
 * tries GetCurrentCdnAssetRoot before it turns to the engine's own path. The override arguments
 * are handed down unchanged and count only where the content server's root is put together.
 */
using Assets.Plugins.Launcher;
using Engine;
using Morvek.Base;
using Morvek.Localization;
using Morvek.Modules.PatchSystem;

namespace Launcher;

public sealed partial class DefaultResources
{
    /// <summary>Where the bundles are fetched from: below the download address, or else from the installed data.</summary>
    public static string GetBundleRootURL(
        string? downloadURL, string? overridedProductCode = null, DistributionRegion? overridedRegion = null, BuildPlatformGroup? overridedPlatform = null, string? overridedGroup = null) =>
        StringUtils.CombinePath(StringUtils.SelectNonEmpty(downloadURL, GetStreamingAssetsURL(overridedProductCode, overridedRegion, overridedPlatform, overridedGroup), ""), AssetBundles);

    /// <summary>The address of the installed data. In a browser it lies on the content server.</summary>
    public static string GetStreamingAssetsURL(
        string? overridedProductCode = null, DistributionRegion? overridedRegion = null, BuildPlatformGroup? overridedPlatform = null, string? overridedGroup = null)
    {
        // An empty root falls through to the engine's path below, even in a browser.
        if (IsWebStyle && GetCurrentCdnAssetRoot(out _, overridedProductCode, overridedRegion, overridedPlatform, overridedGroup) is { Length: > 0 } root)
            return StringUtils.CombinePath(root, "StreamingAssets");
        // On these two platforms the path is used as an address as it stands; elsewhere it is a
        // plain file path and needs the scheme in front.
        bool isAddress = Application.platform is RuntimePlatform.Android or RuntimePlatform.WebGLPlayer;
        return isAddress ? Application.streamingAssetsPath : "file://" + Application.streamingAssetsPath;
    }

    public static string GetCurrentCdnAssetRoot(
        out string cdnRoot, string? overridedProductCode = null, DistributionRegion? overridedRegion = null, BuildPlatformGroup? overridedPlatform = null, string? overridedGroup = null)
    {
        cdnRoot = ApplicationWorkingEnv.TryGetData(false)?.cdn ?? "";
        // The local override can replace cdnRoot through the ref; the result is then returned
        // bare, without platform, region, language or version, and the override arguments have no
        // effect.
        if (ApplicationWorkingEnv.OverrideCDNForLocalWebGLDataPath(ref cdnRoot)) return cdnRoot;
        Locale.ReadLocaleInfo(out LocaleInfo locale);
        // NotSet counts like null, so both give the locale's region; Unknown does the same for the
        // platform below.
        DistributionRegion region = overridedRegion is null or DistributionRegion.NotSet ? locale.region : overridedRegion.Value;
        BuildPlatformGroup platform = overridedPlatform is null or BuildPlatformGroup.Unknown ? EngineUtils.buildPlatformGroup : overridedPlatform.Value;
        string languages = Localization.Helper.ConvertLanguageMaskToTag(locale.languagesMask);
        return ApplicationWorkingEnv.MakeAssetsRootURL(cdnRoot, platform.ToString(), region.ToString(), languages, PatchSystem.GetAppVersion(), overridedProductCode, overridedGroup);
    }

    static bool IsWebStyle => Application.platform == RuntimePlatform.WebGLPlayer
        || EngineAPIWrapper.Application.isWXMiniProgram || EngineAPIWrapper.Application.isKSMiniProgram
        || EngineAPIWrapper.Application.isHWMiniProgram || EngineAPIWrapper.Application.isBDMiniProgram;
}
