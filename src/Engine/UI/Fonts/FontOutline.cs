using System;
using System.IO;
using System.Runtime.InteropServices;
using static StbTrueTypeSharp.StbTrueType;

namespace Engine;

/// <summary>The outlines of a TrueType file, drawn at any size.</summary>
sealed unsafe class FontOutline
{
    /// <summary>Ends the list of characters in many fonts, with a place that leads nowhere.</summary>
    internal const int NoCharacter = 0xFFFF;

    /// <summary>How far a line may be from its curve, in pixels.</summary>
    const float LargestStep = 0.35f;

    readonly stbtt_fontinfo _info;
    readonly int _ascent, _descent, _gap;

    /// <exception cref="InvalidDataException">The file is no font that can be read.</exception>
    internal FontOutline(byte[] file)
    {
        FontTables.Check(file);
        Range programs = default;
        try
        {
            bool isPlain = FontTables.TryFind(file, "glyf"u8, out _) || !FontTables.TryFind(file, "CFF "u8, out programs);
            _info = (isPlain ? CreateFont(file, 0) : ProgramOutlines.Open(file, programs)) ?? throw new InvalidDataException("it is no TrueType font");
        }
        catch (Exception failure) when (failure is not InvalidDataException)
        {
            throw new InvalidDataException($"it is no TrueType font ({failure.Message})");
        }
        int ascent, descent, gap;
        stbtt_GetFontVMetrics(_info, &ascent, &descent, &gap);
        (_ascent, _descent, _gap) = (ascent, descent, gap);
    }

    internal float Ascent(int size) => _ascent * Scale(size);
    internal float LineHeight(int size) => (_ascent - _descent + _gap) * Scale(size);

    /// <summary>0 when the font lacks the character.</summary>
    internal int Find(int code)
    {
        int glyph = code is < 0 or NoCharacter ? 0 : stbtt_FindGlyphIndex(_info, code);
        return (uint)glyph < (uint)_info.numGlyphs ? glyph : 0;
    }

    internal float Advance(int glyph, int size)
    {
        int advance, bearing;
        stbtt_GetGlyphHMetrics(_info, glyph, &advance, &bearing);
        return advance * Scale(size);
    }

    /// <summary>In pixels around the pen, y up.</summary>
    internal RectInt Measure(int glyph, int size)
    {
        int left, top, right, bottom;
        stbtt_GetGlyphBitmapBox(_info, glyph, Scale(size), Scale(size), &left, &top, &right, &bottom);
        return new RectInt(left, -bottom, right - left, bottom - top);
    }

    /// <summary>Rows from the top with how much of each pixel is covered. A bold letter is there twice, one pixel apart, and so much wider.</summary>
    internal byte[] Draw(int glyph, int size, int width, int height, bool isBold)
    {
        byte[] pixels = new byte[width * height];
        RectInt box = Measure(glyph, size);
        Span<stbtt_vertex> shape = CollectionsMarshal.AsSpan(GlyphShape.Read(_info, glyph));
        fixed (byte* target = pixels)
        fixed (stbtt_vertex* first = shape)
        {
            var bitmap = new stbtt__bitmap { w = isBold ? width - 1 : width, h = height, stride = width, pixels = target };
            stbtt_Rasterize(&bitmap, LargestStep, first, shape.Length, Scale(size), Scale(size), 0, 0, box.x, -box.yMax, 1, null, _info.useOldRasterizer);
        }
        for (int i = pixels.Length - 1; isBold && i > 0; i--)
        {
            if (i % width > 0) pixels[i] = (byte)(255 - (255 - pixels[i]) * (255 - pixels[i - 1]) / 255);
        }
        return pixels;
    }

    float Scale(int size) => stbtt_ScaleForMappingEmToPixels(_info, size);
}
