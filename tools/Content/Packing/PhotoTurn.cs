using System;
using System.Buffers.Binary;

namespace Content;

/// <summary>Cameras store a picture as it falls on the sensor, and beside it how they were held. Whoever shows it turns it upright.</summary>
static class PhotoTurn
{
    const int Upright = 1, Pixel = 4;

    /// <summary>The pixels of a JPG, in rows from the top, as they are meant to be seen.</summary>
    internal static (int Width, int Height, byte[] Pixels) Apply(ReadOnlySpan<byte> file, int width, int height, byte[] pixels)
    {
        int turn = Read(file);
        if (turn is <= Upright or > 8) return (width, height, pixels);
        bool isOnSide = turn >= 5, fromRight = turn is 2 or 3 or 7 or 8, fromBottom = turn is 3 or 4 or 6 or 7;
        var (newWidth, newHeight) = isOnSide ? (height, width) : (width, height);
        byte[] turned = new byte[pixels.Length];
        for (int i = 0; i < newWidth * newHeight; i++)
        {
            var (row, column) = Math.DivRem(i, newWidth);
            if (isOnSide) (row, column) = (column, row);
            if (fromRight) column = width - 1 - column;
            if (fromBottom) row = height - 1 - row;
            pixels.AsSpan((row * width + column) * Pixel, Pixel).CopyTo(turned.AsSpan(i * Pixel));
        }
        return (newWidth, newHeight, turned);
    }

    /// <summary>Such a file begins with segments: a mark, a length, and the content. One of them holds a list of what the camera knows.</summary>
    static int Read(ReadOnlySpan<byte> file)
    {
        const byte Mark = 0xFF, Notes = 0xE1, Pixels = 0xDA;
        for (int at = 2; at + 4 <= file.Length && file[at] == Mark && file[at + 1] != Pixels;)
        {
            int length = BinaryPrimitives.ReadUInt16BigEndian(file[(at + 2)..]);
            if (length < 2 || at + 2 + length > file.Length) break;
            ReadOnlySpan<byte> content = file.Slice(at + 4, length - 2);
            if (file[at + 1] == Notes && content.StartsWith("Exif\0\0"u8)) return ReadNotes(content[6..]);
            at += 2 + length;
        }
        return Upright;
    }

    /// <summary>Entries of 12 bytes: a number that says what it is, type and count, and the value.</summary>
    static int ReadNotes(ReadOnlySpan<byte> notes)
    {
        const int Entry = 12, Orientation = 0x112;
        if (notes.Length < 8) return Upright;
        bool isLittle = notes[0] == 'I';
        uint start = isLittle ? BinaryPrimitives.ReadUInt32LittleEndian(notes[4..]) : BinaryPrimitives.ReadUInt32BigEndian(notes[4..]);
        if (start + 2L > notes.Length) return Upright;
        int count = Number(notes[(int)start..], isLittle);
        ReadOnlySpan<byte> entries = notes[((int)start + 2)..];
        for (; count > 0 && entries.Length >= Entry; count--, entries = entries[Entry..])
            if (Number(entries, isLittle) == Orientation) return Number(entries[8..], isLittle);
        return Upright;
    }

    static int Number(ReadOnlySpan<byte> data, bool isLittle) =>
        isLittle ? BinaryPrimitives.ReadUInt16LittleEndian(data) : BinaryPrimitives.ReadUInt16BigEndian(data);
}
