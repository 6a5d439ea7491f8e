namespace Engine;

/// <summary>Loads kinds of assets that only have to be there for whoever refers to them; nothing runs or plays them.</summary>
sealed class InertLoader<T> : IAssetLoader where T : EngineObject, new()
{
    public void Load(AssetReader asset) => asset.Add(new T());
}

/// <summary>A shader drawn as a diagram: it can be found, and draws nothing.</summary>
sealed class ShaderGraphLoader : IAssetLoader
{
    internal const string Type = "ShaderGraph";

    public void Load(AssetReader asset) => asset.Add(new Shader(new ShaderSource { Name = System.IO.Path.GetFileNameWithoutExtension(asset.Path) }));
}
