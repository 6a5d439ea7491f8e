using System;
using System.Buffers.Binary;
using System.IO;
using System.Runtime.InteropServices;

namespace Morvek.Core;

/// <summary>
/// How much memory each asset takes and which others it brings along, as the content build measured them. The file is kept as it is; its tables are
/// checked once, when it is read.
/// </summary>
public sealed class BinaryProfileRecords
{
    const int HeaderSize = 32, WordSize = 12, PathSize = 12, RecordSize = 16, LongestPath = 512;

    readonly byte[] _file;
    readonly int _indexSize, _wordCount, _wordTable, _pathCount, _pathTable, _recordTable;
    /// <summary>Hashes of all paths in rising order, and the numbers of the paths that they belong to.</summary>
    readonly int[] _hashes, _numbers;

    /// <exception cref="InvalidDataException">A table or a text does not lie inside the file.</exception>
    public BinaryProfileRecords(byte[] file)
    {
        _file = file;
        if (file.Length < HeaderSize) throw new InvalidDataException("it is too short");
        _indexSize = Int(4) == 2 ? 2 : 3;
        (_wordCount, _wordTable, _pathCount, _pathTable, Count, _recordTable) = (Int(8), Int(12), Int(16), Int(20), Int(24), Int(28));
        CheckTable(_wordTable, _wordCount, WordSize, sizeof(char));
        CheckTable(_pathTable, _pathCount, PathSize, _indexSize);
        CheckPaths();
        CheckTable(_recordTable, Count, RecordSize, _indexSize, 4);
        (_hashes, _numbers) = (new int[Math.Min(_pathCount, Count)], new int[Math.Min(_pathCount, Count)]);
        Span<char> path = stackalloc char[LongestPath];
        for (int i = 0; i < _hashes.Length; i++) (_hashes[i], _numbers[i]) = (string.GetHashCode(path[..ReadPath(i, path)]), i);
        Array.Sort(_hashes, _numbers);
    }

    public int Count { get; }

    /// <summary>-1 for an asset that was not measured.</summary>
    public int Find(ReadOnlySpan<char> assetPath)
    {
        int hash = string.GetHashCode(assetPath), at = Array.BinarySearch(_hashes, hash);
        if (at < 0) return -1;
        while (at > 0 && _hashes[at - 1] == hash) at--;
        Span<char> path = stackalloc char[LongestPath];
        for (; at < _hashes.Length && _hashes[at] == hash; at++)
        {
            if (assetPath.SequenceEqual(path[..ReadPath(_numbers[at], path)])) return _numbers[at];
        }
        return -1;
    }

    public int GetMemorySize(int record) => Int(_recordTable + record * RecordSize);

    public int GetDependencyCount(int record) => Int(_recordTable + record * RecordSize + 4);

    /// <summary>The record of an asset that comes along; -1 for one that was not measured.</summary>
    public int GetDependency(int record, int index) => Index(_recordTable + record * RecordSize + 4, index) is var needed && needed < Count ? needed : -1;

    public string GetPath(int record)
    {
        if ((uint)record >= (uint)_pathCount) return "";
        Span<char> path = stackalloc char[LongestPath];
        return path[..ReadPath(record, path)].ToString();
    }

    /// <summary>Folders, then the name and the extension. One that is too long is cut, and matches nothing.</summary>
    int ReadPath(int number, Span<char> target)
    {
        int entry = _pathTable + number * PathSize, words = Int(entry), length = 0;
        for (int i = 0; i < words; i++)
        {
            int word = _wordTable + Index(entry, i) * WordSize;
            ReadOnlySpan<char> text = MemoryMarshal.Cast<byte, char>(_file.AsSpan(Place(word), Int(word) * sizeof(char)));
            bool isFolder = i < words - 2;
            if (length + text.Length + 1 > target.Length) return length;
            text.CopyTo(target[length..]);
            length += text.Length;
            if (isFolder) target[length++] = '/';
        }
        return length;
    }

    /// <summary>Each entry has a length, and the place of so many elements.</summary>
    void CheckTable(int start, int count, int entrySize, int elementSize, int offset = 0)
    {
        if (count < 0 || start < HeaderSize && count > 0 || start + (long)count * entrySize > _file.Length)
            throw new InvalidDataException("a table lies outside of it");
        for (int i = 0; i < count; i++)
        {
            int entry = start + i * entrySize + offset;
            long length = Int(entry), place = -BinaryPrimitives.ReadInt64LittleEndian(_file.AsSpan(entry + 4));
            if (length < 0 || place < 0 || place > _file.Length - length * elementSize) throw new InvalidDataException($"entry {i} of a table leads out of it");
        }
    }

    void CheckPaths()
    {
        for (int i = 0; i < _pathCount; i++)
        {
            int entry = _pathTable + i * PathSize, words = Int(entry);
            for (int word = 0; word < words; word++)
            {
                if (Index(entry, word) >= _wordCount) throw new InvalidDataException($"path {i} has a word that is not there");
            }
        }
    }

    int Index(int entry, int index)
    {
        ReadOnlySpan<byte> bytes = _file.AsSpan(Place(entry) + index * _indexSize, _indexSize);
        return bytes[0] | bytes[1] << 8 | (_indexSize > 2 ? bytes[2] << 16 : 0);
    }

    int Place(int entry) => (int)-BinaryPrimitives.ReadInt64LittleEndian(_file.AsSpan(entry + 4));
    int Int(int offset) => BinaryPrimitives.ReadInt32LittleEndian(_file.AsSpan(offset));
}
