using System;
using System.IO;
using System.IO.Compression;

namespace Engine;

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
