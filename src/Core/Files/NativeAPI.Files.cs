using System;

namespace Morvek.Core;

public static partial class NativeAPI
{
    /// <summary>The largest number there is when the space is not known.</summary>
    public static long GetDiskFreeSpace(string? path) =>
        Func_GetDiskFreeSpace?.Invoke(string.IsNullOrEmpty(path) ? PersistentDataPath : path) ?? long.MaxValue;

    public static string GetRemovableDiskPath() => Func_GetRemovableDiskPath?.Invoke() ?? "";
    public static bool IsFile(string path) => Func_IsFile?.Invoke(path) ?? PlatformFiles.IsFile(path);
    public static bool IsDirectory(string path) => Func_IsDirectory?.Invoke(path) ?? PlatformFiles.IsDirectory(path);
    public static bool DeleteFile(string path) => Func_DeleteFile?.Invoke(path) ?? PlatformFiles.Delete(path);
    public static bool RenameFile(string srcPath, string dstPath) => Func_RenameFile?.Invoke(srcPath, dstPath) ?? PlatformFiles.Rename(srcPath, dstPath, false);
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
