using System;

namespace Engine;

/// <summary>A handle on a loaded scene; path and name stay readable after the unload.</summary>
public readonly partial struct Scene : IEquatable<Scene>
{
    public int handle { get; }
    public string name => throw new NotImplementedException();
    public string path => throw new NotImplementedException();
    public int buildIndex => throw new NotImplementedException();
    public bool isLoaded => throw new NotImplementedException();
    public int rootCount => throw new NotImplementedException();

    internal Scene(int handle) => this.handle = handle;

    public bool IsValid() => throw new NotImplementedException();
    public GameObject[] GetRootGameObjects() => throw new NotImplementedException();
    public bool Equals(Scene other) => handle == other.handle;
    public override bool Equals(object? other) => other is Scene scene && Equals(scene);
    public override int GetHashCode() => handle;
    public static bool operator ==(Scene a, Scene b) => a.handle == b.handle;
    public static bool operator !=(Scene a, Scene b) => a.handle != b.handle;
}

public enum LoadSceneMode { Single = 0, Additive = 1 }
