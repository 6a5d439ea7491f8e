using System;
using System.Runtime.InteropServices;
using Morvek.Base;

namespace Morvek.NativeCore;

/// <summary>The library's memory, errors and locale. Others fetch the table by the name of this class; its order is part of the contract.</summary>
public static unsafe class NativeCommon
{
    static NativeCommon() => ULogFile.Shared.instance.Log("NativeCommon Setup.");

    public static object[] GetInterfaces() =>
    [
        new Func<int, nint>(DLLAPI.crt_malloc),
        new Action<nint>(DLLAPI.crt_free),
        new Action(DLLAPI.Morvek_DebugBreak),
        new Action(DLLAPI.Morvek_CrashMe),
        new Func<string, string>(DLLAPI.Morvek_MD5File),
        new Func<int>(DLLAPI.crt_errno),
        new Func<string>(DLLAPI.crt_strerror),
        new Func<string, SValue, Func<nint, SValue, SValue>, SValue>(MarshalStringCall),
    ];

    public static string PtrToStringAnsi(nint ptr) => Marshal.PtrToStringUTF8(ptr) ?? "";

    /// <summary>Null asks for the locale, "" takes the environment's; "" comes back when the library refuses.</summary>
    public static string crt_setlocale(int category, string? locale)
    {
        using var name = new Utf8Argument(locale);
        return PtrToStringAnsi(DLLAPI.crt_setlocale(category, name.Pointer));
    }

    /// <summary>For callers that hold nothing but untyped functions.</summary>
    public static SValue MarshalStringCall(string str, SValue ctx, Func<nint, SValue, SValue> func) => DLLAPI.MarshalStringCall(str, ctx, func);
}
