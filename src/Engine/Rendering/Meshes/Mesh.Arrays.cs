/*
 * Reads and writes vertex attributes as plain arrays, although they lie interleaved in the
 * streams. Writes end in SetArray, which adds the attribute or changes its format when needed and
 * then puts one value into each vertex. Reads go from GetArray to Copy, which fetches each value
 * as a Vector4 and converts it. SetVertices decides the vertex count, so it has to come before the
 * other setters, whose lengths must match.
 */
using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Engine;

public sealed partial class Mesh
{
    /// <summary>
    /// Each read builds a new array, so changing an element does nothing to the mesh until the
    /// array is assigned back.
    /// </summary>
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
            // The other attributes share these buffers, so each stream follows the new count: with
            // a stride of 32, going from 4 to 6 vertices takes it from 128 to 192 bytes.
            foreach (var stream in _streams)
            {
                stream.Buffer.Resize(vertexCount * stream.Stride);
                stream.Buffer.Change(0, stream.Buffer.Length);
            }
        }
        // The count must be set by now, since SetArray compares with it. With no values the count
        // is 0 and SetArray returns at once.
        SetArray(VertexAttribute.Position, VertexAttributeFormat.Float32, 3, values);
        if ((flags & MeshUpdateFlags.DontRecalculateBounds) == 0) RecalculateBounds();
    }

    public void SetNormals(ReadOnlySpan<Vector3> values, MeshUpdateFlags flags = MeshUpdateFlags.Default) => SetArray(VertexAttribute.Normal, VertexAttributeFormat.Float32, 3, values);
    public void SetColors(ReadOnlySpan<Color> values, MeshUpdateFlags flags = MeshUpdateFlags.Default) => SetArray(VertexAttribute.Color, VertexAttributeFormat.Float32, 4, values);
    /// <summary>
    /// Stored as 4 bytes per vertex, where Color takes 16. Going from one kind to the other
    /// therefore rebuilds the layout.
    /// </summary>
    public void SetColors(ReadOnlySpan<Color32> values, MeshUpdateFlags flags = MeshUpdateFlags.Default) => SetArray(VertexAttribute.Color, VertexAttributeFormat.UNorm8, 4, values);
    /// <summary>
    /// Counts on the TexCoord members following each other: channel 1 is TexCoord1.
    /// </summary>
    public void SetUVs(int channel, ReadOnlySpan<Vector2> values, MeshUpdateFlags flags = MeshUpdateFlags.Default) => SetArray(VertexAttribute.TexCoord0 + channel, VertexAttributeFormat.Float32, 2, values);

    /// <summary>No values at all leave the attribute as it is: zeros until it was set.</summary>
    void SetArray<T>(VertexAttribute attribute, VertexAttributeFormat format, int dimension, ReadOnlySpan<T> values) where T : unmanaged
    {
        RequireReadable();
        if (values.Length == 0) return;
        if (values.Length != vertexCount) throw new ArgumentException($"Mesh '{name}' has {vertexCount} vertices, not {values.Length} values of {attribute}");
        int index = IndexOf(attribute);
        // A T must be as large as its format times its dimension, or the write below would spill
        // into the next attribute.
        if (index < 0 || _layout[index].Format != format || _layout[index].Dimension != dimension)
        {
            AddAttribute(new VertexAttributeDescriptor(attribute, format, dimension));
            // AddAttribute puts the attribute last and replaces the streams, so the index is
            // looked up again and the stream fetched after that.
            index = IndexOf(attribute);
        }
        var stream = _streams[_layout[index].Stream];
        var bytes = stream.Buffer.Change(0, vertexCount * stream.Stride);
        // Steps from vertex to vertex and leaves the neighbours alone: offset 12 and stride 32
        // write at 12, 44, 76.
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
        // The destination needs room for vertexCount values; a shorter one throws part of the way
        // through.
        for (int i = 0; i < vertexCount; i++) destination[i] = convert(VertexFormat.Read(_layout[index], VertexBytes(index, i)));
    }

    /// <summary>
    /// Only the element size is compared, so int and uint both read 32-bit indices. The cast copies
    /// nothing.
    /// </summary>
    internal ReadOnlySpan<T> IndicesAs<T>() where T : unmanaged => Unsafe.SizeOf<T>() == IndexSize
        ? MemoryMarshal.Cast<byte, T>(_indices.Data)
        : throw new ArgumentException($"Mesh '{name}' has {_indexFormat} indices, not elements of {Unsafe.SizeOf<T>()} bytes");
}
