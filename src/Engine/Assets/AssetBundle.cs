using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>
/// An open bundle file. Data that cannot be read gives null, never an exception. Assets find what they refer to in the bundles open at that
/// moment; none is opened for them.
/// </summary>
public sealed partial class AssetBundle : EngineObject
{
    static readonly List<AssetBundle> s_open = [];

    readonly BundleContents _contents;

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

    /// <summary>An asset could not be read. Its file may be worth making anew.</summary>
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
}
