using System;
using System.Buffers;
using System.Collections.Generic;
using System.Text.Encodings.Web;
using System.Text.Json;

namespace Engine;

/// <summary>The list at the end of a bundle: JSON, so that a broken build can be looked at with any editor.</summary>
/// <param name="Dependencies">Names of the bundles that should be open when assets are loaded from this one.</param>
/// <param name="Scene">Path of the scene that the bundle holds, if it is a scene bundle.</param>
sealed record BundleDirectory(IReadOnlyList<string> Dependencies, IReadOnlyList<BundleEntry> Assets, string? Scene)
{
    internal ReadOnlyMemory<byte> Write()
    {
        var buffer = new ArrayBufferWriter<byte>();
        using var json = new Utf8JsonWriter(buffer, new JsonWriterOptions { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping });
        json.WriteStartObject();
        WriteTexts(json, "deps", Dependencies);
        json.WriteStartArray("assets");
        foreach (var asset in Assets) WriteEntry(json, asset);
        json.WriteEndArray();
        json.WriteString("scene", Scene);
        json.WriteEndObject();
        json.Flush();
        return buffer.WrittenMemory;
    }

    internal static BundleDirectory Read(ReadOnlyMemory<byte> text)
    {
        try
        {
            using var document = JsonDocument.Parse(text);
            var root = document.RootElement;
            var assets = root.GetProperty("assets");
            var entries = new List<BundleEntry>(assets.GetArrayLength());
            foreach (var asset in assets.EnumerateArray()) entries.Add(ReadEntry(asset));
            return new BundleDirectory(ReadTexts(root, "deps"), entries, root.GetProperty("scene").GetString());
        }
        catch (Exception failure) when (failure is JsonException or InvalidOperationException or FormatException or KeyNotFoundException)
        {
            throw new BundleException($"its directory is damaged ({failure.Message})");
        }
    }

    static void WriteEntry(Utf8JsonWriter json, BundleEntry asset)
    {
        json.WriteStartObject();
        json.WriteString("path", asset.Path);
        json.WriteString("type", asset.Type);
        json.WriteString("id", asset.Id);
        json.WriteNumber("offset", asset.Offset);
        json.WriteNumber("size", asset.Size);
        json.WriteNumber("rawSize", asset.RawSize);
        json.WriteNumber("crc", asset.Crc);
        WriteTexts(json, "parts", asset.Parts);
        WriteTexts(json, "refs", asset.References);
        json.WriteEndObject();
    }

    static BundleEntry ReadEntry(JsonElement asset) => new(Text(asset, "path"), Text(asset, "type"), Text(asset, "id"))
    {
        Offset = asset.GetProperty("offset").GetInt64(),
        Size = asset.GetProperty("size").GetInt32(),
        RawSize = asset.GetProperty("rawSize").GetInt32(),
        Crc = asset.GetProperty("crc").GetUInt32(),
        Parts = ReadTexts(asset, "parts"),
        References = ReadTexts(asset, "refs"),
    };

    /// <summary>An empty list is left out.</summary>
    static void WriteTexts(Utf8JsonWriter json, string name, IReadOnlyList<string> texts)
    {
        if (texts.Count == 0) return;
        json.WriteStartArray(name);
        foreach (string text in texts) json.WriteStringValue(text);
        json.WriteEndArray();
    }

    static string[] ReadTexts(JsonElement element, string name)
    {
        if (!element.TryGetProperty(name, out var list)) return [];
        var texts = new string[list.GetArrayLength()];
        for (int i = 0; i < texts.Length; i++) texts[i] = list[i].GetString() ?? "";
        return texts;
    }

    static string Text(JsonElement element, string name) => element.GetProperty(name).GetString() ?? throw new FormatException($"\"{name}\" is null");
}

/// <summary>One asset of a bundle as its directory tells it.</summary>
public sealed record BundleEntry(string Path, string Type, string Id)
{
    public long Offset { get; init; }
    /// <summary>Bytes in the file; fewer than <see cref="RawSize"/> when they are compressed.</summary>
    public int Size { get; init; }
    public int RawSize { get; init; }
    /// <summary>Check sum of the bytes in the file.</summary>
    public uint Crc { get; init; }
    /// <summary>Names of the objects that the asset holds beside the main one, such as a picture's sprites.</summary>
    public IReadOnlyList<string> Parts { get; init; } = [];
    /// <summary>Ids of the assets that this one refers to, so that they can be read ahead.</summary>
    public IReadOnlyList<string> References { get; init; } = [];
}
