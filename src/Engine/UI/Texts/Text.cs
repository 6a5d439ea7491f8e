using System;

namespace Engine;

/// <summary>A text with marks: color, b, i, size, and sprites by name.</summary>
public sealed class Text : Graphic
{
    /// <summary>May put another font in place of the one that a text has; null leaves each its own.</summary>
    public static Func<Text, Font?, Font?>? fontFilter { get; set; }

    /// <summary>Finds what the mark sprite names.</summary>
    public static Func<string, Sprite?>? spriteFinder { get; set; }

    /// <summary>In pixels per second. Whoever eases out comes to rest within the next pixel from here on.</summary>
    const float SlowestWay = 3;

    Vector3 _lastPlace;
    /// <summary>Null while the text moves.</summary>
    Vector3? _restPlace;

    public string text { get; set => Change(ref field, value ?? ""); } = "";
    /// <summary>Null takes the built-in one.</summary>
    public Font? font { get; set => Change(ref field, value); }
    public int fontSize { get; set => Change(ref field, Math.Max(1, value)); } = 14;
    public TextAnchor alignment { get; set => Change(ref field, value); }
    public TextOverflowX overflowX { get; set => Change(ref field, value); }
    public TextOverflowY overflowY { get; set => Change(ref field, value); }
    public float lineSpacing { get; set => Change(ref field, value.Or(field)); } = 1;
    public bool supportRichText { get; set => Change(ref field, value); } = true;

    /// <summary>These characters of a text without marks: the first one, and the one behind the last.</summary>
    internal (int First, int End) underlined { get; set => Change(ref field, value); }

    /// <summary>The size that the whole text takes at its present width.</summary>
    public Vector2 preferredSize => Arrange() == null ? Vector2.zero : TextLayout.Shared.Size;

    internal static Sprite? FindSprite(string name) => spriteFinder?.Invoke(name);

    /// <summary>Where in a text without marks a point of the window lies, which has an overlay.</summary>
    internal int FindIndex(Vector2 point)
    {
        if (Arrange() == null) return text.Length;
        Vector3 local = transform.InverseTransformPoint(new Vector3(point.x, point.y, 0));
        int index = 0;
        for (int count = TextLayout.Shared.CountBefore(new Vector2(local.x, local.y), rectTransform.rect, alignment); count > 0 && index < text.Length; count--)
        {
            index += char.IsSurrogatePair(text, index) ? 2 : 1;
        }
        return index;
    }

    /// <summary>Where on an overlay a character of a text without marks stands, in the window's pixels.</summary>
    internal Rect FindPlace(int index)
    {
        Rect place = Arrange() == null ? rectTransform.rect : TextLayout.Shared.FindPlace(CountSigns(index), rectTransform.rect, alignment);
        Vector3 low = transform.TransformPoint(place.min), high = transform.TransformPoint(place.max);
        return Rect.MinMaxRect(low.x, low.y, high.x, high.y);
    }

    /// <summary>An emoji is one sign, and has two characters.</summary>
    int CountSigns(int characters)
    {
        int count = 0;
        for (int i = 0; i < Math.Min(characters, text.Length); i++)
        {
            if (!char.IsLowSurrogate(text[i])) count++;
        }
        return count;
    }

    /// <summary>Letters between two pixels are blurred: a text that stands still does so on whole ones. One that moves would stagger there.</summary>
    internal override Matrix4x4 FindPoseInWindow()
    {
        Matrix4x4 pose = base.FindPoseInWindow();
        FindRest(pose.position);
        bool isExact = pose.m00 == Screen.scale && pose.m11 == Screen.scale;
        if (_restPlace is { } rest && isExact) (pose.m03, pose.m13) = (MathF.Floor(rest.x + 0.5f), MathF.Floor(rest.y + 0.5f));
        return pose;
    }

    /// <summary>What comes to rest does so once: its last steps are so small that some frames show none, and its letters would flicker.</summary>
    void FindRest(Vector3 place)
    {
        float way = (place - _lastPlace).magnitude;
        _lastPlace = place;
        if (way == 0) _restPlace = place;
        else if (_restPlace is not { } rest || (place - rest).magnitude >= 1) _restPlace = way <= SlowestWay * Time.unscaledDeltaTime ? place : null;
    }

    protected override void Populate(QuadList quads)
    {
        if (text.Length == 0 || Arrange() is not { } used) return;
        (int, int) signs = (CountSigns(underlined.First), CountSigns(underlined.End));
        TextLayout.Shared.Write(quads, used, rectTransform.rect, alignment, overflowY == TextOverflowY.Truncate, signs);
    }

    Font? Arrange()
    {
        Font? used = font != null ? font : BuiltinFont.Get();
        if (fontFilter != null) used = fontFilter(this, used);
        if (used == null) return null;
        float width = overflowX == TextOverflowX.Wrap ? rectTransform.rect.width : float.PositiveInfinity;
        TextLayout.Shared.Arrange(text, used, new TextStyle(color, fontSize, false, false), width, supportRichText, lineSpacing, canvas?.Density ?? 1);
        return used;
    }
}

public enum TextAnchor
{
    UpperLeft = 0, UpperCenter = 1, UpperRight = 2, MiddleLeft = 3, MiddleCenter = 4, MiddleRight = 5, LowerLeft = 6, LowerCenter = 7, LowerRight = 8,
}

/// <summary>What happens to lines that are too long.</summary>
public enum TextOverflowX { Wrap = 0, Overflow = 1 }

/// <summary>What happens to lines below the rectangle.</summary>
public enum TextOverflowY { Truncate = 0, Overflow = 1 }

/// <summary>How a character is written, as the marks around it say.</summary>
readonly record struct TextStyle(Color Color, int Size, bool IsBold, bool IsItalic);
