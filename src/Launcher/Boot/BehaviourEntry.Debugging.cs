/*
 * Decides at start whether the debug consoles are opened, and opens them. InitDebugger takes a
 * debug build as reason enough; otherwise it asks two counters in LocalPrefs and a marker file in
 * the persistent data folder. ActiveIngameDebugConsole can also be called by itself, and writes
 * the same debugEnabled flag, which is held in ApplicationWorkingEnv.
 */
using System.IO;
using Assets.Plugins.Launcher;
using Engine;
using Morvek.Base;

namespace Launcher;

public sealed partial class BehaviourEntry
{
    const string Key_Console = "APP_ENABLE_INGAMEDEBUGCONSOLE", Key_DebugMode = "APP_DEBUGMODE", MarkerFile = "dbgmode";

    public static bool debugEnabled
    {
        get => ApplicationWorkingEnv.debugEnabled;
        set => ApplicationWorkingEnv.debugEnabled = value;
    }

    /// <summary>
    /// Opens the consoles in developers' builds, and in others where somebody at the device asked for them. What a server answers never
    /// does.
    /// </summary>
    void InitDebugger()
    {
        bool isForced = EngineUtils.isDebugBuild;
        if (!isForced)
        {
            int dirty = 0;
            // The single | runs both counters down in the same start, even when the first one
            // already says yes.
            isForced = CheckLocalPrefsCounter(Key_Console, ref dirty, false) | CheckLocalPrefsCounter(Key_DebugMode, ref dirty, true);
            isForced |= File.Exists($"{PersistentPath.persistentDataPath}/{MarkerFile}");
            if (dirty > 0) LocalPrefs.Save();
            if (isForced) ULogFile.Shared.instance.Log("Force active debug-console.");
        }
        if (!isForced) return;
        // Must come before SetupDebugGUI, which returns at once while the flag is off.
        debugEnabled = true;
        SetupDebugGUI();
        InitRemoteConsole();
        ActiveIngameDebugConsole(true);
    }

    /// <summary>Counts down how many more starts a switch holds for.</summary>
    internal static bool CheckLocalPrefsCounter(string key, ref int dirty, bool deleteInvalidKey)
    {
        // A stored 2 becomes 1 and answers true; 1 becomes 0 and still answers true; 0 answers
        // false, and the key is then deleted or left at 0, as deleteInvalidKey says. A missing key
        // answers false and changes nothing.
        if (!LocalPrefs.HasKey(key)) return false;
        int left = LocalPrefs.GetInt(key);
        if (left < 1 && !deleteInvalidKey) return false;
        if (left < 1) LocalPrefs.DeleteKey(key);
        else LocalPrefs.SetInt(key, left - 1);
        dirty++;
        return left >= 1;
    }

    static void InitRemoteConsole()
    {
        if (FindObjectOfType<RemoteConsole>() == null) new GameObject("[RemoteConsole]") { transform = { parent = Root.root } }.AddComponent<RemoteConsole>();
    }

    /// <summary>Shows or hides the console, and switches the console log with it. Tells whether there is a console.</summary>
    public static bool ActiveIngameDebugConsole(bool enable)
    {
        debugEnabled = enable;
        // Hidden consoles are searched too, so one that was switched off is shown again and no
        // second one is made.
        IngameConsole? console = FindObjectOfType<IngameConsole>(true);
        if (console == null && enable && Resources.Load<GameObject>("Default/System/IngameDebugConsole") is { } template)
        {
            GameObject owner = Instantiate(template);
            owner.name = "[IngameDebugConsole]";
            owner.transform.SetParent(Root.root);
            EngineUtils.Reset(owner.transform);
            console = owner.GetComponentInChildren<IngameConsole>(true);
            if (console != null) ULogFile.Shared.instance.Log("IngameDebugConsole has been initialized.");
        }
        if (console == null) return false;
        console.enabled = enable;
        console.gameObject.SetActive(enable);
        return true;
    }
}
