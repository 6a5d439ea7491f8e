using Engine;
using Launcher;
using Morvek.Base;
using Morvek.Core;
using ZUVovadar;

namespace PlumeGame;

partial class ConsoleCommands
{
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
            int count = LocalPrefs.GetInt(ConsoleKey, 1) + 1;
            LocalPrefs.SetInt(DebugModeKey, 1);
            LocalPrefs.SetInt(ConsoleKey, count);
            LocalPrefs.Save();
            Log.Log("active debug mode. console ref: {0}", count);
        }
        else if (LocalPrefs.HasKey(DebugModeKey) || LocalPrefs.GetInt(ConsoleKey, 0) > 0)
        {
            LocalPrefs.SetInt(ConsoleKey, 0);
            LocalPrefs.DeleteKey(DebugModeKey);
            LocalPrefs.Save();
            Log.Log("deactive debug mode.");
        }
        GameObject? smoother = GOU_FrameActionSmoother.Ensure()?.gameObject;
        GOU_TargetFrameRateSettings? settings = smoother?.GetComponent<GOU_TargetFrameRateSettings>() ?? Root.node?.GetComponent<GOU_TargetFrameRateSettings>();
        if (settings != null) settings.showFPS = enable;
    }
}
