/*
 * Turns a JSON list of shaders and keywords into a ShaderVariantCollection, which it adds to the
 * asset before filling it.
 */
using System.Text.Json;

namespace Engine;

/// <summary>{"sets": [{"shader": name or reference, "keywords": [..]}]}</summary>
sealed class ShaderVariantsLoader : IAssetLoader
{
    public object Decode(byte[] data, string path) => JsonDocument.Parse(data).RootElement;

    public void Load(AssetReader asset)
    {
        var variants = new ShaderVariantCollection();
        asset.Add(variants);
        // "sets" must be present, or GetProperty throws; a set without "keywords" gets an empty
        // list.
        foreach (var set in ((JsonElement)asset.Content).GetProperty("sets").EnumerateArray())
            variants.Add(MaterialLoader.FindShader(asset, set), set.TryGetProperty("keywords", out var keywords) ? keywords.Deserialize<string[]>()! : []);
    }
}
