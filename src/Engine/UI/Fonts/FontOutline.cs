using System;
using System.IO;
using System.Runtime.InteropServices;
using static StbTrueTypeSharp.StbTrueType;

namespace Engine;

/// <summary>The outlines of a TrueType file, drawn at any size.</summary>
sealed unsafe class FontOutline
{
    readonly stbtt_fontinfo _info;
    readonly int _ascent, _descent, _gap;

    /// <exception cref="InvalidDataException">The file is no font that can be read.</exception>
    internal FontOutline(byte[] file)
    {
        FontTables.Check(file);
        try
        {
            _info = CreateFont(file, 0) ?? throw new InvalidDataException("it is no TrueType font");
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
    internal int Find(int code) => stbtt_FindGlyphIndex(_info, code);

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

    /// <summary>Fills rows from the top with how much of each pixel is covered.</summary>
    internal void Draw(int glyph, int size, int width, int height, Span<byte> pixels)
    {
        fixed (byte* target = &MemoryMarshal.GetReference(pixels)) stbtt_MakeGlyphBitmap(_info, target, width, height, width, Scale(size), Scale(size), glyph);
    }

    float Scale(int size) => stbtt_ScaleForMappingEmToPixels(_info, size);
}
