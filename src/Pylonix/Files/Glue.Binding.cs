/*
 * Connects the file, disk, message box and bundle decoding functions to the native library by
 * reflection. Initialize stores the data path, and where the native core is usable the Bind
 * methods fetch each table through Table and Find. A list pattern checks the number, order and
 * delegate types of the entries before any is stored. A table that does not match leaves the
 * fields as they were: null at first, so that callers take their fallback.
 */
using System;
using Engine;
using Morvek.Base;

namespace Morvek.Pylonix;

// The native library's classes lie in a layer above this one: they are found by their names, and give their functions as tables.
partial class Glue
{
    const string Bridge = "Morvek.NativeCore.";
    /// <summary>Entries of the log that tell where they come from: errors, assertions, warnings and exceptions.</summary>
    const int Failures = 23;

    /// <summary>What a table lacks, or has in another form, is done by the platform. Can be called again.</summary>
    public static void Initialize()
    {
        // Set before CheckDisk, which measures the disk of this path; GetDiskFreeSpace also uses
        // it for an empty path.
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
        // Only a result of true turns the native core off; a missing type, null or another value
        // leaves it on.
        bool isOff = symbols != null && Utils.RflxStaticCall(symbols, "IsDefined", ["DISABLE_NATIVE_CORE"]) is true;
        return !isOff && EngineUtils.buildPlatform != BuildPlatform.WebGL;
    }

    static void BindSystem()
    {
        if (Table("OSMessageBox", "GetInterfaces") is [Func<string, string, uint, uint> show, ..]) MessageBox._Imp = show;
        // Needs only the class, so the hook is registered even when the table below does not
        // match.
        if (Find("DiskSpaceRequireHandler") is { } disk)
            Utils.RflxStaticCall(disk, "RegisterRequireDiskSpaceHook", [AssetBundleCache.DiskSpaceUsage, AssetBundleCache.GetNativeRequireDiskSpaceCallback()]);
        // Without a slice the pattern takes exactly two entries; a third would leave both fields
        // unchanged.
        if (Table("DiskSpaceRequireHandler", "GetInterfaces") is [Func<string, long> free, Func<string> removable]) (Func_GetDiskFreeSpace, Func_GetRemovableDiskPath) = (free, removable);
        if (Table("NativeSigHandler", "GetInterfaces") is [Func<int> begin, Func<int> end]) (Func_BeginNativePCall, Func_EndNativePCall) = (begin, end);
    }

    static void BindDecoder()
    {
        const int MadePlain = 2;
        if (Table("AssetBundleUtil", "GetInterface") is not [Func_ByRef<string, string, int, int, nint, nint, int> decode, Func_ByRef<string, int, int> findStart, .. var others]) return;
        AssetBundleCache.SetupNativeBundleDecompressor(decode);
        AssetBundleCache.SetupNativeBundleOffsetParser(findStart);
        // The decoder and the offset parser stay bound when the table ends after two entries or
        // the third has another type.
        if (others is not [Func<int, int> setMask, ..]) return;
        AssetBundleCache.SetupNativeBundleDecompressMask(setMask);
        AssetBundleCache.SetNativeBundleDecompressMask(MadePlain);
    }

    /// <summary>All or none.</summary>
    static void BindFiles()
    {
        // Matches exactly ten entries in this order, so one different delegate type binds none of
        // them.
        if (Table("IOUtil", "GetInterfaces") is not
            [
                Func<string, bool> isFile, Func<string, bool> delete, Func<string, int> size, Func<string, long> time, Func<string, bool> isDirectory,
                Func<string, bool> makeDirectories, Func<string, byte[], int, int> read, Func<string, byte[], int, int, nint, int> readPart,
                Func<string, nint, int, int, nint, int> readInto, Func<string, string, bool> rename,
            ]) return;
        (Func_IsFile, Func_DeleteFile, Func_GetFileSize, Func_GetLastWriteTime, Func_IsDirectory) = (isFile, delete, size, time, isDirectory);
        (Func_MakeDirectories, Func_ReadFileBytes, Func_ReadFileBytesEx, Func_ReadFileBytesUnsafe, Func_RenameFile) = (makeDirectories, read, readPart, readInto, rename);
    }

    static void CheckDisk()
    {
        long size = GetDiskFreeSpace(PersistentDataPath);
        // GetDiskFreeSpace gives long.MaxValue when no function is bound, so that is logged as
        // unknown, like 0 or less.
        ULogFile.Shared.instance.Log("DiskFreeSpace : {0}", size is < 1 or long.MaxValue ? "??" : StringUtils.FormatMemorySize(size));
    }

    static Type? Find(string type) => Utils.FindTypeInAssembly(Bridge + type, EngineUtils.Assembly_Host_firstpass);

    /// <summary>
    /// Null for a missing class or a result that is no object array; a list pattern never matches
    /// null, so callers need no check.
    /// </summary>
    static object[]? Table(string type, string operation) => Find(type) is { } bridge ? Utils.RflxStaticCall(bridge, operation) as object[] : null;
}
