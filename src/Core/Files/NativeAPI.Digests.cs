/*
 * Computes file digests as lower-case text and lends strings to callbacks as UTF-8 memory. The MD5
 * and string calls run LazyInit first, which may bind native functions, and take a managed path
 * when none is bound. The CRC is computed here without the native library.
 */
using System;
using System.IO;
using System.Runtime.InteropServices;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

public static partial class NativeAPI
{
    const int PartSize = 1 << 14;

    /// <summary>The checksum of zip files, as 8 lower-case hexadecimal digits.</summary>
    public static string HashFileCrc32(string path) => PlatformFiles.Try(() =>
    {
        using FileStream file = File.OpenRead(path);
        Span<byte> part = stackalloc byte[PartSize];
        // Carried from part to part, so the result covers the whole file; an empty file leaves it
        // 0 and gives "00000000".
        uint crc = 0;
        while (file.Read(part) is > 0 and int count) crc = Crc32.Compute(part[..count], crc);
        return crc.ToString("x8");
    }, "", isLogged: true);

    public static string HashFileMD5(string path)
    {
        LazyInit();
        // The null fallback sends a failed native call on to the managed hash.
        return Func_MD5File != null && PlatformFiles.Try(() => Func_MD5File(path), null!) is { } digest ? digest : PlatformFiles.HashMD5(path);
    }

    /// <summary>Calls the function with the text as native code wants it; the memory lasts as long as the call.</summary>
    public static SValue MarshalStringCall(string str, SValue ctx, Func<nint, SValue, SValue>? func)
    {
        LazyInit();
        if (func == null) return default;
        if (Func_MarshalStringCall != null) return PlatformFiles.Try(() => Func_MarshalStringCall(str, ctx, func), default);
        ULogFile.Shared.instance.LogWarning("Invoke MarshalStringCall failed.");
        nint text = Marshal.StringToCoTaskMemUTF8(str);
        try
        {
            return func(text, ctx);
        }
        finally
        {
            // Runs even if func throws; func must not keep the pointer.
            Marshal.FreeCoTaskMem(text);
        }
    }

    public static char _ToHex(int i) => "0123456789abcdef"[i];
}
