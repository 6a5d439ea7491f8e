using System;
using System.IO;
using System.Net;
using Assets.Plugins.Launcher;
using Engine;
using Morvek.Base;
using Morvek.Core;
using ZUVovadar;

namespace Launcher;

/// <summary>The consoles for developers: one in the game's picture, and one that other machines reach.</summary>
static class DebugConsoles
{
    const string Key_Console = "APP_ENABLE_INGAMEDEBUGCONSOLE", Key_DebugMode = "APP_DEBUGMODE", MarkerFile = "dbgmode";
    const int ProbeAction = 0;
    const float ProbeTimeout = 4;

    /// <summary>
    /// Opens the consoles in developers' builds, and in others where somebody at the device asked for them. What a server answers never
    /// does. A build that is being measured has none of them, since they would be measured too.
    /// </summary>
    internal static void Open(BehaviourEntry entry)
    {
        if (IsProfiled())
        {
            ULogFile.Shared.instance.Log("Use ProfilerSDK, UDebug.Logger is disabled.");
            BehaviourEntry.debugEnabled = false;
            return;
        }
        if (EngineUtils.isDebugBuild || IsDebuggingAskedFor()) OpenConsoles(entry);
        else AskForInternalEnv();
        InitRemoteConsole();
    }

    /// <summary>The tools that measure games announce themselves by a type, or by an object in the first scene.</summary>
    static bool IsProfiled() =>
        UDebug.profilerEnabled
        || Utils.FindTypeInAssembly("UPRProfiler.Common.UPROpen", EngineUtils.Assembly_Host) != null
        || GameObject.Find("UWA_Launcher") != null
        || Array.Exists(SceneManager.GetActiveScene().GetRootGameObjects(), static root => root.activeInHierarchy && IsOfProfiler(root.name));

    static bool IsOfProfiler(string name) => name.StartsWith("UWA_", StringComparison.OrdinalIgnoreCase);

    /// <summary>Whether a command has asked for the consoles for some starts, or a file on the device asks for them.</summary>
    static bool IsDebuggingAskedFor()
    {
        int dirty = 0;
        bool isAskedFor = CheckLocalPrefsCounter(Key_Console, ref dirty, false) | CheckLocalPrefsCounter(Key_DebugMode, ref dirty, true);
        isAskedFor |= File.Exists($"{PersistentPath.persistentDataPath}/{MarkerFile}");
        if (dirty > 0) LocalPrefs.Save();
        if (isAskedFor) ULogFile.Shared.instance.Log("Force active debug-console.");
        return isAskedFor;
    }

    /// <summary>Counts down how many more starts a switch holds for.</summary>
    internal static bool CheckLocalPrefsCounter(string key, ref int dirty, bool deleteInvalidKey)
    {
        if (!LocalPrefs.HasKey(key)) return false;
        int left = LocalPrefs.GetInt(key);
        if (left < 1 && !deleteInvalidKey) return false;
        if (left < 1) LocalPrefs.DeleteKey(key);
        else LocalPrefs.SetInt(key, left - 1);
        dirty++;
        return left >= 1;
    }

    static void OpenConsoles(BehaviourEntry entry)
    {
        BehaviourEntry.debugEnabled = true;
        entry.SetupDebugGUI();
        EngineAPIWrapper.Application.isInternalEnv = true;
        ApplicationWorkingEnv.EnsureInternalDevEnv(true);
        ShowIngameConsole(true);
    }

    /// <summary>Only the developers' network reaches their collector. A device there uses their data, but gets no console by that.</summary>
    static void AskForInternalEnv() => WebGameProgressor.RPost(ProbeAction, ProbeTimeout, WebGameProgressor.URLDefault, true, true, null, static (_, answer) =>
    {
        (HttpStatusCode code, string text) = answer;
        if (code is 0 or HttpStatusCode.Processing) return;
        bool isInside = code == HttpStatusCode.OK && text.Equals(WebGameProgressor.ResultOK, StringComparison.OrdinalIgnoreCase);
        if (isInside || code != HttpStatusCode.OK) EngineAPIWrapper.Application.isInternalEnv = isInside;
    });

    /// <summary>Adds the console for other machines. It decides itself whether it may listen.</summary>
    static void InitRemoteConsole()
    {
        if (!RemoteConsole.isAllowed || EngineObject.FindObjectOfType<RemoteConsole>() != null) return;
        RemoteConsole? console = AddTool<RemoteConsole>("RemoteInspectorServer", "RemoteInspectorServer");
        ULogFile.Shared.instance.Log("{0} has{1} been initialized.", "RemoteInspectorServer", console != null ? "" : "'t");
    }

    /// <summary>Shows or hides the console, and switches the console log with it. Tells whether there is a console.</summary>
    internal static bool ShowIngameConsole(bool enable)
    {
        BehaviourEntry.debugEnabled = enable;
        if (enable) CommandRunner.isAllowed = true;
        IngameConsole? console = EngineObject.FindObjectOfType<IngameConsole>(true);
        if (console == null && enable)
        {
            console = AddTool<IngameConsole>("IngameDebugConsole", "[IngameDebugConsole]");
            if (console != null) ULogFile.Shared.instance.Log("IngameDebugConsole has been initialized.");
        }
        if (console == null) return false;
        EngineUtils.RequireComponent<GOU_CustomTag>(console.gameObject)!.customTag = "IngameDebugConsole";
        console.enabled = enable;
        console.gameObject.SetActive(enable);
        return true;
    }

    static T? AddTool<T>(string template, string name) where T : Component
    {
        if (Resources.Load<GameObject>("Default/System/" + template) is not { } found) return null;
        GameObject tool = EngineObject.Instantiate(found);
        tool.name = name;
        tool.transform.SetParent(Root.root);
        EngineUtils.Reset(tool.transform);
        return tool.GetComponentInChildren<T>(true);
    }
}
