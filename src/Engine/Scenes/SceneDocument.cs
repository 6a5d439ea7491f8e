using System.Collections.Generic;

namespace Engine;

/// <summary>A scene as it is stored. It keeps what the scene refers to: the bundles may close before the objects are made.</summary>
sealed class SceneDocument : EngineObject, IAssetResolver
{
    readonly Dictionary<string, LoadedAsset?> _references = [];

    internal SceneDocument(ObjectDocument objects, AssetReader source)
    {
        Objects = objects;
        Objects.IsInstalled = source.IsInstalled;
        foreach (string id in source.References) _references[id] = source.Find(id);
    }

    internal ObjectDocument Objects { get; }

    public EngineObject? Resolve(string assetId, string part) => _references.GetValueOrDefault(assetId)?.Find(part);
}
