using System;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>A picture in memory, rows from the bottom.</summary>
sealed class PixelGrid(int width, int height)
{
    readonly Color32[] _pixels = new Color32[width * height];

    internal int Width => width;
    internal int Height => height;

    internal void Fill(Color32 value) => Array.Fill(_pixels, value);

    /// <summary>Takes pixels of four bytes; other layouts leave the picture as it is.</summary>
    internal void Write(RectInt area, ReadOnlySpan<byte> pixels)
    {
        if (pixels.Length != area.width * area.height * 4) return;
        var source = MemoryMarshal.Cast<byte, Color32>(pixels);
        for (int y = 0; y < area.height; y++)
            source.Slice(y * area.width, area.width).CopyTo(_pixels.AsSpan((area.y + y) * width + area.x));
    }

    internal void Read(RectInt area, Span<Color32> pixels)
    {
        for (int y = 0; y < area.height; y++)
            _pixels.AsSpan((area.y + y) * width + area.x, area.width).CopyTo(pixels[(y * area.width)..]);
    }

    /// <summary>Another size is filled with the nearest pixels.</summary>
    internal void CopyFrom(PixelGrid source)
    {
        if (source.Width == width && source.Height == height)
        {
            source._pixels.CopyTo(_pixels, 0);
            return;
        }
        for (int y = 0; y < height; y++)
            for (int x = 0; x < width; x++)
                _pixels[y * width + x] = source._pixels[y * source.Height / height * source.Width + x * source.Width / width];
    }
}
