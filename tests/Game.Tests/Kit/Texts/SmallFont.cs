using Engine;

namespace Game.Tests.Kit.Texts;

/// <summary>"1", "2" and "伤" of 10 by 20 pixels, and an icon in the place of the grave accent.</summary>
static class SmallFont
{
    internal static Font Make(bool hasIcon = true, int iconWidth = 30, int size = 1)
    {
        Glyph[] glyphs = [GlyphOf('1', 10 * size, 20 * size, 12), GlyphOf('2', 10, 20, 12), GlyphOf('伤', 10, 20, 12), GlyphOf('`', iconWidth, 30, 30)];
        var material = new Material(Shader.Find("Fernhollow/Sprite")!);
        return new Font(20, 20, 24, material, hasIcon ? glyphs : glyphs[..3]) { name = hasIcon ? $"Small {iconWidth}" : "Smaller" };
    }

    static Glyph GlyphOf(char code, int width, int height, int advance) =>
        new() { code = code, vertex = new Rect(0, 0, width, height), uv = new Rect(code / 256f, 0.5f, 0.1f, 0.2f), advance = advance };
}
