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

        TextData _text;
        Color32 _color;
        float _lifeTime;
        /// <summary>The share of its life time that is left, from 1 to 0.</summary>
        float _lifeLeft;
        Vector3 _position;
        int _vertexCount;
        /// <summary>Vertices relative to the text's centre.</summary>
        readonly MeshVertex[] _vertices = new MeshVertex[MaxVertexCountPerUnit];

        static Entity() => SimplePool<Entity>.CreateInstance = static () => new Entity();

        internal int VertexCount => _vertexCount;

        internal static Entity CreateEntity(in TextData text, in Vector3 position, float lifeTime, Color32 color)
        {
            Entity made = SimplePool<Entity>.sharedInstance.Allocate();
            (made._text, made._vertexCount) = (text, 0);
            (made._position, made._color, made._lifeTime, made._lifeLeft) = (position, color, lifeTime, 1);
            return made;
        }

        internal static void Free(Entity? entity)
        {
            entity!._text.Free();
            SimplePool<Entity>.sharedInstance.Free(ref entity);
        }

        /// <summary>False when its life time is over.</summary>
        /// <param name="font">Null as long as it is not known; the text waits for it.</param>
        internal bool Update(FontData? font, float deltaTime)
        {
            if (!(_lifeLeft > 0)) return false;
            if (_text.IsThere && font != null)
            {
                _vertexCount = font.Layout(_text.Utf8, _color, _vertices);
                _text.Free();
            }
            _lifeLeft = _lifeTime > 0 ? (_lifeLeft * _lifeTime - deltaTime) / _lifeTime : 0;
            return true;
        }

        /// <summary>Writes the vertices for this frame, and gives their number: the text swings into its size, rises and fades.</summary>
        internal int Write(Span<MeshVertex> target)
        {
            if (_vertexCount == 0) return 0;
            float left = Math.Clamp(_lifeLeft, 0, 1), square = left * left, size = EaseOutElastic(1 - left);
            byte alpha = (byte)MathF.Round(left * 255);
            Vector3 place = _position + new Vector3(0, Rise * (1 - square * square * square * square), 0);
            for (int i = 0; i < _vertexCount; i++)
            {
                ref readonly MeshVertex corner = ref _vertices[i];
                target[i] = new MeshVertex(place + corner.position * size, corner.color with { a = alpha }, corner.uv);
            }
            return _vertexCount;
        }

        /// <summary>Starts at 1, swings, and ends at 1.</summary>
        static float EaseOutElastic(float x) => MathF.Sin(4 * MathF.PI * x) * MathF.Pow(2, -8 * x) + 1;
    }
}
