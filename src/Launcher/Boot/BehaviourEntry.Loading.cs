/*
 * Prepares the game behind a progress screen and then launches it. _Loading wraps PrepareGame,
 * whose steps run one after the other: caches of another build are cleared, the SDKs set up and
 * DefaultResources waited for, while the bar is moved on between them. The server list and the
 * advertising id are only asked for on the way; their answers arrive in callbacks, which put them
 * into EngineAPIWrapper.RuntimePrefs. A build stamp in LocalPrefs decides whether the caches have
 * to go.
 */
using System;
using System.Collections;
using System.IO;
using System.Linq;
using System.Text;
using Assets.Plugins.Launcher;
using Engine;
using GOActions;
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Net;
using Morvek.Modules.PatchSystem;
using Morvek.Services.Authentication;
using PlumeGame;
using ElementMask = Launcher.SimpleProgressUIBase.ElementMask;

namespace Launcher;

public partial class BehaviourEntry
{
    /// <summary>
    /// With CreepStep this moves the bar by about one hundredth per second: from 0.5 to roughly 0.6
    /// in ten seconds.
    /// </summary>
    const int CreepIntervalMS = 999, ReportIntervalFrames = 60;
    const float CreepStep = 0.01f;
    const DefaultResources.Status LastStatusWhileLoading = (DefaultResources.Status)9999;

    /// <summary>
    /// One shared instance serves the waits in all these routines, so that waiting does not
    /// allocate in every frame.
    /// </summary>
    static readonly WaitForEndOfFrame s_endOfFrame = new();

    /// <summary>What the player sees the loading screen for. Whatever becomes of it, the game is started; only a quit ends the start.</summary>
    IEnumerator _Loading()
    {
        // C# allows no yield return in a try that has a catch, so the launch stands in a finally,
        // which runs on success and on failure.
        try
        {
            yield return PrepareGame();
        }
        finally
        {
            // The finally can also run while the game is being shut down. OnApplicationQuit sets
            // appQuited, and a destroyed behaviour compares equal to null; in both cases there is
            // nothing left to launch.
            if (!GlobalStatus.appQuited && this != null) LaunchGame();
        }
    }

    /// <summary>The steps run inside the routine that yields them: a failure of one ends them all, and nothing waits for it.</summary>
    IEnumerator PrepareGame()
    {
        SimpleProgressUI.Open(ElementMask.Background | ElementMask.ProgressBar | ElementMask.Text | ElementMask.Version, 0, "", SimpleProgressUIBase.BarColor_0);
        // Started first, so that the download runs alongside the slower steps below. It is only a
        // head start, hence the guard: an exception here must not end the loading.
        Utils.PCall(_StartPreDownloadingTasks);
        RequestAdvertisingId();
        SimpleProgressUI.SetVersion(ServerListDataHelper.GetCurrentAppVersion(), 0, null);
        yield return ClearOldVersionAppCaches();
        SimpleProgressUI.SetProgress(0.125f, false);
        yield return RuntimeAssetBundleChecker.ProcessDebugPhase(gameObject, CheckCamera(gameObject));
        yield return s_endOfFrame;
        SimpleProgressUI.SetProgress(0.25f, false);
        yield return SetupAllSDK();
        SimpleProgressUI.SetProgress(0.5f, false);
        yield return s_endOfFrame;
        WebGameProgressor.Post(GAPoints.Event.BehaviourEntry_Loading);
        yield return WaitForDefaultResources();
        SimpleProgressUI.SetProgress(1, false);
    }

    static IEnumerator WaitForDefaultResources()
    {
        // Without a shared instance the loop is skipped and the caller goes straight to a full
        // bar.
        DefaultResources? resources = DefaultResources.sharedInstance;
        yield return s_endOfFrame;
        long last = Utils.GetSystemTicksMS();
        while (resources != null && resources.m_status <= LastStatusWhileLoading)
        {
            if (debugEnabled && Time.frameCount % ReportIntervalFrames == 0) UDebug.Print($"Waiting for DefaultResources[{resources.m_status}] initialization...");
            // The real progress is not read here; from Downloading on the bar creeps, as a sign
            // that something still happens. Before that status it stands still.
            if (resources.m_status >= DefaultResources.Status.Downloading && Utils.GetSystemTicksMS() - last > CreepIntervalMS)
            {
                last = Utils.GetSystemTicksMS();
                SimpleProgressUI.SetProgress(SimpleProgressUI.GetProgress() + CreepStep, true);
            }
            yield return s_endOfFrame;
        }
    }

    static void RequestAdvertisingId()
    {
        if (!Application.isMobilePlatform) return;
        ULogFile.Shared.instance.Log("Application.RequestAdvertisingIdentifierAsync -> ...");
        Application.RequestAdvertisingIdentifierAsync(static (id, isTrackingEnabled, error) =>
        {
            // Kept only when the player allows tracking and the id is not empty; otherwise later
            // readers find no value.
            if (isTrackingEnabled && id.Length > 0) EngineAPIWrapper.RuntimePrefs.Set("ADVERTISING_IDENTIFIER", id);
            // The id itself belongs to the player, not into a log.
            ULogFile.Shared.instance.Log("Application.RequestAdvertisingIdentifierAsync -> known = '{0}', trackingEnabled = '{1}', errorMsg = '{2}'", id.Length > 0, isTrackingEnabled, error);
        });
    }

    /// <summary>
    /// Despite its name, the value under Key_BuildGuid is the whole stamp put together below, not
    /// the GUID alone.
    /// </summary>
    const string Key_BuildGuid = "APP_BUILD_GUID", Key_ClearCaches = EngineAPIWrapper.Application.Key_ClearCaches;

    /// <summary>A new build must not use what an older one left. The game can also ask for a clean start.</summary>
    static IEnumerator ClearOldVersionAppCaches()
    {
        // A change in any part makes another stamp, for instance "guid|1.2|dev|engine" against
        // "guid|1.2|engine" when only the kind of build differs.
        string build = $"{Application.buildGUID}|{EngineAPIWrapper.Application.version}|{(ApplicationWorkingEnv.isDebugBuild ? "dev|" : "")}{Application.engineVersion}";
        // Both must hold to skip the clearing: the same stamp, and no request of 1 or more under
        // Key_ClearCaches.
        if (LocalPrefs.GetString(Key_BuildGuid) == build && LocalPrefs.GetInt(Key_ClearCaches) < 1) yield break;
        ULogFile.Shared.instance.Log("clear old version app caches...");
        WebGameProgressor.Post(GAPoints.Event.BehaviourEntry_ClearOldVersionAppCaches);
        // The file that says "this copy is whole" goes first: a start that is broken off here must not take the rest for whole.
        string copy = ProjectPath.persistentDataPath_StreamingAssets;
        if (Directory.Exists(copy)) Utils.PCall(File.Delete, StringUtils.CombinePath(copy, ProjectPath.VERSION_FILENAME));
        ProjectPath.ResetAssetsTransferredVersion();
        DLLLoader.ClearCache();
        LocalPrefs.DeleteKey(Key_ClearCaches);
        // A copy: each deletion changes the list.
        foreach (string key in LocalPrefsKeyRecorder.GetPlayerPrefsKeys().ToArray())
        {
            // Only keys with the removable prefix go; the rest of the player's settings outlives a
            // new build. The list comes from the recorder that SetupLocalPrefs feeds.
            if (key.StartsWith(LocalPrefsKeyRecorder.RemoveableKeyPrefix, StringComparison.Ordinal)) LocalPrefs.DeleteKey(key);
        }
        SecureStore.DeleteAll(LocalPrefsKeyRecorder.RemoveableKeyPrefix);
        SecureStore.Save();
        if (DefaultResources.ClearCache()) yield return null;
        // A single &, so that the cache folder is emptied even when the bundle copies are not
        // gone. The yields that follow spread the deletions over several frames.
        bool isClean = IsEmpty(BundleCopies.GetROOT()) & Empty(ProjectPath.persistentDataPath + "/__cache__");
        yield return null;
        isClean &= Empty(copy, "Clear old version assets: {0}");
        yield return null;
        if (!isClean) yield break;
        // Written only after all the folders were found empty. When a new build is broken off or
        // fails before this, the old stamp stays and the clearing is done again at the next start.
        LocalPrefs.SetString(Key_BuildGuid, build);
        LocalPrefs.Save();
    }

    /// <summary>False when something could not be deleted; the next start tries again.</summary>
    static bool Empty(string folder, string message = "Clear cache: {0}")
    {
        if (!Directory.Exists(folder)) return true;
        ULogFile.Shared.instance.Log(message, folder);
        FileUtils.RemoveTree(folder, false);
        // The answer comes from the disk itself, after the deletion. An empty folder that still
        // exists counts as clean.
        return IsEmpty(folder);
    }

    static bool IsEmpty(string folder) => !Directory.Exists(folder) || !Directory.EnumerateFileSystemEntries(folder).Any();

    const int DownloadRetries = 3;

    /// <summary>Fetches the list of game servers while the rest loads; whoever needs it first takes it from the run's store.</summary>
    static void _StartPreDownloadingTasks()
    {
        if (!ApplicationWorkingEnv.hasData) return;
        // A login server decides the way: with one, the list is asked for by a POST; without one,
        // it is downloaded from a plain address. The two are never both tried.
        string loginServer = ApplicationWorkingEnvAPI.GetCurrent(false).GetLoginServerURL();
        if (loginServer.Length > 0)
        {
            ULogFile.Shared.instance.Log("Login Server URL: '{0}'", loginServer);
            _WebRequestGameServerList();
            return;
        }
        SimpleDownloader.DownloadFileAsync(ServerListDataHelperAPI.GetServerListURL(), static (url, bytes) =>
        {
            // Null bytes mean a failed download and are logged. An empty answer is dropped
            // silently, so that no reader takes it for a list.
            string text = bytes == null ? "" : Encoding.UTF8.GetString(bytes);
            if (bytes == null) ULogFile.Shared.instance.LogError("Download failed: '{0}'", url);
            else if (text.Length > 0) EngineAPIWrapper.RuntimePrefs.Set(ServerListDownload.CacheKey(url), text);
        }, null, DownloadRetries, null, SimpleDownloader.DefaultTimeout);
    }

    /// <summary>Channels that keep a server list of their own are asked for it.</summary>
    static void _WebRequestGameServerList()
    {
        AuthenticationType type = AuthenticationHelperAPI.current;
        string server = ApplicationWorkingEnvAPI.GetCurrent(false).GetApiServerURL();
        // Without a known and supported sign-in type, or without a server address, nothing is
        // requested and nothing stored.
        if (type == AuthenticationType.Unknown || !AuthenticationHelperAPI.IsSupported(type) || server.Length == 0) return;
        ServerListDataHelperAPI.TrgGetServerChannelIdFromLocalPrefs(out int channel);
        int sdkType = (int)AuthenticationHelperAPI.GetAccountType(type, null, false);
        string version = PatchSystem.GetAppVersion(), url = StringUtils.CombinePath(server, "getServerList");
        // The key holds the address and each value that is sent, so an answer for one channel or
        // version is never taken for another's.
        string key = $"ServerListData.cache[{url}-{sdkType}-{channel}-{version}]";
        // An answer already fetched in this run is not asked for again.
        if (EngineAPIWrapper.RuntimePrefs.HasValue(key)) return;
        using var fields = GlobalDictionary<string, string>.Get();
        fields["sdkType"] = sdkType.ToString();
        fields["channel"] = channel.ToString();
        fields["version"] = version;
        GOA_PostWebRequest.WebPost(url, fields, operation =>
        {
            // A missing operation, a failed request or an empty text leaves the key unset.
            if (operation?.request is { result: WebRequestResult.Success, downloadHandler.text: { Length: > 0 } text }) EngineAPIWrapper.RuntimePrefs.Set(key, text);
        }, toJson: true, withLog: UDebug.enabled);
    }
}
