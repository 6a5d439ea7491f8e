using System;

namespace Engine;

/// <summary>Takes the vertices of dynamic renderers; its buffers are shared and reused, so spans last only until the next call.</summary>
public sealed class GeometryWriter
{
    readonly Picture _picture;
    GeometryVertex[] _vertices = new GeometryVertex[1024];
    int[] _indices = new int[1536];
    int _vertexCount, _indexCount;
    /// <summary>The first index of the open draw.</summary>
    int _drawStart;
    /// <summary>The first index and vertex of the mesh that was added last. Its indices count from that vertex as long as the caller writes them.</summary>
    int _meshStart, _meshVertex;
    VisibleRenderer _place;
    Material? _material;
    Texture? _texture;
    int _slot;

    internal GeometryWriter(Picture picture) => _picture = picture;

    internal ReadOnlySpan<GeometryVertex> Vertices => _vertices.AsSpan(0, _vertexCount);
    internal ReadOnlySpan<int> Indices => _indices.AsSpan(0, _indexCount);

    /// <summary>What follows is drawn with this material; a texture given here stands in for the material's main one.</summary>
    public void Begin(Material? material, Texture? mainTexture = null)
    {
        Finish();
        (_material, _texture) = (material, mainTexture);
        _slot++;
    }

    /// <summary>Room for quads of four vertices each: bottom left, top left, top right, bottom right, as seen from the front.</summary>
    public Span<GeometryVertex> AddQuads(int count)
    {
        AddMesh(count * 4, count * 6, out var vertices, out var indices);
        for (int i = 0, first = 0; i < indices.Length; i += 6, first += 4)
        {
            (indices[i], indices[i + 1], indices[i + 2]) = (first, first + 1, first + 2);
            (indices[i + 3], indices[i + 4], indices[i + 5]) = (first, first + 2, first + 3);
        }
        return vertices;
    }

    /// <summary>Room for a mesh of triangles; indices count from its own first vertex, front faces are clockwise as seen.</summary>
    public void AddMesh(int vertexCount, int indexCount, out Span<GeometryVertex> vertices, out Span<int> indices)
    {
        CountFromStart();
        (_meshStart, _meshVertex) = (_indexCount, _vertexCount);
        if (_vertexCount + vertexCount > _vertices.Length) Array.Resize(ref _vertices, Math.Max(_vertices.Length * 2, _vertexCount + vertexCount));
        if (_indexCount + indexCount > _indices.Length) Array.Resize(ref _indices, Math.Max(_indices.Length * 2, _indexCount + indexCount));
        vertices = _vertices.AsSpan(_vertexCount, vertexCount);
        indices = _indices.AsSpan(_indexCount, indexCount);
        _vertexCount += vertexCount;
        _indexCount += indexCount;
    }

    internal void Clear() => _vertexCount = _indexCount = _drawStart = _meshStart = 0;

    internal void Open(in VisibleRenderer place)
    {
        (_place, _material, _texture, _slot) = (place, null, null, -1);
    }

    internal void Finish()
    {
        CountFromStart();
        if (_indexCount > _drawStart)
        {
            if (_material != null) _picture.AddWritten(_place, _slot, _material, _texture, _drawStart, _indexCount - _drawStart);
            else _place.Renderer?.WarnWithoutMaterial();
        }
        _drawStart = _indexCount;
    }

    /// <summary>Leaves out what was begun last: it may hold vertices that nobody has written.</summary>
    internal void Abandon()
    {
        _material = null;
        Finish();
    }

    void CountFromStart()
    {
        if (_meshVertex > 0)
            foreach (ref int index in _indices.AsSpan(_meshStart, _indexCount - _meshStart)) index += _meshVertex;
        (_meshStart, _meshVertex) = (_indexCount, 0);
    }
}

/// <summary>A vertex that is made anew for every picture.</summary>
public struct GeometryVertex
{
    public Vector3 position;
    public Vector3 normal;
    public Color32 color;
    public Vector2 uv;
}
