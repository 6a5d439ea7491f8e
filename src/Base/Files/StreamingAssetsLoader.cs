using System;
using System.IO;
using System.Text;
using Type = Morvek.Base.StreamingAssetsLoader.AssetLocation.Type;

namespace Morvek.Base;

/// <summary>
/// Reads the game's data files by their path below the data folder, from the first place that has them: the updated copy, the installed data,
/// the data package, and where the caller allows it the built-in resources. Any thread.
/// </summary>
public static partial class StreamingAssetsLoader
{
    const string PackageAddress = "jar:file://";

    [ThreadStatic] static string? _streamingAssetsPathOverride;

    /// <summary>Takes the place of the installed data for the calling thread.</summary>
    public static string? streamingAssetsPathOverride
    {
        get => _streamingAssetsPathOverride;
        set => _streamingAssetsPathOverride = value;
    }

    public static string GetStreamingAssetsPath() =>
        string.IsNullOrEmpty(_streamingAssetsPathOverride) ? ProjectPath.streamingAssetsPath : _streamingAssetsPathOverride;

    public static byte[]? LoadBytes(string streamingAssetPath, bool fileIsMandatory = true) =>
        LoadBytes(streamingAssetPath, out _, fileIsMandatory);

    public static byte[]? LoadBytes(string streamingAssetPath, out AssetLocation assetLocation, bool fileIsMandatory = true)
    {
        bool builtin = false;
        return _LoadBytes(streamingAssetPath, ref builtin, false, out assetLocation, fileIsMandatory).bytes;
    }

    /// <param name="builtin">Whether to pass by the updated copy; then whether the bytes came from elsewhere.</param>
    public static byte[]? LoadBytes(string streamingAssetPath, ref bool builtin, bool fileIsMandatory = true) =>
        _LoadBytes(streamingAssetPath, ref builtin, false, out _, fileIsMandatory).bytes;

    /// <inheritdoc cref="LoadBytes(string, ref bool, bool)"/>
    public static byte[]? LoadBytes(string streamingAssetPath, ref bool builtin, out AssetLocation assetLocation, bool fileIsMandatory = true) =>
        _LoadBytes(streamingAssetPath, ref builtin, false, out assetLocation, fileIsMandatory).bytes;

    /// <inheritdoc cref="LoadBytes(string, ref bool, bool)"/>
    /// <param name="useBytesPool">Takes the array, which may then be longer, from the pool of blocks; the caller gives it back. Main thread only.</param>
    public static (int length, byte[]? bytes) LoadBytes(string streamingAssetPath, ref bool builtin, bool useBytesPool, bool fileIsMandatory = true) =>
        _LoadBytes(streamingAssetPath, ref builtin, useBytesPool, out _, fileIsMandatory);

    /// <inheritdoc cref="LoadBytes(string, ref bool, bool, bool)"/>
    public static (int length, byte[]? bytes) LoadBytes(
        string streamingAssetPath, ref bool builtin, bool useBytesPool, out AssetLocation assetLocation, bool fileIsMandatory = true) =>
        _LoadBytes(streamingAssetPath, ref builtin, useBytesPool, out assetLocation, fileIsMandatory);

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
        (int length, byte[]? bytes) = _LoadBytes(streamingAssetPath, ref builtin, useBytesPool, out assetLocation, fileIsMandatory);
        ReadOnlySpan<byte> data = bytes.AsSpan(0, length);
        if (utf8 && data.StartsWith(Encoding.UTF8.Preamble)) data = data[Encoding.UTF8.Preamble.Length..];
        string text = (utf8 ? Encoding.UTF8 : Encoding.ASCII).GetString(data);
        if (useBytesPool) BlockPool<byte>.sharedInstance.Free(ref bytes);
        return text;
    }

    static (int length, byte[]? bytes) _LoadBytes(
        string streamingAssetPath, ref bool builtin, bool useBytesPool, out AssetLocation assetLocation, bool fileIsMandatory)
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
        string file = StringUtils.CombinePath(folder, path).Replace('\\', '/');
        if (!File.Exists(file)) return default;
        FileUtils.SendFileLoadEvent(file);
        using var stream = new FileStream(file, FileMode.Open, FileAccess.Read, FileShare.ReadWrite);
        (int length, byte[]? bytes) read = ReadBytesFromStream(stream, useBytesPool);
        location = new AssetLocation(type, file);
        return read;
    }
}
