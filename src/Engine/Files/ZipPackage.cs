using System;
using System.Buffers.Binary;
using System.Collections.Generic;
using System.IO;
using System.Text;

namespace Engine;

/// <summary>
/// Reads a zip archive out of any seekable stream. Every length and place that the file states is checked against the file before it
/// is used. Entries may be read by several threads at once.
/// </summary>
public sealed class ZipPackage : IDisposable
{
    const uint EndMark = 0x06054b50, EntryMark = 0x02014b50;
    const int EndSize = 22, EntrySize = 46, LongestComment = ushort.MaxValue;

    readonly Stream _stream;
    readonly bool _leaveOpen;
    readonly List<ZipEntry> _entries = [];
    readonly Dictionary<string, ZipEntry> _byName = new(StringComparer.Ordinal);

    /// <exception cref="InvalidDataException">The stream holds no zip archive, or a damaged one.</exception>
    public ZipPackage(Stream stream, bool leaveOpen = false)
    {
        (_stream, _leaveOpen) = (stream, leaveOpen);
        try
        {
            ReadDirectory();
        }
        catch
        {
            Dispose();
            throw;
        }
    }

    public static ZipPackage Open(string path) => new(new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.Read));

    /// <summary>All entries, folders included, in the order of the archive.</summary>
    public IReadOnlyList<ZipEntry> Entries => _entries;

    /// <summary>The entry of exactly this name, of two the first; null when there is none.</summary>
    public ZipEntry? Find(string name) => _byName.GetValueOrDefault(name);

    internal long Length => _stream.Length;

    void ReadDirectory()
    {
        byte[] end = ReadEnd(out int at);
        int count = BinaryPrimitives.ReadUInt16LittleEndian(end.AsSpan(at + 10));
        uint size = BinaryPrimitives.ReadUInt32LittleEndian(end.AsSpan(at + 12)), offset = BinaryPrimitives.ReadUInt32LittleEndian(end.AsSpan(at + 16));
        if (offset == uint.MaxValue || count == ushort.MaxValue)
            throw new InvalidDataException("zip archives of more than 4 GB or 65534 entries are not supported");
        long place = _stream.Length - end.Length + at;
        if (offset + (long)size > place || size > int.MaxValue) throw new InvalidDataException("the zip directory lies outside the file");
        byte[] directory = new byte[size];
        ReadAt(offset, directory);
        ReadOnlySpan<byte> rest = directory;
        for (int i = 0; i < count; i++)
        {
            var entry = new ZipEntry(this, ref rest, offset);
            _entries.Add(entry);
            _byName.TryAdd(entry.Name, entry);
        }
        // Files that are missing must not pass for an archive without them.
        if (rest.Length >= sizeof(uint) && BinaryPrimitives.ReadUInt32LittleEndian(rest) == EntryMark)
            throw new InvalidDataException($"the zip directory is damaged: it has more than the {count} entries that it states");
    }

    /// <summary>The last part of the file; the end record begins <paramref name="at"/> bytes into it.</summary>
    byte[] ReadEnd(out int at)
    {
        byte[] tail = new byte[Math.Min(_stream.Length, EndSize + LongestComment)];
        ReadAt(_stream.Length - tail.Length, tail);
        for (at = tail.Length - EndSize; at >= 0; at--)
        {
            // The comment, whose length comes last, must fill the rest: it could contain the mark itself.
            if (BinaryPrimitives.ReadUInt32LittleEndian(tail.AsSpan(at)) == EndMark
                && BinaryPrimitives.ReadUInt16LittleEndian(tail.AsSpan(at + 20)) == tail.Length - at - EndSize) return tail;
        }
        throw new InvalidDataException("not a zip archive, or one that is cut off");
    }

    internal static string TakeEntry(ref ReadOnlySpan<byte> directory, out ReadOnlySpan<byte> head)
    {
        if (directory.Length < EntrySize || BinaryPrimitives.ReadUInt32LittleEndian(directory) != EntryMark)
            throw new InvalidDataException("the zip directory is damaged");
        head = directory[..EntrySize];
        int nameLength = BinaryPrimitives.ReadUInt16LittleEndian(head[28..]);
        int length = EntrySize + nameLength + BinaryPrimitives.ReadUInt16LittleEndian(head[30..]) + BinaryPrimitives.ReadUInt16LittleEndian(head[32..]);
        if (length > directory.Length) throw new InvalidDataException("the zip directory is damaged");
        string name = Encoding.UTF8.GetString(directory.Slice(EntrySize, nameLength));
        directory = directory[length..];
        return name;
    }

    /// <summary>Fills the buffer from a place in the file.</summary>
    internal void ReadAt(long place, Span<byte> buffer)
    {
        lock (_entries)
        {
            _stream.Position = place;
            _stream.ReadExactly(buffer);
        }
    }

    public void Dispose()
    {
        if (!_leaveOpen) _stream.Dispose();
    }
}
