using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// The vertices of a mesh, as bytes in one or more streams. The layout says which attributes a stream has, and in which format;
/// they follow each other within it as they are listed.
/// </summary>
sealed class MeshVertices(Mesh mesh)
{
    readonly record struct Stream(MeshBuffer Buffer, int Stride);

    readonly Mesh _mesh = mesh;
    VertexAttributeDescriptor[] _layout = [];
    int[] _offsets = [];
    Stream[] _streams = [];
    VertexElement[] _elements = [];

    internal int Count { get; private set; }
    internal int StreamCount => _streams.Length;
    internal ReadOnlySpan<VertexAttributeDescriptor> Layout => _layout;

    /// <summary>Where the attributes lie on the device, as of the last <see cref="Upload"/>.</summary>
    internal VertexElement[] Elements => _elements;

    /// <summary>Another number, and a higher one, after every change.</summary>
    internal int Version
    {
        get
        {
            int newest = 0;
            foreach (var stream in _streams) newest = Math.Max(newest, stream.Buffer.Version);
            return newest;
        }
    }

    internal bool Has(VertexAttribute attribute) => IndexOf(attribute) >= 0;

    /// <summary>All vertices are lost, and with them what the device made of the old layout.</summary>
    internal void SetLayout(ReadOnlySpan<VertexAttributeDescriptor> layout)
    {
        int streams = 0;
        foreach (var attribute in layout) streams = Math.Max(streams, attribute.Stream + 1);
        var strides = new int[streams];
        var offsets = new int[layout.Length];
        for (int i = 0; i < layout.Length; i++)
        {
            if (layout[i].Dimension is < 1 or > 4)
                throw new ArgumentException($"Attribute {layout[i].Attribute} of mesh '{_mesh.name}' cannot have {layout[i].Dimension} numbers");
            offsets[i] = strides[layout[i].Stream];
            strides[layout[i].Stream] += VertexFormat.SizeOf(layout[i]);
        }
        foreach (var stream in _streams) stream.Buffer.Dispose();
        _mesh.ReleaseInputs();
        _layout = layout.ToArray();
        _offsets = offsets;
        _elements = [];
        _streams = Array.ConvertAll(strides, stride => new Stream(new MeshBuffer(BufferKind.Vertices), stride));
    }

    /// <summary>Keeps the vertices that fit; new ones are zeros.</summary>
    internal void Resize(int count)
    {
        Count = count;
        foreach (var stream in _streams)
        {
            stream.Buffer.Resize(count * stream.Stride);
            stream.Buffer.Change(0, stream.Buffer.Length);
        }
    }

    internal void Clear(int count)
    {
        Resize(count);
        for (int i = 0; i < _streams.Length; i++) Bytes(i).Clear();
    }

    /// <summary>All bytes of one stream, which the caller is about to write.</summary>
    internal Span<byte> Bytes(int stream) => _streams[stream].Buffer.Change(0, _streams[stream].Buffer.Length);

    internal ReadOnlySpan<byte> Read(int stream) => _streams[stream].Buffer.Data;

    /// <summary>A part of one stream, which the caller is about to write.</summary>
    internal Span<T> Change<T>(int start, int count, int stream) where T : unmanaged
    {
        if ((uint)stream >= (uint)_streams.Length)
            throw new ArgumentOutOfRangeException(nameof(stream), $"Mesh '{_mesh.name}' has {_streams.Length} vertex streams, no number {stream}");
        var buffer = _streams[stream].Buffer;
        int size = Unsafe.SizeOf<T>();
        _mesh.CheckRange("vertex", start, count, buffer.Length / size);
        return MemoryMarshal.Cast<byte, T>(buffer.Change(start * size, count * size));
    }

    /// <summary>Sets one attribute of all vertices. No values at all leave it as it is: zeros until it was set.</summary>
    internal void Set<T>(VertexAttribute attribute, VertexAttributeFormat format, int dimension, ReadOnlySpan<T> values) where T : unmanaged
    {
        if (values.Length == 0) return;
        if (values.Length != Count) throw new ArgumentException($"Mesh '{_mesh.name}' has {Count} vertices, not {values.Length} values of {attribute}");
        int index = IndexOf(attribute);
        if (index < 0 || _layout[index].Format != format || _layout[index].Dimension != dimension)
        {
            Add(new VertexAttributeDescriptor(attribute, format, dimension));
            index = IndexOf(attribute);
        }
        var stream = _streams[_layout[index].Stream];
        var bytes = stream.Buffer.Change(0, Count * stream.Stride);
        for (int i = 0, at = _offsets[index]; i < values.Length; i++, at += stream.Stride) MemoryMarshal.Write(bytes[at..], values[i]);
    }

    /// <summary>Reads one attribute of all vertices. One that is missing leaves the destination as it is.</summary>
    internal void Copy<T>(VertexAttribute attribute, Span<T> destination, Func<Vector4, T> convert)
    {
        int index = IndexOf(attribute);
        if (index < 0) return;
        for (int i = 0; i < Count; i++) destination[i] = convert(VertexFormat.Read(_layout[index], BytesOf(index, i)));
    }

    /// <summary>An attribute that the layout has.</summary>
    internal Vector4 Read(VertexAttribute attribute, int vertex)
    {
        int index = IndexOf(attribute);
        return VertexFormat.Read(_layout[index], BytesOf(index, vertex));
    }

    internal Bounds BoundsOf(int first, int count)
    {
        int index = IndexOf(VertexAttribute.Position);
        if (index < 0 || count <= 0) return default;
        Vector3 min = new(float.MaxValue, float.MaxValue, float.MaxValue), max = new(float.MinValue, float.MinValue, float.MinValue);
        bool plain = _layout[index] is { Format: VertexAttributeFormat.Float32, Dimension: 3 };
        for (int i = first; i < first + count; i++)
        {
            var bytes = BytesOf(index, i);
            var position = plain ? MemoryMarshal.Read<Vector3>(bytes) : (Vector3)VertexFormat.Read(_layout[index], bytes);
            min = Vector3.Min(min, position);
            max = Vector3.Max(max, position);
        }
        return new Bounds((min + max) / 2, max - min);
    }

    /// <summary>Sends changes to the device.</summary>
    internal void Upload(bool dynamic)
    {
        foreach (var stream in _streams) stream.Buffer.Upload(dynamic);
        if (_elements.Length == _layout.Length) return;
        _elements = new VertexElement[_layout.Length];
        for (int i = 0; i < _elements.Length; i++)
        {
            var (attribute, stream) = (_layout[i], _streams[_layout[i].Stream]);
            _elements[i] = new VertexElement(attribute.Attribute, attribute.Format, attribute.Dimension, stream.Buffer.DeviceId, stream.Stride, _offsets[i]);
        }
    }

    /// <summary>Leaves only the device's copy.</summary>
    internal void DropData()
    {
        foreach (var stream in _streams) stream.Buffer.DropData();
    }

    /// <summary>Leaves only the readable copy.</summary>
    internal void FreeMemory()
    {
        _elements = [];
        foreach (var stream in _streams) stream.Buffer.FreeMemory();
    }

    int IndexOf(VertexAttribute attribute)
    {
        for (int i = 0; i < _layout.Length; i++)
            if (_layout[i].Attribute == attribute) return i;
        return -1;
    }

    ReadOnlySpan<byte> BytesOf(int index, int vertex)
    {
        var stream = _streams[_layout[index].Stream];
        return stream.Buffer.Data.Slice(vertex * stream.Stride + _offsets[index], VertexFormat.SizeOf(_layout[index]));
    }

    /// <summary>Makes room for an attribute in the first stream and keeps the others' values.</summary>
    void Add(VertexAttributeDescriptor added)
    {
        var (oldLayout, oldOffsets, oldStreams) = (_layout, _offsets, _streams);
        var kept = Array.FindAll(oldLayout, attribute => attribute.Attribute != added.Attribute);
        SetLayout([.. kept, added]);
        foreach (var stream in _streams) stream.Buffer.Resize(Count * stream.Stride);
        for (int i = 0; i < oldLayout.Length; i++)
        {
            int target = IndexOf(oldLayout[i].Attribute);
            if (oldLayout[i].Attribute == added.Attribute) continue;
            int size = VertexFormat.SizeOf(oldLayout[i]);
            var (source, destination) = (oldStreams[oldLayout[i].Stream], _streams[_layout[target].Stream]);
            var bytes = destination.Buffer.Change(0, destination.Buffer.Length);
            for (int vertex = 0; vertex < Count; vertex++)
                source.Buffer.Data.Slice(vertex * source.Stride + oldOffsets[i], size).CopyTo(bytes[(vertex * destination.Stride + _offsets[target])..]);
        }
    }
}
