using System;
using System.IO;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Security.Cryptography;

namespace NativeCore;

static unsafe class FileFunctions
{
    const int Yes = 1, No = 0, Success = 0, Failure = -1;
    const ushort FolderMode = 0x4000, FileMode = 0x8000;

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int IsFile(byte* path) => path != null && File.Exists(NativeText.Read(path)) ? Yes : No;

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int IsFolder(byte* path) => path != null && Directory.Exists(NativeText.Read(path)) ? Yes : No;

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int Delete(byte* path)
    {
        try
        {
            string file = NativeText.ReadPath(path);
            if (!File.Exists(file)) throw new FileNotFoundException($"there is no file '{file}'");
            File.Delete(file);
            return Success;
        }
        catch (Exception failure)
        {
            return LastError.Answer(failure, Failure);
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int Rename(byte* source, byte* target)
    {
        try
        {
            File.Move(NativeText.ReadPath(source), NativeText.ReadPath(target), overwrite: true);
            return Success;
        }
        catch (Exception failure)
        {
            return LastError.Answer(failure, Failure);
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int MakeFolders(byte* path)
    {
        try
        {
            Directory.CreateDirectory(NativeText.ReadPath(path));
            return Success;
        }
        catch (Exception failure)
        {
            return LastError.Answer(failure, Failure);
        }
    }

    /// <summary>Sizes that do not fit are answered with the largest number that does.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int GetSize(byte* path)
    {
        try
        {
            return Saturate(new FileInfo(NativeText.ReadPath(path)).Length);
        }
        catch (Exception failure)
        {
            return LastError.Answer(failure, Failure);
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int GetStatus(byte* path, FileStatus* status, int size)
    {
        try
        {
            if (size < sizeof(FileStatus)) throw new ArgumentException($"a file's status takes {sizeof(FileStatus)} bytes, not {size}");
            string name = NativeText.ReadPath(path);
            FileSystemInfo info = Directory.Exists(name) ? new DirectoryInfo(name) : new FileInfo(name);
            if (!info.Exists) throw new FileNotFoundException($"there is no file '{name}'");
            *status = new FileStatus
            {
                Mode = (ushort)((info is FileInfo ? FileMode : FolderMode) | (int)info.UnixFileMode),
                Links = 1,
                Size = info is FileInfo file ? file.Length : 0,
                AccessTime = Seconds(info.LastAccessTimeUtc),
                WriteTime = Seconds(info.LastWriteTimeUtc),
                ChangeTime = Seconds(info.LastWriteTimeUtc),
            };
            return Yes;
        }
        catch (Exception failure)
        {
            return LastError.Answer(failure, No);
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int Read(byte* path, byte* buffer, int size) => ReadPart(path, buffer, size, 0, null);

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int ReadAt(byte* path, byte* buffer, int size, int offset, int* fileSize) => ReadPart(path, buffer, size, offset, fileSize);

    /// <summary>Writes 32 lower-case digits and a zero byte.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int Digest(byte* path, byte* result)
    {
        try
        {
            using var file = File.OpenRead(NativeText.ReadPath(path));
            Span<byte> digest = stackalloc byte[MD5.HashSizeInBytes];
            MD5.HashData(file, digest);
            var text = new Span<byte>(result, 33);
            Convert.TryToHexStringLower(digest, text, out int written);
            text[written] = 0;
            return Yes;
        }
        catch (Exception failure)
        {
            return LastError.Answer(failure, No);
        }
    }

    static int ReadPart(byte* path, byte* buffer, int size, int offset, int* fileSize)
    {
        try
        {
            using var file = File.OpenHandle(NativeText.ReadPath(path));
            if (fileSize != null) *fileSize = Saturate(RandomAccess.GetLength(file));
            if (size < 0 || offset < 0) throw new ArgumentException($"{size} bytes from {offset} on cannot be read");
            int done = 0;
            if (buffer == null) return done;
            for (int count; done < size; done += count)
            {
                count = RandomAccess.Read(file, new Span<byte>(buffer + done, size - done), offset + (long)done);
                if (count == 0) break;
            }
            return done;
        }
        catch (Exception failure)
        {
            return LastError.Answer(failure, Failure);
        }
    }

    static int Saturate(long size) => (int)Math.Min(size, int.MaxValue);

    static long Seconds(DateTime time) => new DateTimeOffset(time).ToUnixTimeSeconds();
}
