using System;

namespace Engine;

/// <summary>What a loader gets: the packed bytes of one asset, and where to put the objects made from them.</summary>
sealed class AssetReader(BundleAsset source, LoadedAsset target, byte[] data)
{
    /// <summary>Full path of the asset, "Assets/..".</summary>
    internal string Path => source.Entry.Path;

    /// <summary>The loader may keep the array.</summary>
    internal byte[] Data => data;

    /// <summary>Adds the main object, or a part under its name.</summary>
    internal void Add(EngineObject loaded, string part = "")
    {
        if (loaded.name == "") loaded.name = part != "" ? part : System.IO.Path.GetFileNameWithoutExtension(Path);
        target.Add(loaded, part);
    }

    /// <summary>An object of this asset that outlived an earlier load and must stay the one; null when it has to be made.</summary>
    internal T? Living<T>(string part = "") where T : EngineObject => target.Find(part) as T;

    /// <summary>An object of another asset, from this bundle or any other open one; null when none holds it.</summary>
    internal EngineObject? Resolve(string id, string part = "") => source.FindReference(id)?.Load()?.Find(part);
}
