/*
 * Gathers the index ranges of written draws in sorted order, so that joined neighbours lie side by
 * side and go to the device as one range. A picture calls Begin, then Append for each written
 * draw, then Upload before drawing with Input. Vertices stay in the writer until Upload reads
 * them.
 */
using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>The vertices that dynamic renderers wrote for one picture, with their indices in the order in which they are drawn.</summary>
sealed class StreamMesh
{
    /// <summary>
    /// Create sums offsets in this order, so it must match the memory layout of GeometryVertex.
    /// </summary>
    static readonly VertexAttributeDescriptor[] s_layout =
    [
        new(VertexAttribute.Position), new(VertexAttribute.Normal),
        new(VertexAttribute.Color, VertexAttributeFormat.UNorm8, 4), new(VertexAttribute.TexCoord0, Dimension: 2),
    ];

    int[] _indices = new int[1536];
    int _count;
    GeometryWriter? _source;
    DeviceMemory? _vertexBuffer, _indexBuffer, _input;

    /// <summary>
    /// Stays 0 until an Upload has had indices to send.
    /// </summary>
    internal int Input => _input?.Id ?? 0;

    internal void Begin(GeometryWriter source) => (_source, _count) = (source, 0);

    /// <summary>Puts a range of the writer's indices next in order; returns where it is now.</summary>
    internal DrawRange Append(in DrawRange range)
    {
        // At least doubles: 1500 indices plus 100 exceed 1536, so the array grows to 3072.
        if (_count + range.Count > _indices.Length) Array.Resize(ref _indices, Math.Max(_indices.Length * 2, _count + range.Count));
        _source!.Indices.Slice(range.Start, range.Count).CopyTo(_indices.AsSpan(_count));
        _count += range.Count;
        // After ranges of 6 and 3 indices the second starts at 6, so the caller can simply
        // lengthen the first to 9.
        return range with { Start = _count - range.Count };
    }

    internal void Upload()
    {
        if (_count == 0) return;
        var device = Graphics.Device;
        if (_input == null) Create(device);
        // Indices were copied unchanged, so the writer's vertices must go up whole and in their
        // order.
        device.FillBuffer(_vertexBuffer!.Id, MemoryMarshal.AsBytes(_source!.Vertices), BufferUse.Once);
        device.FillBuffer(_indexBuffer!.Id, MemoryMarshal.AsBytes(_indices.AsSpan(0, _count)), BufferUse.Once);
    }

    void Create(IGraphicsDevice device)
    {
        _vertexBuffer = new DeviceMemory(DeviceObject.Buffer, device.CreateBuffer(BufferKind.Vertices));
        _indexBuffer = new DeviceMemory(DeviceObject.Buffer, device.CreateBuffer(BufferKind.Indices));
        var elements = new VertexElement[s_layout.Length];
        for (int i = 0, offset = 0; i < elements.Length; i++)
        {
            var (attribute, format, dimension, _) = s_layout[i];
            elements[i] = new VertexElement(attribute, format, dimension, _vertexBuffer.Id, Unsafe.SizeOf<GeometryVertex>(), offset);
            offset += VertexFormat.SizeOf(s_layout[i]);
        }
        _input = new DeviceMemory(DeviceObject.VertexInput, device.CreateVertexInput(elements, _indexBuffer.Id));
    }
}
