using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>A text with marks: color, b, i, size, and sprites by name.</summary>
public sealed partial class Text : Graphic
{
    [Stored] string _text = "";
    [Stored] Font? _font;
    [Stored] int _fontSize = 14;
    [Stored] TextAnchor _alignment;
    [Stored] TextOverflowX _overflowX;
    [Stored] TextOverflowY _overflowY;
    [Stored] float _lineSpacing = 1;
    [Stored] bool _supportRichText = true;

    /// <summary>May put another font in place of the one that a text has; null leaves each its own.</summary>
    public static Func<Text, Font?, Font?>? fontFilter { get; set; }

    /// <summary>Finds what the mark sprite names.</summary>
    public static Func<string, Sprite?>? spriteFinder { get; set; }

    public string text { get => _text; set => Change(ref _text, value ?? ""); }
    /// <summary>Null takes the built-in one.</summary>
    public Font? font { get => _font; set => Change(ref _font, value); }
    public int fontSize { get => _fontSize; set => Change(ref _fontSize, Math.Max(1, value)); }
    public TextAnchor alignment { get => _alignment; set => Change(ref _alignment, value); }
    public TextOverflowX overflowX { get => _overflowX; set => Change(ref _overflowX, value); }
    public TextOverflowY overflowY { get => _overflowY; set => Change(ref _overflowY, value); }
    public float lineSpacing { get => _lineSpacing; set => Change(ref _lineSpacing, value); }
    public bool supportRichText { get => _supportRichText; set => Change(ref _supportRichText, value); }

    /// <summary>The size that the whole text takes at its present width.</summary>
    public Vector2 preferredSize => Arrange() == null ? Vector2.zero : TextLayout.Shared.Size;

    internal static Sprite? FindSprite(string name) => spriteFinder?.Invoke(name);

    protected override void Populate(QuadList quads)
    {
        if (_text.Length == 0 || Arrange() is not { } used) return;
        TextLayout.Shared.Write(quads, used, rectTransform.rect, _alignment, _overflowY == TextOverflowY.Truncate);
    }

    Font? Arrange()
    {
        Font? used = _font != null ? _font : BuiltinFont.Get();
        if (fontFilter != null) used = fontFilter(this, used);
        if (used == null) return null;
        float width = _overflowX == TextOverflowX.Wrap ? rectTransform.rect.width : float.PositiveInfinity;
        TextLayout.Shared.Arrange(_text, used, new TextStyle(color, _fontSize, false, false), width, _supportRichText, _lineSpacing);
        return used;
    }

    void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        MarkVerticesDirty();
    }
}
