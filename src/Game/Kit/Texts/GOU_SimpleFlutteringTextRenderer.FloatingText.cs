/*
 * Ages one short text and appends its quads to buffers that all texts of a renderer share.
 * Generate takes an instance from the pool and sets its fields; the renderer's LateUpdate sets the
 * common quad count to zero and then calls Update on each text. Update moves the text, lays it out
 * in its own arrays and copies them behind the quads already merged. Once it returns true, the
 * caller must give the instance back to the pool.
 */
using System;
using System.Text;
using Engine;
using Morvek.Base;

namespace ZUVovadar;

partial class GOU_SimpleFlutteringTextRenderer
{
    /// <summary>A text that rises and fades.</summary>
    public sealed class FloatingText : IDisposable
    {
        public const int MaxCharacter = 5, MaxVertexCount = MaxCharacter * QuadPattern.Corners;
        /// <summary>Approximate size of an instance with its buffers.</summary>
        public const int SizeInByte = 584;

        internal FixedText32 text;
        /// <summary>Seconds that are left (x) and the whole life time (y).</summary>
        internal Vector2 liftTime;
        internal Vector3 position, scale = Vector3.one;
        internal Quaternion rotation = Quaternion.identity;
        internal Font? font;
        internal Color32 fontColor = new(255, 255, 255, 255);
        /// <summary>
        /// Quads of the latest layout; entries of the two arrays beyond them are leftovers and must
        /// not be copied.
        /// </summary>
        int _quadCount;
        readonly Vector3[] _vertices = new Vector3[MaxVertexCount];
        readonly Vector2[] _uvs = new Vector2[MaxVertexCount];

        static FloatingText()
        {
            SimplePool<FloatingText>.CreateInstance = static () => new FloatingText();
            SimplePool<FloatingText>.DtorFunc = static text => text.Dispose();
            SimplePool<FloatingText>.ElementSizeFunc = static _ => SizeInByte;
        }

        /// <summary>Clears the instance for its next use.</summary>
        public void Dispose()
        {
            (text, font, _quadCount) = (default, null, 0);
            (liftTime, position, scale, rotation) = (Vector2.zero, Vector3.zero, Vector3.one, Quaternion.identity);
        }

        /// <summary>True when its life time is over.</summary>
        internal bool Update(GOU_SimpleFlutteringTextRenderer renderer, float dt)
        {
            liftTime.x -= dt;
            // Written as a negation so that a NaN time also ends the text. A life time of zero
            // ends here too, before the division below.
            if (!(liftTime.x > 0)) return true;
            position.y += dt;
            BuildMesh();
            Color32 faded = fontColor;
            // With 0.5 of 2 seconds left, 0.25 * 255 = 63.75 gives an alpha of 64, in place of the
            // one in fontColor.
            faded.a = (byte)MathF.Round(Math.Clamp(liftTime.x / liftTime.y, 0, 1) * 255);
            FillMergeBuffer(renderer, faded);
            return false;
        }

        /// <summary>Lays the glyphs out in pixels of the font, then moves them to the text's position.</summary>
        void BuildMesh()
        {
            // Reset before the early return, so that a text without a font merges no quads yet
            // still ages.
            _quadCount = 0;
            if (font == null || font.glyphs.Count == 0) return;
            Glyph first = font.glyphs[0];
            float pen = 0;
            int line = 0;
            Vector2 min = new(float.MaxValue, float.MaxValue), max = new(float.MinValue, float.MinValue);
            for (ReadOnlySpan<byte> rest = text.Utf8; rest.Length > 0 && _quadCount < MaxCharacter;)
            {
                Rune.DecodeFromUtf8(rest, out Rune character, out int used);
                rest = rest[used..];
                int code = character.Value;
                // The font's first glyph sets the line height: with minY -2 and maxY 10, the next
                // line starts 12 pixels lower.
                if (code == '\n') (pen, line) = (0, line + first.minY - first.maxY);
                if (code is '\n' or '\r') continue;
                Glyph glyph = first;
                // A space is as wide as the first character, and shows one corner of it.
                if (code == ' ') glyph.uv = new Rect(first.uv.xMin, first.uv.yMin, 0, 0);
                else if (!font.GetGlyph(code, out glyph)) continue;
                Add(glyph, pen, line);
                min = Vector2.Min(min, new Vector2(pen + glyph.minX, line + glyph.minY));
                max = Vector2.Max(max, new Vector2(pen + glyph.maxX, line + glyph.maxY));
                pen += glyph.advance;
            }
            // The middle of all glyph boxes becomes the origin, so the text is centred on its
            // position and turns and scales around that point.
            Vector3 center = (min + max) / 2;
            foreach (ref Vector3 corner in _vertices.AsSpan(0, _quadCount * QuadPattern.Corners))
            {
                // Scaling must come before rotation, and moving last. For glyphs from x = 0 to 30
                // and a scale of 0.01, the left edge lands 0.15 left of the position when
                // unrotated.
                corner = position + rotation * Vector3.Scale(scale, corner - center);
            }
        }

        void Add(in Glyph glyph, float x, float y)
        {
            // Quad 2 starts at corner 8. The order top left, bottom left, bottom right, top right
            // must match the indices of QuadPattern.
            int corner = _quadCount++ * QuadPattern.Corners;
            (_vertices[corner], _uvs[corner]) = (new Vector3(x + glyph.minX, y + glyph.maxY, 0), glyph.uvTopLeft);
            (_vertices[corner + 1], _uvs[corner + 1]) = (new Vector3(x + glyph.minX, y + glyph.minY, 0), glyph.uvBottomLeft);
            (_vertices[corner + 2], _uvs[corner + 2]) = (new Vector3(x + glyph.maxX, y + glyph.minY, 0), glyph.uvBottomRight);
            (_vertices[corner + 3], _uvs[corner + 3]) = (new Vector3(x + glyph.maxX, y + glyph.maxY, 0), glyph.uvTopRight);
        }

        /// <summary>Adds the text to the common mesh. Without room there, it is not drawn in this frame.</summary>
        void FillMergeBuffer(GOU_SimpleFlutteringTextRenderer renderer, Color32 color)
        {
            // A text is merged whole or not at all: at 9,998 quads one with three is skipped,
            // while a later one with two still fits.
            if (renderer._curQuadCount + _quadCount > MaxQuadCount) return;
            int first = renderer._curQuadCount * QuadPattern.Corners, corners = _quadCount * QuadPattern.Corners;
            _vertices.AsSpan(0, corners).CopyTo(renderer._vertices.AsSpan(first));
            _uvs.AsSpan(0, corners).CopyTo(renderer._uvs.AsSpan(first));
            renderer._colors.AsSpan(first, corners).Fill(color);
            renderer._curQuadCount += _quadCount;
        }
    }
}
