using System;
using System.Buffers.Binary;
using System.IO;

namespace Player.Tests;

/// <summary>A picture in small: enough to tell one place from another, too little to tell one graphics driver from another.</summary>
sealed class Thumbnail(byte[] pixels)
{
    const int Width = 32, Height = 18, Channels = 3, FileHead = 54;

    /// <summary>From rows of four bytes for each pixel, blue first, the uppermost row first.</summary>
    internal static Thumbnail Make(ReadOnlySpan<byte> picture, int bytesPerLine, int width, int height)
    {
        byte[] pixels = new byte[Width * Height * Channels];
        int across = width / Width, down = height / Height;
        for (int i = 0; i < pixels.Length; i++)
        {
            var (line, column, channel) = (i / Channels / Width, i / Channels % Width, i % Channels);
            int sum = 0;
            for (int y = 0; y < down; y++)
            {
                for (int x = 0; x < across; x++) sum += picture[(line * down + y) * bytesPerLine + (column * across + x) * 4 + channel];
            }
            pixels[i] = (byte)(sum / (across * down));
        }
        return new Thumbnail(pixels);
    }

    /// <summary>From 0, the same, to 255.</summary>
    internal double DifferenceTo(Thumbnail other)
    {
        double sum = 0;
        for (int i = 0; i < pixels.Length; i++) sum += Math.Abs(pixels[i] - other.Pixels[i]);
        return sum / pixels.Length;
    }

    byte[] Pixels => pixels;

    internal static Thumbnail Load(string file) => new(File.ReadAllBytes(file)[FileHead..]);

    /// <summary>As a BMP file whose rows begin with the uppermost one.</summary>
    internal void Save(string file)
    {
        byte[] data = new byte[FileHead + pixels.Length];
        (data[0], data[1], data[10], data[14], data[26], data[28]) = ((byte)'B', (byte)'M', FileHead, 40, 1, Channels * 8);
        BinaryPrimitives.WriteInt32LittleEndian(data.AsSpan(2), data.Length);
        BinaryPrimitives.WriteInt32LittleEndian(data.AsSpan(18), Width);
        BinaryPrimitives.WriteInt32LittleEndian(data.AsSpan(22), -Height);
        pixels.CopyTo(data, FileHead);
        File.WriteAllBytes(file, data);
    }
}
