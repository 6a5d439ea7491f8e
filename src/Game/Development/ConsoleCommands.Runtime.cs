/*
 * Gives the console commands that probe the running game: calls into native code and the C
 * library, counts of what is held in memory, frame and allocation figures, and the debug mode
 * switch. Most commands write their answer to the log, while the figures are returned as text. The
 * static fields carry the frame and allocation measurements from one call to the next, so each
 * answer covers the span since the last. Debug mode is also stored in LocalPrefs, and its
 * inspector object is found again by name.
 */
using System;
using System.Globalization;
using System.Linq;
using System.Runtime.InteropServices;
using Engine;
using Launcher;
using Morvek.Base;
using Morvek.Core;
using Morvek.Modules.NativePlugins;
using Morvek.NativeCore;
using NativeLua;
using ZUVovadar;
using static NativeLua.LuaDLL;

namespace PlumeGame;

// The native library's own functions, and the phone's code.
partial class ConsoleCommands
{
    /// <summary>
    /// Bytes in the target buffer of crt_wcstombs, one of which is kept back from the call.
    /// </summary>
    const int WideTextRoom = 1024;

    public const string RemoteDebuggerName = "RemoteInspectorServer";

    const string DebugModeKey = "APP_DEBUGMODE", ConsoleKey = "APP_ENABLE_INGAMEDEBUGCONSOLE";

    /// <summary>
    /// The position is the number handed to the native setlocale, LC_ALL as 0 up to LC_TIME as 5,
    /// so the order must not change.
    /// </summary>
    static readonly string[] s_localeCategories = ["LC_ALL", "LC_COLLATE", "LC_CTYPE", "LC_MONETARY", "LC_NUMERIC", "LC_TIME"];

    static readonly Action s_watchFrames = static () => s_longestFrame = MathF.Max(s_longestFrame, Time.unscaledDeltaTime);
    /// <summary>
    /// In seconds, and set back to 0 whenever it is asked for.
    /// </summary>
    static float s_longestFrame;
    static bool s_isWatching;
    /// <summary>
    /// The process total at the previous call, not the difference.
    /// </summary>
    static long s_allocated;

    /// <summary>Without native code on this platform, the text is sent back by the game itself.</summary>
    [ConsoleMethod("native.echo", "Sends a text to the phone's own code, and shows what comes back")]
    public static void native_echo(string text)
    {
        NativePluginsCentral central = NativePluginsCentral.sharedInstance!;
        NativeCallRequest call = central.CreateRequest();
        call.methodName = "echo";
        call.SetArg("content", text);
        // Both handlers are in place before the request is posted, so an answer cannot come ahead
        // of them.
        call.onFinish = static call => Log.Log("native.echo -> '{0}'", call.TryGetRVal("content", out string? answer) ? answer : "");
        call.onTimeout = static _ => Log.Log("native.echo: no answer");
        call.MakeCallArgsJSON();
        central.PostRequest(call, 0);
    }

    [ConsoleMethod("native.simulate", "Shows the way of a call that the phone's own code answers late, or not in time")]
    public static void native_simulate() => NativePluginsCentral.sharedInstance!._NativeCallSimulate(null, null, null);

    [ConsoleMethod("crt.errno", "system call to c function 'errno'")]
    public static void crt_errno() => Log.Log("errno: '{0}'", DLLAPI.crt_errno());

    [ConsoleMethod("crt.strerror", "system call to c function 'strerror'")]
    public static void crt_strerror() => Log.Log("strerror: '{0}'", DLLAPI.crt_strerror());

    /// <param name="locale">"NULL" asks for the current one.</param>
    [ConsoleMethod("crt.setlocale", "system call to c function 'setlocale'")]
    public static void crt_setlocale(string category, string locale)
    {
        if (category.Length == 0) return;
        category = category.Trim().ToUpperInvariant();
        string? wanted = locale.Trim();
        // In C, a null locale makes setlocale report the current one without changing it.
        if (wanted.Equals("NULL", StringComparison.OrdinalIgnoreCase)) wanted = null;
        // An unknown category gives -1; the native function is then not called, and the log shows
        // an empty result.
        int number = Array.IndexOf(s_localeCategories, category);
        Log.Log("setlocale( {0}, '{1}' ) -> '{2}'", category, wanted ?? "NULL", number < 0 ? "" : NativeCommon.crt_setlocale(number, wanted));
    }

    [ConsoleMethod("crt.wcstombs", "system call to c function 'wcstombs'")]
    public static unsafe void crt_wcstombs(string str)
    {
        if (str.Length == 0) return;
        byte[] bytes = new byte[WideTextRoom];
        int count;
        // Both arrays are pinned, because the garbage collector could otherwise move them while
        // native code uses their addresses.
        fixed (char* source = str)
        fixed (byte* target = bytes)
        {
            // At most 1023 bytes are written, so the last byte of the new array stays 0.
            count = DLLAPI.crt_wcstombs((nint)target, (nint)source, WideTextRoom - 1);
        }
        // The bytes are listed only for 1 to 1022. A character that cannot be converted gives -1,
        // and 1023 means the room was used up, so the text may be cut off.
        Log.Log("wcstombs( '{0}' ) -> {1}, ({2})", str, count, count is >= 1 and < WideTextRoom - 1 ? Describe(bytes.AsSpan(0, count)) : "");
    }

    /// <summary>The first character. NUL alone resets the library's state.</summary>
    [ConsoleMethod("crt.wctomb", "system call to c function 'wctomb'")]
    public static unsafe void crt_wctomb(string str)
    {
        if (str.Length == 0) return;
        if (str == "\0")
        {
            // With no target the C function writes nothing; its result tells whether the encoding
            // has shift states.
            Log.Log("wctomb( NULL, '\0' ) -> {0}", DLLAPI.crt_wctomb(0, '\0'));
            return;
        }
        // MB_LEN_MAX is the most bytes that one character takes in any locale, so one conversion
        // fits.
        Span<byte> bytes = stackalloc byte[DLLAPI.CRT.MB_LEN_MAX];
        // Stack memory does not move, so no pinning is needed. Only one UTF-16 unit is sent: of a
        // character outside the basic plane, that is the first half.
        int count = DLLAPI.crt_wctomb((nint)System.Runtime.CompilerServices.Unsafe.AsPointer(ref MemoryMarshal.GetReference(bytes)), str[0]);
        // A failed conversion gives -1, which is raised to 0 so that the slice is empty instead of
        // throwing.
        Log.Log("wctomb( mb, '{0}' ) -> {1}, ({2})", str[0], count, Describe(bytes[..Math.Max(count, 0)]));
    }

    /// <summary>
    /// Byte 0x41 becomes 0x41('A'); from 0x80 on a byte is no character by itself, so 0xe4 becomes
    /// 0xe4('?').
    /// </summary>
    static string Describe(ReadOnlySpan<byte> bytes) =>
        string.Join(',', bytes.ToArray().Select(static value => $"0x{value:x}('{(value < 0x80 ? (char)value : '?')}')"));

    // What the game holds at this moment: figures that must not grow while somebody plays on.

    /// <summary>Each line has a name and a number. What nobody uses any more is collected first.</summary>
    [ConsoleMethod("counts", "Counts the memory, objects, assets, sounds and Lua values that the game holds")]
    public static string Count()
    {
        // Both stay 0 while there is no Lua state, and their lines still appear.
        int luaValues = 0, luaKilobytes = 0;
        if (LuaTasker.GetLuaMainThread() is var L and not 0)
        {
            // A full collection before the readings, so that garbage awaiting its turn does not
            // look like growth.
            lua_gc(L, LUA_GCCOLLECT, 0);
            luaKilobytes = lua_gc(L, LUA_GCCOUNT, 0);
            // The length of the registry, where luaL_ref keeps its references. Freed slots are
            // reused and not cut off, so this shows the height reached more than the number in
            // use.
            luaValues = (int)lua_rawlen(L, LUA_REGISTRYINDEX);
        }
        GC.Collect();
        // Includes sources on inactive objects; the array serves both the count of playing sounds
        // and the total.
        AudioSource[] sounds = EngineObject.FindObjectsOfType<AudioSource>(inactive: true);
        (string Name, long Count)[] counts =
        [
            ("heap kilobytes", GC.GetTotalMemory(forceFullCollection: true) / 1024),
            ("objects", EngineObject.FindObjectsOfType<Transform>(inactive: true).Length),
            ("pooled objects", PoolManager.Pools.Values.Sum(static pool => pool.TotalInstanceCount)),
            ("bundles", AssetBundle.All.Length),
            ("assets", AssetMemoryRecordsManager.sharedInstance?.loadedAssets.Count ?? 0),
            ("sounds", sounds.Count(static sound => sound.isPlaying)),
            ("sound sources", sounds.Length),
            ("Lua kilobytes", luaKilobytes),
            ("Lua references", luaValues),
        ];
        // Names may contain spaces, as in "pooled objects 12", so a reader must take the number
        // after the last space.
        return string.Join('\n', counts.Select(static count => $"{count.Name} {count.Count}"));
    }

    // Whether the game runs without a stall, and leaves nothing to the garbage collector that could cause one.

    [ConsoleMethod("slowest", "Tells how many milliseconds the longest frame took since this was asked the last time")]
    public static string TellSlowestFrame()
    {
        const int MillisecondsPerSecond = 1000;
        // The || keeps the watcher from being registered twice. Before the first call nothing is
        // measured, so that call only starts the watch.
        s_isWatching = s_isWatching || EngineUtils.RegisterGlobalPreUpdate(s_watchFrames, 0);
        (float longest, s_longestFrame) = (s_longestFrame, 0);
        // 0.0334 seconds gives "33.4", with a point whatever the device's language.
        return (longest * MillisecondsPerSecond).ToString("0.0", CultureInfo.InvariantCulture);
    }

    [ConsoleMethod("frames", "Tells how many frames there were since the start")]
    public static string TellFrames() => Time.frameCount.ToString(CultureInfo.InvariantCulture);

    [ConsoleMethod("garbage", "Tells how many bytes were allocated, on all threads, since this was asked the last time")]
    public static string TellGarbage()
    {
        long before = s_allocated;
        // The precise total is slower to get, but includes what threads have allocated from their
        // current blocks.
        s_allocated = GC.GetTotalAllocatedBytes(precise: true);
        return (s_allocated - before).ToString(CultureInfo.InvariantCulture);
    }

    /// <summary>It stays on for the next starts.</summary>
    [ConsoleMethod("app.dbgmode", "Active debug mode with an in-game-console")]
    public static void app_dbgmode(bool enable)
    {
        UDebug.enabled = enable;
        ABMApi.SetDebugMode(enable);
        BehaviourEntry.ActiveIngameDebugConsole(enable);
        if (enable)
        {
            // The count is above 0 while debug mode is stored as on: 2 when nothing was stored, 1
            // after a stored 0, and one more for each repeated switch-on.
            int count = LocalPrefs.GetInt(ConsoleKey, 1) + 1;
            LocalPrefs.SetInt(DebugModeKey, 1);
            LocalPrefs.SetInt(ConsoleKey, count);
            LocalPrefs.Save();
            Log.Log("active debug mode. console ref: {0}", count);
            EngineUtils.RequireComponent<GOU_RemoteFileReceiver>(Root.node);
        }
        else if (LocalPrefs.HasKey(DebugModeKey) || LocalPrefs.GetInt(ConsoleKey, 0) > 0)
        {
            // Set to 0 and not deleted, so the default 1 above no longer applies at the next
            // switch-on.
            LocalPrefs.SetInt(ConsoleKey, 0);
            LocalPrefs.DeleteKey(DebugModeKey);
            LocalPrefs.Save();
            Log.Log("deactive debug mode.");
        }
        bool isInspected = SwitchInspector(enable);
        GameObject? smoother = GOU_FrameActionSmoother.Ensure()?.gameObject;
        // Settings beside the smoother go first; those on Root.node are used when it has none.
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
            // Disabling keeps the object, which the next switch-on then destroys and replaces.
            if (old != null && old.TryGetComponent(out RemoteConsole? running)) running.enabled = false;
            return false;
        }
        if (old != null)
        {
            // Gone at once and not at the end of the frame, so no two inspectors exist side by
            // side.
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
        // Find above looks for this name directly below Root.root, so without the name or the
        // parent a later call would miss the object.
        made.name = RemoteDebuggerName;
        made.transform.SetParent(Root.root);
        // Assigns and yields true in one step; a template without the component gives false.
        return made.TryGetComponent(out RemoteConsole? console) && (console.enabled = true);
    }
}
