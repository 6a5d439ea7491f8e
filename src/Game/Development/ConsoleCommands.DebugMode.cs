/*
 * Switches debug mode in the running game and stores the choice in LocalPrefs for later starts.
 * app_dbgmode sets the switches first, then the stored keys, then has SwitchInspector rebuild or
 * stop the remote inspector, and last shows or hides the frame rate. The inspector is known only
 * by its name below Root.root, which is how a later call finds it again.
 */
using Engine;
using Launcher;
using Morvek.Base;
using Morvek.Core;
using ZUVovadar;

namespace PlumeGame;

partial class ConsoleCommands
{
    public const string RemoteDebuggerName = "RemoteInspectorServer";

    const string DebugModeKey = "APP_DEBUGMODE", ConsoleKey = "APP_ENABLE_INGAMEDEBUGCONSOLE";

    /// <summary>It stays on for the next starts.</summary>
    [ConsoleMethod("app.dbgmode", "Active debug mode with an in-game-console")]
    public static void app_dbgmode(bool enable)
    {
        UDebug.enabled = enable;
        ABMApi.SetDebugMode(enable);
        BehaviourEntry.ActiveIngameDebugConsole(enable);
        if (enable)
        {
            // With nothing stored, the default 1 makes this 2; after a switch-off stored 0, it is
            // 1.
            int count = LocalPrefs.GetInt(ConsoleKey, 1) + 1;
            LocalPrefs.SetInt(DebugModeKey, 1);
            LocalPrefs.SetInt(ConsoleKey, count);
            LocalPrefs.Save();
            Log.Log("active debug mode. console ref: {0}", count);
            EngineUtils.RequireComponent<GOU_RemoteFileReceiver>(Root.node);
        }
        else if (LocalPrefs.HasKey(DebugModeKey) || LocalPrefs.GetInt(ConsoleKey, 0) > 0)
        {
            // Reached only when something is stored as on, so switching off twice writes nothing
            // the second time.
            LocalPrefs.SetInt(ConsoleKey, 0);
            LocalPrefs.DeleteKey(DebugModeKey);
            LocalPrefs.Save();
            Log.Log("deactive debug mode.");
        }
        bool isInspected = SwitchInspector(enable);
        GameObject? smoother = GOU_FrameActionSmoother.Ensure()?.gameObject;
        GOU_TargetFrameRateSettings? settings = smoother?.GetComponent<GOU_TargetFrameRateSettings>() ?? Root.node?.GetComponent<GOU_TargetFrameRateSettings>();
        if (settings != null) settings.showFPS = enable;
        Log.Log("{0} active = {1}", RemoteDebuggerName, isInspected);
    }

    /// <summary>A new one each time, in case the old one got stuck. Tells whether it works now.</summary>
    static bool SwitchInspector(bool enable)
    {
        Transform? old = Root.root?.Find(RemoteDebuggerName);
        if (!enable)
        {
            // Only the component stops; the object stays until the next switch-on replaces it.
            if (old != null && old.TryGetComponent(out RemoteConsole? running)) running.enabled = false;
            return false;
        }
        if (old != null)
        {
            EngineObject.DestroyImmediate(old.gameObject);
            Log.Log("Destroy: {0}", RemoteDebuggerName);
        }
        Log.Log("Load {0}...", RemoteDebuggerName);
        if (Resources.Load<GameObject>("Default/System/" + RemoteDebuggerName) is not { } template)
        {
            Log.Log("Load {0} failed.", RemoteDebuggerName);
            return false;
        }
        GameObject made = EngineObject.Instantiate(template);
        // The next Find needs this name, and the parent set below.
        made.name = RemoteDebuggerName;
        made.transform.SetParent(Root.root);
        // The single = is meant: it enables the console and yields true, so false means the
        // template has no RemoteConsole.
        return made.TryGetComponent(out RemoteConsole? console) && (console.enabled = true);
    }
}
