using System;
using System.IO;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace NativeCore;

/// <summary>Asks the program before the library writes much, and answers how much room there is.</summary>
static unsafe class DiskSpace
{
    static delegate* unmanaged[Cdecl]<int, int, nint, int> s_hook;

    /// <exception cref="IOException">The program wants the room for something else.</exception>
    internal static void Require(int usage, long size, nint context)
    {
        var hook = s_hook;
        if (hook != null && hook(usage, (int)Math.Min(size, int.MaxValue), context) == 0) throw new IOException($"{size} bytes of disk space were refused");
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int SetHook(delegate* unmanaged[Cdecl]<int, int, nint, int> hook)
    {
        s_hook = hook;
        return 1;
    }

    /// <summary>Free bytes where the path lies, or would lie; -1 when unknown.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static long GetFree(byte* path)
    {
        try
        {
            string? place = Path.GetFullPath(path == null || *path == 0 ? "." : NativeText.Read(path));
            while (place != null && !Path.Exists(place)) place = Path.GetDirectoryName(place);
            return new DriveInfo(place ?? "/").AvailableFreeSpace;
        }
        catch (Exception failure)
        {
            return LastError.Answer(failure, -1L);
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static byte* GetRemovableDisk() => null;
}
