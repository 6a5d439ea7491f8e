using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text;
using Morvek.Base;

namespace Morvek.NativeCore;

/// <summary>Reads JSON as events, without building a tree. Others fetch the table by the name of this class.</summary>
public static unsafe class JSONHelper
{
    static object[]? s_api;

    public static object[] GetInterfaces() => s_api ??=
    [
        new Func<string, IJsonHandler, JsonHandlerCallbackMask, bool>(Morvek_JSONParseFromFile),
        new Func<string, IJsonHandler, JsonHandlerCallbackMask, bool>(Morvek_JSONParseFromString),
    ];

    /// <summary>False for a document that is not valid, and when the handler ended the reading.</summary>
    public static bool Morvek_JSONParseFromFile(string path, IJsonHandler handler, JsonHandlerCallbackMask mask) =>
        Parse(path, handler, mask, DLLAPI.Morvek_JSONParseFromFile);

    public static bool Morvek_JSONParseFromString(string source, IJsonHandler handler, JsonHandlerCallbackMask mask) =>
        Parse(source, handler, mask, DLLAPI.Morvek_JSONParseFromString);

    static bool Parse(string text, IJsonHandler handler, JsonHandlerCallbackMask mask, Func<string, nint, int> parse)
    {
        var handle = GCHandle.Alloc(handler);
        try
        {
            _Handler record = MakeHandler(GCHandle.ToIntPtr(handle), mask);
            return parse(text, (nint)(&record)) != 0;
        }
        finally
        {
            handle.Free();
        }
    }

    /// <summary>A function for each event; one that is null is not wanted.</summary>
    [StructLayout(LayoutKind.Sequential)]
    internal struct _Handler
    {
        internal nint _ctx;
        internal delegate* unmanaged[Cdecl]<nint, int> _on_Null;
        internal delegate* unmanaged[Cdecl]<nint, int, int> _on_Boolean, _on_Int;
        internal delegate* unmanaged[Cdecl]<nint, uint, int> _on_UInt;
        internal delegate* unmanaged[Cdecl]<nint, long, int> _on_Int64;
        internal delegate* unmanaged[Cdecl]<nint, ulong, int> _on_UInt64;
        internal delegate* unmanaged[Cdecl]<nint, double, int> _on_Double;
        internal nint _on_RawNumber;
        internal delegate* unmanaged[Cdecl]<nint, byte*, uint, uint, int> _on_String;
        internal delegate* unmanaged[Cdecl]<nint, int> _on_StartObject;
        internal delegate* unmanaged[Cdecl]<nint, byte*, uint, uint, int> _on_Key;
        internal delegate* unmanaged[Cdecl]<nint, uint, int> _on_EndObject;
        internal delegate* unmanaged[Cdecl]<nint, int> _on_StartArray;
        internal delegate* unmanaged[Cdecl]<nint, uint, int> _on_EndArray;
    }

    internal static _Handler MakeHandler(nint ctx, JsonHandlerCallbackMask mask)
    {
        bool Wants(JsonHandlerCallbackMask kind) => (mask & kind) != 0;
        var handler = new _Handler { _ctx = ctx };
        if (Wants(JsonHandlerCallbackMask.OnNull)) handler._on_Null = &TakeNull;
        if (Wants(JsonHandlerCallbackMask.OnBoolean)) handler._on_Boolean = &TakeBoolean;
        if (Wants(JsonHandlerCallbackMask.OnInt)) handler._on_Int = &TakeInt;
        if (Wants(JsonHandlerCallbackMask.OnUInt)) handler._on_UInt = &TakeUInt;
        if (Wants(JsonHandlerCallbackMask.OnInt64)) handler._on_Int64 = &TakeInt64;
        if (Wants(JsonHandlerCallbackMask.OnUInt64)) handler._on_UInt64 = &TakeUInt64;
        if (Wants(JsonHandlerCallbackMask.OnDouble)) handler._on_Double = &TakeDouble;
        if (Wants(JsonHandlerCallbackMask.OnString)) handler._on_String = &TakeString;
        if (Wants(JsonHandlerCallbackMask.OnStartObject)) handler._on_StartObject = &TakeStartObject;
        if (Wants(JsonHandlerCallbackMask.OnKey)) handler._on_Key = &TakeKey;
        if (Wants(JsonHandlerCallbackMask.OnEndObject)) handler._on_EndObject = &TakeEndObject;
        if (Wants(JsonHandlerCallbackMask.OnStartArray)) handler._on_StartArray = &TakeStartArray;
        if (Wants(JsonHandlerCallbackMask.OnEndArray)) handler._on_EndArray = &TakeEndArray;
        return handler;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static int TakeNull(nint ctx) => Call(ctx, 0, static (handler, value) => handler.OnNull());

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static int TakeBoolean(nint ctx, int b) => Call(ctx, b != 0, static (handler, value) => handler.OnBoolean(value));

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static int TakeInt(nint ctx, int i) => Call(ctx, i, static (handler, value) => handler.OnInt(value));

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static int TakeUInt(nint ctx, uint u) => Call(ctx, u, static (handler, value) => handler.OnUInt(value));

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static int TakeInt64(nint ctx, long i) => Call(ctx, i, static (handler, value) => handler.OnInt64(value));

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static int TakeUInt64(nint ctx, ulong u) => Call(ctx, u, static (handler, value) => handler.OnUInt64(value));

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static int TakeDouble(nint ctx, double d) => Call(ctx, d, static (handler, value) => handler.OnDouble(value));

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static int TakeString(nint ctx, byte* text, uint length, uint copy) => Call(ctx, Read(text, length), static (handler, value) => handler.OnString(value));

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static int TakeKey(nint ctx, byte* text, uint length, uint copy) => Call(ctx, Read(text, length), static (handler, value) => handler.OnKey(value));

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static int TakeStartObject(nint ctx) => Call(ctx, 0, static (handler, value) => handler.OnStartObject());

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static int TakeEndObject(nint ctx, uint members) => Call(ctx, (int)members, static (handler, value) => handler.OnEndObject(value));

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static int TakeStartArray(nint ctx) => Call(ctx, 0, static (handler, value) => handler.OnStartArray());

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static int TakeEndArray(nint ctx, uint elements) => Call(ctx, (int)elements, static (handler, value) => handler.OnEndArray(value));

    /// <summary>An empty text may have no address.</summary>
    static string Read(byte* text, uint length) => Encoding.UTF8.GetString(new ReadOnlySpan<byte>(text, (int)length));

    /// <summary>A handler that fails ends the reading; its failure must not pass through native code.</summary>
    static int Call<T>(nint ctx, T argument, Func<IJsonHandler, T, bool> call)
    {
        try
        {
            return call((IJsonHandler)GCHandle.FromIntPtr(ctx).Target!, argument) ? 1 : 0;
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return 0;
        }
    }
}
