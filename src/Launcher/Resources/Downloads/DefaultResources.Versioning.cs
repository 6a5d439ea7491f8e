using Assets.Plugins.Launcher;
using Morvek.Base;
using Morvek.Localization;
using Morvek.Modules.PatchSystem;

namespace Launcher;

public sealed partial class DefaultResources
{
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
        ApplicationWorkingEnv.LoadOverridedInfoFromGlobal(ApplicationWorkingEnv.KeyPrefix_AssetCDNGroup, out string productCode, out string platform, out string region, out string group);
        if (platform.Length == 0) platform = EngineUtils.buildPlatformGroup.ToString();
        if (region.Length == 0) region = Locale.curRegion.ToString();
        url = ApplicationWorkingEnv.MakeRemoteVersionURL(cdn, platform, region, productCode, group);
        return false;
    }
}
