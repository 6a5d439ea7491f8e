/*
 * Packs pictures into one RGBA32 image. Join sorts them by height, picks a width, assigns places
 * row by row and checks the size; Paint then copies the pixels and moves the sprite rectangles by
 * the same offsets.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Engine;

namespace Content;

/// <summary>Pictures joined into one, so that what shows them can be drawn at once. Each keeps its sprites.</summary>
static class AtlasPicture
{
    const int Pixel = 4, Gap = 2, LargestSide = 4096;

    internal static PackedImage Join(AssetSource source, IReadOnlyList<PackedImage> pictures)
    {
        if (pictures.Count == 0) throw source.Fault(1, "there are no pictures for the atlas");
        // Pictures are laid in rows, the highest first: rows of pictures of like heights leave little room unused.
        PackedImage[] sorted = [.. pictures.OrderByDescending(static picture => picture.Height)];
        long area = sorted.Sum(static picture => (long)(picture.Width + Gap) * (picture.Height + Gap));
        // The smallest power of two that holds the widest picture and whose square covers the
        // area. For 100 x 50 and 60 x 30 the area is 7288 and the width 128.
        int width = 1;
        while (width < sorted.Max(static picture => picture.Width + Gap) || (long)width * width < area) width *= 2;

        var places = new List<(PackedImage Picture, int X, int Y)>();
        int x = 0, y = 0, shelf = 0;
        foreach (PackedImage picture in sorted)
        {
            // In that example the second picture would end at 164, past 128, so it starts a new
            // row at y = 52 and the height becomes 84.
            if (x + picture.Width + Gap > width) (x, y, shelf) = (0, y + shelf, 0);
            places.Add((picture, x, y));
            (x, shelf) = (x + picture.Width + Gap, Math.Max(shelf, picture.Height + Gap));
        }
        int height = y + shelf;
        // Checked before Paint allocates, which also keeps its byte count within an int.
        if (Math.Max(width, height) > LargestSide) throw source.Fault(1, $"the atlas would have {width} x {height} pixels; {LargestSide} is the largest side");
        return Paint(places, width, height);
    }

    static PackedImage Paint(List<(PackedImage Picture, int X, int Y)> places, int width, int height)
    {
        var pixels = new byte[width * height * Pixel];
        var sprites = new List<PackedSprite>();
        foreach (var (picture, left, bottom) in places)
        {
            // Rows are copied singly because the atlas is usually wider than the picture; the gaps
            // stay zero.
            for (int row = 0; row < picture.Height; row++)
                picture.Pixels.Span.Slice(row * picture.Width * Pixel, picture.Width * Pixel).CopyTo(pixels.AsSpan(((bottom + row) * width + left) * Pixel));
            sprites.AddRange(picture.Sprites.Select(sprite =>
                sprite with { Rect = new Rect(sprite.Rect.x + left, sprite.Rect.y + bottom, sprite.Rect.width, sprite.Rect.height) }));
        }
        return new PackedImage(width, height, TextureFormat.RGBA32, pixels)
        {
            Sprites = [.. sprites.OrderBy(static sprite => sprite.Name, StringComparer.Ordinal)],
        };
    }
}
