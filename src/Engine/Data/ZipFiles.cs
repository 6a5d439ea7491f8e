/*
 * Locates an uncompressed entry of a zip file without unpacking anything. FindStored lets
 * ReadDirectory load the central directory, which it reaches through the end record, and walks the
 * entries in it. The local header of the match is read too, as only that tells where the data
 * begins. Read either fills its whole buffer or throws.
 */
using System;
using System.Buffers.Binary;
using System.IO;
using System.Text;
using Microsoft.Win32.SafeHandles;

namespace Engine;

/// <summary>Finds entries of zip files that are stored as they are, so that they can be read in place.</summary>
static class ZipFiles
{
    const int EndSize = 22, LongestComment = ushort.MaxValue, DirectoryEntrySize = 46, LocalHeaderSize = 30;
    const uint EndSignature = 0x06054b50, DirectorySignature = 0x02014b50;

    /// <summary>Where the data of an entry begins and how long it is; null when there is none of that name or it is compressed.</summary>
    internal static (long Offset, long Size)? FindStored(string zipFile, string name)
    {
        using var file = File.OpenHandle(zipFile);
        var directory = ReadDirectory(file);
        byte[] wanted = Encoding.UTF8.GetBytes(name);
        while (directory.Length >= DirectoryEntrySize && BinaryPrimitives.ReadUInt32LittleEndian(directory) == DirectorySignature)
        {
            int nameLength = Word(directory, 28), length = DirectoryEntrySize + nameLength + Word(directory, 30) + Word(directory, 32);
            if (length > directory.Length) break;
            // Names are compared byte by byte as UTF-8, so case counts. A compressed entry is
            // passed over and the search goes on.
            if (directory.Slice(DirectoryEntrySize, nameLength).SequenceEqual(wanted) && Word(directory, 10) == 0)
            {
                long header = BinaryPrimitives.ReadUInt32LittleEndian(directory[42..]);
                var local = Read(file, header, LocalHeaderSize);
                // The local header has its own name and extra lengths, which may differ from the
                // directory's. With the header at 100, a name of 8 bytes and 4 extra bytes, the
                // data begins at 142.
                return (header + LocalHeaderSize + Word(local, 26) + Word(local, 28), BinaryPrimitives.ReadUInt32LittleEndian(directory[24..]));
            }
            directory = directory[length..];
        }
        return null;
    }

    static ReadOnlySpan<byte> ReadDirectory(SafeFileHandle file)
    {
        long length = RandomAccess.GetLength(file), start = Math.Max(0, length - EndSize - LongestComment);
        var tail = Read(file, start, (int)(length - start));
        // Searched from the back, because a comment may follow the end record. A file shorter than
        // 22 bytes skips the loop and throws.
        for (int i = tail.Length - EndSize; i >= 0; i--)
        {
            var end = tail[i..];
            if (BinaryPrimitives.ReadUInt32LittleEndian(end) != EndSignature) continue;
            int size = BinaryPrimitives.ReadInt32LittleEndian(end[12..]);
            long offset = BinaryPrimitives.ReadUInt32LittleEndian(end[16..]);
            // A comment can contain the signature by chance, so a hit whose directory would reach
            // beyond the file is passed over.
            if (size >= 0 && offset + size <= length) return Read(file, offset, size);
        }
        throw new InvalidDataException("it is no zip file, or a damaged one");
    }

    static ReadOnlySpan<byte> Read(SafeFileHandle file, long offset, int size)
    {
        var bytes = new byte[size];
        for (int done = 0; done < size;)
        {
            int count = RandomAccess.Read(file, bytes.AsSpan(done), offset + done);
            if (count == 0) throw new InvalidDataException("the zip file is cut");
            done += count;
        }
        return bytes;
    }

    static int Word(ReadOnlySpan<byte> data, int offset) => BinaryPrimitives.ReadUInt16LittleEndian(data[offset..]);
}
