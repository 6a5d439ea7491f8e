using System;
using System.Buffers.Binary;
using System.IO;
using System.IO.Compression;

namespace Engine;

/// <summary>A file or folder in a zip archive.</summary>
public sealed class ZipEntry
{
    const uint DataMark = 0x04034b50;
    const int DataHeadSize = 30, Stored = 0, Deflated = 8, MostGain = 1032;

    readonly ZipPackage _archive;
    readonly long _headPlace;
    readonly int _method;
    readonly bool _isEncrypted;

    internal ZipEntry(ZipPackage archive, ref ReadOnlySpan<byte> directory, long directoryPlace)
    {
        _archive = archive;
        Name = ZipPackage.TakeEntry(ref directory, out ReadOnlySpan<byte> head);
        _isEncrypted = (head[8] & 1) != 0;
        _method = BinaryPrimitives.ReadUInt16LittleEndian(head[10..]);
        Crc = BinaryPrimitives.ReadUInt32LittleEndian(head[16..]);
        PackedSize = BinaryPrimitives.ReadUInt32LittleEndian(head[20..]);
        Size = BinaryPrimitives.ReadUInt32LittleEndian(head[24..]);
        IsFolder = Name.Length == 0 || Name.EndsWith('/') || (head[38] & 0x10) != 0;
        _headPlace = BinaryPrimitives.ReadUInt32LittleEndian(head[42..]);
        // Callers make room for the whole size before they read: it must be one that the packed bytes can grow to.
        // Encryption adds some; such an entry cannot be opened anyway.
        bool isPossible = _isEncrypted || (_method == Stored ? Size == PackedSize : Size <= (PackedSize + 1) * MostGain);
        if (!isPossible || _headPlace + DataHeadSize + PackedSize > directoryPlace)
            throw new InvalidDataException($"the sizes of zip entry '{Name}' are wrong");
    }

    /// <summary>The whole stored path, with "/" between its parts.</summary>
    public string Name { get; }

    public long Size { get; }
    public long PackedSize { get; }
    public uint Crc { get; }
    public bool IsFolder { get; }

    /// <summary>Whether the bytes lie in the archive as they are, so that <see cref="Open"/> gives a stream that can seek.</summary>
    public bool IsStored => _method == Stored;

    /// <summary>Where the packed bytes begin in the file.</summary>
    public long FindData()
    {
        Span<byte> head = stackalloc byte[DataHeadSize];
        _archive.ReadAt(_headPlace, head);
        if (BinaryPrimitives.ReadUInt32LittleEndian(head) != DataMark) throw new InvalidDataException($"zip entry '{Name}' is damaged");
        long place = _headPlace + DataHeadSize + BinaryPrimitives.ReadUInt16LittleEndian(head[26..]) + BinaryPrimitives.ReadUInt16LittleEndian(head[28..]);
        return place + PackedSize <= _archive.Length ? place : throw new InvalidDataException($"zip entry '{Name}' goes beyond the end of the file");
    }

    /// <summary>The contents, whose length is known. Works as long as the archive is open.</summary>
    /// <exception cref="InvalidDataException">The entry is damaged, encrypted or packed in an unknown way.</exception>
    public Stream Open()
    {
        if (_isEncrypted || _method is not (Stored or Deflated))
            throw new InvalidDataException($"zip entry '{Name}' is encrypted or packed by method {_method}, which is not supported");
        var packed = new ZipPartStream(_archive, FindData(), PackedSize);
        return _method == Stored ? packed : new ZipInflateStream(new DeflateStream(packed, CompressionMode.Decompress), this);
    }

    /// <summary>As <see cref="Open"/>, but what is stored as it is is checked as well, and cannot seek.</summary>
    public Stream OpenChecked() => IsStored ? new ZipInflateStream(Open(), this) : Open();

    /// <summary>The contents, checked against their check sum.</summary>
    /// <exception cref="InvalidDataException">The entry is damaged, encrypted or packed in an unknown way.</exception>
    public byte[] ReadAll()
    {
        using Stream stream = Open();
        byte[] bytes = new byte[Size];
        stream.ReadExactly(bytes);
        return Crc32.Compute(bytes) == Crc ? bytes : throw new InvalidDataException($"zip entry '{Name}' is damaged");
    }
}
