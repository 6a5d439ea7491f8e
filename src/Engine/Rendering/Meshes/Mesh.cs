using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Vertices, indices and the ranges drawn with one material each. Everything handed in is copied.</summary>
public sealed partial class Mesh : EngineObject
{
    readonly List<SubMeshDescriptor> _subMeshes = [default];
    readonly MeshBuffer _indices = new(BufferKind.Indices);
    VertexAttributeDescriptor[] _layout = [];
    int[] _offsets = [];
    MeshStream[] _streams = [];
    IndexFormat _indexFormat;
    Bounds _bounds;
    bool _dynamic;

    public int vertexCount { get; private set; }
    public bool isReadable { get; private set; } = true;

    /// <summary>Set by hand it stays until something recalculates it.</summary>
    public Bounds bounds
    {
        get => _bounds;
        set => _bounds = value;
    }

    /// <summary>Says that the mesh changes often.</summary>
    public void MarkDynamic() => _dynamic = true;

    /// <summary>Kept for callers that write with all notices off: renderers look at the mesh in every picture anyway.</summary>
    public void MarkModified() { }

    /// <summary>Takes vertices and indices away; the declared layout stays when asked for.</summary>
    public void Clear(bool keepVertexLayout = true)
    {
        isReadable = true;
        vertexCount = 0;
        if (!keepVertexLayout) SetLayout([]);
        foreach (var stream in _streams) stream.Buffer.Resize(0);
        _indices.Resize(0);
        _subMeshes.Clear();
        _subMeshes.Add(default);
        _bounds = default;
    }

    public void RecalculateBounds() => _bounds = BoundsOf(0, vertexCount);

    /// <summary>Sends changes to the device now, and drops the readable copy when asked to.</summary>
    public void UploadMeshData(bool markNoLongerReadable)
    {
        if (!isReadable) return;
        Upload();
        if (!markNoLongerReadable) return;
        _ = BoneBoxes;
        isReadable = false;
        _indices.DropData();
        foreach (var stream in _streams) stream.Buffer.DropData();
    }

    Bounds BoundsOf(int firstVertex, int count)
    {
        int attribute = IndexOf(VertexAttribute.Position);
        if (attribute < 0 || count <= 0) return default;
        Vector3 min = new(float.MaxValue, float.MaxValue, float.MaxValue), max = new(float.MinValue, float.MinValue, float.MinValue);
        bool plain = _layout[attribute] is { Format: VertexAttributeFormat.Float32, Dimension: 3 };
        for (int i = firstVertex; i < firstVertex + count; i++)
        {
            var bytes = VertexBytes(attribute, i);
            var position = plain ? MemoryMarshal.Read<Vector3>(bytes) : (Vector3)VertexFormat.Read(_layout[attribute], bytes);
            min = Vector3.Min(min, position);
            max = Vector3.Max(max, position);
        }
        return new Bounds((min + max) / 2, max - min);
    }

    void RequireReadable()
    {
        if (!isReadable) throw new InvalidOperationException($"Mesh '{name}' is not readable");
    }

    /// <summary>The device's copy; the next picture sends it anew.</summary>
    internal override void FreeMemory()
    {
        if (!isReadable) return;
        ReleaseInputs();
        _indices.FreeMemory();
        foreach (var stream in _streams) stream.Buffer.FreeMemory();
    }

    internal override void FreeResources()
    {
        _indices.Dispose();
        SetLayout([]);
        ReleaseInputs();
    }

    readonly record struct MeshStream(MeshBuffer Buffer, int Stride);

    internal int StreamCount => _streams.Length;

    /// <summary>For those who keep a copy of what they have read: another number whenever vertices or indices have changed.</summary>
    internal int Version
    {
        get
        {
            int newest = _indices.Version;
            foreach (var stream in _streams) newest = Math.Max(newest, stream.Buffer.Version);
            return newest;
        }
    }

    internal bool Has(VertexAttribute attribute) => IndexOf(attribute) >= 0;

    int IndexOf(VertexAttribute attribute)
    {
        for (int i = 0; i < _layout.Length; i++)
            if (_layout[i].Attribute == attribute) return i;
        return -1;
    }

    ReadOnlySpan<byte> VertexBytes(int attribute, int vertex)
    {
        var stream = _streams[_layout[attribute].Stream];
        return stream.Buffer.Data.Slice(vertex * stream.Stride + _offsets[attribute], VertexFormat.SizeOf(_layout[attribute]));
    }

    /// <summary>Attributes follow each other within a stream as they are listed. All vertices are lost.</summary>
    void SetLayout(ReadOnlySpan<VertexAttributeDescriptor> layout)
    {
        int streams = 0;
        foreach (var attribute in layout) streams = Math.Max(streams, attribute.Stream + 1);
        var strides = new int[streams];
        var offsets = new int[layout.Length];
        for (int i = 0; i < layout.Length; i++)
        {
            if (layout[i].Dimension is < 1 or > 4)
                throw new ArgumentException($"Attribute {layout[i].Attribute} of mesh '{name}' cannot have {layout[i].Dimension} numbers");
            offsets[i] = strides[layout[i].Stream];
            strides[layout[i].Stream] += VertexFormat.SizeOf(layout[i]);
        }
        foreach (var stream in _streams) stream.Buffer.Dispose();
        ReleaseInputs();
        _layout = layout.ToArray();
        _offsets = offsets;
        _streams = Array.ConvertAll(strides, stride => new MeshStream(new MeshBuffer(BufferKind.Vertices), stride));
    }

    /// <summary>Makes room for an attribute in the first stream and keeps the others' values.</summary>
    void AddAttribute(VertexAttributeDescriptor added)
    {
        var (oldLayout, oldOffsets, oldStreams) = (_layout, _offsets, _streams);
        var kept = Array.FindAll(oldLayout, attribute => attribute.Attribute != added.Attribute);
        SetLayout([.. kept, added]);
        foreach (var stream in _streams) stream.Buffer.Resize(vertexCount * stream.Stride);
        for (int i = 0; i < oldLayout.Length; i++)
        {
            int target = IndexOf(oldLayout[i].Attribute);
            if (oldLayout[i].Attribute == added.Attribute) continue;
            int size = VertexFormat.SizeOf(oldLayout[i]);
            var (source, destination) = (oldStreams[oldLayout[i].Stream], _streams[_layout[target].Stream]);
            var bytes = destination.Buffer.Change(0, destination.Buffer.Length);
            for (int vertex = 0; vertex < vertexCount; vertex++)
                source.Buffer.Data.Slice(vertex * source.Stride + oldOffsets[i], size).CopyTo(bytes[(vertex * destination.Stride + _offsets[target])..]);
        }
    }

    public Vector3[] vertices { get => GetArray(VertexAttribute.Position, v => (Vector3)v); set => SetVertices(value); }
    public Vector3[] normals { get => GetArray(VertexAttribute.Normal, v => (Vector3)v); set => SetNormals(value); }
    public Color[] colors { get => GetArray(VertexAttribute.Color, v => new Color(v.x, v.y, v.z, v.w)); set => SetColors(value); }
    public Vector2[] uv { get => GetArray(VertexAttribute.TexCoord0, v => new Vector2(v.x, v.y)); set => SetUVs(0, value); }
    public Vector2[] uv2 { get => GetArray(VertexAttribute.TexCoord1, v => new Vector2(v.x, v.y)); set => SetUVs(1, value); }

    /// <summary>Another number of vertices than before resizes all attributes.</summary>
    public void SetVertices(ReadOnlySpan<Vector3> values, MeshUpdateFlags flags = MeshUpdateFlags.Default)
    {
        RequireReadable();
        if (values.Length != vertexCount)
        {
            vertexCount = values.Length;
            foreach (var stream in _streams)
            {
                stream.Buffer.Resize(vertexCount * stream.Stride);
                stream.Buffer.Change(0, stream.Buffer.Length);
            }
        }
        SetArray(VertexAttribute.Position, VertexAttributeFormat.Float32, 3, values);
        if ((flags & MeshUpdateFlags.DontRecalculateBounds) == 0) RecalculateBounds();
    }

    public void SetNormals(ReadOnlySpan<Vector3> values, MeshUpdateFlags flags = MeshUpdateFlags.Default) =>
        SetArray(VertexAttribute.Normal, VertexAttributeFormat.Float32, 3, values);

    public void SetColors(ReadOnlySpan<Color> values, MeshUpdateFlags flags = MeshUpdateFlags.Default) =>
        SetArray(VertexAttribute.Color, VertexAttributeFormat.Float32, 4, values);

    public void SetColors(ReadOnlySpan<Color32> values, MeshUpdateFlags flags = MeshUpdateFlags.Default) =>
        SetArray(VertexAttribute.Color, VertexAttributeFormat.UNorm8, 4, values);

    public void SetUVs(int channel, ReadOnlySpan<Vector2> values, MeshUpdateFlags flags = MeshUpdateFlags.Default) =>
        SetArray(VertexAttribute.TexCoord0 + channel, VertexAttributeFormat.Float32, 2, values);

    /// <summary>No values at all leave the attribute as it is: zeros until it was set.</summary>
    void SetArray<T>(VertexAttribute attribute, VertexAttributeFormat format, int dimension, ReadOnlySpan<T> values) where T : unmanaged
    {
        RequireReadable();
        if (values.Length == 0) return;
        if (values.Length != vertexCount) throw new ArgumentException($"Mesh '{name}' has {vertexCount} vertices, not {values.Length} values of {attribute}");
        int index = IndexOf(attribute);
        if (index < 0 || _layout[index].Format != format || _layout[index].Dimension != dimension)
        {
            AddAttribute(new VertexAttributeDescriptor(attribute, format, dimension));
            index = IndexOf(attribute);
        }
        var stream = _streams[_layout[index].Stream];
        var bytes = stream.Buffer.Change(0, vertexCount * stream.Stride);
        for (int i = 0, at = _offsets[index]; i < values.Length; i++, at += stream.Stride) MemoryMarshal.Write(bytes[at..], values[i]);
    }

    T[] GetArray<T>(VertexAttribute attribute, Func<Vector4, T> convert)
    {
        RequireReadable();
        if (!Has(attribute)) return [];
        var values = new T[vertexCount];
        Copy(attribute, values, convert);
        return values;
    }

    /// <summary>A missing attribute leaves the destination as it is.</summary>
    internal void Copy<T>(VertexAttribute attribute, Span<T> destination, Func<Vector4, T> convert)
    {
        RequireReadable();
        int index = IndexOf(attribute);
        if (index < 0) return;
        for (int i = 0; i < vertexCount; i++) destination[i] = convert(VertexFormat.Read(_layout[index], VertexBytes(index, i)));
    }

    internal ReadOnlySpan<T> IndicesAs<T>() where T : unmanaged => Unsafe.SizeOf<T>() == IndexSize
        ? MemoryMarshal.Cast<byte, T>(_indices.Data)
        : throw new ArgumentException($"Mesh '{name}' has {_indexFormat} indices, not elements of {Unsafe.SizeOf<T>()} bytes");
}
