using System;
using System.IO;
using System.Runtime.InteropServices;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>
/// File access through the native core library, and through the platform's own functions where that is missing. A path ends at its
/// first NUL, as native code sees it. Nothing throws: failures answer false, -1 or an empty text.
/// </summary>
public static class NativeAPI
{
    const int FailuresAndWarnings = 23;

    const int PartSize = 1 << 14;

    public static Func<string, long>? Func_GetDiskFreeSpace;
    public static Func<string>? Func_GetRemovableDiskPath;
    public static Func<string, bool>? Func_IsFile, Func_DeleteFile, Func_IsDirectory, Func_MakeDirectories;
    public static Func<string, string, bool>? Func_RenameFile;
    public static Func<string, int>? Func_GetFileSize;
    public static Func<string, long>? Func_GetLastWriteTime;
    public static Func<string, byte[], int, int>? Func_ReadFileBytes;
    public static Func<string, byte[], int, int, nint, int>? Func_ReadFileBytesEx;
    public static Func<string, nint, int, int, nint, int>? Func_ReadFileBytesUnsafe;
    public static Func<string, string>? Func_MD5File;
    public static Func<string, SValue, Func<nint, SValue, SValue>, SValue>? Func_MarshalStringCall;
    public static string PersistentDataPath = "";

    static bool s_inited;

    public static void Setup()
    {
        PersistentDataPath = PersistentPath.persistentDataPath;
        ULogFile.Shared.instance.Log("Morvek.Core.NativeAPI.Setup");
        using var stacks = new ULogFile.EnableStackTraceScope(FailuresAndWarnings);
        BindNativeAPIs();
    }

    public static void LazyInit()
    {
        if (s_inited) return;
        s_inited = true;
        Setup();
    }

    /// <summary>A table of functions with other types belongs to another version of the library; it is not used at all.</summary>
    static void BindNativeAPIs()
    {
        if (!HasLibrary()) return;
        if (GetInterfaces("DiskSpaceRequireHandler") is [Func<string, long> freeSpace, Func<string> removable])
            (Func_GetDiskFreeSpace, Func_GetRemovableDiskPath) = (freeSpace, removable);
        if (GetInterfaces("IOUtil") is
            [
                Func<string, bool> isFile, Func<string, bool> delete, Func<string, int> size, Func<string, long> time, Func<string, bool> isFolder,
                Func<string, bool> make, Func<string, byte[], int, int> read, Func<string, byte[], int, int, nint, int> readAt,
                Func<string, nint, int, int, nint, int> readRaw, Func<string, string, bool> rename,
            ])
        {
            (Func_IsFile, Func_DeleteFile, Func_GetFileSize, Func_GetLastWriteTime, Func_IsDirectory) = (isFile, delete, size, time, isFolder);
            (Func_MakeDirectories, Func_ReadFileBytes, Func_ReadFileBytesEx, Func_ReadFileBytesUnsafe, Func_RenameFile) = (make, read, readAt, readRaw, rename);
        }
        if (GetInterfaces("NativeCommon") is { Length: > 7 } common)
        {
            Func_MD5File = common[4] as Func<string, string> ?? Func_MD5File;
            Func_MarshalStringCall = common[7] as Func<string, SValue, Func<nint, SValue, SValue>, SValue> ?? Func_MarshalStringCall;
        }
    }

    /// <summary>The tables are there without the library too, which tools and tests may lack; then the first call of it throws.</summary>
    static bool HasLibrary()
    {
        try
        {
            if (GetInterfaces("IOUtil") is [Func<string, bool> isFile, ..]) isFile(".");
            return true;
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.Log("Files are read without the native core library: {0}", e.Message);
            return false;
        }
    }

    static object[]? GetInterfaces(string className) =>
        Utils.ext.RflxStaticCall("Morvek.NativeCore." + className, nameof(GetInterfaces), UtilsExtensions.AssemblyID.Assembly_Host_firstpass) as object[];

    /// <summary>The checksum of zip files, as 8 lower-case hexadecimal digits.</summary>
    public static string HashFileCrc32(string path) => PlatformFiles.Try(() =>
    {
        using FileStream file = File.OpenRead(path);
        Span<byte> part = stackalloc byte[PartSize];
        uint crc = 0;
        while (file.Read(part) is > 0 and int count) crc = Crc32.Compute(part[..count], crc);
        return crc.ToString("x8");
    }, "", isLogged: true);

    public static string HashFileMD5(string path)
    {
        LazyInit();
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
            Marshal.FreeCoTaskMem(text);
        }
    }

    public static char _ToHex(int i) => "0123456789abcdef"[i];

    /// <summary>The largest number there is when the space is not known.</summary>
    public static long GetDiskFreeSpace(string? path) =>
        Func_GetDiskFreeSpace?.Invoke(string.IsNullOrEmpty(path) ? PersistentDataPath : path) ?? long.MaxValue;

    public static string GetRemovableDiskPath() => Func_GetRemovableDiskPath?.Invoke() ?? "";
    public static bool IsFile(string path) => Func_IsFile?.Invoke(path) ?? PlatformFiles.IsFile(path);
    public static bool IsDirectory(string path) => Func_IsDirectory?.Invoke(path) ?? PlatformFiles.IsDirectory(path);
    public static bool DeleteFile(string path) => Func_DeleteFile?.Invoke(path) ?? PlatformFiles.Delete(path);
    public static bool RenameFile(string srcPath, string dstPath) => Func_RenameFile?.Invoke(srcPath, dstPath) ?? PlatformFiles.Rename(srcPath, dstPath);
    public static int GetFileSize(string path) => Func_GetFileSize?.Invoke(path) ?? PlatformFiles.GetSize(path);

    /// <summary>Seconds since 1970.</summary>
    public static long GetLastWriteTime(string path) => Func_GetLastWriteTime?.Invoke(path) ?? PlatformFiles.GetLastWriteTime(path);

    /// <summary>Reads the beginning of a file, at most as much as the buffer holds.</summary>
    public static unsafe int ReadFileBytes(string path, byte[] buffer, int size)
    {
        size = Math.Min(size, buffer.Length);
        if (Func_ReadFileBytes != null) return Func_ReadFileBytes(path, buffer, size);
        fixed (byte* place = buffer) return PlatformFiles.Read(path, (nint)place, size, 0, out _);
    }

    /// <summary>Reads a piece of a file into memory of the caller; 0 past the end.</summary>
    public static unsafe int ReadFileBytesUnsafe(string path, nint buff, int size, int offset, out int outFileSize)
    {
        if (Func_ReadFileBytesUnsafe == null) return PlatformFiles.Read(path, buff, size, offset, out outFileSize);
        int fileSize = 0, count = Func_ReadFileBytesUnsafe(path, buff, size, offset, (nint)(&fileSize));
        outFileSize = fileSize;
        return count;
    }
}
