/*
 * Reads and writes single pixels of a Texture2D as Color32 and makes the shared textures of one
 * colour. Access goes through Readable, which throws once the pixels are no longer held in memory,
 * and through Read and Write, which translate between Color32 and the bytes of the format.
 * SetPixels32 changes only the memory and notes the rectangle in _oldPart for a later upload.
 */
using System;
using System.Runtime.InteropServices;

namespace Engine;

public sealed partial class Texture2D
{
    static Texture2D? s_white, s_black, s_gray, s_normal;

    /// <summary>Set when only the largest level was written: the device makes the others.</summary>
    bool _smallerLevelsOld;

    /// <summary>A plain white texture that is always there.</summary>
    public static Texture2D white => Plain(ref s_white, "white", new Color32(255, 255, 255, 255));
    public static Texture2D black => Plain(ref s_black, "black", new Color32(0, 0, 0, 255));
    internal static Texture2D Gray => Plain(ref s_gray, "gray", new Color32(128, 128, 128, 255));
    /// <summary>A normal map without bumps.</summary>
    internal static Texture2D Normal => Plain(ref s_normal, "normal", new Color32(128, 128, 255, 255));

    public Color32 GetPixel32(int x, int y)
    {
        // The casts turn negative numbers into huge ones, so one comparison checks both ends of
        // the range.
        if ((uint)x >= (uint)width || (uint)y >= (uint)height) throw new ArgumentOutOfRangeException(nameof(x), $"Texture '{name}' has no pixel ({x}, {y})");
        return Read(Readable(), y * width + x);
    }

    public Color32[] GetPixels32()
    {
        byte[] data = Readable();
        // Covers the largest level only, which comes first in the data; the smaller ones behind it
        // are not read.
        var pixels = new Color32[width * height];
        for (int i = 0; i < pixels.Length; i++) pixels[i] = Read(data, i);
        return pixels;
    }

    public void SetPixels32(ReadOnlySpan<Color32> pixels) => SetPixels32(0, 0, width, height, pixels);

    /// <summary>Writes a rectangle of the largest level; <see cref="Apply"/> makes it seen.</summary>
    public void SetPixels32(int x, int y, int width, int height, ReadOnlySpan<Color32> pixels)
    {
        byte[] data = Readable();
        // Checked before the first write, so a rejected call leaves the texture as it was. Surplus
        // pixels are allowed and ignored.
        if (x < 0 || y < 0 || width < 0 || height < 0 || x + width > this.width || y + height > this.height || pixels.Length < width * height)
            throw new ArgumentException($"{pixels.Length} pixels do not fill the rectangle ({x}, {y}, {width}, {height}) of texture '{name}'");
        // The source is packed by the rectangle's width, the target by the texture's: 2 x 2 pixels
        // at (1, 1) of a texture 4 wide land at 5, 6, 9 and 10.
        for (int row = 0; row < height; row++)
            for (int column = 0; column < width; column++)
                Write(data, (y + row) * this.width + x + column, pixels[row * width + column]);
        // An empty rectangle changes nothing and must not stretch the area to upload.
        if (width == 0 || height == 0) return;
        // Grows one rectangle around all writes since the last upload: (0, 0, 2, 2) and then (3,
        // 1, 1, 1) give (0, 0, 4, 2). Unchanged pixels inside it are just sent again.
        RectInt old = _oldPart ?? new RectInt(x, y, width, height);
        int left = Math.Min(old.xMin, x), bottom = Math.Min(old.yMin, y);
        _oldPart = new RectInt(left, bottom, Math.Max(old.xMax, x + width) - left, Math.Max(old.yMax, y + height) - bottom);
    }

    /// <summary>
    /// The index counts pixels, not bytes. Channels that the format lacks are filled in: alpha 255,
    /// green and blue 0 for R8, white for Alpha8.
    /// </summary>
    Color32 Read(byte[] data, int index) => format switch
    {
        TextureFormat.RGBA32 => MemoryMarshal.Cast<byte, Color32>(data)[index],
        TextureFormat.RGB24 => new Color32(data[index * 3], data[index * 3 + 1], data[index * 3 + 2], 255),
        TextureFormat.R8 => new Color32(data[index], 0, 0, 255),
        TextureFormat.Alpha8 => new Color32(255, 255, 255, data[index]),
        _ => throw new NotSupportedException($"Single pixels of the format {format} cannot be read; texture '{name}'"),
    };

    /// <summary>
    /// Drops channels that the format lacks: (10, 20, 30, 40) written to R8 reads back as (10, 0,
    /// 0, 255).
    /// </summary>
    void Write(byte[] data, int index, Color32 value)
    {
        switch (format)
        {
            // The cast gives a view of the same array, so the assignment lands in data.
            case TextureFormat.RGBA32: MemoryMarshal.Cast<byte, Color32>(data.AsSpan())[index] = value; break;
            case TextureFormat.RGB24: (data[index * 3], data[index * 3 + 1], data[index * 3 + 2]) = (value.r, value.g, value.b); break;
            case TextureFormat.R8: data[index] = value.r; break;
            case TextureFormat.Alpha8: data[index] = value.a; break;
            default: throw new NotSupportedException($"Single pixels of the format {format} cannot be written; texture '{name}'");
        }
    }

    /// <summary>
    /// The caller passes its static field by reference; the first call fills it and later calls
    /// share that texture.
    /// </summary>
    static Texture2D Plain(ref Texture2D? texture, string name, Color32 color)
    {
        if (texture != null) return texture;
        // One read instead of four: nearly every material without a picture of its own shows one of these.
        texture = new Texture2D(1, 1, TextureFormat.RGBA32, false) { name = name, filterMode = FilterMode.Point, hideFlags = HideFlags.DontUnloadUnusedAsset };
        // Needs no Apply, because a new texture starts out marked as changed.
        texture.SetPixels32([color]);
        return texture;
    }
}
