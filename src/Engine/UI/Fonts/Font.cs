using System;
using System.Collections.Generic;
using System.Numerics;

namespace Engine;

/// <summary>Characters to write with: drawn from outlines when first needed, or all given by a file.</summary>
public sealed class Font : EngineObject
{
    const int FirstCode = 32, LastCode = 126, BaseSize = 32, LargestSize = 160;
    /// <summary>Games have fewer. Only a text that grows and shrinks has more.</summary>
    const int MostExactSizes = 24;
    /// <summary>The value of <see cref="Glyph.style"/> for bold glyphs.</summary>
    internal const int Bold = 1;

    readonly List<Glyph> _glyphs = [];
    readonly Dictionary<(int Code, int Size, int Style), int> _places = [];
    /// <summary>In which size characters are drawn that are asked for in another.</summary>
    readonly Dictionary<int, int> _sizes = [];
    readonly List<FontOutline> _outlines = [];
    readonly FontAtlas? _atlas;
    bool _isFullTold;

    /// <summary>Draws its characters when they are first asked for. Those of plain English are there from the start, "0" before all others.</summary>
    internal Font(FontOutline outline)
    {
        _outlines.Add(outline);
        _atlas = new FontAtlas();
        (size, ascent, lineHeight) = (BaseSize, outline.Ascent(BaseSize), outline.LineHeight(BaseSize));
        material = new Material(DefaultMaterials.Text.shader) { mainTexture = _atlas.Texture };
        GetGlyph('0', out _);
        for (int code = FirstCode; code <= LastCode; code++) GetGlyph(code, out _);
    }

    /// <summary>Has just these characters, which lie in the material's texture.</summary>
    public Font(int size, float ascent, float lineHeight, Material? material, ReadOnlySpan<Glyph> glyphs)
    {
        (this.size, this.ascent, this.lineHeight, this.material) = (size, ascent, lineHeight, material);
        foreach (Glyph glyph in glyphs)
        {
            _places[(glyph.code, size, 0)] = _glyphs.Count;
            _glyphs.Add(glyph);
        }
    }

    public Material? material { get; }
    public bool dynamic => _atlas != null;
    /// <summary>In pixels; what records are made for when no other size is asked for.</summary>
    public int size { get; }
    /// <summary>From the line that letters stand on to the top of the line.</summary>
    public float ascent { get; }
    public float lineHeight { get; }

    /// <summary>Records never change once they are here.</summary>
    public IReadOnlyList<Glyph> glyphs => _glyphs;

    /// <summary>False for a character that the font lacks.</summary>
    public bool GetGlyph(int character, out Glyph glyph) => GetGlyph(character, size, 0, out glyph);

    /// <summary>
    /// A dynamic font gives the character as drawn for this size, or for one a little larger; others have one size and no bold letters.
    /// What the record holds says what it is.
    /// </summary>
    internal bool GetGlyph(int character, int wantedSize, int style, out Glyph glyph)
    {
        glyph = default;
        (int drawnSize, style) = dynamic ? (SizeFor(Math.Clamp(wantedSize, 1, LargestSize)), style) : (size, 0);
        if (!_places.TryGetValue((character, drawnSize, style), out int place))
        {
            place = dynamic ? Draw(character, drawnSize, style) : -1;
            // The texture keeps some room for the usual size: what finds no other is stretched from it.
            if (place < 0 && (drawnSize, style) != (size, 0) && GetGlyph(character, size, 0, out _)) place = _places[(character, size, 0)];
            _places.Add((character, drawnSize, style), place);
        }
        if (place < 0) return false;
        glyph = _glyphs[place];
        return true;
    }

    /// <summary>
    /// As many sizes as a game uses are exact. Then they go in steps of an eighth to a quarter, and what lies between is shrunk: a title that grows
    /// would fill the texture with each of its letters in each size.
    /// </summary>
    int SizeFor(int wanted)
    {
        if (_sizes.TryGetValue(wanted, out int drawn)) return drawn;
        drawn = wanted;
        if (_sizes.Count >= MostExactSizes)
        {
            int step = Math.Max(1, (int)BitOperations.RoundUpToPowerOf2((uint)wanted + 1) / 8);
            drawn = Math.Min(LargestSize, (wanted + step - 1) / step * step);
        }
        _sizes.Add(wanted, drawn);
        return drawn;
    }

    /// <summary>Characters that this font lacks are drawn from the outlines of the other.</summary>
    internal void AddFallback(Font other)
    {
        _outlines.AddRange(other._outlines);
        // What was missing until now is looked up again.
        foreach (var (asked, place) in _places)
        {
            if (place < 0) _places.Remove(asked);
        }
    }

    /// <summary>Index of the new glyph; -1 when the texture has no room or the font no such character.</summary>
    int Draw(int character, int drawnSize, int style)
    {
        foreach (FontOutline outline in _outlines)
        {
            int found = outline.Find(character);
            if (found == 0) continue;
            RectInt box = outline.Measure(found, drawnSize);
            if (style == Bold && box.width > 0) box.width++;
            Rect uv = default;
            if (box.width > 0 && box.height > 0)
            {
                if (!_atlas!.TryReserve(box.width, box.height, drawnSize == size, out RectInt room))
                {
                    if (!_isFullTold) Debug.LogWarning($"The texture of font '{name}' is full; further characters are missing, or stretched from another size");
                    _isFullTold = true;
                    return -1;
                }
                uv = _atlas.Write(room, outline.Draw(found, drawnSize, box.width, box.height, style == Bold));
            }
            _glyphs.Add(new Glyph
            {
                code = character, size = drawnSize, style = style, advance = outline.Advance(found, drawnSize),
                uv = uv, vertex = new Rect(box.x, box.y, box.width, box.height),
            });
            return _glyphs.Count - 1;
        }
        return -1;
    }
}
