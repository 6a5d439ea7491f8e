/*
 * Carries a shader's text and its includes through a byte array and makes a Shader of them. Decode
 * unpacks and parses but creates no Shader; Load expects the resulting ShaderSource as the asset's
 * content and creates it. Read and ToArray must keep the same order: text, count, then pairs of
 * name and text.
 */
using System.Collections.Generic;
using System.IO;

namespace Engine;

/// <summary>A shader's text with those of the files that it includes, by the names it uses for them.</summary>
sealed record PackedShader(string Text, Dictionary<string, string> Includes)
{
    internal static PackedShader Read(byte[] data)
    {
        var reader = new BinaryReader(new MemoryStream(data));
        var packed = new PackedShader(reader.ReadString(), []);
        // C# evaluates the index before the value, so the name is read first, as ToArray writes
        // it.
        for (int count = reader.ReadInt32(); count > 0; count--) packed.Includes[reader.ReadString()] = reader.ReadString();
        return packed;
    }

    internal byte[] ToArray()
    {
        var data = new MemoryStream();
        using var writer = new BinaryWriter(data);
        writer.Write(Text);
        writer.Write(Includes.Count);
        foreach (var (name, text) in Includes)
        {
            writer.Write(name);
            writer.Write(text);
        }
        return data.ToArray();
    }
}

sealed class ShaderLoader : IAssetLoader
{
    public object Decode(byte[] data, string path)
    {
        var packed = PackedShader.Read(data);
        // A name that was not packed gives null, which the parser records as an error.
        return ShaderParser.Parse(packed.Text, path, packed.Includes.GetValueOrDefault);
    }

    public void Load(AssetReader asset) => asset.Add(new Shader((ShaderSource)asset.Content));
}
