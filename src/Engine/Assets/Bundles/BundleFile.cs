using System;
using System.Buffers;
using System.IO;
using System.IO.Compression;

namespace Engine;

/// <summary>An open container: finds assets and reads their bytes. Any thread.</summary>
sealed class BundleFile : IDisposable
{
    readonly BundleData _data;
    readonly BundleHeader _header;

    BundleFile(BundleData data)
    {
        _data = data;
        long available = data.Length;
        if (available < BundleHeader.SmallestContainer) throw new BundleException("it is too short for a bundle");
        Span<byte> head = stackalloc byte[BundleHeader.Size];
        data.Read(0, head);
        _header = BundleHeader.Read(head, available);

        var directory = new byte[_header.DirectorySize];
        data.Read(_header.DirectoryOffset, directory);
        if (Crc32.Compute(directory) != _header.DirectoryCrc) throw new BundleException("its directory is damaged");
        Directory = BundleDirectory.Read(directory);
    }

    internal BundleDirectory Directory { get; }

    /// <summary>Takes the data over and ends it, also when it proves to be no bundle.</summary>
    /// <param name="checksum">What the whole container must add up to; 0 = not asked.</param>
    internal static BundleFile Open(BundleData data, uint checksum = 0)
    {
        try
        {
            var file = new BundleFile(data);
            if (checksum != 0 && file.ComputeCrc() != checksum) throw new BundleException($"its check sum is not {checksum:x8}");
            return file;
        }
        catch
        {
            data.Dispose();
            throw;
        }
    }

    internal byte[] Read(BundleEntry entry)
    {
        if (entry.Size == entry.RawSize) return ReadPacked(entry);
        Check(entry);
        byte[] packed = ArrayPool<byte>.Shared.Rent(entry.Size);
        try
        {
            ReadPacked(entry, packed.AsSpan(0, entry.Size));
            return Inflate(entry, packed);
        }
        finally
        {
            ArrayPool<byte>.Shared.Return(packed);
        }
    }

    internal static byte[] Unpack(BundleEntry entry, byte[] data) => entry.Size == entry.RawSize ? data : Inflate(entry, data);

    /// <summary>The bytes as they are stored.</summary>
    internal byte[] ReadPacked(BundleEntry entry)
    {
        Check(entry);
        var data = new byte[entry.Size];
        ReadPacked(entry, data);
        return data;
    }

    void ReadPacked(BundleEntry entry, Span<byte> target)
    {
        _data.Read(entry.Offset, target);
        if (Crc32.Compute(target) != entry.Crc) throw new BundleException($"'{entry.Path}' is damaged");
    }

    /// <summary>Refuses an impossible size before a buffer of that size is made.</summary>
    void Check(BundleEntry entry)
    {
        if (!_header.Holds(entry.Offset, entry.Size) || entry.RawSize < entry.Size) throw new BundleException($"'{entry.Path}' lies outside of the bundle");
    }

    public void Dispose() => _data.Dispose();

    uint ComputeCrc()
    {
        var block = new byte[1 << 16];
        uint crc = 0;
        for (long offset = 0; offset < _header.ContainerSize; offset += block.Length)
        {
            var part = block.AsSpan(0, (int)Math.Min(block.Length, _header.ContainerSize - offset));
            _data.Read(offset, part);
            crc = Crc32.Compute(part, crc);
        }
        return crc;
    }

    static byte[] Inflate(BundleEntry entry, byte[] data)
    {
        var raw = new byte[entry.RawSize];
        using var deflate = new DeflateStream(new MemoryStream(data, 0, entry.Size), CompressionMode.Decompress);
        int count = deflate.ReadAtLeast(raw, raw.Length, false);
        if (count < raw.Length) throw new BundleException($"'{entry.Path}' gives {count} bytes of {raw.Length}");
        return raw;
    }
}

/// <summary>Says why a bundle or an asset in it cannot be read. It never leaves the engine's calls: they log it and give null.</summary>
sealed class BundleException(string reason) : Exception(reason);
