using System;
using System.Runtime.InteropServices;
using Morvek.Base;

namespace Morvek.NativeCore;

/// <summary>Reads JSON as events, without building a tree. Others fetch the table by the name of this class.</summary>
public static unsafe partial class JSONHelper
{
    static object[]? _API;

    public static object[] GetInterfaces() => _API ??=
    [
        new Func<string, IJsonHandler, JsonHandlerCallbackMask, bool>(Morvek_JSONParseFromFile),
        new Func<string, IJsonHandler, JsonHandlerCallbackMask, bool>(Morvek_JSONParseFromString),
    ];

    /// <summary>False for a document that is not valid, and when the handler ended the reading.</summary>
    public static bool Morvek_JSONParseFromFile(string path, IJsonHandler handler, JsonHandlerCallbackMask mask) => Parse(path, handler, mask, DLLAPI.Morvek_JSONParseFromFile);

    public static bool Morvek_JSONParseFromString(string source, IJsonHandler handler, JsonHandlerCallbackMask mask) => Parse(source, handler, mask, DLLAPI.Morvek_JSONParseFromString);

    static bool Parse(string text, IJsonHandler handler, JsonHandlerCallbackMask mask, Func<string, nint, int> parse)
    {
        var handle = GCHandle.Alloc(handler);
        try
        {
            _Handler record = _HandlerCtr(GCHandle.ToIntPtr(handle), mask);
            return parse(text, (nint)(&record)) != 0;
        }
        finally
        {
            handle.Free();
        }
    }
}
