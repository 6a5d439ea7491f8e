using System;
using System.Text;
using Engine;

namespace ZUVovadar;

partial class GOU_BatchedFlutteringTextRenderer
{
    /// <summary>The glyphs of a font, and the layout of texts.</summary>
    sealed class FontData
    {
        const float UnitsPerPixel = 0.02f;
        /// <summary>Size of the icon, as a multiple of the text's height.</summary>
        const float IconSize = 1.5f;
        const byte IconMarker = (byte)'`';

        readonly Font _font;
        /// <summary>Up to code 126. Others are rare among numbers, and asked of the font.</summary>
        readonly Glyph[] _characters = new Glyph[127];

        internal FontData(Font font)
        {
            _font = font;
            for (int code = 0; code < _characters.Length; code++)
            {
                if (font.GetGlyph(code, out _characters[code])) continue;
                // As wide as the first one, with nothing to see.
                _characters[code] = font.glyphs[0];
                (_characters[code].code, _characters[code].uv) = (-1, default);
            }
        }

        /// <summary>Lays a text out around its centre, the icon first, and gives the number of vertices. A text that is too long is cut.</summary>
        internal int Layout(ReadOnlySpan<byte> text, Color32 color, Span<MeshVertex> corners)
        {
            int marker = text.IndexOf(IconMarker);
            bool hasIcon = marker >= 0 && _characters[IconMarker].code >= 0;
            int first = hasIcon ? QuadPattern.Corners : 0, count = first;
            float pen = 0, line = 0;
            Vector2 min = new(float.MaxValue, float.MaxValue), max = new(float.MinValue, float.MinValue);
            for (int i = 0, used; i < text.Length && count < MaxVertexCountPerUnit; i += used)
            {
                Rune.DecodeFromUtf8(text[i..], out Rune character, out used);
                int code = character.Value == ' ' ? 0 : character.Value;
                if (code == '\n') (pen, line) = (0, line - (_characters[0].maxY - _characters[0].minY) * UnitsPerPixel);
                if (code == '\n' || i == marker) continue;
                Glyph glyph = default;
                if (code < _characters.Length) glyph = _characters[code];
                else if (!_font.GetGlyph(code, out glyph)) continue;
                Vector2 low = new Vector2(glyph.minX, glyph.minY) * UnitsPerPixel + new Vector2(pen, line);
                Vector2 high = new Vector2(glyph.maxX, glyph.maxY) * UnitsPerPixel + new Vector2(pen, line);
                Add(glyph, low, high, color, corners[count..]);
                (min, max) = (Vector2.Min(min, low), Vector2.Max(max, high));
                pen += glyph.advance * UnitsPerPixel;
                count += QuadPattern.Corners;
            }
            Vector3 center = (min + max) / 2;
            foreach (ref MeshVertex corner in corners[first..count]) corner.position -= center;
            if (hasIcon) AddIcon(count > first ? max - min : default, color.a, corners);
            return count;
        }

        /// <summary>Adds the icon behind the text, in its own proportions and as large as the text needs; without a text, in its own size.</summary>
        void AddIcon(Vector2 text, byte alpha, Span<MeshVertex> corners)
        {
            ref readonly Glyph icon = ref _characters[IconMarker];
            if (text == default) text = new Vector2(icon.maxX - icon.minX, icon.maxY - icon.minY) * (UnitsPerPixel / IconSize);
            float ratio = (icon.maxX - icon.minX) / (float)(icon.maxY - icon.minY);
            if (text.x / text.y > ratio) text.y = text.x / ratio;
            else text.x = text.y * ratio;
            Vector2 half = text * (IconSize / 2);
            Add(icon, -half, half, new Color32(255, 255, 255, alpha), corners);
        }

        static void Add(in Glyph glyph, Vector2 low, Vector2 high, Color32 color, Span<MeshVertex> corners)
        {
            corners[0] = new MeshVertex(new Vector3(low.x, high.y, 0), color, glyph.uvTopLeft);
            corners[1] = new MeshVertex(new Vector3(low.x, low.y, 0), color, glyph.uvBottomLeft);
            corners[2] = new MeshVertex(new Vector3(high.x, low.y, 0), color, glyph.uvBottomRight);
            corners[3] = new MeshVertex(new Vector3(high.x, high.y, 0), color, glyph.uvTopRight);
        }
    }
}
