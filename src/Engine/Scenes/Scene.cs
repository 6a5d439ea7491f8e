using System;

namespace Engine;

/// <summary>A handle on a loaded scene; path and name stay readable after the unload.</summary>
public readonly struct Scene : IEquatable<Scene>
{
    public int handle { get; }
    public string name => Data?.Name ?? "";
    public string path => Data?.Path ?? "";
    public int buildIndex => Data?.BuildIndex ?? -1;
    public bool isLoaded => Data is { IsLoaded: true };
    public int rootCount => Data?.Roots.Count ?? 0;

    internal SceneData? Data => SceneData.Find(handle);

    internal Scene(int handle) => this.handle = handle;

    /// <summary>False for the default value and once the scene has been unloaded.</summary>
    public bool IsValid() => Data is { IsClosed: false };
    public GameObject[] GetRootGameObjects() => Data is { } data ? Array.ConvertAll(data.Roots.ToArray(), root => root.gameObject) : [];

    public bool Equals(Scene other) => handle == other.handle;
    public override bool Equals(object? other) => other is Scene scene && Equals(scene);
    public override int GetHashCode() => handle;
    public static bool operator ==(Scene a, Scene b) => a.handle == b.handle;
    public static bool operator !=(Scene a, Scene b) => a.handle != b.handle;
}

public enum LoadSceneMode { Single = 0, Additive = 1 }
