using System;

namespace Engine;

/// <summary>Assets built into the program, by path without extension.</summary>
public static partial class Resources
{
    public static EngineObject? Load(string path, Type? type = null) => throw new NotImplementedException();
    public static T? Load<T>(string path) where T : EngineObject => (T?)Load(path, typeof(T));
    public static EngineObject[] LoadAll(string path, Type? type = null) => throw new NotImplementedException();
    public static ResourceRequest LoadAsync(string path, Type? type = null) => throw new NotImplementedException();
    public static void UnloadAsset(EngineObject? asset) => throw new NotImplementedException();
    public static AsyncOperation UnloadUnusedAssets() => throw new NotImplementedException();
}

public partial class ResourceRequest : AsyncOperation
{
    public virtual EngineObject? asset { get; internal set; }
}
