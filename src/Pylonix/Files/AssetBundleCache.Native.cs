using System;
using Morvek.Base;

namespace Morvek.Pylonix;

// What the native core library does for bundles, and what it asks while it writes. It is bound at the start.
partial class AssetBundleCache
{
    /// <summary>By this number the native library tells wishes of this class for disk space from others.</summary>
    internal const int DiskSpaceUsage = 12;

    static Func_ByRef<string, int, int>? NativeBundleOffsetParser;
    static Func_ByRef<string, string, int, int, nint, nint, int>? NativeBundleDecompressor;
    static Func<int, int>? NativeSetBundleDecompressMask;
    static Func<int, nint, int>? NativeRequireDiskSpaceCallback;

    /// <summary>Gets the paths of a file and of its copy, and tells the copy's size; null when hidden bundles cannot be read.</summary>
    public static void SetupNativeBundleDecompressor(Func_ByRef<string, string, int, int, nint, nint, int>? func) => Install(ref NativeBundleDecompressor, func, "SetNativeBundleDecompressor");

    /// <summary>Tells the size of a file and where its container begins.</summary>
    public static void SetupNativeBundleOffsetParser(Func_ByRef<string, int, int>? func) => Install(ref NativeBundleOffsetParser, func, "SetNativeBundleOffsetParser");

    public static void SetupNativeBundleDecompressMask(Func<int, int>? func) => Install(ref NativeSetBundleDecompressMask, func, nameof(SetupNativeBundleDecompressMask));

    /// <summary>Which steps the decoder takes.</summary>
    public static void SetNativeBundleDecompressMask(int newMask)
    {
        if (NativeSetBundleDecompressMask is { } set) ULogFile.Shared.instance.Log("ABM: SetNativeBundleDecompressMask: {0} -> {1}", set(newMask), newMask);
    }

    /// <summary>The same one each time: the native library keeps its address.</summary>
    public static Func<int, nint, int> GetNativeRequireDiskSpaceCallback()
    {
        ULogFile.Shared.instance.Log("ABM: GetNativeRequireDiskSpaceCallback");
        return NativeRequireDiskSpaceCallback ??= DecompressorContext._NativeRequireDiskSpace;
    }

    /// <summary>Empty for an answer that is none of the usual ones.</summary>
    public static string NativeBundleDecompressorErrorInfo(int code) => code switch
    {
        -1 => "NativeDecompressBundle error input file!",
        -2 => "NativeDecompressBundle invalid bundle!",
        -3 => "NativeDecompressBundle error output file!",
        -4 => "NativeDecompressBundle decode failed!",
        -5 => "NativeDecompressBundle fatal error!",
        _ => "",
    };

    static T? Install<T>(ref T? slot, T? func, string name) where T : Delegate
    {
        ULogFile.Shared.instance.Log("ABM: {0}: {1}", name, func?.Method.Name ?? "null");
        T? previous = slot;
        slot = func;
        return previous;
    }
}
