/*
 * Finds and reads files of the data package through delegates that another layer sets; while one
 * is null, its question gets a default answer such as -1, false or null. OpenPackageFileStream
 * asks the find hook first and then, where the calling thread allows it, the built-in resources.
 * LoadFromDataPackage turns that stream into bytes, as the last place that LoadBytes tries. The
 * hooks are shared by all threads, the two switches count only for the thread that sets them.
 */
using System;
using System.IO;
using Type = Morvek.Base.StreamingAssetsLoader.AssetLocation.Type;

namespace Morvek.Base;

// The data package belongs to the launcher, which hangs itself in here.
partial class StreamingAssetsLoader
{
    static Func<string, (long, Stream?)>? _FindPackageFileHook;
    static Func<string, long>? _GetPackageFileSizeHook;
    static Func<Dataset, Dataset?>? _RunPackageFileCommandHook;
    static Func<bool>? _CheckPackageFileLoader;

    /// <summary>
    /// A new thread starts at 0, whatever other threads have set. An initializer would run on one
    /// thread only.
    /// </summary>
    [ThreadStatic] static int _disableExternalPackage;

    /// <summary>Not 0: the calling thread finds no files of the data package.</summary>
    public static int disableExternalPackage
    {
        get => _disableExternalPackage;
        set => _disableExternalPackage = value;
    }

    public static bool IsPackageLoaded() => _CheckPackageFileLoader?.Invoke() ?? false;

    /// <summary>Negative for a file that is not there.</summary>
    public static long GetPackageFileSize(string packageFilePath) => _GetPackageFileSizeHook?.Invoke(packageFilePath) ?? -1;

    /// <summary>
    /// An empty file has size 0 and exists; without a size hook the -1 means that no file does.
    /// </summary>
    public static bool PackageFileExists(string packageFilePath) => GetPackageFileSize(packageFilePath) >= 0;

    /// <summary>Null when nobody takes commands.</summary>
    public static Dataset? RunPackageFileCommand(Dataset cmdArgs) => _RunPackageFileCommandHook?.Invoke(cmdArgs);

    /// <summary>
    /// The caller disposes of the stream, which for a built-in resource also unloads its asset.
    /// </summary>
    public static Stream? OpenPackageFileStream(string packageFilePath) => OpenPackageFileStream(packageFilePath, out _);
    public static Stream? OpenPackageFileStream(string packageFilePath, out long streamLength) =>
        OpenPackageFileStream(packageFilePath, out streamLength, out _);

    /// <param name="fallback">Whether the data package has no such file and a built-in resource took its place.</param>
    public static Stream? OpenPackageFileStream(string packageFilePath, out long streamLength, out bool fallback)
    {
        fallback = false;
        if (_disableExternalPackage == 0 && _FindPackageFileHook != null)
        {
            (streamLength, Stream? found) = _FindPackageFileHook(packageFilePath);
            // A null stream is no error: the search goes on, and the length from the hook is
            // overwritten below.
            if (found != null) return found;
        }
        // Also null for an empty resource or off the main thread, so the length becomes -1.
        Stream? resource = _fallbackToBuiltinResources > 0 ? OpenBuiltinResource(packageFilePath) : null;
        fallback = resource != null;
        streamLength = resource?.Length ?? -1;
        return resource;
    }

    // For layers that cannot call this one.
    public static Func<string, (long, Stream?)> GetAPI_OpenPackageFileStream() => static path =>
    {
        // The switches of the thread that calls the function apply, not those of the one that
        // fetched it.
        Stream? stream = OpenPackageFileStream(path, out long length);
        return (length, stream);
    };

    public static Func<string, bool> GetAPI_PackageFileExists() => PackageFileExists;
    public static Func<bool> GetAPI_IsPackageLoaded() => IsPackageLoaded;

    static (int length, byte[]? bytes) LoadFromDataPackage(string path, ref bool builtin, bool useBytesPool, ref AssetLocation location)
    {
        // A negative length from the hook is passed on and makes ReadBytesFromStream ask the
        // stream for its own.
        Stream? stream = OpenPackageFileStream(path, out long length, out bool fallback);
        if (stream == null) return default;
        // Set before reading, so it stays true for the caller even if the read throws.
        builtin = true;
        (int length, byte[]? bytes) read = ReadBytesFromStream(stream, useBytesPool, length, closeStreamAfterDone: true);
        // A stream that cannot be read gives null bytes and leaves the location as it was.
        if (read.bytes != null) location = new AssetLocation(fallback ? Type.BuiltinResources : Type.ExternalPackage, path);
        return read;
    }
}
