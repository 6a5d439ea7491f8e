using System;
using System.Buffers.Binary;
using System.IO;
using Engine;
using StbImageSharp;

namespace NativeCore;

/// <summary>
/// A picture that stands before a packed file, so that the file opens in any viewer. Its rows are stored uncompressed: readers find
/// the end of the picture from width, height and colour type alone.
/// </summary>
static class CoverPicture
{
    const int RowHead = 5, ChunkHead = 8, ZlibHead = 2, CheckSum = 4;

    static ReadOnlySpan<byte> Signature => [0x89, (byte)'P', (byte)'N', (byte)'G', 0x0D, 0x0A, 0x1A, 0x0A];

    /// <exception cref="InvalidDataException">The file is no picture that can be read.</exception>
    internal static void Write(Stream target, string pictureFile)
    {
        ImageResult picture;
        try
        {
            picture = ImageResult.FromMemory(File.ReadAllBytes(pictureFile), ColorComponents.RedGreenBlue);
        }
        catch (Exception failure) when (failure is not IOException)
        {
            throw new InvalidDataException($"'{pictureFile}' is no picture: {failure.Message}");
        }

        target.Write(Signature);
        Span<byte> header = stackalloc byte[13];
        BinaryPrimitives.WriteInt32BigEndian(header, picture.Width);
        BinaryPrimitives.WriteInt32BigEndian(header[4..], picture.Height);
        header[8] = 8; // bits per channel
        header[9] = 2; // red, green, blue
        WriteChunk(target, "IHDR"u8, header);
        WriteChunk(target, "IDAT"u8, Store(picture));
        WriteChunk(target, "IEND"u8, []);
    }

    /// <summary>A zlib stream with one stored block per row; each row begins with the filter "none".</summary>
    static byte[] Store(ImageResult picture)
    {
        int row = picture.Width * 3, stored = RowHead + 1 + row;
        if (row + 1 > ushort.MaxValue) throw new InvalidDataException($"a cover picture may be {(ushort.MaxValue - 1) / 3} pixels wide at most");
        byte[] data = new byte[ZlibHead + picture.Height * stored + CheckSum];
        (data[0], data[1]) = (0x78, 0x01);
        uint low = 1, high = 0;
        for (int y = 0; y < picture.Height; y++)
        {
            var block = data.AsSpan(ZlibHead + y * stored, stored);
            block[0] = (byte)(y == picture.Height - 1 ? 1 : 0);
            BinaryPrimitives.WriteUInt16LittleEndian(block[1..], (ushort)(row + 1));
            BinaryPrimitives.WriteUInt16LittleEndian(block[3..], (ushort)~(row + 1));
            picture.Data.AsSpan(y * row, row).CopyTo(block[(RowHead + 1)..]);
            foreach (byte value in block[RowHead..])
            {
                low = (low + value) % 65521;
                high = (high + low) % 65521;
            }
        }
        BinaryPrimitives.WriteUInt32BigEndian(data.AsSpan(^CheckSum), high << 16 | low);
        return data;
    }

    static void WriteChunk(Stream target, ReadOnlySpan<byte> kind, ReadOnlySpan<byte> data)
    {
        byte[] chunk = new byte[ChunkHead + data.Length + CheckSum];
        BinaryPrimitives.WriteInt32BigEndian(chunk, data.Length);
        kind.CopyTo(chunk.AsSpan(4));
        data.CopyTo(chunk.AsSpan(ChunkHead));
        BinaryPrimitives.WriteUInt32BigEndian(chunk.AsSpan(^CheckSum), Crc32.Compute(chunk.AsSpan(4, 4 + data.Length)));
        target.Write(chunk);
    }
}
