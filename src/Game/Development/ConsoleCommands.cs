/*
 * Answers short commands typed into the console, each a static method that gets its typed name and
 * help text from the ConsoleMethod attribute. The commands stand alone, apart from pause and
 * resume, which share a helper for the time scale. Some change the running game at once; others
 * store a value in LocalPrefs for code that reads it later, and call Save when their changes are
 * complete.
 */
using System;
using System.Globalization;
using System.Text;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.NativeCore;
using Network;
using PlumeGame.Login;

namespace PlumeGame;

/// <summary>What developers can type into the console of a running game. The answers stand in the log.</summary>
public static partial class ConsoleCommands
{
    /// <summary>
    /// Values are stored under these names, so a changed name would no longer find what was saved
    /// under the old one.
    /// </summary>
    const string BuildGuidKey = "APP_BUILD_GUID", NoChannelKey = "APP_FORCE_NO_CHANNELSDK";
    const string LoginHostKey = "LOGINSERVER_IP_OVERRIDE", LoginPortKey = "LOGINSERVER_PORT_OVERRIDE";

    /// <summary>
    /// Looked up at each use, so the commands keep no instance of their own.
    /// </summary>
    static LogFile Log => ULogFile.Shared.instance;

    /// <summary>
    /// Puts the engine's identifier beside the one from EngineAPIWrapper, so that a difference
    /// between them shows in one entry.
    /// </summary>
    [ConsoleMethod("device.guid", "Show device GUID")]
    public static void device_guid() => Log.Log(
        "deviceUniqueIdentifier = {0}\n{1}\ngraphicsDeviceID = {2}", SystemInfo.deviceUniqueIdentifier,
        EngineAPIWrapper.SystemInfo.deviceUniqueIdentifier, SystemInfo.graphicsDeviceID);

    [ConsoleMethod("app.system.encoding", "Show system encoding")]
    public static void app_system_encoding() => Log.Log("systemEncoding: '{0}'", DLLAPI.systemEncoding);

    [ConsoleMethod("app.default.encoding", "Show default encoding")]
    public static void app_default_encoding() => Log.Log("defaultEncoding: '{0}'", Encoding.Default);

    /// <summary>Keeps the wish for builds that carry channels' SDKs.</summary>
    [ConsoleMethod("app.nochannelsdk", "Asks for simulated channel SDKs. Without others in the build it changes nothing")]
    public static void app_nochannelsdk(bool enable)
    {
        // Switching it off deletes the key and doesn't store 0, so afterwards the key is absent,
        // as if it had never been set.
        if (enable) LocalPrefs.SetInt(NoChannelKey, 1);
        else LocalPrefs.DeleteKey(NoChannelKey);
        LocalPrefs.Save();
        Log.Log("app.nochannelsdk {0}: nothing changes on {1}, where all channel SDKs are simulated anyway", enable, Application.platform);
    }

    [ConsoleMethod("app.outdate", "mark application needs to be updated from appstore.")]
    public static void app_outdate() => Login.LoginFlow.DoApplicationNeedToUpdatePrompt();

    [ConsoleMethod("app.showbuildbot", "Show buildbot info")]
    public static void app_showbuildbot()
    {
        if (ApplicationStreamingAssetsLoader.Config.global["buildbot"] is { } info) Log.Log("buildbot info:\n{0}\n", info.ToString(pretty: true));
        else Log.Log("buildbot info not found.");
    }

    [ConsoleMethod("app.removebuildguid", "remove build guid to re-install application on next reboot.")]
    public static void app_remove_build_guid()
    {
        // Without a stored guid nothing is deleted, saved or logged.
        if (!LocalPrefs.HasKey(BuildGuidKey)) return;
        // Read before the key is deleted, since the log line at the end still needs the old value.
        string old = LocalPrefs.GetString(BuildGuidKey, "");
        LocalPrefs.DeleteKey(BuildGuidKey);
        LocalPrefs.Save();
        Log.Log("Remove current build guid: '{0}'", old);
    }

    [ConsoleMethod("app.pause", "Pause application")]
    public static void app_pause() => SetTimeScale(0);

    /// <summary>
    /// Sets the scale to 1 and doesn't go back to the one before the pause: a game that ran at 2
    /// goes on at 1.
    /// </summary>
    [ConsoleMethod("app.resume", "Resume application")]
    public static void app_resume() => SetTimeScale(1);

    /// <summary>Kept for scripts that call it: there is no such monitor.</summary>
    [ConsoleMethod("app.debug.monitor", "Show and Hide a profiler monitor")]
    public static void app_debug_monitor(bool enable) { }

    /// <summary>"host:port", or "ws://host:port". Anything else changes nothing.</summary>
    [ConsoleMethod("game.loginip", "Set the login address after the next startup")]
    public static void game_loginip(string address)
    {
        int colon = address.LastIndexOf(':');
        if (colon < 1 || !ushort.TryParse(address.AsSpan(colon + 1).Trim(), CultureInfo.InvariantCulture, out ushort port))
        {
            Log.LogError("game.loginip: '{0}' is no address; write it as 'host:port' or 'ws://host:port'", address);
            return;
        }
        // The second pair is the one that a login reads.
        foreach (string key in (ReadOnlySpan<string>)[LoginHostKey, LoginFlowBase.PrefsKey_Login_IPOverride])
            LocalPrefs.SetString(key, address[..colon].Trim());
        // Host and port are written only after the whole address has passed the check, so a bad
        // one doesn't leave a new host beside an old port.
        foreach (string key in (ReadOnlySpan<string>)[LoginPortKey, LoginFlowBase.PrefsKey_Login_PortOverride]) LocalPrefs.SetInt(key, port);
        LocalPrefs.Save();
        Debug.Log($"game.loginip: {address}");
    }

    [ConsoleMethod("game.showstack", "Show callstack on main thread")]
    public static void game_showstack() => Log.Log(FunctionCallStack.sharedInstance.Dump(compact: false));

    [ConsoleMethod("game.showcrash", "Show crash reports")]
    public static void game_showcrash()
    {
        // Reports without text are passed by, and with no reports at all the command logs nothing.
        foreach (CrashReport report in CrashReports.All)
        {
            if (report.text.Length > 0) Log.Log("crash time: {0}\n\n{1}\n", report.time, report.text);
        }
    }

    [ConsoleMethod("game.postprogress", "Post game progress action")]
    public static void game_postprogress(string actionId)
    {
        // The id arrives as text, so input such as "12a", or a number too big for an int, ends in
        // a log line and posts nothing.
        if (int.TryParse(actionId, CultureInfo.InvariantCulture, out int action)) WebGameProgressorAPI.Post(action, null, false, true);
        else Log.LogError("parse number failed: '{0}'", actionId);
    }

    [ConsoleMethod("net.disconnect", "Disconnect networker.")]
    public static void net_disconnect()
    {
        // The check has to come first, because the "!" on sharedInstance relies on it. With
        // clearConnectionInfo false the call asks for the connection info to be kept.
        if (Networker.valid) Networker.sharedInstance!.Disconnect(notify: true, clearConnectionInfo: false);
        else Log.Log("[ConsoleMethod] net.disconnect failed.");
    }

    /// <summary>
    /// Pause and resume both come through here, so each of them leaves the new scale in the log.
    /// </summary>
    static void SetTimeScale(float scale)
    {
        Time.timeScale = scale;
        Log.Log("Time.timeScale = {0}", scale);
    }
}
