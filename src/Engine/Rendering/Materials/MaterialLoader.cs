/*
 * Turns a JSON material asset into a Material. Decode parses the bytes, and Load takes the
 * resulting element from asset.Content, registers an empty material, then fills in shader, queue,
 * keywords, tags and values. Each key is optional, and a missing one leaves the material's
 * default.
 */
using System;
using System.Text.Json;

namespace Engine;

/// <summary>
/// {"shader": name or reference, "values": {"_Color": [r, g, b, a], "_Mode": 2, "_MainTex": {"a": id, "st": [1, 1, 0, 0]}},
/// "keywords": [..], "tags": {..}, "queue": 3000}
/// </summary>
sealed class MaterialLoader : IAssetLoader
{
    /// <summary>
    /// The document is left undisposed because the returned element still reads from it.
    /// </summary>
    public object Decode(byte[] data, string path) => JsonDocument.Parse(data).RootElement;

    public void Load(AssetReader asset)
    {
        var document = (JsonElement)asset.Content;
        // The cast picks the shader constructor, as a bare null would fit the copying one too.
        var material = new Material((Shader?)null);
        asset.Add(material);
        material.shader = FindShader(asset, document);
        if (document.TryGetProperty("queue", out var queue)) material.renderQueue = queue.GetInt32();
        if (document.TryGetProperty("keywords", out var keywords)) material.keywords = keywords.Deserialize<string[]>()!;
        if (document.TryGetProperty("tags", out var tags))
            foreach (var tag in tags.EnumerateObject()) material.SetOverrideTag(tag.Name, tag.Value.GetString()!);
        if (document.TryGetProperty("values", out var values))
            foreach (var value in values.EnumerateObject()) SetValue(asset, material, Shader.PropertyToID(value.Name), value.Value);
    }

    /// <summary>The element's "shader": the name of a loaded one, or a reference to an asset.</summary>
    internal static Shader? FindShader(AssetReader asset, JsonElement element)
    {
        if (!element.TryGetProperty("shader", out var shader)) return null;
        // A reference to an asset that is not a Shader also becomes null here and is logged; a
        // missing key returned null silently above.
        var found = shader.ValueKind == JsonValueKind.String ? Shader.Find(shader.GetString()!) : Resolve(asset, shader) as Shader;
        if (found == null) Debug.LogError($"Asset '{asset.Path}': there is no shader {shader}");
        return found;
    }

    static void SetValue(AssetReader asset, Material material, int id, JsonElement value)
    {
        // Strings, booleans and null match no case and are skipped.
        switch (value.ValueKind)
        {
            case JsonValueKind.Number: material.SetFloat(id, value.GetSingle()); break;
            case JsonValueKind.Array: material.SetVector(id, ReadVector(value)); break;
            case JsonValueKind.Object:
                // A reference that does not yield a Texture is stored as a set null.
                if (value.TryGetProperty("a", out _)) material.SetTexture(id, Resolve(asset, value) as Texture);
                if (!value.TryGetProperty("st", out var place)) break;
                // [2, 2, 0.5, 0] gives scale (2, 2) and offset (0.5, 0).
                var st = ReadVector(place);
                material.SetTextureScale(id, new Vector2(st.x, st.y));
                material.SetTextureOffset(id, new Vector2(st.z, st.w));
                break;
        }
    }

    /// <summary>
    /// "a" is required and GetProperty throws without it; a missing "p" is passed on as an empty
    /// string.
    /// </summary>
    static EngineObject? Resolve(AssetReader asset, JsonElement reference) =>
        asset.Resolve(reference.GetProperty("a").GetString()!, reference.TryGetProperty("p", out var part) ? part.GetString()! : "");

    static Vector4 ReadVector(JsonElement numbers)
    {
        Vector4 vector = default;
        // Missing numbers stay zero and those past the fourth are ignored: [0.5, 1] gives (0.5, 1,
        // 0, 0).
        for (int i = 0; i < Math.Min(4, numbers.GetArrayLength()); i++) vector[i] = numbers[i].GetSingle();
        return vector;
    }
}
