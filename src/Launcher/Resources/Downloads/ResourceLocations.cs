using Assets.Plugins.Launcher;
using Engine;
using Morvek.Base;
using Morvek.Localization;
using Morvek.Modules.PatchSystem;

namespace Launcher;

/// <summary>Where bundles and the list of their versions are fetched from.</summary>
public static class ResourceLocations
{
    /// <summary>Where the bundles are fetched from: below the download address, or else from the installed data.</summary>
    public static string GetBundleRootURL(
        string? downloadURL, string? overridedProductCode = null, DistributionRegion? overridedRegion = null, BuildPlatformGroup? overridedPlatform = null,
        string? overridedGroup = null) =>
        StringUtils.CombinePath(
            StringUtils.SelectNonEmpty(downloadURL, GetStreamingAssetsURL(overridedProductCode, overridedRegion, overridedPlatform, overridedGroup), ""),
            DefaultResources.AssetBundles);

    /// <summary>The address of the installed data. In a browser it lies on the content server.</summary>
    public static string GetStreamingAssetsURL(
        string? overridedProductCode = null, DistributionRegion? overridedRegion = null, BuildPlatformGroup? overridedPlatform = null,
        string? overridedGroup = null)
    {
        if (IsWebStyle && GetCurrentCdnAssetRoot(out _, overridedProductCode, overridedRegion, overridedPlatform, overridedGroup) is { Length: > 0 } root)
            return StringUtils.CombinePath(root, "StreamingAssets");
        bool isAddress = Application.platform is RuntimePlatform.Android or RuntimePlatform.WebGLPlayer;
        return isAddress ? Application.streamingAssetsPath : "file://" + Application.streamingAssetsPath;
    }

    public static string GetCurrentCdnAssetRoot(
        out string cdnRoot, string? overridedProductCode = null, DistributionRegion? overridedRegion = null, BuildPlatformGroup? overridedPlatform = null,
        string? overridedGroup = null)
    {
        cdnRoot = ApplicationWorkingEnv.TryGetData(false)?.cdn ?? "";
        if (ApplicationWorkingEnv.OverrideCDNForLocalWebGLDataPath(ref cdnRoot)) return cdnRoot;
        Locale.ReadLocaleInfo(out LocaleInfo locale);
        DistributionRegion region = overridedRegion is null or DistributionRegion.NotSet ? locale.region : overridedRegion.Value;
        BuildPlatformGroup platform = overridedPlatform is null or BuildPlatformGroup.Unknown ? EngineUtils.buildPlatformGroup : overridedPlatform.Value;
        string languages = Localization.Helper.ConvertLanguageMaskToTag(locale.languagesMask);
        return ApplicationWorkingEnv.MakeAssetsRootURL(
            cdnRoot, platform.ToString(), region.ToString(), languages, PatchSystem.GetAppVersion(), overridedProductCode, overridedGroup);
    }

    static bool IsWebStyle => Application.platform == RuntimePlatform.WebGLPlayer
        || EngineAPIWrapper.Application.isWXMiniProgram || EngineAPIWrapper.Application.isKSMiniProgram
        || EngineAPIWrapper.Application.isHWMiniProgram || EngineAPIWrapper.Application.isBDMiniProgram;

    /// <summary>Tells the patch system where the list of resource versions is.</summary>
    /// <returns>Whether the address was given as a whole, not made from the content server's.</returns>
    public static bool SetupRemoteVersioningURL(out string remoteVersioningURL)
    {
        bool isGiven = FindRemoteVersioningURL(out remoteVersioningURL);
        if (remoteVersioningURL.Length > 0) PatchSystem.Default_RemoteVersioningURL = remoteVersioningURL;
        ULogFile.Shared.instance.GLog("@PatchSystem", "Default_RemoteVersioningURL: '{0}'", PatchSystem.Default_RemoteVersioningURL);
        return isGiven;
    }

    public static string GetRemoteVersioningURL()
    {
        SetupRemoteVersioningURL(out string url);
        return url;
    }

    static bool FindRemoteVersioningURL(out string url)
    {
        PatchSystem.installedRegionVersioningURL = "";
        ApplicationWorkingEnv.Data.EnvInfo? current = ApplicationWorkingEnv.TryGetCurrent(out ApplicationWorkingEnv.Data? data, false);
        string cdn = data?.cdn ?? "";
        if (ApplicationWorkingEnv.OverrideCDNForLocalWebGLDataPath(ref cdn))
        {
            url = StringUtils.CombinePath(cdn, AssetsVersionManifest.RemoteVersioningFileName);
            return true;
        }
        url = current?.remoteVersioningURL ?? "";
        if (url.Length > 0) return true;
        if (cdn.Length == 0) return false;
        ApplicationWorkingEnv.LoadOverridedInfoFromGlobal(
            ApplicationWorkingEnv.KeyPrefix_AssetCDNGroup, out string productCode, out string platform, out string region, out string group);
        if (platform.Length == 0) platform = EngineUtils.buildPlatformGroup.ToString();
        if (region.Length == 0)
        {
            region = Locale.curRegion.ToString();
            Locale.ReadInstalledLocaleInfo(out LocaleInfo installed);
            if (installed.region != Locale.curRegion)
                PatchSystem.installedRegionVersioningURL = ApplicationWorkingEnv.MakeRemoteVersionURL(
                    CdnOf(installed.region) ?? cdn, platform, installed.region.ToString(), productCode, group);
        }
        url = ApplicationWorkingEnv.MakeRemoteVersionURL(cdn, platform, region, productCode, group);
        return false;
    }

    /// <summary>The content server of a region that need not be the player's; null when the settings name none.</summary>
    internal static string? CdnOf(DistributionRegion region)
    {
        var data = new ApplicationWorkingEnv.Data();
        return ApplicationWorkingEnv.Load(data, false, region.ToString(), null) && data.cdn.Length > 0 ? data.cdn : null;
    }
}
