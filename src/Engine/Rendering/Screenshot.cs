using System;
using System.Buffers.Binary;
using System.IO;
using System.IO.Compression;

namespace Engine;

/// <summary>Saves the window's picture as a PNG file.</summary>
public static class Screenshot
{
    static ReadOnlySpan<byte> Signature => [0x89, (byte)'P', (byte)'N', (byte)'G', 0x0D, 0x0A, 0x1A, 0x0A];

    /// <summary>To be called between the cameras and the end of the frame. False when the picture is a single colour.</summary>
    public static bool Save(string path)
    {
        var pixels = new Color32[Screen.width * Screen.height];
        Graphics.Device.ReadPixels(0, new RectInt(0, 0, Screen.width, Screen.height), pixels);
        AtomicFile.Write(Path.GetFullPath(path), Encode(pixels, Screen.width, Screen.height));
        return pixels.AsSpan().ContainsAnyExcept(pixels[0]);
    }

    /// <summary>Rows come from the bottom, as the engine keeps them; what shows through is left out.</summary>
    static byte[] Encode(ReadOnlySpan<Color32> pixels, int width, int height)
    {
        var file = new MemoryStream();
        file.Write(Signature);
        Span<byte> header = stackalloc byte[13];
        BinaryPrimitives.WriteInt32BigEndian(header, width);
        BinaryPrimitives.WriteInt32BigEndian(header[4..], height);
        header[8] = 8; // bits per channel
        header[9] = 2; // red, green, blue
        WriteChunk(file, "IHDR"u8, header);
        WriteChunk(file, "IDAT"u8, Compress(pixels, width, height));
        WriteChunk(file, "IEND"u8, []);
        return file.ToArray();
    }

    static ReadOnlySpan<byte> Compress(ReadOnlySpan<Color32> pixels, int width, int height)
    {
        var packed = new MemoryStream();
        using (var zip = new ZLibStream(packed, CompressionLevel.Fastest, leaveOpen: true))
        {
            byte[] row = new byte[1 + width * 3];
            for (int y = height - 1; y >= 0; y--)
            {
                for (int x = 0; x < width; x++)
                {
                    var pixel = pixels[y * width + x];
                    (row[1 + x * 3], row[2 + x * 3], row[3 + x * 3]) = (pixel.r, pixel.g, pixel.b);
                }
                zip.Write(row);
            }
        }
        return packed.GetBuffer().AsSpan(0, (int)packed.Length);
    }

    static void WriteChunk(MemoryStream file, ReadOnlySpan<byte> kind, ReadOnlySpan<byte> data)
    {
        Span<byte> number = stackalloc byte[4];
        BinaryPrimitives.WriteInt32BigEndian(number, data.Length);
        file.Write(number);
        int start = (int)file.Length;
        file.Write(kind);
        file.Write(data);
        BinaryPrimitives.WriteUInt32BigEndian(number, Crc32.Compute(file.GetBuffer().AsSpan(start, (int)file.Length - start)));
        file.Write(number);
    }
}
