using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Puts the characters of a text into lines. One is shared by all texts: it keeps nothing but its buffers.</summary>
sealed class TextLayout
{
    internal static readonly TextLayout Shared = new();

    readonly List<PlacedGlyph> _glyphs = [];
    readonly List<TextLine> _lines = [];
    readonly Stack<TextStyle> _outer = new();
    /// <summary>Pixels per unit: letters have whole sizes and places in pixels.</summary>
    float _density = 1;

    /// <summary>Width of the longest line, height of all.</summary>
    internal Vector2 Size { get; private set; }

    /// <param name="width">Lines that are longer are broken; infinite leaves them.</param>
    /// <param name="density">Pixels per unit.</param>
    internal void Arrange(ReadOnlySpan<char> text, Font font, TextStyle style, float width, bool hasMarks, float lineSpacing = 1, float density = 1)
    {
        _density = density;
        _glyphs.Clear();
        _lines.Clear();
        _outer.Clear();
        var line = new TextLine();
        float pen = 0;
        int breakAt = -1;
        var reader = new RichTextReader(text, style, _outer, hasMarks);
        while (reader.Read(out int code))
        {
            if (code == '\n')
            {
                End(ref line, ref pen, _glyphs.Count, font, style, lineSpacing);
                breakAt = -1;
                continue;
            }
            // Padding zeros and carriage returns are left out.
            if (code is 0 or '\r' && reader.Sprite == null) continue;
            PlacedGlyph placed = Place(font, reader.Style, code, reader.Sprite, pen);
            // What comes along from before a break may leave no room either.
            while (pen + placed.Advance > width && code != ' ' && _glyphs.Count > line.First)
            {
                int next = breakAt > line.First ? breakAt : _glyphs.Count;
                End(ref line, ref pen, next, font, style, lineSpacing);
                pen = MoveToStart(next);
                placed.X = pen;
                breakAt = -1;
            }
            _glyphs.Add(placed);
            pen += placed.Advance;
            // Chinese and its neighbours may be broken anywhere.
            if (code is ' ' or > 0x2E7F) breakAt = _glyphs.Count;
        }
        End(ref line, ref pen, _glyphs.Count, font, style, lineSpacing);
        Measure();
    }

    /// <summary>Writes the quads for a rectangle. When the text is to be cut, it has only the lines that fit, but always the first one.</summary>
    /// <param name="underlined">Number of the first character, and of the one behind the last.</param>
    internal void Write(QuadList quads, Font font, Rect place, TextAnchor alignment, bool cut, (int First, int End) underlined = default)
    {
        int shown = 0;
        float height = 0;
        for (; shown < _lines.Count && (!cut || shown == 0 || height + _lines[shown].Height <= place.height + 0.5f); shown++) height += _lines[shown].Height;
        float y = FindTop(place, alignment, height);
        quads.Begin(font.material != null ? font.material : DefaultMaterials.Text, font.material != null ? font.material.mainTexture : null);
        foreach (TextLine line in CollectionsMarshal.AsSpan(_lines)[..shown])
        {
            float x = FindLeft(place, alignment, line), baseLine = Snap(y - line.Ascent);
            for (int i = line.First; i < line.End; i++) _glyphs[i].Write(quads, Snap(x + _glyphs[i].X), baseLine);
            int from = Math.Max(underlined.First, line.First), to = Math.Min(underlined.End, line.End);
            if (from < to) Underline(quads, _glyphs[from], _glyphs[to - 1], x, baseLine);
            y -= line.Height;
        }
    }

    float Snap(float place) => MathF.Round(place * _density) / _density;

    void Underline(QuadList quads, in PlacedGlyph first, in PlacedGlyph last, float x, float baseLine)
    {
        float thickness = Math.Max(Snap(first.Style.Size / 16f), 1 / _density), left = Snap(x + first.X), right = Snap(x + last.X + last.Advance);
        quads.Insert(DefaultMaterials.UI, Texture2D.white, new Rect(left, baseLine - 3 * thickness, right - left, thickness), new Rect(0, 0, 1, 1), first.Style.Color);
    }

    /// <summary>Where in the rectangle a character stands, with the height of its line; behind the last one it is the end.</summary>
    internal Rect FindPlace(int index, Rect place, TextAnchor alignment)
    {
        int row = 0;
        float top = FindTop(place, alignment, Size.y);
        for (; row < _lines.Count - 1 && index >= _lines[row].End; row++) top -= _lines[row].Height;
        TextLine line = _lines[row];
        float left = FindLeft(place, alignment, line), height = line.Height;
        if (index < line.End) return new Rect(left + _glyphs[index].X, top - height, _glyphs[index].Advance, height);
        return new Rect(left + line.Width, top - height, 0, height);
    }

    /// <summary>How many characters stand before a point of the rectangle, in its line and those above.</summary>
    internal int CountBefore(Vector2 point, Rect place, TextAnchor alignment)
    {
        int row = 0;
        for (float y = FindTop(place, alignment, Size.y) - _lines[0].Height; point.y < y && row < _lines.Count - 1; y -= _lines[row].Height) row++;
        TextLine line = _lines[row];
        // Behind the blank at which a line was broken the next one begins.
        int end = row < _lines.Count - 1 && line.End > line.First && _glyphs[line.End - 1].Glyph.code == ' ' ? line.End - 1 : line.End;
        int count = line.First;
        for (float x = point.x - FindLeft(place, alignment, line); count < end && _glyphs[count].X + _glyphs[count].Advance / 2 < x;) count++;
        return count;
    }

    static float FindTop(Rect place, TextAnchor alignment, float height) => ((int)alignment / 3) switch
    {
        0 => place.yMax,
        1 => place.yMax - (place.height - height) / 2,
        _ => place.yMin + height,
    };

    static float FindLeft(Rect place, TextAnchor alignment, in TextLine line) => place.xMin + (place.width - line.Width) * ((int)alignment % 3) / 2;

    PlacedGlyph Place(Font font, TextStyle style, int code, string? sprite, float pen)
    {
        if (sprite != null)
        {
            Sprite? found = Text.FindSprite(sprite);
            if (found != null || sprite.Length != 1) return new PlacedGlyph { X = pen, Style = style, Sprite = found, Advance = style.Size, Scale = 1 };
            // A digit without a sprite is written as a character of the font.
            code = sprite[0];
        }
        int weight = style.IsBold ? Font.Bold : 0, size = Math.Max(1, (int)MathF.Round(style.Size * _density));
        if (!font.GetGlyph(code, size, weight, out Glyph glyph) && code is not (' ' or '\t')) font.GetGlyph('?', size, weight, out glyph);
        float scale = (glyph.size > 0 ? (float)size / glyph.size : 1) / _density;
        return new PlacedGlyph { X = pen, Style = style, Glyph = glyph, Scale = scale, Advance = glyph.advance * scale + (style.IsBold ? 1 / _density : 0) };
    }

    void End(ref TextLine line, ref float pen, int next, Font font, TextStyle style, float spacing)
    {
        // Known only now: large letters may have gone to the next line.
        int size = 0;
        for (int i = line.First; i < next; i++) size = Math.Max(size, _glyphs[i].Style.Size);
        if (size == 0) size = style.Size;
        float scale = (float)size / font.size;
        (line.End, line.Ascent, line.Height) = (next, font.ascent * scale, font.lineHeight * scale * spacing);
        _lines.Add(line);
        line = new TextLine { First = next };
        pen = 0;
    }

    /// <summary>What stood after the break goes to the start of the new line; gives the pen's place.</summary>
    float MoveToStart(int first)
    {
        if (first >= _glyphs.Count) return 0;
        float shift = _glyphs[first].X, pen = 0;
        for (int i = first; i < _glyphs.Count; i++)
        {
            PlacedGlyph glyph = _glyphs[i];
            glyph.X -= shift;
            _glyphs[i] = glyph;
            pen = glyph.X + glyph.Advance;
        }
        return pen;
    }

    void Measure()
    {
        Vector2 size = Vector2.zero;
        for (int i = 0; i < _lines.Count; i++)
        {
            TextLine line = _lines[i];
            // Blanks at the end of a line have no width.
            int last = line.End - 1;
            while (last >= line.First && _glyphs[last].Glyph.code == ' ') last--;
            line.Width = last < line.First ? 0 : _glyphs[last].X + _glyphs[last].Advance;
            _lines[i] = line;
            size = new Vector2(Math.Max(size.x, line.Width), size.y + line.Height);
        }
        Size = size;
    }

    struct TextLine
    {
        internal int First, End;
        internal float Width, Ascent, Height;
    }
}
