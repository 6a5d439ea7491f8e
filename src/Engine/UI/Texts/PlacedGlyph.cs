namespace Engine;

/// <summary>A character or sprite at its place in a line.</summary>
struct PlacedGlyph
{
    /// <summary>How far the top of slanted letters leans, by their height.</summary>
    const float Slant = 0.2f;

    internal float X, Advance, Scale;
    internal TextStyle Style;
    internal Glyph Glyph;
    internal Sprite? Sprite;

    internal readonly void Write(QuadList quads, float x, float baseLine)
    {
        if (Sprite is not null && Sprite)
        {
            var square = new Rect(x, baseLine - Style.Size * 0.1f, Style.Size, Style.Size);
            quads.Insert(DefaultMaterials.UI, Sprite.texture, square, Sprite.UV, Color.white with { a = Style.Color.a });
            return;
        }
        if (Glyph.vertex.width <= 0) return;
        Rect box = Glyph.vertex;
        var place = new Rect(x + box.x * Scale, baseLine + box.y * Scale, box.width * Scale, box.height * Scale);
        float lean = Style.IsItalic ? place.height * Slant : 0;
        quads.Add(place, Glyph.uv, Style.Color, lean);
        // Bitmap fonts have no bold glyphs: the regular one is drawn twice.
        if (!Style.IsBold || Glyph.style == Font.Bold) return;
        place.x += 1;
        quads.Add(place, Glyph.uv, Style.Color, lean);
    }
}
