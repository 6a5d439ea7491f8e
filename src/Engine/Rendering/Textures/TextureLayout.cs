/*
 * Works out how many levels a texture has and how many bytes they take. Texture2D sizes its array
 * with SizeOfLevels and steps through it with LevelSize when uploading, so both must follow the
 * same rules.
 */
using System;

namespace Engine;

/// <summary>Sizes of pixels in memory.</summary>
static class TextureLayout
{
    /// <summary>
    /// Counts halvings of the longer side down to 1: 256 x 64 gives 8 + 1 = 9 levels.
    /// </summary>
    internal static int LevelCount(int width, int height) => int.Log2(Math.Max(1, Math.Max(width, height))) + 1;

    internal static int LevelSize(TextureFormat format, int width, int height, int level)
    {
        // Each side stops at 1 by itself: level 7 of 256 x 64 is 2 x 1.
        width = Math.Max(1, width >> level);
        height = Math.Max(1, height >> level);
        var (block, bytes) = BlockOf(format);
        // Rounds up to whole blocks: 10 x 6 pixels in DXT1 take 3 x 2 blocks of 8 bytes, 48 in
        // all. Overflow throws instead of giving a wrong size.
        return checked((width + block - 1) / block * ((height + block - 1) / block) * bytes);
    }

    internal static int SizeOfLevels(TextureFormat format, int width, int height, int levels)
    {
        int size = 0;
        // RGBA32 at 4 x 4 with three levels adds up to 64 + 16 + 4 = 84 bytes.
        for (int level = 0; level < levels; level++) size = checked(size + LevelSize(format, width, height, level));
        return size;
    }

    /// <summary>Side of a block in pixels, 1 for plain formats, and its bytes.</summary>
    internal static (int Side, int Bytes) BlockOf(TextureFormat format) => format switch
    {
        TextureFormat.Alpha8 or TextureFormat.R8 => (1, 1),
        TextureFormat.R16 or TextureFormat.RGB565 or TextureFormat.RGBA4444 or TextureFormat.RHalf => (1, 2),
        TextureFormat.RGB24 => (1, 3),
        TextureFormat.RGBA32 or TextureFormat.ARGB32 or TextureFormat.BGRA32 or TextureFormat.RGHalf or TextureFormat.RFloat => (1, 4),
        TextureFormat.RGBAHalf or TextureFormat.RGFloat => (1, 8),
        TextureFormat.RGBAFloat => (1, 16),
        TextureFormat.DXT1 or TextureFormat.ETC_RGB4 or TextureFormat.ETC2_RGB => (4, 8),
        TextureFormat.DXT5 or TextureFormat.BC7 or TextureFormat.ETC2_RGBA8 or TextureFormat.ASTC_4x4 => (4, 16),
        TextureFormat.ASTC_5x5 => (5, 16),
        TextureFormat.ASTC_6x6 => (6, 16),
        TextureFormat.ASTC_8x8 => (8, 16),
        TextureFormat.ASTC_10x10 => (10, 16),
        TextureFormat.ASTC_12x12 => (12, 16),
        _ => throw new NotSupportedException($"Pixels of the format {format} have no known size"),
    };
}
