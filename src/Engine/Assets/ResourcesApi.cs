using System;

namespace Engine;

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
