using System;
using System.Collections.Generic;
using System.IO;
using System.IO.Compression;

namespace Engine;

/// <summary>Writes a bundle. The same assets in the same order give the same bytes.</summary>
public sealed class BundleWriter
{
    readonly List<PackedAsset> _assets = [];
    readonly HashSet<string> _paths = new(StringComparer.OrdinalIgnoreCase);

    public List<string> Dependencies { get; } = [];

    /// <summary>Makes this a scene bundle; the scene is one of the assets.</summary>
    public string? Scene { get; set; }

    public void Add(PackedAsset asset)
    {
        string path = asset.Entry.Path;
        if (!_paths.Add(path)) throw new ArgumentException($"The bundle already holds '{path}'; letter case does not tell assets apart");
        _assets.Add(asset);
    }

    public void Add(BundleEntry entry, ReadOnlyMemory<byte> raw) => Add(PackedAsset.Pack(entry, raw));

    /// <summary>Writes from the stream's position on.</summary>
    public void Write(Stream target)
    {
        long offset = BundleHeader.Size;
        var entries = new List<BundleEntry>(_assets.Count);
        foreach (var asset in _assets)
        {
            entries.Add(asset.Entry with { Offset = offset });
            offset += asset.Data.Length;
        }
        var directory = new BundleDirectory(Dependencies, entries, Scene).Write().Span;
        int filler = (int)Math.Max(0, BundleHeader.SmallestContainer - offset - directory.Length);

        Span<byte> header = stackalloc byte[BundleHeader.Size];
        new BundleHeader(offset + directory.Length + filler, offset, directory.Length, Crc32.Compute(directory)).Write(header);
        target.Write(header);
        foreach (var asset in _assets) target.Write(asset.Data.Span);
        target.Write(directory);
        target.Write(new byte[filler]);
    }

    public byte[] ToArray()
    {
        var stream = new MemoryStream();
        Write(stream);
        return stream.ToArray();
    }
}

/// <summary>An asset ready to be written into a bundle.</summary>
public sealed record PackedAsset(BundleEntry Entry, ReadOnlyMemory<byte> Data)
{
    /// <summary>Compresses the bytes, unless that gains little: what is stored plainly loads faster.</summary>
    public static PackedAsset Pack(BundleEntry entry, ReadOnlyMemory<byte> raw)
    {
        var compressed = new MemoryStream();
        using (var deflate = new DeflateStream(compressed, CompressionLevel.Optimal, true)) deflate.Write(raw.Span);
        var data = compressed.Length < raw.Length * 0.9 ? compressed.GetBuffer().AsMemory(0, (int)compressed.Length) : raw;
        return new PackedAsset(entry with { Size = data.Length, RawSize = raw.Length, Crc = Crc32.Compute(data.Span) }, data);
    }
}
