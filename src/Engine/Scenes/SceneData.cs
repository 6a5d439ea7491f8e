using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>What a <see cref="Scene"/> handle stands for. Kept after the unload: handlers still compare names and paths.</summary>
sealed class SceneData
{
    // Objects that make new ones while they are destroyed must not hold the program for ever.
    const int MostRounds = 10;

    static readonly List<SceneData> s_all = [];
    static readonly List<SceneData> s_loaded = [];

    internal readonly int Handle;
    internal readonly string Name, Path;
    internal readonly int BuildIndex;
    internal readonly List<Transform> Roots = [];
    internal SceneLighting Lighting { get; private set; } = new();

    internal SceneData(string name, string path, int buildIndex)
    {
        (Name, Path, BuildIndex) = (name, path, buildIndex);
        s_all.Add(this);
        Handle = s_all.Count;
    }

    /// <summary>The objects that outlive every change of scene.</summary>
    internal static SceneData Kept { get; } = new("DontDestroyOnLoad", "", -1) { IsLoaded = true };

    /// <summary>Loaded scenes in the order of their loading, the kept one last.</summary>
    internal static ReadOnlySpan<SceneData> Loaded => CollectionsMarshal.AsSpan(s_loaded);

    internal bool IsLoaded { get; private set; }

    /// <summary>Its objects are being destroyed; their callbacks may load and unload scenes.</summary>
    internal bool IsEnding { get; set; }

    /// <summary>Unloaded, after it had been loaded.</summary>
    internal bool IsClosed { get; private set; }

    internal ReadOnlySpan<Transform> RootSpan => CollectionsMarshal.AsSpan(Roots);

    internal static SceneData? Find(int handle) => handle > 0 && handle <= s_all.Count ? s_all[handle - 1] : null;

    /// <summary>The newest that has not been unloaded; null when there is none.</summary>
    internal static SceneData? Find(Predicate<SceneData> match) => s_all.FindLast(scene => !scene.IsClosed && match(scene));

    internal void Open()
    {
        IsLoaded = true;
        if (s_loaded.Count == 0) s_loaded.Add(Kept);
        s_loaded.Insert(s_loaded.Count - 1, this);
    }

    internal void Close()
    {
        IsLoaded = false;
        IsClosed = true;
        // Handles find this record for ever, so it must not keep sky, lightmaps and a large list alive.
        Lighting = new SceneLighting();
        Roots.TrimExcess();
        s_loaded.Remove(this);
    }

    /// <summary>Callbacks may make new objects while the old ones end; those end too.</summary>
    internal void DestroyRoots()
    {
        for (int round = 0; Roots.Count > 0 && round < MostRounds; round++)
        {
            foreach (Transform root in Roots.ToArray()) Destruction.Destroy(root.gameObject);
        }
    }

    /// <summary>Takes over what handlers made while the other scene was closing.</summary>
    internal void Adopt(SceneData closed)
    {
        Transform[] roots = closed.Roots.ToArray();
        closed.Roots.Clear();
        foreach (Transform root in roots) Add(root);
    }

    internal void Add(Transform root)
    {
        Roots.Add(root);
        root.gameObject.JoinScene(this);
    }
}
