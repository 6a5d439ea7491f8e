/*
 * Reads a mesh through a handle that holds only a reference, so each call sees the mesh as it is
 * at that moment, not as it was when the handle was made. The copying getters fill the caller's
 * span, converting every element from a Vector4.
 */
using System;

namespace Engine;

/// <summary>One mesh for reading.</summary>
public readonly struct MeshData
{
    readonly Mesh _mesh;

    internal MeshData(Mesh mesh) => _mesh = mesh;

    /// <summary>
    /// Vertex copies pass through here and so throw InvalidOperationException once the mesh is no
    /// longer readable; the counts and descriptors skip this test.
    /// </summary>
    MeshVertices Readable
    {
        get
        {
            _mesh.RequireReadable();
            return _mesh.Vertices;
        }
    }

    public int vertexCount => _mesh.vertexCount;
    public int vertexStreamCount => _mesh.Vertices.StreamCount;
    public IndexFormat indexFormat => _mesh.indexFormat;
    public int subMeshCount => _mesh.subMeshCount;

    public bool HasVertexAttribute(VertexAttribute attribute) => _mesh.Vertices.Has(attribute);
    public SubMeshDescriptor GetSubMesh(int index) => _mesh.GetSubMesh(index);

    public void GetVertices(Span<Vector3> destination) => Readable.Copy(VertexAttribute.Position, destination, static v => (Vector3)v);
    public void GetColors(Span<Color32> destination) => Readable.Copy(VertexAttribute.Color, destination, static v => (Color32)new Color(v.x, v.y, v.z, v.w));
    public void GetUVs(int channel, Span<Vector2> destination) =>
        Readable.Copy(VertexAttribute.TexCoord0 + channel, destination, static v => new Vector2(v.x, v.y));

    /// <summary>All indices as they are stored; the element size must be that of the index format.</summary>
    public ReadOnlySpan<T> GetIndexData<T>() where T : unmanaged => _mesh.Indices.Read<T>();
}
