/*
 * Knows where each attribute lies in the vertex streams, and rebuilds the streams when the
 * attributes change. _layout, _offsets and _streams belong together: SetLayout replaces the three
 * at once, and an index from IndexOf is good for _layout and _offsets until then. AddAttribute
 * goes through SetLayout and carries the old values over.
 */
using System;

namespace Engine;

public sealed partial class Mesh
{
    readonly record struct MeshStream(MeshBuffer Buffer, int Stride);

    internal int StreamCount => _streams.Length;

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
        // The highest stream number decides; a number skipped in between gets a stream with stride
        // 0.
        foreach (var attribute in layout) streams = Math.Max(streams, attribute.Stream + 1);
        var strides = new int[streams];
        var offsets = new int[layout.Length];
        for (int i = 0; i < layout.Length; i++)
        {
            if (layout[i].Dimension is < 1 or > 4) throw new ArgumentException($"Attribute {layout[i].Attribute} of mesh '{name}' cannot have {layout[i].Dimension} numbers");
            // The stride so far is the next offset: three floats, three floats and two floats land
            // at 0, 12 and 24, with a stride of 32.
            offsets[i] = strides[layout[i].Stream];
            strides[layout[i].Stream] += VertexFormat.SizeOf(layout[i]);
        }
        // The old buffers go after the checks above, so a refused layout leaves the mesh as it
        // was.
        foreach (var stream in _streams) stream.Buffer.Dispose();
        ReleaseInputs();
        _layout = layout.ToArray();
        _offsets = offsets;
        _streams = Array.ConvertAll(strides, stride => new MeshStream(new MeshBuffer(BufferKind.Vertices), stride));
    }

    /// <summary>Makes room for an attribute in the first stream and keeps the others' values.</summary>
    void AddAttribute(VertexAttributeDescriptor added)
    {
        // SetLayout replaces these fields, so the old ones are held here for copying. It also
        // disposes the old buffers, whose Data is still read below.
        var (oldLayout, oldOffsets, oldStreams) = (_layout, _offsets, _streams);
        // An attribute that is already there is taken out and listed again at the end; its old
        // values are not carried over.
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
            // Formats of kept attributes stay the same, so their bytes can be copied as they are;
            // only stride and offset differ.
            for (int vertex = 0; vertex < vertexCount; vertex++)
                source.Buffer.Data.Slice(vertex * source.Stride + oldOffsets[i], size).CopyTo(bytes[(vertex * destination.Stride + _offsets[target])..]);
        }
    }
}
