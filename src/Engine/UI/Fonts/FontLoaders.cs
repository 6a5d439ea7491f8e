/*
 * Turns font assets into Font objects in two steps: Decode parses the bytes, and Load takes the
 * result back from asset.Content, so the cast in Load must match what Decode of the same class
 * returned. An outline font draws its letters from a FontOutline, while a bitmap font brings its
 * glyphs ready measured.
 */
using System.Text.Json;

namespace Engine;

/// <summary>A TrueType file. Fonts that it refers to lend it the characters it lacks.</summary>
sealed class FontLoader : IAssetLoader
{
    public object Decode(byte[] data, string path) => new FontOutline(data);

    public void Load(AssetReader asset)
    {
        var font = new Font((FontOutline)asset.Content);
        asset.Add(font);
        foreach (string id in asset.References)
        {
            // A reference that resolves to anything but a Font is passed over without an error.
            if (asset.Resolve(id) is Font other) font.AddFallback(other);
        }
    }
}

/// <summary>{size, ascent, lineHeight, material, glyphs: [[code, 4 uv, 4 vertex, advance]]}</summary>
sealed class BitmapFontLoader : IAssetLoader
{
    internal const string Type = "BitmapFont";

    public object Decode(byte[] data, string path) => JsonDocument.Parse(data).RootElement;

    public void Load(AssetReader asset)
    {
        var json = (JsonElement)asset.Content;
        int size = json.GetProperty("size").GetInt32();
        JsonElement rows = json.GetProperty("glyphs");
        var glyphs = new Glyph[rows.GetArrayLength()];
        if (glyphs.Length == 0) throw new BundleException($"font '{asset.Path}' has no characters");
        for (int i = 0; i < glyphs.Length; i++)
        {
            JsonElement row = rows[i];
            // Four numbers in a row: x, y, width, height. The uv takes 1 to 4 and the vertex 5 to
            // 8, between the code at 0 and the advance at 9.
            Rect RectAt(int first) => new(row[first].GetSingle(), row[first + 1].GetSingle(), row[first + 2].GetSingle(), row[first + 3].GetSingle());
            glyphs[i] = new Glyph { code = row[0].GetInt32(), uv = RectAt(1), vertex = RectAt(5), advance = row[9].GetSingle(), size = size };
        }
        // Stays null when the property is absent or leads to something that is no Material.
        var material = json.TryGetProperty("material", out JsonElement reference) ? asset.Resolve(reference.GetProperty("a").GetString()!) as Material : null;
        asset.Add(new Font(size, json.GetProperty("ascent").GetSingle(), json.GetProperty("lineHeight").GetSingle(), material, glyphs));
    }
}
