using System;

namespace Engine;

/// <summary>Quads that are drawn with one material and texture.</summary>
readonly record struct QuadRun(Material? Material, Texture? Texture, int Start);

/// <summary>The vertices of one graphic, in its own space.</summary>
public sealed class QuadList
{
    GeometryVertex[] _vertices = [];
    QuadRun[] _runs = new QuadRun[1];
    int _count;

    internal int RunCount { get; private set; }

    /// <summary>The rectangle around all quads.</summary>
    internal Rect Area { get; private set; }

    internal void Clear() => (_count, RunCount, Area) = (0, 0, default);

    /// <summary>To be called when the list is complete.</summary>
    internal void Measure()
    {
        if (_count == 0) return;
        Vector2 low = _vertices[0].position, high = low;
        foreach (ref readonly GeometryVertex vertex in Vertices) (low, high) = (Vector2.Min(low, vertex.position), Vector2.Max(high, vertex.position));
        Area = Rect.MinMaxRect(low.x, low.y, high.x, high.y);
    }

    /// <summary>Quads that are added from now on have this material and texture.</summary>
    public void Begin(Material? material, Texture? texture)
    {
        if (RunCount == _runs.Length) Array.Resize(ref _runs, RunCount * 2);
        _runs[RunCount++] = new QuadRun(material, texture, _count);
    }

    public void Add(Rect place, Rect uv, Color32 color) => Add(place, uv, color, 0);

    /// <param name="lean">How far the top side is moved to the right.</param>
    internal void Add(Rect place, Rect uv, Color32 color, float lean)
    {
        if (_count + 4 > _vertices.Length) Array.Resize(ref _vertices, Math.Max(16, _vertices.Length * 2));
        for (int i = 0; i < 4; i++)
        {
            int right = i >> 1, top = right ^ (i & 1);
            _vertices[_count++] = new GeometryVertex
            {
                position = new Vector3(place.x + place.width * right + lean * top, place.y + place.height * top, 0), color = color,
                uv = new Vector2(uv.x + uv.width * right, uv.y + uv.height * top),
            };
        }
    }

    /// <summary>One quad with a texture of its own; what follows goes on as before.</summary>
    internal void Insert(Material material, Texture? texture, Rect place, Rect uv, Color32 color)
    {
        QuadRun around = _runs[RunCount - 1];
        Begin(material, texture);
        Add(place, uv, color);
        Begin(around.Material, around.Texture);
    }

    internal ReadOnlySpan<GeometryVertex> Vertices => _vertices.AsSpan(0, _count);
    internal Span<GeometryVertex> Writable => _vertices.AsSpan(0, _count);

    internal QuadRun GetRun(int index, out ReadOnlySpan<GeometryVertex> vertices)
    {
        int end = index + 1 < RunCount ? _runs[index + 1].Start : _count;
        vertices = _vertices.AsSpan(_runs[index].Start, end - _runs[index].Start);
        return _runs[index];
    }
}
