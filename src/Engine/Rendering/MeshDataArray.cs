/*
 * Gives the shape of read access to meshes: a disposable list whose indexer hands out one view per
 * mesh, and the view with its counts, sub-meshes and vertex values. The bodies throw
 * NotImplementedException, so signatures are what is settled here.
 */
using System;

namespace Engine;

/// <summary>Read-only views of meshes, to be disposed.</summary>
public struct MeshDataArray : IDisposable
{
    public int Length => throw new NotImplementedException();
    public MeshData this[int index] => throw new NotImplementedException();
    public void Dispose() => throw new NotImplementedException();
}

public readonly struct MeshData
{
    public int vertexCount => throw new NotImplementedException();
    public int vertexStreamCount => throw new NotImplementedException();
    public IndexFormat indexFormat => throw new NotImplementedException();
    public int subMeshCount => throw new NotImplementedException();
    public bool HasVertexAttribute(VertexAttribute attribute) => throw new NotImplementedException();
    public SubMeshDescriptor GetSubMesh(int index) => throw new NotImplementedException();
    /// <summary>
    /// The caller brings the memory, here as for colours and UVs, so one buffer can serve several
    /// reads without a new array each time.
    /// </summary>
    public void GetVertices(Span<Vector3> destination) => throw new NotImplementedException();
    public void GetColors(Span<Color32> destination) => throw new NotImplementedException();
    public void GetUVs(int channel, Span<Vector2> destination) => throw new NotImplementedException();
    /// <summary>The indices as they are stored; the element size must be that of the index format.</summary>
    public ReadOnlySpan<T> GetIndexData<T>() where T : unmanaged => throw new NotImplementedException();
}
