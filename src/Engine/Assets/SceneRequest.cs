namespace Engine;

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
