using System;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Pylonix;

/// <summary>
/// Gives the bundle library access to files, free disk space and the system's message box: by functions of the native core library, or of the platform
/// where that is missing. Bound once at the start; any thread.
/// </summary>
public static unsafe class Glue
{
    const string Bridge = "Morvek.NativeCore.";
    /// <summary>Entries of the log that tell where they come from: errors, assertions, warnings and exceptions.</summary>
    const int Failures = 23;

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

    public static bool RenameFile(string srcPath, string dstPath) =>
        Func_RenameFile?.Invoke(srcPath, dstPath) ?? PlatformFiles.Rename(srcPath, dstPath);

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
        /// <summary>The result of a message box that can't be shown.</summary>
        const uint OK = 1;

        public static Func<string, string, uint, uint>? _Imp;

        public static uint Show(string title, string msg, uint flags)
        {
            try
            {
                return (_Imp ?? throw new PlatformNotSupportedException("There are no message boxes here."))(title, msg, flags);
            }
            catch (Exception failure)
            {
                ULogFile.Shared.instance.LogException(new InvalidOperationException($"The message box '{title}: {msg}' was not shown.", failure));
                return OK;
            }
        }
    }

    // The native library's classes lie in a layer above this one: they are found by their names, and give their functions as tables.

    /// <summary>Functions that are missing or have other types are replaced by those of the platform. Can be called again.</summary>
    public static void Initialize()
    {
        PersistentDataPath = PersistentPath.persistentDataPath;
        if (HasNativeCore())
        {
            using var scope = new ULogFile.EnableStackTraceScope(Failures);
            BindSystem();
            BindDecoder();
            BindFiles();
        }
        Utils.PCall(CheckDisk);
    }

    static bool HasNativeCore()
    {
        Type? symbols = Utils.FindType("ScriptingDefineSymbols", "Plugins.AOT");
        bool isOff = symbols != null && Utils.RflxStaticCall(symbols, "IsDefined", ["DISABLE_NATIVE_CORE"]) is true;
        return !isOff && EngineUtils.buildPlatform != BuildPlatform.WebGL;
    }

    static void BindSystem()
    {
        if (Table("OSMessageBox", "GetInterfaces") is [Func<string, string, uint, uint> show, ..]) MessageBox._Imp = show;
        if (Find("DiskSpaceRequireHandler") is { } disk)
            Utils.RflxStaticCall(disk, "RegisterRequireDiskSpaceHook", [AssetBundleCache.DiskSpaceUsage, AssetBundleCache.GetNativeRequireDiskSpaceCallback()]);
        if (Table("DiskSpaceRequireHandler", "GetInterfaces") is [Func<string, long> free, Func<string> removable])
            (Func_GetDiskFreeSpace, Func_GetRemovableDiskPath) = (free, removable);
        if (Table("NativeSigHandler", "GetInterfaces") is [Func<int> begin, Func<int> end]) (Func_BeginNativePCall, Func_EndNativePCall) = (begin, end);
    }

    static void BindDecoder()
    {
        const int MadePlain = 2;
        object[]? table = Table("AssetBundleUtil", "GetInterface");
        if (table is not [Func_ByRef<string, string, int, int, nint, nint, int> decode, Func_ByRef<string, int, int> findStart, .. var others]) return;
        AssetBundleCache.SetupNativeBundleDecompressor(decode);
        AssetBundleCache.SetupNativeBundleOffsetParser(findStart);
        if (others is not [Func<int, int> setMask, ..]) return;
        AssetBundleCache.SetupNativeBundleDecompressMask(setMask);
        AssetBundleCache.SetNativeBundleDecompressMask(MadePlain);
    }

    /// <summary>Binds all file functions or none.</summary>
    static void BindFiles()
    {
        if (Table("IOUtil", "GetInterfaces") is not
            [
                Func<string, bool> isFile, Func<string, bool> delete, Func<string, int> size, Func<string, long> time, Func<string, bool> isDirectory,
                Func<string, bool> makeDirectories, Func<string, byte[], int, int> read, Func<string, byte[], int, int, nint, int> readPart,
                Func<string, nint, int, int, nint, int> readInto, Func<string, string, bool> rename,
            ]) return;
        (Func_IsFile, Func_DeleteFile, Func_GetFileSize, Func_GetLastWriteTime, Func_IsDirectory) = (isFile, delete, size, time, isDirectory);
        (Func_MakeDirectories, Func_ReadFileBytes, Func_ReadFileBytesEx, Func_ReadFileBytesUnsafe, Func_RenameFile) =
            (makeDirectories, read, readPart, readInto, rename);
    }

    static void CheckDisk()
    {
        long size = GetDiskFreeSpace(PersistentDataPath);
        ULogFile.Shared.instance.Log("DiskFreeSpace : {0}", size is < 1 or long.MaxValue ? "??" : StringUtils.FormatMemorySize(size));
    }

    static Type? Find(string type) => Utils.FindTypeInAssembly(Bridge + type, EngineUtils.Assembly_Host_firstpass);

    static object[]? Table(string type, string operation) => Find(type) is { } bridge ? Utils.RflxStaticCall(bridge, operation) as object[] : null;
}
