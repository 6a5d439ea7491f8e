/*
 * Offers JSON reading to native callers, from a file or from zero-terminated text. Both go through
 * Parse, which runs JsonEvents over the bytes, and exceptions become an answer of 0 with the error
 * noted.
 */
using System;
using System.IO;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace NativeCore;

static unsafe class JsonFunctions
{
    const int Success = 1, Failure = 0;

    static ReadOnlySpan<byte> ByteOrderMark => [0xEF, 0xBB, 0xBF];

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int ParseFile(byte* path, JsonHandler* handler)
    {
        try
        {
            return Parse(File.ReadAllBytes(NativeText.ReadPath(path)), handler);
        }
        catch (Exception failure)
        {
            return LastError.Answer(failure, Failure);
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int ParseText(byte* text, JsonHandler* handler)
    {
        try
        {
            return Parse(NativeText.Bytes(text), handler);
        }
        catch (Exception failure)
        {
            return LastError.Answer(failure, Failure);
        }
    }

    static int Parse(ReadOnlySpan<byte> document, JsonHandler* handler)
    {
        // The reader takes a byte order mark for invalid JSON, so it is cut off first.
        if (document.StartsWith(ByteOrderMark)) document = document[ByteOrderMark.Length..];
        // A handler that stops the reading also leads to 0, but notes no error; LastError then
        // still holds an earlier one, if any.
        return new JsonEvents(document, handler).Read() ? Success : Failure;
    }
}
