using System;
using System.IO;
using System.Security.Cryptography;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>
/// The platform's own file functions, for where the native core library is missing. A path ends at its first NUL.
/// Nothing throws: failures answer false, -1 or an empty text.
/// </summary>
public static class PlatformFiles
{
    public static bool IsFile(string path) => File.Exists(Cut(path));
    public static bool IsDirectory(string path) => Directory.Exists(Cut(path));

    public static bool Delete(string path) => Try(() =>
    {
        if (!File.Exists(Cut(path))) return false;
        File.Delete(Cut(path));
        return true;
    }, false);

    public static bool Rename(string source, string target) => Try(() =>
    {
        File.Move(source, target);
        return true;
    }, false);

    public static bool MakeDirectories(string path) => Try(() => Directory.CreateDirectory(path).Exists, false);

    public static int GetSize(string path) => Try(() => Saturate(new FileInfo(Cut(path)).Length), -1);

    /// <summary>Seconds since 1970.</summary>
    public static long GetLastWriteTime(string path) =>
        Try(() => IsFile(path) || IsDirectory(path) ? new DateTimeOffset(File.GetLastWriteTimeUtc(Cut(path))).ToUnixTimeSeconds() : -1, -1);

    /// <summary>Reads a piece of a file into memory of the caller; 0 past the end.</summary>
    public static unsafe int Read(string path, nint buffer, int size, int offset, out int fileSize)
    {
        fileSize = 0;
        if (size < 1 || buffer == 0 || offset < 0) return -1;
        try
        {
            using FileStream file = File.OpenRead(Cut(path));
            fileSize = Saturate(file.Length);
            file.Position = offset;
            return file.ReadAtLeast(new Span<byte>((void*)buffer, size), size, throwOnEndOfStream: false);
        }
        catch (Exception)
        {
            return -1;
        }
    }

    /// <summary>32 lower-case digits.</summary>
    public static string HashMD5(string path) => Try(() =>
    {
        using FileStream file = File.OpenRead(path);
        return Convert.ToHexStringLower(MD5.HashData(file));
    }, "");

    internal static T Try<T>(Func<T> action, T failed, bool isLogged = false)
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

    static int Saturate(long size) => (int)Math.Min(size, int.MaxValue);

    static string Cut(string path) => path.IndexOf('\0') is >= 0 and int end ? path[..end] : path;
}
