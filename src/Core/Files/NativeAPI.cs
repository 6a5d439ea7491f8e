using System;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>
/// File access through the native core library, and through the platform's own functions where that is missing. A path ends at its
/// first NUL, as native code sees it. Nothing throws: failures answer false, -1 or an empty text.
/// </summary>
public static partial class NativeAPI
{
    const int FailuresAndWarnings = 23;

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

    static bool _inited;

    public static void Setup()
    {
        PersistentDataPath = PersistentPath.persistentDataPath;
        ULogFile.Shared.instance.Log("Morvek.Core.NativeAPI.Setup");
        using var stacks = new ULogFile.EnableStackTraceScope(FailuresAndWarnings);
        BindNativeAPIs();
    }

    public static void LazyInit()
    {
        if (_inited) return;
        _inited = true;
        Setup();
    }

    /// <summary>A table of another shape is of another version; nothing of it is used.</summary>
    static void BindNativeAPIs()
    {
        if (!HasLibrary()) return;
        if (GetInterfaces("DiskSpaceRequireHandler") is [Func<string, long> freeSpace, Func<string> removable])
            (Func_GetDiskFreeSpace, Func_GetRemovableDiskPath) = (freeSpace, removable);
        if (GetInterfaces("IOUtil") is
            [
                Func<string, bool> isFile, Func<string, bool> delete, Func<string, int> size, Func<string, long> time, Func<string, bool> isFolder, Func<string, bool> make,
                Func<string, byte[], int, int> read, Func<string, byte[], int, int, nint, int> readAt, Func<string, nint, int, int, nint, int> readRaw, Func<string, string, bool> rename,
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
}
