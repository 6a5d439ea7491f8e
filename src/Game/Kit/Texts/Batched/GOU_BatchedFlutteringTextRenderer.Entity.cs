using System;
using Engine;
using Morvek.Base;

namespace ZUVovadar;

partial class GOU_BatchedFlutteringTextRenderer
{
    /// <summary>A floating text: laid out once, then moved in every frame.</summary>
    sealed class Entity
    {
        const float Rise = 0.8f;

        TextData textData;
        Color32 baseColor;
        float maxLifeTime;
        /// <summary>The share of its life time that is left, from 1 to 0.</summary>
        float normalizedLifeTime;
        Vector3 translation;
        int vertexCount;
        /// <summary>Vertices relative to the text's centre.</summary>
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

        /// <summary>False when its life time is over.</summary>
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

        /// <summary>Writes the vertices for this frame, and gives their number: the text swings into its size, rises and fades.</summary>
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

        /// <summary>Starts at 1, swings, and ends at 1.</summary>
        static float easeOutElastic(float x) => MathF.Sin(4 * MathF.PI * x) * MathF.Pow(2, -8 * x) + 1;
    }
}
