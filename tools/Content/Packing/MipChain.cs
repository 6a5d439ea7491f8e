/*
 * Builds the mip levels of a picture, one after another in a single array. Make copies the picture
 * in as level 0 and calls Halve for each further one, which averages blocks of two by two pixels.
 * Each level is read from the one before it, so they must be made in order.
 */
using System;
using System.Numerics;
using System.Runtime.InteropServices;
using Engine;
using Vector3 = System.Numerics.Vector3;

namespace Content;

/// <summary>Makes the smaller levels of a picture of four channels.</summary>
static class MipChain
{
    /// <summary>The picture with all levels down to one pixel.</summary>
    internal static byte[] Make<T>(PackedImage image) where T : unmanaged, INumber<T>
    {
        int levels = TextureLayout.LevelCount(image.Width, image.Height);
        var chain = new byte[TextureLayout.SizeOfLevels(image.Format, image.Width, image.Height, levels)];
        image.Pixels.Span.CopyTo(chain);

        int start = 0, width = image.Width, height = image.Height;
        for (int level = 1; level < levels; level++)
        {
            int size = TextureLayout.LevelSize(image.Format, image.Width, image.Height, level - 1);
            var source = MemoryMarshal.Cast<byte, T>(chain.AsSpan(start, size));
            Halve(source, width, height, MemoryMarshal.Cast<byte, T>(chain.AsSpan(start + size)));
            (start, width, height) = (start + size, Math.Max(1, width / 2), Math.Max(1, height / 2));
        }
        return chain;
    }

    /// <summary>Colours count by their opacity: what lies under clear pixels must not show at the edges.</summary>
    static void Halve<T>(ReadOnlySpan<T> source, int width, int height, Span<T> target) where T : unmanaged, INumber<T>
    {
        int columns = Math.Max(1, width / 2), rows = Math.Max(1, height / 2);
        // Turning a float into a byte cuts off the fraction, so 0.5 is added to round: 63.75
        // becomes 64. Half keeps fractions.
        float rounding = typeof(T) == typeof(byte) ? 0.5f : 0;
        for (int y = 0; y < rows; y++)
            for (int x = 0; x < columns; x++)
            {
                Vector3 sum = default, weighted = default;
                float alpha = 0;
                for (int i = 0; i < 4; i++)
                {
                    // The limits matter when a side is down to one pixel, which then counts twice.
                    // Of an odd side the last row or column is left out.
                    int at = 4 * (Math.Min(2 * y + i / 2, height - 1) * width + Math.Min(2 * x + i % 2, width - 1));
                    var color = new Vector3(float.CreateTruncating(source[at]), float.CreateTruncating(source[at + 1]), float.CreateTruncating(source[at + 2]));
                    float opacity = float.CreateTruncating(source[at + 3]);
                    sum += color;
                    weighted += color * opacity;
                    alpha += opacity;
                }
                // One opaque pixel with red 200 among three clear black ones gives 200, where a
                // plain mean would give 50. Four clear ones take the plain mean, which avoids
                // dividing by zero.
                var mean = alpha > 0 ? weighted / alpha : sum / 4;
                int to = 4 * (y * columns + x);
                target[to] = T.CreateSaturating(mean.X + rounding);
                target[to + 1] = T.CreateSaturating(mean.Y + rounding);
                target[to + 2] = T.CreateSaturating(mean.Z + rounding);
                target[to + 3] = T.CreateSaturating(alpha / 4 + rounding);
            }
    }
}
