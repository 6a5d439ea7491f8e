using System;

namespace Morvek.NativeCore;

/// <summary>Files by the native library. Others fetch the table by the name of this class; its order is part of the contract.</summary>
public static unsafe class IOUtil
{
    static object[]? s_api;

    public static object[] GetInterfaces() => s_api ??=
    [
        new Func<string, bool>(_IsFile),
        new Func<string, bool>(_DeleteFile),
        new Func<string, int>(_GetFileSize),
        new Func<string, long>(_GetLastWriteTime),
        new Func<string, bool>(_IsDirectory),
        new Func<string, bool>(_MakeDirectories),
        new Func<string, byte[], int, int>(_ReadFileBytes),
        new Func<string, byte[], int, int, nint, int>(_ReadFileBytesEx),
        new Func<string, nint, int, int, nint, int>(_ReadFileBytesUnsafe),
        new Func<string, string, bool>(_RenameFile),
    ];

    public static bool _IsFile(string path) => !string.IsNullOrEmpty(path) && NativePath.Call(path, 0, static (p, _) => DLLAPI.Morvek_IO_IsFile(p) == 1);

    public static bool _DeleteFile(string path) =>
        !string.IsNullOrEmpty(path) && NativePath.Call(path, 0, static (p, _) => DLLAPI.Morvek_IO_DeleteFile(p) == 0);

    public static bool _RenameFile(string srcPath, string dstPath) => !string.IsNullOrEmpty(srcPath) && !string.IsNullOrEmpty(dstPath)
        && NativePath.Call(srcPath, dstPath, 0, static (source, target, _) => DLLAPI.Morvek_IO_RenameFile(source, target) == 0);

    public static int _GetFileSize(string path) =>
        string.IsNullOrEmpty(path) ? -1 : NativePath.Call(path, 0, static (p, _) => DLLAPI.Morvek_IO_GetFileSize(p));

    public static long _GetLastWriteTime(string path) => string.IsNullOrEmpty(path) ? -1 : NativePath.Call(path, 0, static (p, _) =>
    {
        DLLAPI.__stat status = default;
        return DLLAPI.Morvek_IO_GetFileStat(p, (nint)(&status), sizeof(DLLAPI.__stat)) > 0 ? status.st_mtime : -1;
    });

    public static bool _IsDirectory(string path) =>
        !string.IsNullOrEmpty(path) && NativePath.Call(path, 0, static (p, _) => DLLAPI.Morvek_IO_IsDirectory(p) == 1);

    public static bool _MakeDirectories(string path) =>
        !string.IsNullOrEmpty(path) && NativePath.Call(path, 0, static (p, _) => DLLAPI.Morvek_IO_MakeDirectories(p) == 0);

    public static int _ReadFileBytes(string path, byte[] buffer, int size) => _ReadFileBytesEx(path, buffer, size, 0, 0);

    /// <summary>Never reads more than the array holds.</summary>
    public static int _ReadFileBytesEx(string path, byte[] buffer, int size, int offset, nint outFileSize)
    {
        fixed (byte* place = buffer) return _ReadFileBytesUnsafe(path, (nint)place, Math.Min(size, buffer?.Length ?? 0), offset, outFileSize);
    }

    public static int _ReadFileBytesUnsafe(string path, nint buff, int size, int offset, nint outFileSize) => string.IsNullOrEmpty(path) ? -1
        : NativePath.Call(path, (buff, size, offset, outFileSize), static (p, call) =>
            DLLAPI.Morvek_IO_ReadFileBytesEx(p, call.buff, call.size, call.offset, call.outFileSize));
}
