/*
 * Splits a text into characters and sprites, one for each Read, while Style tells how the latest
 * is drawn. Read first lets Apply consume the marks in front: opening ones push the present style
 * on the caller's stack, closing ones pop it. That stack must start empty, or a surplus closing
 * mark would bring back a foreign style.
 */
using System;
using System.Collections.Generic;
using System.Globalization;

namespace Engine;

/// <summary>Walks through a text with its marks: color, b, i, size and sprite. A mark that is not known is shown as text.</summary>
ref struct RichTextReader(ReadOnlySpan<char> text, TextStyle style, Stack<TextStyle> outer, bool hasMarks)
{
    readonly int _baseSize = style.Size;
    ReadOnlySpan<char> _rest = text;

    internal TextStyle Style { get; private set; } = style;

    /// <summary>Set when the last character stands for a sprite.</summary>
    internal string? Sprite { get; private set; }

    /// <summary>The next character, 0 for a sprite; false at the end.</summary>
    internal bool Read(out int code)
    {
        (code, Sprite) = (0, null);
        // Several marks may follow each other, so this loops. When Apply refuses one, or no '>'
        // follows, _rest is untouched and the '<' is read as a plain character.
        while (hasMarks && _rest is ['<', ..] && _rest.IndexOf('>') is > 0 and int end && Apply(_rest[1..end]))
        {
            _rest = _rest[(end + 1)..];
            if (Sprite != null) return true;
        }
        if (_rest.IsEmpty) return false;
        bool isPair = _rest.Length > 1 && char.IsSurrogatePair(_rest[0], _rest[1]);
        code = isPair ? char.ConvertToUtf32(_rest[0], _rest[1]) : _rest[0];
        _rest = _rest[(isPair ? 2 : 1)..];
        return true;
    }

    bool Apply(ReadOnlySpan<char> mark)
    {
        // The name is not compared with the opening mark: the latest style change is undone. With
        // nothing open, the mark just disappears.
        if (mark is "/color" or "/b" or "/i" or "/size")
        {
            if (outer.TryPop(out TextStyle before)) Style = before;
            return true;
        }
        TextStyle next;
        if (mark is "b") next = Style with { IsBold = true };
        else if (mark is "i") next = Style with { IsItalic = true };
        else if (mark.StartsWith("color=") && TryReadColor(mark[6..].Trim('"'), out Color color)) next = Style with { Color = color };
        else if (mark.StartsWith("size=") && TryReadSize(mark[5..].Trim('"'), out int size)) next = Style with { Size = size };
        else if (mark.StartsWith("sprite name="))
        {
            Sprite = mark[12..].Trim('"').ToString();
            return true;
        }
        else return false;
        outer.Push(Style);
        Style = next;
        return true;
    }

    readonly bool TryReadSize(ReadOnlySpan<char> value, out int size)
    {
        bool isShare = value.EndsWith("%");
        if (!float.TryParse(value.TrimEnd('%'), NumberStyles.Float, CultureInfo.InvariantCulture, out float number))
        {
            size = 0;
            return false;
        }
        // A share refers to the size the text began with, not to an enclosing mark: with 14,
        // "150%" gives 21 at any depth.
        size = Math.Max(1, (int)MathF.Round(isShare ? _baseSize * number / 100 : number));
        return true;
    }

    static bool TryReadColor(ReadOnlySpan<char> value, out Color color)
    {
        color = value switch
        {
            "white" => Color.white, "black" => new Color(0, 0, 0, 1), "red" => new Color(1, 0, 0, 1), "green" => new Color(0, 0.5f, 0, 1),
            "blue" => new Color(0, 0, 1, 1), "yellow" => new Color(1, 1, 0, 1), "orange" => new Color(1, 0.65f, 0, 1),
            "grey" or "gray" => new Color(0.5f, 0.5f, 0.5f, 1), _ => default,
        };
        // Each named color has alpha 1, so default can only mean that no name matched.
        if (color != default) return true;
        if (value is not ['#', ..] || value.Length is not (7 or 9)) return false;
        if (!uint.TryParse(value[1..], NumberStyles.HexNumber, CultureInfo.InvariantCulture, out uint bits)) return false;
        // Six digits carry no alpha, so an opaque one is appended: FF8000 becomes FF8000FF.
        if (value.Length == 7) bits = bits << 8 | 0xFF;
        color = new Color32((byte)(bits >> 24), (byte)(bits >> 16), (byte)(bits >> 8), (byte)bits);
        return true;
    }
}
