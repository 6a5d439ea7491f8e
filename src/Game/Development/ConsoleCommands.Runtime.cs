using System;
using System.Linq;
using System.Runtime.InteropServices;
using Engine;
using Morvek.Modules.NativePlugins;
using Morvek.NativeCore;

namespace PlumeGame;

// The native library's own functions, and the phone's code.
partial class ConsoleCommands
{
    const int WideTextRoom = 1024;

    static readonly string[] s_localeCategories = ["LC_ALL", "LC_COLLATE", "LC_CTYPE", "LC_MONETARY", "LC_NUMERIC", "LC_TIME"];

    /// <summary>Where there is no such code, the text comes back by itself.</summary>
    [ConsoleMethod("native.echo", "Sends a text to the phone's own code, and shows what comes back")]
    public static void native_echo(string text)
    {
        NativePluginsCentral central = NativePluginsCentral.sharedInstance!;
        NativeCallRequest call = central.CreateRequest();
        call.methodName = "echo";
        call.SetArg("content", text);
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
        if (wanted.Equals("NULL", StringComparison.OrdinalIgnoreCase)) wanted = null;
        int number = Array.IndexOf(s_localeCategories, category);
        Log.Log("setlocale( {0}, '{1}' ) -> '{2}'", category, wanted ?? "NULL", number < 0 ? "" : NativeCommon.crt_setlocale(number, wanted));
    }

    [ConsoleMethod("crt.wcstombs", "system call to c function 'wcstombs'")]
    public static unsafe void crt_wcstombs(string str)
    {
        if (str.Length == 0) return;
        byte[] bytes = new byte[WideTextRoom];
        int count;
        fixed (char* source = str)
        fixed (byte* target = bytes)
        {
            count = DLLAPI.crt_wcstombs((nint)target, (nint)source, WideTextRoom - 1);
        }
        Log.Log("wcstombs( '{0}' ) -> {1}, ({2})", str, count, count is >= 1 and < WideTextRoom - 1 ? Describe(bytes.AsSpan(0, count)) : "");
    }

    /// <summary>The first character. NUL alone resets the library's state.</summary>
    [ConsoleMethod("crt.wctomb", "system call to c function 'wctomb'")]
    public static unsafe void crt_wctomb(string str)
    {
        if (str.Length == 0) return;
        if (str == "\0")
        {
            Log.Log("wctomb( NULL, '\0' ) -> {0}", DLLAPI.crt_wctomb(0, '\0'));
            return;
        }
        Span<byte> bytes = stackalloc byte[DLLAPI.CRT.MB_LEN_MAX];
        int count = DLLAPI.crt_wctomb((nint)System.Runtime.CompilerServices.Unsafe.AsPointer(ref MemoryMarshal.GetReference(bytes)), str[0]);
        Log.Log("wctomb( mb, '{0}' ) -> {1}, ({2})", str[0], count, Describe(bytes[..Math.Max(count, 0)]));
    }

    static string Describe(ReadOnlySpan<byte> bytes) => string.Join(',', bytes.ToArray().Select(static value => $"0x{value:x}('{(value < 0x80 ? (char)value : '?')}')"));
}
