using System;

namespace Engine;

/// <summary>Assets built into the program, by path without extension. Every call goes through <see cref="overrideApi"/>.</summary>
public static class Resources
{
    static readonly ResourcesApi s_own = new();
    static ResourcesApi? s_override;

    /// <summary>The engine's own unless another was set; null sets it back.</summary>
    public static ResourcesApi overrideApi
    {
        get => s_override ?? s_own;
        set => s_override = value;
    }

    /// <summary>Null when there is no such asset of the type.</summary>
    public static EngineObject? Load(string path, Type? type = null) => overrideApi.Load(path, type ?? typeof(EngineObject));
    public static T? Load<T>(string path) where T : EngineObject => Load(path, typeof(T)) as T;

    /// <summary>The asset first, then its parts, such as a picture's sprites.</summary>
    public static EngineObject[] LoadAll(string path, Type? type = null) => BuiltinAssets.Find(path)?.Load()?.FindAll(type) ?? [];

    /// <summary>Always a request, also for a missing asset.</summary>
    public static ResourceRequest LoadAsync(string path, Type? type = null) => overrideApi.LoadAsync(path, type ?? typeof(EngineObject));

    /// <summary>
    /// Frees the memory of one loaded asset. Whoever still shows it gets it back at the next use. An asset whose bundle is closed and an object made by
    /// the program keep theirs until nothing refers to them.
    /// </summary>
    public static void UnloadAsset(EngineObject? asset) => overrideApi.UnloadAsset(asset);

    /// <summary>Frees the memory of all assets that nothing refers to any more.</summary>
    public static AsyncOperation UnloadUnusedAssets() => UnusedAssets.Unload();
}

/// <summary>The engine's own way to built-in resources. A program derives from it to put itself in front; calls may nest.</summary>
public class ResourcesApi
{
    public virtual Shader? FindShaderByName(string name) => ShaderRegistry.Find(name);

    public virtual EngineObject? Load(string path, Type type) => BuiltinAssets.Find(path)?.Load()?.Find(type);

    public virtual ResourceRequest LoadAsync(string path, Type type) => new(BuiltinAssets.Find(path), type);

    public virtual void UnloadAsset(EngineObject? asset)
    {
        if (asset?.Source is { CanReturn: true }) asset.FreeMemory();
    }
}
