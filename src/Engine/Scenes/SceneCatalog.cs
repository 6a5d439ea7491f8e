using System;
using System.Collections.Generic;
using System.IO;

namespace Engine;

/// <summary>The scenes that can be loaded: those of the program, and those of bundles as long as they are open. The one that came last counts.</summary>
static class SceneCatalog
{
    static readonly List<BundleAsset> s_scenes = [];

    internal static void Add(BundleContents contents) => s_scenes.AddRange(Array.FindAll(contents.Assets, asset => asset.IsScene));

    internal static void Remove(BundleContents contents) => s_scenes.RemoveAll(scene => scene.Contents == contents);

    /// <summary>By full path or by file name without extension; letter case does not count. Null when no open bundle holds it.</summary>
    internal static SceneRequest? Load(string nameOrPath)
    {
        for (int i = s_scenes.Count - 1; i >= 0; i--)
        {
            ReadOnlySpan<char> path = s_scenes[i].Entry.Path, name = Path.GetFileNameWithoutExtension(path);
            if (path.Equals(nameOrPath, StringComparison.OrdinalIgnoreCase) || name.Equals(nameOrPath, StringComparison.OrdinalIgnoreCase))
                return new SceneRequest(s_scenes[i], i);
        }
        return null;
    }
}

/// <summary>
/// A scene being read with all that it refers to. The bundle may close right after the request was made;
/// <see cref="LoadRequest.Finish"/> gets the scene at once.
/// </summary>
sealed class SceneRequest : ResourceRequest
{
    internal SceneRequest(BundleAsset scene, int buildIndex) : base(scene, typeof(SceneDocument)) => (Path, BuildIndex) = (scene.Entry.Path, buildIndex);

    internal string Path { get; }

    internal int BuildIndex { get; }

    /// <summary>Null when the scene cannot be read; the log says why.</summary>
    internal SceneDocument? Document => (SceneDocument?)asset;
}
