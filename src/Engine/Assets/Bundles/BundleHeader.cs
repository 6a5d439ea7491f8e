using System;
using System.Buffers.Binary;

namespace Engine;

/// <summary>The first 40 bytes of a bundle. All offsets count from the first of them, so that a container may lie inside another file.</summary>
readonly record struct BundleHeader(long ContainerSize, long DirectoryOffset, int DirectorySize, uint DirectoryCrc)
{
    internal const int Size = 40;
    /// <summary>Every container is longer than this; readers of wrapped files may look that far.</summary>
    internal const int SmallestContainer = 65;

    const int Version = 1;

    static ReadOnlySpan<byte> Signature => "ENGPACK\0"u8;

    internal void Write(Span<byte> target)
    {
        target[..Size].Clear();
        Signature.CopyTo(target);
        BinaryPrimitives.WriteInt32BigEndian(target[8..], Version);
        BinaryPrimitives.WriteInt64LittleEndian(target[16..], ContainerSize);
        BinaryPrimitives.WriteInt64LittleEndian(target[24..], DirectoryOffset);
        BinaryPrimitives.WriteInt32LittleEndian(target[32..], DirectorySize);
        BinaryPrimitives.WriteUInt32LittleEndian(target[36..], DirectoryCrc);
    }

    /// <summary>Reads and checks a header in a file that has <paramref name="available"/> bytes from here on.</summary>
    internal static BundleHeader Read(ReadOnlySpan<byte> source, long available)
    {
        if (!source.StartsWith(Signature)) throw new BundleException("it is no bundle");
        int version = BinaryPrimitives.ReadInt32BigEndian(source[8..]);
        if (version != Version) throw new BundleException($"its version is {version}, not {Version}");

        var header = new BundleHeader(
            BinaryPrimitives.ReadInt64LittleEndian(source[16..]),
            BinaryPrimitives.ReadInt64LittleEndian(source[24..]),
            BinaryPrimitives.ReadInt32LittleEndian(source[32..]),
            BinaryPrimitives.ReadUInt32LittleEndian(source[36..]));
        if (header.ContainerSize > available) throw new BundleException($"it is cut: {available} bytes of {header.ContainerSize}");
        if (!header.Holds(header.DirectoryOffset, header.DirectorySize)) throw new BundleException("its directory lies outside of it");
        return header;
    }

    internal bool Holds(long offset, long size) => offset >= Size && size >= 0 && offset <= ContainerSize && size <= ContainerSize - offset;
}
