using System;
using System.Collections;
using System.IO;
using System.Linq;
using Assets.Plugins.Launcher;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Localization;
using PlumeGame;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;

namespace Launcher;

/// <summary>A new build must not use what an older one left. The game can also ask for a clean start.</summary>
static class OldCaches
{
    const string Key_BuildGuid = "APP_BUILD_GUID", Key_ClearCaches = EngineAPIWrapper.Application.Key_ClearCaches;

    /// <summary>Whether the copy was empty at the start. What another game has written since then is not old.</summary>
    static bool s_wasEmpty;

    static string EngineCopies => ProjectPath.persistentDataPath + "/__cache__";

    /// <summary>Whether what lies on the device was written by this very build.</summary>
    internal static bool AreOfThisBuild => LocalPrefs.GetString(Key_BuildGuid).StartsWith(Application.buildGUID + "|", StringComparison.Ordinal);

    /// <summary>To be called before anything is written and before the preferences are read.</summary>
    internal static void Look() => s_wasEmpty = IsEmpty(ProjectPath.persistentDataPath_StreamingAssets) && IsEmpty(EngineCopies);

    internal static IEnumerator ClearOldVersionAppCaches()
    {
        // What another game of this build has just cleared and filled again is not old.
        IDisposable? turn;
        while ((turn = FolderTurn.Try(EngineCopies)) == null) yield return null;
        using (turn)
        {
            PlayerPrefs.Refresh();
            for (IEnumerator clearing = Clear(); clearing.MoveNext();) yield return clearing.Current;
        }
    }

    static IEnumerator Clear()
    {
        string kind = ApplicationWorkingEnv.isDebugBuild ? "dev|" : "";
        string build = $"{Application.buildGUID}|{EngineAPIWrapper.Application.version}|{kind}{Application.engineVersion}";
        if (LocalPrefs.GetString(Key_BuildGuid) == build && LocalPrefs.GetInt(Key_ClearCaches) < 1) yield break;
        ULogFile.Shared.instance.Log("clear old version app caches...");
        WebGameProgressor.Post(GAPoints.Event.BehaviourEntry_ClearOldVersionAppCaches);
        string copy = ProjectPath.persistentDataPath_StreamingAssets;
        if (!s_wasEmpty) ForgetCopy();
        ProjectPath.ResetAssetsTransferredVersion();
        DeleteRemovablePreferences();
        bool isClean = true;
        if (!s_wasEmpty)
        {
            DLLLoader.ClearCache();
            if (DefaultResources.ClearCache()) yield return null;
            isClean = IsEmpty(BundleCopies.GetROOT()) & Empty(EngineCopies);
            yield return null;
            isClean &= Empty(copy, "Clear old version assets: {0}");
            ReadSettingsAgain();
        }
        yield return null;
        if (!isClean) yield break;
        LocalPrefs.SetString(Key_BuildGuid, build);
        LocalPrefs.Save();
    }

    /// <summary>Takes back all data that updates have brought, before any of it is read.</summary>
    internal static void ClearData()
    {
        ForgetCopy();
        Empty(ProjectPath.persistentDataPath_StreamingAssets);
        Empty(EngineCopies);
    }

    /// <summary>The file that says "this copy is whole" goes first: a start that is broken off here must not take the rest for whole.</summary>
    static void ForgetCopy()
    {
        string copy = ProjectPath.persistentDataPath_StreamingAssets;
        if (Directory.Exists(copy)) Utils.PCall(File.Delete, StringUtils.CombinePath(copy, ProjectPath.VERSION_FILENAME));
    }

    /// <summary>The start has read those of the last build: its languages, region and list of modules.</summary>
    static void ReadSettingsAgain()
    {
        if (Config.RemoveAllNonBuiltinConfigs() == 0) return;
        Locale.Initialize();
        ApplicationWorkingEnv.Reset();
        ApplicationWorkingEnv.Create();
    }

    static void DeleteRemovablePreferences()
    {
        LocalPrefs.DeleteKey(Key_ClearCaches);
        // A copy: each deletion changes the list.
        foreach (string key in LocalPrefsKeyRecorder.GetPlayerPrefsKeys().ToArray())
        {
            if (key.StartsWith(LocalPrefsKeyRecorder.RemoveableKeyPrefix, StringComparison.Ordinal)) LocalPrefs.DeleteKey(key);
        }
        SecureStore.DeleteAll(LocalPrefsKeyRecorder.RemoveableKeyPrefix);
        SecureStore.Save();
    }

    /// <summary>False when something could not be deleted; the next start tries again.</summary>
    static bool Empty(string folder, string message = "Clear cache: {0}")
    {
        if (!Directory.Exists(folder)) return true;
        ULogFile.Shared.instance.Log(message, folder);
        FileUtils.RemoveTree(folder, false);
        return IsEmpty(folder);
    }

    static bool IsEmpty(string folder) => !Directory.Exists(folder) || !Directory.EnumerateFileSystemEntries(folder).Any();
}
