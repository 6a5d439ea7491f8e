using System;
using System.IO;
using Morvek.Base;

namespace Morvek.Core;

public static partial class NativeAPI
{
    /// <summary>The largest number there is when the space is not known.</summary>
    public static long GetDiskFreeSpace(string? path) =>
        Func_GetDiskFreeSpace?.Invoke(string.IsNullOrEmpty(path) ? PersistentDataPath : path) ?? long.MaxValue;

    public static string GetRemovableDiskPath() => Func_GetRemovableDiskPath?.Invoke() ?? "";
    public static bool IsFile(string path) => Func_IsFile?.Invoke(path) ?? File.Exists(Cut(path));
    public static bool IsDirectory(string path) => Func_IsDirectory?.Invoke(path) ?? Directory.Exists(Cut(path));

    public static bool DeleteFile(string path) => Func_DeleteFile?.Invoke(path) ?? Try(() =>
    {
        if (!File.Exists(Cut(path))) return false;
        File.Delete(Cut(path));
        return true;
    }, false);

    public static bool RenameFile(string srcPath, string dstPath) => Func_RenameFile?.Invoke(srcPath, dstPath) ?? Try(() =>
    {
        File.Move(srcPath, dstPath);
        return true;
    }, false);

    public static int GetFileSize(string path) => Func_GetFileSize?.Invoke(path) ?? Try(() => Saturate(new FileInfo(Cut(path)).Length), -1);

    /// <summary>As a file time: 100-nanosecond ticks since 1601.</summary>
    public static long GetLastWriteTime(string path) =>
        Func_GetLastWriteTime?.Invoke(path) ?? Try(() => File.GetLastWriteTimeUtc(path).ToFileTimeUtc(), -1, isLogged: true);

    /// <summary>Reads the beginning of a file, at most as much as the buffer holds.</summary>
    public static int ReadFileBytes(string path, byte[] buffer, int size)
    {
        size = Math.Min(size, buffer.Length);
        return Func_ReadFileBytes?.Invoke(path, buffer, size) ?? Try(() =>
        {
            using FileStream file = File.OpenRead(Cut(path));
            return file.Read(buffer, 0, size);
        }, -1);
    }

    /// <summary>Reads a piece of a file into memory of the caller; 0 past the end.</summary>
    public static unsafe int ReadFileBytesUnsafe(string path, nint buff, int size, int offset, out int outFileSize)
    {
        int fileSize = 0;
        if (Func_ReadFileBytesUnsafe != null)
        {
            int count = Func_ReadFileBytesUnsafe(path, buff, size, offset, (nint)(&fileSize));
            outFileSize = fileSize;
            return count;
        }
        outFileSize = 0;
        if (size < 1 || buff == 0 || offset < 0) return -1;
        try
        {
            using FileStream file = File.OpenRead(Cut(path));
            outFileSize = Saturate(file.Length);
            file.Position = offset;
            return file.ReadAtLeast(new Span<byte>((void*)buff, size), size, throwOnEndOfStream: false);
        }
        catch (Exception)
        {
            return -1;
        }
    }

    static int Saturate(long size) => (int)Math.Min(size, int.MaxValue);

    static string Cut(string path) => path.IndexOf('\0') is >= 0 and int end ? path[..end] : path;

    static T Try<T>(Func<T> action, T failed, bool isLogged = false)
    {
        try
        {
            return action();
        }
        catch (Exception e)
        {
            if (isLogged) ULogFile.Shared.instance.LogException(e);
            return failed;
        }
    }
}
