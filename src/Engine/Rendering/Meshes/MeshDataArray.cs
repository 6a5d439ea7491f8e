/*
 * Holds at most one mesh, at index 0; Dispose clears the reference in this copy of the struct
 * alone, after which Length is 0 and the indexer throws.
 */
using System;

namespace Engine;

/// <summary>Read-only views of meshes, to be disposed.</summary>
public struct MeshDataArray : IDisposable
{
    Mesh? _mesh;

    internal MeshDataArray(Mesh mesh) => _mesh = mesh;

    public readonly int Length => _mesh is null ? 0 : 1;
    public readonly MeshData this[int index] => _mesh is not null && index == 0
        ? new MeshData(_mesh)
        : throw new IndexOutOfRangeException($"No mesh data {index}");
    public void Dispose() => _mesh = null;
}
