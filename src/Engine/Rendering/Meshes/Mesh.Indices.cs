/*
 * Keeps the indices of all sub-meshes in one buffer, where each sub-mesh owns a range given by
 * start and count. SetIndices has ReplaceIndices make the range fit, writes the values in the
 * width of the index format, and measures the bounds unless told not to. GetIndices goes the other
 * way and adds the base vertex. Starts and counts are in indices, and are multiplied by IndexSize
 * wherever the buffer is addressed in bytes.
 */
using System;
using System.Runtime.InteropServices;

namespace Engine;

public sealed partial class Mesh
{
    int IndexSize => _indexFormat == IndexFormat.UInt16 ? 2 : 4;

    /// <summary>A change takes the indices away.</summary>
    public IndexFormat indexFormat
    {
        get => _indexFormat;
        set { if (value != _indexFormat) SetIndexBufferParams(0, value); }
    }

    public void SetIndices(ReadOnlySpan<int> indices, MeshTopology topology, int subMesh, bool calculateBounds = true, int baseVertex = 0)
    {
        var target = ReplaceIndices(indices.Length, topology, subMesh, baseVertex);
        // The base vertex is added when drawing, so it narrows the range: 100 vertices and a base
        // of 40 allow 0 to 59. A base beyond the vertices leaves no index allowed.
        uint limit = (uint)Math.Max(0, vertexCount - baseVertex);
        bool narrow = _indexFormat == IndexFormat.UInt16;
        for (int i = 0; i < indices.Length; i++)
        {
            // As uint a negative index becomes huge and fails the same test. Above 65535 the
            // narrowing cast would drop the high bits.
            if ((uint)indices[i] >= limit || (narrow && indices[i] > ushort.MaxValue)) throw RefuseIndex(indices[i], subMesh);
            if (narrow) MemoryMarshal.Cast<byte, ushort>(target)[i] = (ushort)indices[i];
            else MemoryMarshal.Cast<byte, int>(target)[i] = indices[i];
        }
        if (calculateBounds) RecalculateBounds();
    }

    public void SetIndices(ReadOnlySpan<ushort> indices, MeshTopology topology, int subMesh, bool calculateBounds = true, int baseVertex = 0)
    {
        var target = ReplaceIndices(indices.Length, topology, subMesh, baseVertex);
        // May be negative without harm: a ushort is compared as int, so any index is then refused.
        int limit = vertexCount - baseVertex;
        for (int i = 0; i < indices.Length; i++)
        {
            if (indices[i] >= limit) throw RefuseIndex(indices[i], subMesh);
            if (_indexFormat == IndexFormat.UInt16) MemoryMarshal.Cast<byte, ushort>(target)[i] = indices[i];
            else MemoryMarshal.Cast<byte, int>(target)[i] = indices[i];
        }
        if (calculateBounds) RecalculateBounds();
    }

    public int[] GetIndices(int subMesh)
    {
        RequireReadable();
        var range = GetSubMesh(subMesh);
        var indices = new int[range.indexCount];
        var bytes = _indices.Data.Slice(range.indexStart * IndexSize, range.indexCount * IndexSize);
        // The result counts from vertex 0: a stored 5 with a base of 40 comes back as 45.
        for (int i = 0; i < indices.Length; i++)
            indices[i] = range.baseVertex + (_indexFormat == IndexFormat.UInt16 ? MemoryMarshal.Cast<byte, ushort>(bytes)[i] : MemoryMarshal.Cast<byte, int>(bytes)[i]);
        return indices;
    }

    /// <summary>Room for the new indices of one sub-mesh; those of the others move along.</summary>
    Span<byte> ReplaceIndices(int count, MeshTopology topology, int subMesh, int baseVertex)
    {
        RequireReadable();
        var range = GetSubMesh(subMesh);
        // An empty sub-mesh has no place worth keeping, so its indices go to the end of the
        // buffer.
        if (range.indexCount == 0) range.indexStart = _indices.Length / IndexSize;
        int size = IndexSize, oldEnd = (range.indexStart + range.indexCount) * size, moved = count - range.indexCount;
        if (moved != 0)
        {
            int tail = _indices.Length - oldEnd;
            // Growing comes before the tail moves and shrinking after it, or the tail would not
            // fit or would be cut off. With 16-bit indices, a range of 6 at 6 that grows to 9
            // moves the tail from byte 24 to 30.
            if (moved > 0) _indices.Resize(_indices.Length + moved * size);
            var all = _indices.Change(range.indexStart * size, _indices.Length - range.indexStart * size);
            int from = range.indexCount * size;
            all.Slice(from, tail).CopyTo(all[(count * size)..]);
            if (moved < 0) _indices.Resize(_indices.Length + moved * size);
            for (int i = 0; i < _subMeshes.Count; i++)
                if (i != subMesh && _subMeshes[i].indexStart * size >= oldEnd && _subMeshes[i].indexCount > 0)
                    _subMeshes[i] = _subMeshes[i] with { indexStart = _subMeshes[i].indexStart + moved };
        }
        _subMeshes[subMesh] = new SubMeshDescriptor(range.indexStart, count, topology) { baseVertex = baseVertex, vertexCount = vertexCount, bounds = _bounds };
        // Asked for anew, because the span above was taken before the buffer could shrink.
        return _indices.Change(range.indexStart * size, count * size);
    }

    ArgumentException RefuseIndex(int index, int subMesh) =>
        new($"Index {index} of sub-mesh {subMesh} does not fit the {vertexCount} vertices and {_indexFormat} indices of mesh '{name}'");
}
