using System.Collections.Generic;

namespace Engine;

/// <summary>What a loader gets: the content of one asset, and where to put the objects made from it.</summary>
sealed class AssetReader(BundleAsset source, LoadedAsset target, object content) : IAssetResolver
{
    /// <summary>Full path of the asset, "Assets/..".</summary>
    internal string Path => source.Entry.Path;

    /// <inheritdoc cref="BundleContents.IsInstalled"/>
    internal bool IsInstalled => source.Contents.IsInstalled;

    /// <summary>What <see cref="IAssetLoader.Decode"/> made of the packed bytes.</summary>
    internal object Content => content;

    /// <summary>The packed bytes, for loaders that decode nothing. They may keep the array.</summary>
    internal byte[] Data => (byte[])content;

    /// <summary>Ids of the assets that this one refers to.</summary>
    internal IReadOnlyList<string> References => source.Entry.References;

    /// <summary>Adds the main object, or a part under its name.</summary>
    internal void Add(EngineObject loaded, string part = "")
    {
        if (loaded.name == "") loaded.name = part != "" ? part : System.IO.Path.GetFileNameWithoutExtension(Path);
        target.Add(loaded, part);
    }

    /// <summary>An object of this asset that outlived an earlier load and must stay the one; null when it has to be made.</summary>
    internal T? Living<T>(string part = "") where T : EngineObject => target.Find(part) as T;

    /// <summary>An object of another asset, from this bundle or any other open one; null when none holds it.</summary>
    public EngineObject? Resolve(string assetId, string part = "") => Find(assetId)?.Find(part);

    /// <summary>All objects of another asset.</summary>
    internal LoadedAsset? Find(string assetId) => source.FindReference(assetId)?.Load();
}
