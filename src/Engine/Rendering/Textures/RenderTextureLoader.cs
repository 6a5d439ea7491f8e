/*
 * Turns a small JSON text into a render texture in two steps: Decode parses the bytes into
 * Settings, and Load casts the asset's content back to that type to build the texture.
 */
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Engine;

/// <summary>{"width": 256, "height": 256, "depth": 24, "format": "ARGB32", "antiAliasing": 1, "mipmaps": false}</summary>
sealed class RenderTextureLoader : IAssetLoader
{
    /// <summary>
    /// Keys left out of the JSON take these values: {"width": 512} gives 512 x 256 with depth 24.
    /// </summary>
    sealed record Settings(
        int Width = 256, int Height = 256, int Depth = 24, RenderTextureFormat Format = RenderTextureFormat.Default,
        int AntiAliasing = 1, bool Mipmaps = false);

    /// <summary>
    /// Without the converter, enums would be read from numbers only.
    /// </summary>
    static readonly JsonSerializerOptions s_reading = new()
    {
        PropertyNamingPolicy = JsonNamingPolicy.CamelCase, Converters = { new JsonStringEnumConverter() },
    };

    public object Decode(byte[] data, string path) => JsonSerializer.Deserialize<Settings>(data, s_reading)!;

    public void Load(AssetReader asset)
    {
        var (width, height, depth, format, antiAliasing, mipmaps) = (Settings)asset.Content;
        asset.Add(new RenderTexture(width, height, depth, format) { antiAliasing = antiAliasing, useMipMap = mipmaps });
    }
}
