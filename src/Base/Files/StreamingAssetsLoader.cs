using System;
using System.IO;
using System.Runtime.InteropServices;
using System.Text;
using Engine;
using Type = Morvek.Base.StreamingAssetsLoader.AssetLocation.Type;

namespace Morvek.Base;

/// <summary>
/// Reads the game's data files by their path below the data folder, from the first place that has them: the updated copy, the installed data,
/// the data package, and where the caller allows it the built-in resources. Any thread.
/// </summary>
public static partial class StreamingAssetsLoader
{
    public const string FallbackResourcesRootName = "Default/__builtin__";

    const string PackageAddress = "jar:file://";

    /// <summary>Whether files in subfolders of the package are found, too.</summary>
    public static bool EnableFullCache = true;

    /// <summary>The installed package is read by one thread at a time.</summary>
    static readonly object s_packageLock = new();
    internal static StreamingAssetsLoader_Android? _AndroidLoader;

    // The data package belongs to the launcher, which puts its functions here.
    static Func<string, (long, Stream?)>? s_findPackageFileHook;
    static Func<string, long>? s_getPackageFileSizeHook;
    static Func<Dataset, Dataset?>? s_runPackageFileCommandHook;
    static Func<bool>? s_checkPackageFileLoader;

    [ThreadStatic] static string? s_streamingAssetsPathOverride;
    [ThreadStatic] static int s_disableExternalPackage, s_fallbackToBuiltinResources;

    /// <summary>Takes the place of the installed data for the calling thread.</summary>
    public static string? streamingAssetsPathOverride
    {
        get => s_streamingAssetsPathOverride;
        set => s_streamingAssetsPathOverride = value;
    }

    public static string GetStreamingAssetsPath() =>
        string.IsNullOrEmpty(s_streamingAssetsPathOverride) ? ProjectPath.streamingAssetsPath : s_streamingAssetsPathOverride;

    public static byte[]? LoadBytes(string streamingAssetPath, bool fileIsMandatory = true) =>
        LoadBytes(streamingAssetPath, out _, fileIsMandatory);

    public static byte[]? LoadBytes(string streamingAssetPath, out AssetLocation assetLocation, bool fileIsMandatory = true)
    {
        bool builtin = false;
        return LoadBytes(streamingAssetPath, ref builtin, false, out assetLocation, fileIsMandatory).bytes;
    }

    /// <param name="builtin">Whether to pass by the updated copy; then whether the bytes came from elsewhere.</param>
    public static byte[]? LoadBytes(string streamingAssetPath, ref bool builtin, bool fileIsMandatory = true) =>
        LoadBytes(streamingAssetPath, ref builtin, false, out _, fileIsMandatory).bytes;

    /// <inheritdoc cref="LoadBytes(string, ref bool, bool)"/>
    public static byte[]? LoadBytes(string streamingAssetPath, ref bool builtin, out AssetLocation assetLocation, bool fileIsMandatory = true) =>
        LoadBytes(streamingAssetPath, ref builtin, false, out assetLocation, fileIsMandatory).bytes;

    /// <inheritdoc cref="LoadBytes(string, ref bool, bool)"/>
    /// <param name="useBytesPool">Takes the array, which may then be longer, from the pool of blocks; the caller gives it back. Main thread only.</param>
    public static (int length, byte[]? bytes) LoadBytes(string streamingAssetPath, ref bool builtin, bool useBytesPool, bool fileIsMandatory = true) =>
        LoadBytes(streamingAssetPath, ref builtin, useBytesPool, out _, fileIsMandatory);

    public static string LoadText(string streamingAssetPath, bool utf8 = true)
    {
        bool builtin = false;
        return LoadText(streamingAssetPath, ref builtin, out _, utf8);
    }

    public static string LoadText(string streamingAssetPath, ref bool builtin, bool utf8 = true, bool fileIsMandatory = true) =>
        LoadText(streamingAssetPath, ref builtin, out _, utf8, fileIsMandatory);

    /// <summary>"" when no place has the file. Without <paramref name="utf8"/> it is read as ASCII.</summary>
    public static string LoadText(string streamingAssetPath, ref bool builtin, out AssetLocation assetLocation, bool utf8 = true, bool fileIsMandatory = true)
    {
        bool useBytesPool = Utils.CheckForMainThread();
        (int length, byte[]? bytes) = LoadBytes(streamingAssetPath, ref builtin, useBytesPool, out assetLocation, fileIsMandatory);
        ReadOnlySpan<byte> data = bytes.AsSpan(0, length);
        if (utf8 && data.StartsWith(Encoding.UTF8.Preamble)) data = data[Encoding.UTF8.Preamble.Length..];
        string text = (utf8 ? Encoding.UTF8 : Encoding.ASCII).GetString(data);
        if (useBytesPool) BlockPool<byte>.sharedInstance.Free(ref bytes);
        return text;
    }

    /// <inheritdoc cref="LoadBytes(string, ref bool, bool, bool)"/>
    public static (int length, byte[]? bytes) LoadBytes(
        string streamingAssetPath, ref bool builtin, bool useBytesPool, out AssetLocation assetLocation, bool fileIsMandatory = true)
    {
        assetLocation = AssetLocation.Empty;
        try
        {
            CheckPath(streamingAssetPath);
            (int length, byte[]? bytes) file = default;
            if (!builtin) file = ReadFile(Type.PersistentFile, ProjectPath.writableStreamingAssets, streamingAssetPath, useBytesPool, ref assetLocation);
            if (file.bytes == null) file = LoadInstalled(streamingAssetPath, ref builtin, useBytesPool, ref assetLocation);
            if (file.bytes == null) file = LoadFromDataPackage(streamingAssetPath, ref builtin, useBytesPool, ref assetLocation);
            if (file.bytes != null) return file;
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
        }
        if (fileIsMandatory) ULogFile.Shared.instance.LogError("StreamingAssetsLoader load failed: {0}, builtin = {1}", streamingAssetPath, builtin);
        else ULogFile.Shared.instance.Log("StreamingAssetsLoader no file: {0}, builtin = {1}", streamingAssetPath, builtin);
        return default;
    }

    /// <summary>Paths come from scripts, lists and servers too; none may lead out of the data folders.</summary>
    static void CheckPath(string path)
    {
        if (!FileUtils.StaysBelow(path)) throw new ArgumentException($"'{path}' is refused: it does not lead to a place below the data folder.");
    }

    static (int length, byte[]? bytes) LoadInstalled(string path, ref bool builtin, bool useBytesPool, ref AssetLocation location)
    {
        // The installed data of a web build lies on its server.
        if (EngineUtils.buildPlatform == BuildPlatform.WebGL) return default;
        builtin = true;
        string root = GetStreamingAssetsPath();
        return root.StartsWith(PackageAddress, StringComparison.Ordinal)
            ? ReadPackageEntry(path, useBytesPool, ref location)
            : ReadFile(Type.BuiltinFile, root, path, useBytesPool, ref location);
    }

    static (int length, byte[]? bytes) ReadFile(Type type, string folder, string path, bool useBytesPool, ref AssetLocation location)
    {
        if (FileUtils.FindFile(folder, path) is not { } file) return default;
        FileUtils.SendFileLoadEvent(file);
        using var stream = new FileStream(file, FileMode.Open, FileAccess.Read, FileShare.ReadWrite);
        (int length, byte[]? bytes) read = ReadBytesFromStream(stream, useBytesPool);
        location = new AssetLocation(type, file);
        return read;
    }

    /// <summary>False also where the installed data is no package but a folder.</summary>
    public static bool InstalledPackageHas(string streamingAssetPath)
    {
        if (!GetStreamingAssetsPath().StartsWith(PackageAddress, StringComparison.Ordinal)) return false;
        lock (s_packageLock) return InstalledPackage().Has(streamingAssetPath);
    }

    static (int length, byte[]? bytes) ReadPackageEntry(string path, bool useBytesPool, ref AssetLocation location)
    {
        lock (s_packageLock)
        {
            (int length, byte[]? bytes) read = InstalledPackage().LoadBytes(path, out AssetLocation found, useBytesPool);
            if (read.bytes != null) location = found;
            return read;
        }
    }

    static StreamingAssetsLoader_Android InstalledPackage()
    {
        if (_AndroidLoader is { allCached: false } && EnableFullCache)
        {
            _AndroidLoader.Dispose();
            _AndroidLoader = null;
        }
        return _AndroidLoader ??= new StreamingAssetsLoader_Android(EnableFullCache);
    }

    /// <summary>Not 0: the calling thread finds no files of the data package.</summary>
    public static int disableExternalPackage
    {
        get => s_disableExternalPackage;
        set => s_disableExternalPackage = value;
    }

    public static bool IsPackageLoaded() => s_checkPackageFileLoader?.Invoke() ?? false;

    /// <summary>Negative for a file that is not there.</summary>
    public static long GetPackageFileSize(string packageFilePath) => s_getPackageFileSizeHook?.Invoke(packageFilePath) ?? -1;

    public static bool PackageFileExists(string packageFilePath) => GetPackageFileSize(packageFilePath) >= 0;

    /// <summary>Hands a command to the data package; null when there is none.</summary>
    public static Dataset? RunPackageFileCommand(Dataset cmdArgs) => s_runPackageFileCommandHook?.Invoke(cmdArgs);

    public static Stream? OpenPackageFileStream(string packageFilePath) => OpenPackageFileStream(packageFilePath, out _);
    public static Stream? OpenPackageFileStream(string packageFilePath, out long streamLength) =>
        OpenPackageFileStream(packageFilePath, out streamLength, out _);

    /// <param name="fallback">Whether the data package has no such file and a built-in resource took its place.</param>
    public static Stream? OpenPackageFileStream(string packageFilePath, out long streamLength, out bool fallback)
    {
        fallback = false;
        if (s_disableExternalPackage == 0 && s_findPackageFileHook != null)
        {
            (streamLength, Stream? found) = s_findPackageFileHook(packageFilePath);
            if (found != null) return found;
        }
        Stream? resource = s_fallbackToBuiltinResources > 0 ? OpenBuiltinResource(packageFilePath) : null;
        fallback = resource != null;
        streamLength = resource?.Length ?? -1;
        return resource;
    }

    // The same as functions, for layers that cannot call this one.
    public static Func<string, (long, Stream?)> GetAPI_OpenPackageFileStream() => static path =>
    {
        Stream? stream = OpenPackageFileStream(path, out long length);
        return (length, stream);
    };

    public static Func<string, bool> GetAPI_PackageFileExists() => PackageFileExists;
    public static Func<bool> GetAPI_IsPackageLoaded() => IsPackageLoaded;

    static (int length, byte[]? bytes) LoadFromDataPackage(string path, ref bool builtin, bool useBytesPool, ref AssetLocation location)
    {
        Stream? stream = OpenPackageFileStream(path, out long length, out bool fallback);
        if (stream == null) return default;
        builtin = true;
        (int length, byte[]? bytes) read = ReadBytesFromStream(stream, useBytesPool, length, closeStreamAfterDone: true);
        if (read.bytes != null) location = new AssetLocation(fallback ? Type.BuiltinResources : Type.ExternalPackage, path);
        return read;
    }

    // Each of these returns the function that was there before, and notes in the log who replaced it.

    public static Func<string, (long, Stream?)>? SetFindPackageFileHook(Func<string, (long, Stream?)>? func, string file = "", int line = 0) =>
        SetHook(ref s_findPackageFileHook, func, nameof(SetFindPackageFileHook), file, line);

    public static Func<string, long>? SetPackageFileSizeHook(Func<string, long>? func, string file = "", int line = 0) =>
        SetHook(ref s_getPackageFileSizeHook, func, nameof(SetPackageFileSizeHook), file, line);

    public static Func<bool>? SetPackageInstallChecker(Func<bool>? func, string file = "", int line = 0) =>
        SetHook(ref s_checkPackageFileLoader, func, nameof(SetPackageInstallChecker), file, line);

    /// <summary>The same by name, for callers that cannot link to this class. An unknown name does nothing.</summary>
    /// <exception cref="InvalidCastException">The function has not the arguments and the result that the hook needs.</exception>
    public static Delegate? SetPackageFileAPI(string apiName, Delegate? func, string file = "", int line = 0)
    {
        Delegate? none = null;
        return apiName switch
        {
            "FindPackageFile" => SetHook(ref s_findPackageFileHook, func, apiName, file, line),
            "GetPackageFileSize" => SetHook(ref s_getPackageFileSizeHook, func, apiName, file, line),
            "CheckPackageFileLoader" => SetHook(ref s_checkPackageFileLoader, func, apiName, file, line),
            "RunPackageFileCommand" => SetHook(ref s_runPackageFileCommandHook, func, apiName, file, line),
            _ => SetHook(ref none, null, apiName, file, line),
        };
    }

    static T? SetHook<T>(ref T? hook, Delegate? func, string name, string file, int line) where T : Delegate
    {
        ULogFile.Shared.instance.Log("StreamingAssetsLoader.{0}\n{1}:({2})", name, file, line);
        T? previous = hook;
        hook = (T?)func;
        return previous;
    }

    // Copies of some data files are built into the program, so that it can start and report when no other place has them.

    /// <summary>Above 0 the calling thread may get a built-in resource for a file that is nowhere else.</summary>
    public static int fallbackToBuiltinResources
    {
        get => s_fallbackToBuiltinResources;
        set => s_fallbackToBuiltinResources = value;
    }

    /// <summary>Allows built-in resources until the end of a block.</summary>
    public struct FallbackToBuiltinResources : IDisposable
    {
        bool _isOpen;

        public static FallbackToBuiltinResources Scope()
        {
            s_fallbackToBuiltinResources++;
            return new FallbackToBuiltinResources { _isOpen = true };
        }

        public void Dispose()
        {
            if (_isOpen) s_fallbackToBuiltinResources--;
            _isOpen = false;
        }
    }

    static TextAssetStream? OpenBuiltinResource(string path)
    {
        if (!Utils.CheckForMainThread())
        {
            ULogFile.Shared.instance.LogError("StreamingAssetsLoader can not fallback to Engine builtin resources in background thread.");
            return null;
        }
        var asset = Resources.Load<TextAsset>(Path.ChangeExtension($"{FallbackResourcesRootName}/{path}", null));
        return asset == null || asset.data.IsEmpty ? null : new TextAssetStream(asset);
    }

    /// <summary>The bytes of a text resource, which is freed with the stream.</summary>
    sealed class TextAssetStream(TextAsset asset) : MemoryStream(asset.bytes, writable: false)
    {
        protected override void Dispose(bool disposing)
        {
            base.Dispose(disposing);
            if (disposing) Resources.UnloadAsset(asset);
        }
    }

    // A negative length means that of the stream itself. A stream that ends before is an error: nobody gets half a file.

    /// <inheritdoc cref="LoadBytes(string, ref bool, bool, bool)"/>
    public static (int length, byte[]? bytes) ReadBytesFromStream(
        Stream? stream, bool useBytesPool, long streamLength = -1, bool closeStreamAfterDone = false)
    {
        if (stream is not { CanRead: true }) return default;
        try
        {
            int length = checked((int)(streamLength < 0 ? stream.Length : streamLength));
            byte[] bytes = useBytesPool ? BlockPool<byte>.sharedInstance.Allocate(length) : new byte[length];
            stream.ReadExactly(bytes, 0, length);
            return (length, bytes);
        }
        finally
        {
            if (closeStreamAfterDone) stream.Dispose();
        }
    }

    /// <summary>Into memory outside of the managed heap, which the caller frees.</summary>
    public static unsafe (int length, nint block) ReadMemoryFromStream(Stream? stream, long streamLength = -1, bool closeStreamAfterDone = false)
    {
        if (stream is not { CanRead: true }) return default;
        (int length, nint block) memory = default;
        try
        {
            int length = checked((int)(streamLength < 0 ? stream.Length : streamLength));
            memory = (length, Marshal.AllocHGlobal(length));
            MarshalMemoryStat.IncrementHGlobal(length);
            stream.ReadExactly(new Span<byte>((void*)memory.block, length));
            return memory;
        }
        catch
        {
            FreeMemory(ref memory);
            throw;
        }
        finally
        {
            if (closeStreamAfterDone) stream.Dispose();
        }
    }

    /// <summary>The statistics still count the block: its length is not known here.</summary>
    public static void FreeMemory(ref nint block)
    {
        Marshal.FreeHGlobal(block);
        block = 0;
    }

    public static void FreeMemory(ref (int length, nint block) memory)
    {
        if (memory.block == 0) return;
        Marshal.FreeHGlobal(memory.block);
        MarshalMemoryStat.DecrementHGlobal(memory.length);
        memory = default;
    }

    /// <summary>The stream is closed in any case.</summary>
    public static string ReadStringFromUTF8Stream(Stream? stream, bool closeStreamAfterDone = false)
    {
        if (stream is not { CanRead: true }) return "";
        using var reader = new StreamReader(stream, Encoding.UTF8, detectEncodingFromByteOrderMarks: false);
        return reader.ReadToEnd();
    }
}
