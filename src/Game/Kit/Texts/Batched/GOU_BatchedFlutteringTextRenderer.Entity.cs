using System;
using System.Runtime.InteropServices;
using System.Threading;
using Engine;
using Morvek.Base;

namespace ZUVovadar;

partial class GOU_BatchedFlutteringTextRenderer
{
    /// <summary>A corner of a glyph, as the meshes hold it.</summary>
    [StructLayout(LayoutKind.Sequential)]
    struct MeshVertex(Vector3 position, Color32 color, Vector2 uv)
    {
        internal Vector3 position = position;
        internal Color32 color = color;
        internal Vector2 uv = uv;
    }

    /// <summary>A text until it is laid out. One with a count belongs to somebody else.</summary>
    unsafe struct TextData(FixedText32* value, int* refCount)
    {
        internal readonly bool IsThere => value != null;
        internal readonly ReadOnlySpan<byte> Utf8 => value->Utf8;

        internal void Free()
        {
            if (value == null) return;
            if (refCount != null) Interlocked.Decrement(ref *refCount);
            else NativeMemory.Free(value);
            this = default;
        }
    }

    /// <summary>A text on its way: laid out once, then moved in every frame.</summary>
    sealed class Entity
    {
        const float Rise = 0.8f;

        TextData textData;
        Color32 baseColor;
        float maxLifeTime;
        /// <summary>What is left of it, from 1 to 0.</summary>
        float normalizedLifeTime;
        Vector3 translation;
        int vertexCount;
        /// <summary>Around the text's centre.</summary>
        readonly MeshVertex[] meshVertices = new MeshVertex[MaxVertexCountPerUnit];

        static Entity() => SimplePool<Entity>.CreateInstance = static () => new Entity();

        internal int VertexCount => vertexCount;

        internal static Entity CreateEntity(in TextData text, in Vector3 position, float lifeTime, Color32 color)
        {
            Entity made = SimplePool<Entity>.sharedInstance.Allocate();
            (made.textData, made.vertexCount) = (text, 0);
            (made.translation, made.baseColor, made.maxLifeTime, made.normalizedLifeTime) = (position, color, lifeTime, 1);
            return made;
        }

        internal static void Free(Entity? entity)
        {
            entity!.textData.Free();
            SimplePool<Entity>.sharedInstance.Free(ref entity);
        }

        /// <summary>False when it was seen for the last time.</summary>
        /// <param name="font">Null as long as it is not known; the text waits for it.</param>
        internal bool Update(FontData? font, float deltaTime)
        {
            if (!(normalizedLifeTime > 0)) return false;
            if (textData.IsThere && font != null)
            {
                vertexCount = font.Layout(textData.Utf8, baseColor, meshVertices);
                textData.Free();
            }
            normalizedLifeTime = maxLifeTime > 0 ? (normalizedLifeTime * maxLifeTime - deltaTime) / maxLifeTime : 0;
            return true;
        }

        /// <summary>Writes the corners as they are now: the text swings into its size, rises and fades. Gives their number.</summary>
        internal int Write(Span<MeshVertex> target)
        {
            if (vertexCount == 0) return 0;
            float left = Math.Clamp(normalizedLifeTime, 0, 1), square = left * left, size = easeOutElastic(1 - left);
            byte alpha = (byte)MathF.Round(left * 255);
            Vector3 place = translation + new Vector3(0, Rise * (1 - square * square * square * square), 0);
            for (int i = 0; i < vertexCount; i++)
            {
                ref readonly MeshVertex corner = ref meshVertices[i];
                target[i] = new MeshVertex(place + corner.position * size, corner.color with { a = alpha }, corner.uv);
            }
            return vertexCount;
        }

        /// <summary>1 at the start and, after a swing, at the end.</summary>
        static float easeOutElastic(float x) => MathF.Sin(4 * MathF.PI * x) * MathF.Pow(2, -8 * x) + 1;
    }

    /// <summary>The characters of a font up to code 126, and how texts of them lie.</summary>
    sealed class FontData
    {
        const float UnitsPerPixel = 0.02f;
        /// <summary>Measured by the text that it is behind.</summary>
        const float IconSize = 1.5f;
        const byte IconMarker = (byte)'`';

        readonly Glyph[] characters = new Glyph[127];

        internal FontData(Font font)
        {
            for (int code = 0; code < characters.Length; code++)
            {
                if (font.GetGlyph(code, out characters[code])) continue;
                // As wide as the first one, with nothing to see.
                characters[code] = font.glyphs[0];
                (characters[code].code, characters[code].uv) = (-1, default);
            }
        }

        /// <summary>Puts the corners around the text's centre, the icon first, and gives their number. What is too long is cut.</summary>
        internal int Layout(ReadOnlySpan<byte> text, Color32 color, Span<MeshVertex> corners)
        {
            int marker = text.IndexOf(IconMarker);
            bool hasIcon = marker >= 0 && characters[IconMarker].code >= 0;
            int first = hasIcon ? QuadPattern.Corners : 0, count = first;
            float pen = 0, line = 0;
            Vector2 min = new(float.MaxValue, float.MaxValue), max = new(float.MinValue, float.MinValue);
            for (int i = 0; i < text.Length && count < MaxVertexCountPerUnit; i++)
            {
                int code = text[i] == ' ' ? 0 : text[i];
                if (code == '\n') (pen, line) = (0, line - (characters[0].maxY - characters[0].minY) * UnitsPerPixel);
                if (code == '\n' || i == marker || code >= characters.Length) continue;
                ref readonly Glyph glyph = ref characters[code];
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

        /// <summary>Large enough for the text before it; without one, as large as it is drawn.</summary>
        void AddIcon(Vector2 text, byte alpha, Span<MeshVertex> corners)
        {
            ref readonly Glyph icon = ref characters[IconMarker];
            if (text == default) text = new Vector2(icon.maxX - icon.minX, icon.maxY - icon.minY) * (UnitsPerPixel / IconSize);
            float ratio = (icon.maxX - icon.minX) / (float)(icon.maxY - icon.minY);
            if (text.x / text.y > ratio) text.y = text.x * ratio;
            else text.x = text.y / ratio;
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
