using System.Collections.Generic;

namespace Engine;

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
