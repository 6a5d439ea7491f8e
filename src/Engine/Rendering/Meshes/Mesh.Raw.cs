using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Engine;

public sealed partial class Mesh
{
    public int subMeshCount
    {
        get => _subMeshes.Count;
        set
        {
            if (value < 0) throw new ArgumentOutOfRangeException(nameof(value), $"Mesh '{name}' cannot have {value} sub-meshes");
            if (value < _subMeshes.Count) _subMeshes.RemoveRange(value, _subMeshes.Count - value);
            while (_subMeshes.Count < value) _subMeshes.Add(new SubMeshDescriptor(_indices.Length / IndexSize, 0));
        }
    }

    public SubMeshDescriptor GetSubMesh(int index) => (uint)index < (uint)_subMeshes.Count
        ? _subMeshes[index]
        : throw new ArgumentOutOfRangeException(nameof(index), $"Mesh '{name}' has {_subMeshes.Count} sub-meshes, no number {index}");

    public void SetSubMesh(int index, SubMeshDescriptor descriptor, MeshUpdateFlags flags = MeshUpdateFlags.Default)
    {
        GetSubMesh(index);
        if (isReadable) CheckRange("sub-mesh", descriptor.indexStart, descriptor.indexCount, _indices.Length / IndexSize);
        if (isReadable && (flags & MeshUpdateFlags.DontRecalculateBounds) == 0 && descriptor.firstVertex + descriptor.vertexCount <= vertexCount)
        {
            descriptor.bounds = BoundsOf(descriptor.firstVertex, descriptor.vertexCount);
            RecalculateBounds();
        }
        _subMeshes[index] = descriptor;
    }

    /// <summary>Declares the interleaved layout; the vertices start as zeros.</summary>
    public void SetVertexBufferParams(int vertexCount, params ReadOnlySpan<VertexAttributeDescriptor> attributes)
    {
        RequireReadable();
        if (!attributes.SequenceEqual(_layout)) SetLayout(attributes);
        this.vertexCount = vertexCount;
        foreach (var stream in _streams)
        {
            stream.Buffer.Resize(vertexCount * stream.Stride);
            stream.Buffer.Change(0, stream.Buffer.Length).Clear();
        }
    }

    public void SetIndexBufferParams(int indexCount, IndexFormat format)
    {
        RequireReadable();
        _indexFormat = format;
        _indices.Resize(indexCount * IndexSize);
        _indices.Change(0, _indices.Length).Clear();
        for (int i = 0; i < _subMeshes.Count; i++)
            if (_subMeshes[i].indexStart + _subMeshes[i].indexCount > indexCount) _subMeshes[i] = default;
    }

    /// <summary>
    /// Writes <paramref name="count"/> elements from <paramref name="dataStart"/> on to the vertices from
    /// <paramref name="meshStart"/> on; a write out of range throws and changes nothing.
    /// </summary>
    public void SetVertexBufferData<T>(ReadOnlySpan<T> data, int dataStart, int meshStart, int count, int stream = 0, MeshUpdateFlags flags = MeshUpdateFlags.Default) where T : unmanaged
    {
        CheckRange("source", dataStart, count, data.Length);
        data.Slice(dataStart, count).CopyTo(ChangeVertexBufferData<T>(meshStart, count, stream));
        if ((flags & MeshUpdateFlags.DontRecalculateBounds) == 0) RecalculateBounds();
    }

    /// <summary>The vertices themselves, for a caller that writes all of these at once.</summary>
    public Span<T> ChangeVertexBufferData<T>(int meshStart, int count, int stream = 0) where T : unmanaged
    {
        RequireReadable();
        if ((uint)stream >= (uint)_streams.Length) throw new ArgumentOutOfRangeException(nameof(stream), $"Mesh '{name}' has {_streams.Length} vertex streams, no number {stream}");
        var buffer = _streams[stream].Buffer;
        int size = Unsafe.SizeOf<T>();
        CheckRange("vertex", meshStart, count, buffer.Length / size);
        return MemoryMarshal.Cast<byte, T>(buffer.Change(meshStart * size, count * size));
    }

    public void SetIndexBufferData<T>(ReadOnlySpan<T> data, int dataStart, int meshStart, int count, MeshUpdateFlags flags = MeshUpdateFlags.Default) where T : unmanaged
    {
        RequireReadable();
        if (Unsafe.SizeOf<T>() != IndexSize) throw new ArgumentException($"Mesh '{name}' has {_indexFormat} indices, not elements of {Unsafe.SizeOf<T>()} bytes");
        CheckRange("source", dataStart, count, data.Length);
        CheckRange("index", meshStart, count, _indices.Length / IndexSize);
        var bytes = MemoryMarshal.AsBytes(data.Slice(dataStart, count));
        if ((flags & MeshUpdateFlags.DontValidateIndices) == 0) Validate(bytes);
        bytes.CopyTo(_indices.Change(meshStart * IndexSize, count * IndexSize));
    }

    /// <summary>A view of the mesh for reading; dispose it when done.</summary>
    public MeshDataArray AcquireReadOnlyData()
    {
        RequireReadable();
        return new MeshDataArray(this);
    }

    void Validate(ReadOnlySpan<byte> bytes)
    {
        for (int at = 0; at < bytes.Length; at += IndexSize)
        {
            uint index = IndexSize == 2 ? MemoryMarshal.Read<ushort>(bytes[at..]) : MemoryMarshal.Read<uint>(bytes[at..]);
            if (index >= vertexCount) throw new ArgumentException($"Index {index} lies beyond the {vertexCount} vertices of mesh '{name}'");
        }
    }

    void CheckRange(string what, int start, int count, int length)
    {
        if (start < 0 || count < 0 || start > length - count)
            throw new ArgumentOutOfRangeException(nameof(start), $"Mesh '{name}': {count} elements from {start} on do not fit the {what} range of {length}");
    }
}
