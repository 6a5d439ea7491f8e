using System;
using System.Collections.Generic;
using System.Numerics;
using static StbTrueTypeSharp.StbTrueType;

namespace Engine;

/// <summary>
/// The outline of a glyph. Many are made of others, which are moved, shrunk and turned. The font reader can put them together too, but shrinks them
/// twice, and moves them only up and to the right.
/// </summary>
static unsafe class GlyphShape
{
    const float One = 16384;

    /// <summary>The font has passed a <see cref="GlyphCheck"/>.</summary>
    internal static List<stbtt_vertex> Read(stbtt_fontinfo font, int glyph)
    {
        var shape = new List<stbtt_vertex>();
        Add(shape, font, glyph, Matrix3x2.Identity);
        return shape;
    }

    static void Add(List<stbtt_vertex> shape, stbtt_fontinfo font, int glyph, Matrix3x2 place)
    {
        int data = font.cff.size == 0 ? stbtt__GetGlyfOffset(font, glyph) : -1;
        if (data >= 0 && ttSHORT(font.data + data) < 0) AddParts(shape, font, font.data + data + GlyphCheck.HeadLength, place);
        else AddOwn(shape, font, glyph, place);
    }

    static void AddParts(List<stbtt_vertex> shape, stbtt_fontinfo font, byte* data, Matrix3x2 place)
    {
        for (int flags = GlyphCheck.HasMore; (flags & GlyphCheck.HasMore) != 0;)
        {
            flags = ttUSHORT(data);
            int part = ttUSHORT(data + 2);
            data += 4;
            bool hasWords = (flags & GlyphCheck.HasWords) != 0;
            Matrix3x2 own = Matrix3x2.Identity;
            // The others name points that are to meet. No font that is in use has them.
            if ((flags & GlyphCheck.HasOffset) != 0) own.Translation = hasWords ? new(ttSHORT(data), ttSHORT(data + 2)) : new((sbyte)data[0], (sbyte)data[1]);
            data += hasWords ? 4 : 2;
            int scales = GlyphCheck.CountScales(flags);
            if (scales > 0) (own.M11, own.M22) = (ttSHORT(data) / One, ttSHORT(data + 2 * (scales - 1)) / One);
            if (scales == 4) (own.M12, own.M21) = (ttSHORT(data + 2) / One, ttSHORT(data + 4) / One);
            data += 2 * scales;
            Add(shape, font, part, own * place);
        }
    }

    static void AddOwn(List<stbtt_vertex> shape, stbtt_fontinfo font, int glyph, Matrix3x2 place)
    {
        stbtt_vertex* own;
        int count = stbtt_GetGlyphShape(font, glyph, &own);
        for (int i = 0; i < count; i++)
        {
            stbtt_vertex vertex = own[i];
            if (!place.IsIdentity)
            {
                (vertex.x, vertex.y) = Move(vertex.x, vertex.y, place);
                (vertex.cx, vertex.cy) = Move(vertex.cx, vertex.cy, place);
            }
            shape.Add(vertex);
        }
        stbtt_FreeShape(font, own);
    }

    static (short X, short Y) Move(short x, short y, Matrix3x2 place)
    {
        System.Numerics.Vector2 moved = System.Numerics.Vector2.Transform(new(x, y), place);
        return ((short)MathF.Round(moved.X), (short)MathF.Round(moved.Y));
    }
}
