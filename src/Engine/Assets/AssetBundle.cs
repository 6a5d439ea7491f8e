using System;
using System.Collections.Generic;
using System.IO;

namespace Engine;

/// <summary>
/// An open bundle file. Data that cannot be read gives null, never an exception. Assets find what they refer to in the bundles open at that
/// moment; none is opened for them.
/// </summary>
public sealed class AssetBundle : EngineObject
{
    static readonly List<AssetBundle> s_open = [];

    readonly BundleContents _contents;

    /// <param name="offset">Where the bundle begins inside the file.</param>
    /// <param name="checksum">CRC-32 that the whole bundle must have; 0 checks only what is read.</param>
    public static AssetBundle? LoadFromFile(string path, long offset = 0, uint checksum = 0) => Create(OpenFile(path, offset, checksum));

    internal AssetBundle(BundleContents contents)
    {
        _contents = contents;
        name = contents.Name;
        s_open.Add(this);
        AssetCatalog.Add(contents);
        SceneCatalog.Add(contents);
    }

    /// <summary>Takes all requests for bundles and assets, built-in ones too.</summary>
    public static ILoadQueue loadQueue { get; set; } = LoadQueue.Own;

    public static AssetBundle[] All => [.. s_open];

    public static void UnloadAll(bool withObjects)
    {
        foreach (var bundle in All) bundle.Unload(withObjects);
    }

    /// <summary>The bytes of an asset could not be read: the caller may want to fetch the bundle again.</summary>
    public bool isDamaged => _contents.IsDamaged;

    /// <summary>Full paths, as they were written.</summary>
    public string[] GetAllAssetNames() => IsDestroyed ? [] : Array.ConvertAll(_contents.Assets, asset => asset.Entry.Path);

    /// <summary>Letter case of the path does not count. Null when there is no such asset of the type; scenes are loaded by the scene manager.</summary>
    public EngineObject? LoadAsset(string path, Type? type = null) => Find(path)?.Load()?.Find(type);
    public T? LoadAsset<T>(string path) where T : EngineObject => (T?)LoadAsset(path, typeof(T));

    /// <summary>The asset first, then its parts; empty when there is none of the type.</summary>
    public EngineObject[] LoadAssetWithSubAssets(string path, Type? type = null) => Find(path)?.Load()?.FindAll(type) ?? [];

    public AssetBundleRequest LoadAssetAsync(string path, Type? type = null) => new(Find(path), type);
    public AssetBundleRequest LoadAssetWithSubAssetsAsync(string path, Type? type = null) => new(Find(path), type);

    /// <summary>Closes the file. Loaded objects stay usable, unless they are to go with it; instances made from them stay in any case.</summary>
    public void Unload(bool withObjects)
    {
        if (IsDestroyed) return;
        LoadQueue.Own.FinishAll(_contents);
        s_open.Remove(this);
        AssetCatalog.Remove(_contents);
        SceneCatalog.Remove(_contents);
        if (withObjects)
            foreach (var asset in _contents.Assets) asset.Loaded?.Destroy();
        _contents.Close();
        MarkDestroyed();
    }

    BundleAsset? Find(string path) => !IsDestroyed && _contents.Find(path) is { IsScene: false } asset ? asset : null;

    /// <summary>The data is copied.</summary>
    public static AssetBundle? LoadFromMemory(ReadOnlySpan<byte> data) => Create(OpenMemory(data.ToArray()));

    /// <summary>Reads from the stream's position on, until the bundle is unloaded; afterwards the caller ends the stream.</summary>
    public static AssetBundle? LoadFromStream(Stream stream) => Create(OpenStream(stream));

    public static AssetBundleCreateRequest LoadFromFileAsync(string path, long offset = 0, uint checksum = 0) => new(() => OpenFile(path, offset, checksum));

    /// <summary>The data is copied before the call returns.</summary>
    public static AssetBundleCreateRequest LoadFromMemoryAsync(ReadOnlySpan<byte> data)
    {
        byte[] copy = data.ToArray();
        return new AssetBundleCreateRequest(() => OpenMemory(copy));
    }

    /// <summary>As <see cref="LoadFromStream"/>. A caller who gives the request up may end the stream at once.</summary>
    public static AssetBundleCreateRequest LoadFromStreamAsync(Stream stream)
    {
        var contents = OpenStream(stream);
        return new AssetBundleCreateRequest(() => contents);
    }

    static AssetBundle? Create(BundleContents? contents) => contents != null ? new AssetBundle(contents) : null;

    static BundleContents? OpenFile(string path, long offset, uint checksum) =>
        Open(Path.GetFileName(path) ?? "", $"'{path}' from byte {offset} on", () => new BundleFileData(path, offset), checksum);

    internal static BundleContents? OpenMemory(byte[] data) => Open("memory", $"{data.Length} bytes in memory", () => new BundleMemoryData(data));

    static BundleContents? OpenStream(Stream stream) => Open("stream", "a stream", () => new BundleStreamData(stream));

    static BundleContents? Open(string name, string source, Func<BundleData> open, uint checksum = 0)
    {
        try
        {
            return new BundleContents(BundleFile.Open(open(), checksum), name);
        }
        catch (Exception failure)
        {
            Debug.LogError($"Bundle not opened: {source}: {failure.Message}");
            return null;
        }
    }
}
