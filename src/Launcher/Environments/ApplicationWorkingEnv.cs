/*
 * Keeps the loaded environments in s_data and picks the one in use. TryGetData loads on first need
 * or when forced, TryGetCurrent passes the result to Select, and Select falls back on AutoSelect
 * when the current name is "Auto". IsDevEnv builds on the same choice. ExportAPIs puts these
 * methods into the API slots, and the URL makers work from their arguments alone.
 */
using System;
using System.Collections.Generic;
using Morvek.Base;
using Morvek.Modules.PatchSystem;

namespace Assets.Plugins.Launcher;

/// <summary>
/// Which servers the client talks to. "Global.cfg" has a set of addresses for developers and one for players, by platform and region;
/// the current one is named there, or chosen by the kind of build.
/// </summary>
public sealed partial class ApplicationWorkingEnv : ApplicationWorkingEnvAPI
{
    public const string DefaultEnv = "Auto";
    public const string KeyPrefix_PackageGroup = "PackageGroup";
    public const string KeyPrefix_AssetCDNGroup = "AssetCDNGroup";

    static Data? s_data;

    public static bool hasData => s_data != null;
    public static bool isEditor => false;

    public static bool debugEnabled
    {
        get => UDebug.enabled;
        set => UDebug.enabled = value;
    }

    public static bool isDebugBuild => EngineUtils.isDebugBuild;

    public static new void ExportAPIs()
    {
        API_TryGetData = TryGetData;
        API_TryGetCurrent = TryGetCurrent;
        API_IsDevEnv = IsDevEnv;
    }

    public static void Create() => TryGetData(false);

    /// <summary>
    /// The next load then starts without the old region and platform, while a forced reload hands
    /// them on.
    /// </summary>
    public static void Reset() => s_data = null;

    public static new Data? TryGetData(bool forceReload)
    {
        if (s_data != null && !forceReload) return s_data;
        var fresh = new Data();
        // A failed load leaves the former data in use. With none yet, s_data stays null and the
        // next call tries again.
        if (Load(fresh, forceReload, s_data?.region, s_data?.buildPlatform.ToString())) s_data = fresh;
        return s_data;
    }

    public static new Data.EnvInfo? TryGetCurrent(bool forceReload) => TryGetCurrent(out _, forceReload);

    public static Data.EnvInfo? TryGetCurrent(out Data? data, bool forceReload)
    {
        data = TryGetData(forceReload);
        return data == null ? null : Select(data);
    }

    /// <summary>By name, else by the kind of build when that is wanted.</summary>
    internal static Data.EnvInfo? Select(Data data)
    {
        foreach (Data.EnvInfo env in data.envs)
        {
            if (env.name == data.current) return env;
        }
        // A name that is neither in the list nor "Auto" gives null, not a guess.
        if (!IsAuto(data.current)) return null;
        int index = AutoSelect(data.envs);
        return index < 0 ? null : data.envs[index];
    }

    static bool IsAuto(string name) => name.Equals(DefaultEnv, StringComparison.OrdinalIgnoreCase);

    /// <summary>
    /// The probe comes last because it may block; debug builds never reach it here. No current
    /// environment at all counts as not Prod, so such a build is still a developer's.
    /// </summary>
    public static new bool IsDevEnv() => (isDebugBuild || debugEnabled || IsInternalDevEnv()) && TryGetCurrent(false) is not { type: EnvType.Prod };

    static int AutoSelect(List<Data.EnvInfo> envs)
    {
        if (debugEnabled || isDebugBuild)
        {
            // A debug build takes Internal if the probe succeeds, else Dev, else Prod. With only
            // Dev and Prod listed it gets Dev, where a player's build gets Prod. The result is -1
            // when nothing fits.
            int index = IsInternalDevEnv() ? envs.FindIndex(static env => env.type == EnvType.Internal) : -1;
            if (index < 0) index = envs.FindIndex(static env => env.type == EnvType.Dev);
            if (index >= 0) return index;
        }
        return envs.FindIndex(static env => env.type == EnvType.Prod);
    }

    /// <summary>
    /// The product code goes before the platform in the path, unlike in the parameter list. The
    /// part up to the group is the same folder in which MakeRemoteVersionURL places the version
    /// file, so both must change together.
    /// </summary>
    public static string MakeAssetsRootURL(string? cdnRoot, string? platform, string? region, string? languagesTag, string? appVersion, string? productCode, string? group) =>
        StringUtils.CombinePath(StringUtils.CombinePath(cdnRoot, productCode, platform, region, group), languagesTag, appVersion, "remote/");

    public static string MakeRemoteVersionURL(string? cdnRoot, string? platform, string? region, string? productCode, string? group) =>
        StringUtils.CombinePath(StringUtils.CombinePath(cdnRoot, productCode, platform, region, group), AssetsVersionManifest.RemoteVersioningFileName);

    /// <summary>Builds that run from local data would answer their own root here.</summary>
    public static bool OverrideCDNForLocalWebGLDataPath(ref string cdn) => false;
}
