using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Modules.Downloader;

namespace Morvek.Modules.PatchSystem;

/// <summary>
/// Brings the game's data to the version that the content server names. The game adds the component, hands over its loading screen and runs
/// <see cref="StartTask"/> as a routine. Main thread.
/// </summary>
public partial class PatchSystem : Behaviour
{
    public const string GroupName = "@PatchSystem", PrefsKey_PatchSystem_SelfValidation = "PATCHSYSTEM_SELF_VALIDATION", AssetsRootName = "StreamingAssets";

    const int DefaultTimeout = 8;
    const long PatienceMS = 5000;
    /// <summary>Bytes; a list of all files of a game has a few million.</summary>
    const long LargestList = 64 << 20;

    const string TesterList = "test_devices";

    /// <summary>Where the list of resource versions is; the launcher sets it.</summary>
    public static string Default_RemoteVersioningURL = $"http://127.0.0.1/Patches/{AssetsVersionManifest.RemoteVersioningFileName}";

    /// <summary>The same for the region with which the game was installed, when that is another one. The launcher sets it; "" for none.</summary>
    public static string installedRegionVersioningURL = "";

    /// <summary>Takes the place of the engine's version, unless it fails or answers an empty text.</summary>
    public static Func<string?>? overridedAppVersionProvider;

    /// <summary>
    /// Called when the game has shown that it is able to fetch updates: a run is over, or files are on their way, or it is the server that keeps the run
    /// waiting. It may be called several times.
    /// </summary>
    public static Action? onLooked;

    /// <summary>Whether a run has begun, and is not over yet.</summary>
    public static bool isLooking { get; private set; }

    /// <summary>A resource version with which the game could not start. It counts as if there were no update. 0 for none.</summary>
    public static int refusedVersion;

    /// <summary>Files in these folders are deleted when a version no longer has them, as scripts would still find them by name.</summary>
    static readonly string[] s_strictDirectories = ["LuaRoot/", "Database/", "ScriptData/"];

    public enum Status
    {
        None = 0,
        /// <summary>A run is under way, or an exception ended it.</summary>
        Start = 1,
        /// <summary>The data could not be brought up to date.</summary>
        Break = 2,
        /// <summary>The data has the server's version.</summary>
        Successed = 3,
        /// <summary>There was nothing to write down.</summary>
        Finished = 4,
    }

    public AssetsVersionManifest? localManifest { get; internal set; }
    public AssetsVersionManifest? remoteManifest { get; internal set; }
    /// <summary>Kept from run to run, until a newer one is read.</summary>
    public RemoteVersionInfo? remoteVersionInfo { get; internal set; }
    /// <summary>The outcome of the last run.</summary>
    public Status status { get; internal set; }

    public IEnumerator<float> StartTask(UIApi ui)
    {
        using IEnumerator<float> steps = new PatchFlow(this, ui).Run();
        isLooking = true;
        long patience = Environment.TickCount64 + PatienceMS;
        while (Step(steps))
        {
            if (Environment.TickCount64 > patience) Utils.PCall(onLooked);
            yield return steps.Current;
        }
    }

    /// <summary>A run that is broken off in between, as when the game ends, has not looked.</summary>
    static bool Step(IEnumerator<float> steps)
    {
        bool goesOn = false;
        try
        {
            return goesOn = steps.MoveNext();
        }
        finally
        {
            if (!goesOn)
            {
                isLooking = false;
                Utils.PCall(onLooked);
            }
        }
    }

    /// <summary>The next run compares every file with the server's version.</summary>
    public static void EnableSelfValidation()
    {
        if (LocalPrefs.GetInt(PrefsKey_PatchSystem_SelfValidation) != 0) return;
        LocalPrefs.SetInt(PrefsKey_PatchSystem_SelfValidation, 1);
        LocalPrefs.Save();
    }

    public static bool IsStrictDirectory(string relativePath) =>
        Array.Exists(s_strictDirectories, folder => relativePath.Contains(folder, StringComparison.OrdinalIgnoreCase));

    /// <summary>Makes the folder for files that are being downloaded.</summary>
    public static string PrepareDownloadWorkingDirectory(bool clear)
    {
        string folder = StringUtils.CombinePath(ProjectPath.persistentDataPath, Assets.RootName);
        EnsureDirectory(folder, clear);
        return folder;
    }

    public static void EnsureDirectory(string path, bool clear)
    {
        if (!Directory.Exists(path)) FileUtils.CreateDirectory(path, false);
        else if (clear) FileUtils.RemoveTree(path, false);
    }

    public static WebRequest WebRequest(string url, int timeout)
    {
        WebRequest request = Engine.WebRequest.Get(url);
        if (url.StartsWith("https://", StringComparison.OrdinalIgnoreCase)) request.certificateHandler = new DownloadCertificateHandler();
        (request.timeout, request.sizeLimit) = (timeout < 1 ? DefaultTimeout : timeout, LargestList);
        ULogFile.Shared.instance.GLog(GroupName, "Request '{0}', timeout = {1}/s", url, request.timeout);
        return request;
    }

    public void ClearManifests()
    {
        DestroyImmediate(localManifest);
        DestroyImmediate(remoteManifest);
        (localManifest, remoteManifest) = (null, null);
    }

    void Awake() => Assets.UpdateInfoURL = Default_RemoteVersioningURL;
    void OnDestroy() => ClearManifests();

    /// <summary>The application's version, always three numbers.</summary>
    public static string GetAppVersion()
    {
        string? version = Utils.PRCall(overridedAppVersionProvider, null, GroupName);
        return GetFixedAppVersion(string.IsNullOrEmpty(version) ? Application.version : version);
    }

    /// <summary>Makes three numbers of a version: parts that are no numbers are left out, missing ones are 0.</summary>
    public static string GetFixedAppVersion(string? version)
    {
        var parts = (version ?? "").Split('.').Where(static part => uint.TryParse(part, out _));
        return string.Join('.', parts.Concat(["0", "0", "0"]).Take(3));
    }

    /// <summary>The version as one number that compares; each part counts up to 999.</summary>
    public static long VersionToNumber(string? version)
    {
        long number = 0;
        foreach (string part in GetFixedAppVersion(version).Split('.'))
            number = number * 1000 + (int.TryParse(part, out int value) ? Math.Clamp(value, 0, 999) : 0);
        return number;
    }

    /// <summary>In a browser the server always sends the newest data.</summary>
    public static bool IsEnabled() => Application.platform != RuntimePlatform.WebGLPlayer;

    // The list of resource versions is an object of objects: platform, region, group if there are any, languages, and there the versions. Testers'
    // devices have a branch of their own.

    /// <summary>Finds the version that this device has to have; none when the list names none.</summary>
    /// <param name="testerId">By default the device's own id.</param>
    public static bool ParseCurrentRemoteVersionInfoFromJSON(
        JsonNode? root, out RemoteVersionInfo? info, string platform, string region, string languagesTag, string appVersion,
        bool checkTesterDevice = true, string? testerId = null, string? group = null)
    {
        info = null;
        bool isTester = checkTesterDevice && IsTester(root, platform, region, group, testerId);
        if (isTester)
        {
            if (Read(FindJSONObject(root, platform, AssetsVersionManifest.DevelopmentDirectoryName, region, group, languagesTag), true, out info)) return true;
            ULogFile.Shared.instance.GLog(GroupName, "There is no version info for this test device, fallback to prod flow.");
        }
        if (Read(FindJSONObject(root, platform, region, group, languagesTag), false, out info)) return true;
        ULogFile.Shared.instance.GLogWarning(
            GroupName, "Parse remote version info failed. platform = {0}, region = {1}, languagesTag = {2}, appVersion = {3}, tester = {4}",
            platform, region, languagesTag, appVersion, isTester);
        return false;

        bool Read(JsonNode? entry, bool isDevelopment, out RemoteVersionInfo? info)
        {
            info = null;
            if (!ParseRemoteVersionInfo(entry, ref info, appVersion)) return false;
            (info!.platform, info.region, info.languagesTag, info.development) = (platform, region, languagesTag, isDevelopment);
            info.ApplyURLMacros();
            return true;
        }
    }

    /// <summary>Reads one version, or of several the one of this application, else the last. A record that is there is used again.</summary>
    public static bool ParseRemoteVersionInfo(JsonNode? node, ref RemoteVersionInfo? info, string? appVersion)
    {
        if (FindVersion(node, appVersion) is not { } version) return false;
        if (info == null) info = new RemoteVersionInfo { fallback = true };
        else info.Reset();
        (info.name, info.appVersion, info.assetsRootURL) = (version.Get("name", ""), version.Get("appVersion", ""), version.Get("assetsRootURL", ""));
        info.resVersion = version.Get("resVersion", 0);
        if (version["resVersion"] is not { IsNumber: true })
            ULogFile.Shared.instance.GLogError(
                GroupName, "There is no update: the server's \"resVersion\" is {0}, which is no number", version["resVersion"]?.ToString() ?? "missing");
        JsonNode? urls = version["downloadURLs"];
        if (urls is { IsString: true, Text.Length: > 0 }) (info.downloadURLs ??= []).Add(urls.Text);
        if (urls is not { IsArray: true }) return true;
        foreach (JsonNode url in urls.Children)
        {
            if (url is { IsString: true, Text.Length: > 0 }) (info.downloadURLs ??= []).Add(url.Text);
        }
        return true;
    }

    /// <summary>Removes the digest from the end of a file name, even if nothing else is left.</summary>
    public static bool RemoveMD5HashSuffix(ref string baseName)
    {
        if (!AssetsVersionManifest.HasDigest(baseName)) return false;
        baseName = baseName[..^AssetsVersionManifest.DigestSuffixLength];
        return true;
    }

    static JsonNode? FindVersion(JsonNode? node, string? appVersion)
    {
        if (node is { IsObject: true }) return node;
        if (node is not { IsArray: true, Count: > 0 }) return null;
        if (string.IsNullOrEmpty(appVersion)) return node[0];
        foreach (JsonNode version in node.Children)
        {
            if (version.Get("appVersion", "").Equals(appVersion, StringComparison.OrdinalIgnoreCase)) return version;
        }
        return node[node.Count - 1];
    }

    /// <summary>Follows the names through objects in objects; empty names are left out.</summary>
    public static JsonNode? FindJSONObject(JsonNode? root, params ReadOnlySpan<string?> path)
    {
        JsonNode? node = root;
        foreach (string? name in path)
        {
            if (!string.IsNullOrEmpty(name)) node = node is { IsObject: true } ? node[name] : null;
        }
        return node;
    }

    static bool IsTester(JsonNode? root, string platform, string region, string? group, string? testerId)
    {
        string id = string.IsNullOrEmpty(testerId) ? SystemInfo.deviceUniqueIdentifier : testerId;
        if (id is "" or "n/a")
        {
            ULogFile.Shared.instance.GLog(GroupName, "The device's unique identifier is not available.");
            return false;
        }
        JsonNode? testers = FindJSONObject(root, platform, region, group, TesterList)
            ?? FindJSONObject(root, platform, TesterList) ?? FindJSONObject(root, TesterList);
        if (testers is not { IsArray: true } || !HasId(testers, id, true)) return false;
        // The id is private, and players send their logs to others.
        ULogFile.Shared.instance.GLog(GroupName, "Current device is a tester. id = '{0}'", "***");
        return true;
    }

    /// <summary>Whether the list has the id. One that begins with "--" is out of use.</summary>
    static bool HasId(JsonNode testers, string id, bool withGroups)
    {
        foreach (JsonNode tester in testers.Children)
        {
            bool isInUse = tester is { IsString: true } && !tester.Text!.StartsWith("--", StringComparison.Ordinal);
            if (isInUse && tester.Text!.Equals(id, StringComparison.OrdinalIgnoreCase)) return true;
            if (withGroups && tester.IsArray && HasId(tester, id, false)) return true;
        }
        return false;
    }
}
