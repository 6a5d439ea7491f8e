using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>Characters to write with: drawn from outlines when first needed, or all given by a file.</summary>
public sealed partial class Font : EngineObject
{
    const int FirstCode = 32, LastCode = 126, BaseSize = 32, LargestSize = 160;

    readonly List<Glyph> _glyphs = [];
    readonly Dictionary<(int Code, int Size), int> _places = [];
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
            _places[(glyph.code, size)] = _glyphs.Count;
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
    public bool GetGlyph(int character, out Glyph glyph) => GetGlyph(character, size, out glyph);

    /// <summary>A dynamic font gives the character as drawn for just this size; others have one size only.</summary>
    internal bool GetGlyph(int character, int wantedSize, out Glyph glyph)
    {
        glyph = default;
        if (!dynamic) wantedSize = size;
        wantedSize = Math.Clamp(wantedSize, 1, LargestSize);
        if (!_places.TryGetValue((character, wantedSize), out int place))
        {
            place = dynamic ? Draw(character, wantedSize) : -1;
            // Once the texture is full, the character may still be there in the usual size.
            if (place < 0) place = _places.GetValueOrDefault((character, size), -1);
            _places.Add((character, wantedSize), place);
        }
        if (place < 0) return false;
        glyph = _glyphs[place];
        return true;
    }

    /// <summary>Where characters come from that this font lacks.</summary>
    internal void AddFallback(Font other) => _outlines.AddRange(other._outlines);

    /// <summary>Gives the record's place; -1 when there can be none.</summary>
    int Draw(int character, int wantedSize)
    {
        foreach (FontOutline outline in _outlines)
        {
            int found = outline.Find(character);
            if (found == 0) continue;
            RectInt box = outline.Measure(found, wantedSize);
            byte[] pixels = new byte[box.width * box.height];
            if (pixels.Length > 0) outline.Draw(found, wantedSize, box.width, box.height, pixels);
            Rect uv = default;
            if (pixels.Length > 0 && !_atlas!.Add(box.width, box.height, pixels, out uv))
            {
                if (!_isFullTold) Debug.LogWarning($"The texture of font '{name}' is full; further characters are missing, or stretched from another size");
                _isFullTold = true;
                return -1;
            }
            _glyphs.Add(new Glyph { code = character, uv = uv, vertex = new Rect(box.x, box.y, box.width, box.height), advance = outline.Advance(found, wantedSize), size = wantedSize });
            return _glyphs.Count - 1;
        }
        return -1;
    }
}
