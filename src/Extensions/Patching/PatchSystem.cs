using System;
using System.Collections.Generic;
using System.IO;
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

    public const string GroupName = "@PatchSystem", PrefsKey_PatchSystem_SelfValidation = "PATCHSYSTEM_SELF_VALIDATION", AssetsRootName = "StreamingAssets";

    const int DefaultTimeout = 8;
    /// <summary>Bytes; a list of all files of a game has a few million.</summary>
    const long LargestList = 64 << 20;

    /// <summary>Files in these folders go when a version no longer has them: scripts find others by name.</summary>
    static readonly string[] _strictDirectories = ["LuaRoot/", "Database/", "ScriptData/"];

    /// <summary>Where the list of resource versions is; the launcher sets it.</summary>
    public static string Default_RemoteVersioningURL = $"http://127.0.0.1/Patches/{AssetsVersionManifest.RemoteVersioningFileName}";

    public AssetsVersionManifest? localManifest { get; internal set; }
    public AssetsVersionManifest? remoteManifest { get; internal set; }
    /// <summary>Stays from run to run, until a newer one is read.</summary>
    public RemoteVersionInfo? remoteVersionInfo { get; internal set; }
    /// <summary>The outcome of the last run.</summary>
    public Status status { get; internal set; }

    public IEnumerator<float> StartTask(UIApi ui) => new PatchFlow(this, ui).Run();

    /// <summary>The next run compares every file with the server's version.</summary>
    public static void EnableSelfValidation()
    {
        if (LocalPrefs.GetInt(PrefsKey_PatchSystem_SelfValidation) != 0) return;
        LocalPrefs.SetInt(PrefsKey_PatchSystem_SelfValidation, 1);
        LocalPrefs.Save();
    }

    public static bool IsStrictDirectory(string relativePath) =>
        Array.Exists(_strictDirectories, folder => relativePath.Contains(folder, StringComparison.OrdinalIgnoreCase));

    /// <summary>The folder for what is being downloaded.</summary>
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
}
