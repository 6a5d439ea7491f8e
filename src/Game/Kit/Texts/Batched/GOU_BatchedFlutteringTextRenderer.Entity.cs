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
}
