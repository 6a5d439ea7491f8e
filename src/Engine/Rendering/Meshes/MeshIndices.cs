/*
 * Stores a mesh's indices as raw bytes in one MeshBuffer, 2 or 4 bytes each by Format, beside a
 * list of descriptors that mark sub-mesh ranges in elements, not bytes. Set replaces one sub-mesh:
 * it tests the new indices, has Replace make room and shift later ranges, then fills the span it
 * gets back. Write overwrites stored indices in place and leaves the descriptors alone. Writers
 * take their span from MeshBuffer.Change, which notes the bytes that the next upload must send.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>The indices of a mesh, and its sub-meshes: the ranges of them that are drawn with one material each.</summary>
sealed class MeshIndices(Mesh mesh)
{
    readonly Mesh _mesh = mesh;
    readonly MeshBuffer _buffer = new(BufferKind.Indices);
    readonly List<SubMeshDescriptor> _subMeshes = [default];

    internal IndexFormat Format { get; private set; }
    /// <summary>
    /// Derived from the byte length, so it is right only while Format matches the stored bytes;
    /// Format is therefore changed only where the buffer is refilled.
    /// </summary>
    internal int Count => _buffer.Length / Size;
    internal MeshBuffer Buffer => _buffer;
    internal List<SubMeshDescriptor> SubMeshes => _subMeshes;

    bool IsNarrow => Format == IndexFormat.UInt16;
    int Size => IsNarrow ? 2 : 4;

    internal void Clear()
    {
        _buffer.Resize(0);
        _subMeshes.Clear();
        _subMeshes.Add(default);
    }

    /// <summary>All indices are zeros then. Sub-meshes that reach beyond them are emptied.</summary>
    internal void Clear(int count, IndexFormat format)
    {
        // Must come first: Size follows from Format, and the next line needs the new one.
        Format = format;
        _buffer.Resize(count * Size);
        // Resize zeroes only bytes it adds, so the old indices that still fit are wiped here.
        _buffer.Change(0, _buffer.Length).Clear();
        for (int i = 0; i < _subMeshes.Count; i++)
            if (_subMeshes[i].indexStart + _subMeshes[i].indexCount > count) _subMeshes[i] = default;
    }

    internal void SetSubMeshCount(int count)
    {
        if (count < 0) throw new ArgumentOutOfRangeException(nameof(count), $"Mesh '{_mesh.name}' cannot have {count} sub-meshes");
        // Only descriptors go; the indices they covered stay in the buffer and still count.
        if (count < _subMeshes.Count) _subMeshes.RemoveRange(count, _subMeshes.Count - count);
        while (_subMeshes.Count < count) _subMeshes.Add(new SubMeshDescriptor(Count, 0));
    }

    internal SubMeshDescriptor GetSubMesh(int index) => (uint)index < (uint)_subMeshes.Count
        ? _subMeshes[index]
        : throw new ArgumentOutOfRangeException(nameof(index), $"Mesh '{_mesh.name}' has {_subMeshes.Count} sub-meshes, no number {index}");

    /// <summary>Writes indices as they are stored. Anything out of range throws and changes nothing.</summary>
    internal void Write<T>(ReadOnlySpan<T> data, int start, bool validate) where T : unmanaged
    {
        // All tests run before Change, which already marks bytes as altered. The limit is the
        // whole vertex count, as no base vertex is known here.
        RequireSize<T>();
        _mesh.CheckRange("index", start, data.Length, Count);
        var bytes = MemoryMarshal.AsBytes(data);
        if (validate) Validate(bytes, _mesh.vertexCount);
        bytes.CopyTo(_buffer.Change(start * Size, data.Length * Size));
    }

    /// <summary>All indices as they are stored.</summary>
    internal ReadOnlySpan<T> Read<T>() where T : unmanaged
    {
        RequireSize<T>();
        return MemoryMarshal.Cast<byte, T>(_buffer.Data);
    }

    /// <summary>Replaces the indices of one sub-mesh. One out of range throws and changes nothing.</summary>
    internal void Set(ReadOnlySpan<int> indices, MeshTopology topology, int subMesh, int baseVertex)
    {
        // With 10 vertices and base vertex 4 the limit is 6: index 5 reaches vertex 9, the last. A
        // base beyond the vertices would turn into a huge uint without the Max; 0 refuses every
        // index instead. The cast below likewise makes -1 too large to pass.
        uint limit = (uint)Math.Max(0, _mesh.vertexCount - baseVertex);
        foreach (int index in indices)
            if ((uint)index >= limit || (IsNarrow && index > ushort.MaxValue)) throw Refuse(index, subMesh);
        var target = Replace(indices.Length, topology, subMesh, baseVertex);
        if (IsNarrow)
            for (int i = 0; i < indices.Length; i++) MemoryMarshal.Cast<byte, ushort>(target)[i] = (ushort)indices[i];
        else MemoryMarshal.AsBytes(indices).CopyTo(target);
    }

    internal void Set(ReadOnlySpan<ushort> indices, MeshTopology topology, int subMesh, int baseVertex)
    {
        // May be negative and needs no clamp: the comparison is between ints, so every index is
        // then refused.
        int limit = _mesh.vertexCount - baseVertex;
        foreach (ushort index in indices)
            if (index >= limit) throw Refuse(index, subMesh);
        var target = Replace(indices.Length, topology, subMesh, baseVertex);
        if (IsNarrow) MemoryMarshal.AsBytes(indices).CopyTo(target);
        else
            for (int i = 0; i < indices.Length; i++) MemoryMarshal.Cast<byte, int>(target)[i] = indices[i];
    }

    /// <summary>The indices of one sub-mesh, counted from the first vertex of the mesh.</summary>
    internal int[] Get(int subMesh)
    {
        var range = GetSubMesh(subMesh);
        if (range.indexCount == 0) return [];
        var indices = new int[range.indexCount];
        var bytes = BytesOf(range);
        // Adds the base vertex back: stored 0, 1, 2 with base 4 come out as 4, 5, 6.
        for (int i = 0; i < indices.Length; i++)
            indices[i] = range.baseVertex + (IsNarrow ? MemoryMarshal.Cast<byte, ushort>(bytes)[i] : MemoryMarshal.Cast<byte, int>(bytes)[i]);
        return indices;
    }

    /// <summary>Throws when a sub-mesh has indices that are not there, or that lead to no vertex.</summary>
    internal void Check(in SubMeshDescriptor part)
    {
        if (part.indexCount == 0) return;
        // Has to precede BytesOf, which slices without a message of its own.
        _mesh.CheckRange("sub-mesh", part.indexStart, part.indexCount, Count);
        if (part.baseVertex < 0) throw new InvalidDataException($"Mesh '{_mesh.name}' is damaged: a part begins at vertex {part.baseVertex}");
        Validate(BytesOf(part), _mesh.vertexCount - part.baseVertex);
    }

    ReadOnlySpan<byte> BytesOf(in SubMeshDescriptor part) => _buffer.Data.Slice(part.indexStart * Size, part.indexCount * Size);

    void Validate(ReadOnlySpan<byte> bytes, int limit)
    {
        for (int at = 0; at < bytes.Length; at += Size)
        {
            uint index = IsNarrow ? MemoryMarshal.Read<ushort>(bytes[at..]) : MemoryMarshal.Read<uint>(bytes[at..]);
            // uint against int compares as long, so a negative limit refuses every index.
            if (index >= limit) throw new ArgumentException($"Index {index} lies beyond the {_mesh.vertexCount} vertices of mesh '{_mesh.name}'");
        }
    }

    void RequireSize<T>()
    {
        // Only the size is compared: int and uint both pass for 4-byte indices.
        if (Unsafe.SizeOf<T>() != Size)
            throw new ArgumentException($"Mesh '{_mesh.name}' has {Format} indices, not elements of {Unsafe.SizeOf<T>()} bytes");
    }

    /// <summary>Room for the new indices of one sub-mesh; those of the others move along.</summary>
    Span<byte> Replace(int count, MeshTopology topology, int subMesh, int baseVertex)
    {
        var range = GetSubMesh(subMesh);
        // An empty sub-mesh is put at the end of the buffer, which leaves no tail to move.
        if (range.indexCount == 0) range.indexStart = Count;
        // Example with 2-byte indices: A holds 0 to 5, B holds 6 to 8, and A gets 9. Then oldEnd
        // is 12, moved 3 and tail 6; the buffer grows from 18 to 24 bytes, B's bytes go from 12 to
        // 18 and its indexStart from 6 to 9.
        int size = Size, oldEnd = (range.indexStart + range.indexCount) * size, moved = count - range.indexCount;
        if (moved != 0)
        {
            int tail = _buffer.Length - oldEnd;
            // Growth comes before the span is taken, since Resize may swap the array; shrinking
            // waits until the tail has moved down, or its end would be cut off.
            if (moved > 0) _buffer.Resize(_buffer.Length + moved * size);
            var all = _buffer.Change(range.indexStart * size, _buffer.Length - range.indexStart * size);
            int from = range.indexCount * size;
            all.Slice(from, tail).CopyTo(all[(count * size)..]);
            if (moved < 0) _buffer.Resize(_buffer.Length + moved * size);
            for (int i = 0; i < _subMeshes.Count; i++)
                if (i != subMesh && _subMeshes[i].indexStart * size >= oldEnd)
                    _subMeshes[i] = _subMeshes[i] with { indexStart = _subMeshes[i].indexStart + moved };
        }
        // Vertex count and bounds are the whole mesh's as they stand now, not measured from the
        // new indices.
        _subMeshes[subMesh] = new SubMeshDescriptor(range.indexStart, count, topology)
        {
            baseVertex = baseVertex, vertexCount = _mesh.vertexCount, bounds = _mesh.bounds,
        };
        // Marks the range as changed even when the count stayed the same. It still holds old
        // bytes, so the caller must fill all of it.
        return _buffer.Change(range.indexStart * size, count * size);
    }

    ArgumentException Refuse(int index, int subMesh) =>
        new($"Index {index} of sub-mesh {subMesh} does not fit the {_mesh.vertexCount} vertices and {Format} indices of mesh '{_mesh.name}'");
}
