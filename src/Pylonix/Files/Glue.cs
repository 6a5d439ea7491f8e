using System;
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Pylonix;

/// <summary>
/// The way of the bundle library to files, free disk space and the system's message box: by functions of the native core library, or by the platform's
/// own where that is missing. Bound once at the start; any thread.
/// </summary>
public static unsafe partial class Glue
{
    public static Func<int>? Func_BeginNativePCall, Func_EndNativePCall;
    public static Func<string, long>? Func_GetDiskFreeSpace, Func_GetLastWriteTime;
    public static Func<string>? Func_GetRemovableDiskPath;
    public static Func<string, bool>? Func_IsFile, Func_DeleteFile, Func_IsDirectory, Func_MakeDirectories;
    public static Func<string, string, bool>? Func_RenameFile;
    public static Func<string, int>? Func_GetFileSize;
    public static Func<string, byte[], int, int>? Func_ReadFileBytes;
    public static Func<string, byte[], int, int, nint, int>? Func_ReadFileBytesEx;
    public static Func<string, nint, int, int, nint, int>? Func_ReadFileBytesUnsafe;

    public static string PersistentDataPath { get; private set; } = "";

    /// <summary>Without a path, on the disk of the game's own data. Unlimited where nobody can tell.</summary>
    public static long GetDiskFreeSpace(string path) => Func_GetDiskFreeSpace?.Invoke(string.IsNullOrEmpty(path) ? PersistentDataPath : path) ?? long.MaxValue;

    public static string GetRemovableDiskPath() => Func_GetRemovableDiskPath?.Invoke() ?? "";

    public static bool IsFile(string path) => Func_IsFile?.Invoke(path) ?? PlatformFiles.IsFile(path);

    /// <summary>True when there was a file and it is gone.</summary>
    public static bool DeleteFile(string path) => Func_DeleteFile?.Invoke(path) ?? PlatformFiles.Delete(path);

    public static bool RenameFile(string srcPath, string dstPath) => Func_RenameFile?.Invoke(srcPath, dstPath) ?? PlatformFiles.Rename(srcPath, dstPath, overwrite: false);

    /// <summary>-1 for a file that cannot be read.</summary>
    public static int GetFileSize(string path) => Func_GetFileSize?.Invoke(path) ?? PlatformFiles.GetSize(path);

    /// <summary>Reads no more than the array holds.</summary>
    public static int ReadFileBytesEx(string path, byte[] buffer, int size, int offset, out int fileSize)
    {
        fixed (byte* start = buffer) return ReadFileBytesUnsafe(path, start, Math.Min(buffer.Length, size), offset, out fileSize);
    }

    /// <summary>Gives the number of bytes that were read; 0 past the end, and -1 for a file that cannot be read.</summary>
    public static int ReadFileBytesUnsafe(string path, byte* buffer, int size, int offset, out int fileSize)
    {
        fileSize = 0;
        if (Func_ReadFileBytesUnsafe == null) return PlatformFiles.Read(path, (nint)buffer, size, Math.Max(0, offset), out fileSize);
        fixed (int* total = &fileSize) return Func_ReadFileBytesUnsafe(path, (nint)buffer, size, offset, (nint)total);
    }

    public static class MessageBox
    {
        /// <summary>What a box that cannot be shown answers.</summary>
        const uint OK = 1;

        public static Func<string, string, uint, uint>? _Imp;

        public static uint Show(string title, string msg, uint flags)
        {
            try
            {
                return _Imp!(title, msg, flags);
            }
            catch (Exception failure)
            {
                ULogFile.Shared.instance.LogException(new InvalidOperationException($"The message box '{title}: {msg}' was not shown.", failure));
                return OK;
            }
        }
    }
}
