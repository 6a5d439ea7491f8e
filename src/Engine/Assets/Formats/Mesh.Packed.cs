/*
 * Turns a mesh into one run of bytes and back. Write puts down the name, vertex layout, vertex
 * streams, indices, sub-meshes, bounds and bind poses; Read takes them in just that order and
 * nothing in the data marks where a field begins, so the two have to change together. Every count
 * goes through ReadCount and Require, which hold it against the bytes left in the stream, and
 * Check tests the sub-meshes once the indices are in. Duplicate runs both halves over a memory
 * stream.
 */
using System;
using System.IO;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Engine;

public sealed partial class Mesh
{
    /// <summary>Layout, vertices, indices, sub-meshes and bones as <see cref="Read"/> takes them.</summary>
    internal void Write(BinaryWriter writer)
    {
        writer.Write(name);
        writer.Write(vertexCount);
        writer.Write(_layout.Length);
        foreach (var (attribute, format, dimension, stream) in _layout)
        {
            writer.Write((byte)attribute);
            writer.Write((byte)format);
            writer.Write((byte)dimension);
            writer.Write((byte)stream);
        }
        foreach (var stream in _streams) writer.Write(stream.Buffer.Data);

        writer.Write((byte)_indexFormat);
        // The buffer's length is in bytes, the written count in indices: 600 bytes of two-byte
        // indices give 300.
        writer.Write(_indices.Length / IndexSize);
        writer.Write(_indices.Data);
        writer.Write(_subMeshes.Count);
        // The structs go out as they lie in memory, so adding or moving a field in
        // SubMeshDescriptor changes the format; the same holds for Bounds and Matrix4x4 below.
        writer.Write(MemoryMarshal.AsBytes(CollectionsMarshal.AsSpan(_subMeshes)));
        writer.Write(MemoryMarshal.AsBytes(new Span<Bounds>(ref _bounds)));
        writer.Write(_bindposes.Length);
        writer.Write(MemoryMarshal.AsBytes(_bindposes.AsSpan()));
    }

    internal override EngineObject? Duplicate()
    {
        if (!isReadable) return null;
        var data = new MemoryStream();
        Write(new BinaryWriter(data));
        // Without the rewind Read would start at the end and find no bytes left.
        data.Position = 0;
        return Read(new BinaryReader(data));
    }

    /// <summary>What the numbers state has to be there before room is made for it: those of a damaged file may ask for any amount.</summary>
    internal static Mesh Read(BinaryReader reader)
    {
        var mesh = new Mesh { name = reader.ReadString() };
        // A size of 0 rejects only negative counts. The bytes per vertex are known once the layout
        // is read, and Require then tests the count again: 1000 vertices of 24 bytes need 24000
        // bytes left.
        int vertexCount = mesh.ReadCount(reader, 0, "vertices");
        var layout = new VertexAttributeDescriptor[mesh.ReadCount(reader, 4, "attributes")];
        long size = 0;
        foreach (ref var attribute in layout.AsSpan())
        {
            attribute = new((VertexAttribute)reader.ReadByte(), (VertexAttributeFormat)reader.ReadByte(), reader.ReadByte(), reader.ReadByte());
            size += VertexFormat.SizeOf(attribute);
        }
        mesh.Require(reader, vertexCount, size, "vertices");
        mesh.SetVertexBufferParams(vertexCount, layout);
        foreach (var stream in mesh._streams) reader.BaseStream.ReadExactly(stream.Buffer.Change(0, stream.Buffer.Length));

        var format = (IndexFormat)reader.ReadByte();
        mesh.SetIndexBufferParams(mesh.ReadCount(reader, format == IndexFormat.UInt16 ? 2 : 4, "indices"), format);
        reader.BaseStream.ReadExactly(mesh._indices.Change(0, mesh._indices.Length));
        CollectionsMarshal.SetCount(mesh._subMeshes, mesh.ReadCount(reader, Unsafe.SizeOf<SubMeshDescriptor>(), "sub-meshes"));
        reader.BaseStream.ReadExactly(MemoryMarshal.AsBytes(CollectionsMarshal.AsSpan(mesh._subMeshes)));
        foreach (var part in mesh._subMeshes) mesh.Check(part);
        reader.BaseStream.ReadExactly(MemoryMarshal.AsBytes(new Span<Bounds>(ref mesh._bounds)));
        mesh._bindposes = new Matrix4x4[mesh.ReadCount(reader, Unsafe.SizeOf<Matrix4x4>(), "bones")];
        reader.BaseStream.ReadExactly(MemoryMarshal.AsBytes(mesh._bindposes.AsSpan()));
        _ = mesh.BoneBoxes;
        return mesh;
    }

    void Check(in SubMeshDescriptor part)
    {
        // An empty part draws on no index, so its other fields are not looked at.
        if (part.indexCount == 0) return;
        CheckRange("sub-mesh", part.indexStart, part.indexCount, _indices.Length / IndexSize);
        if (part.baseVertex < 0) throw new InvalidDataException($"Mesh '{name}' is damaged: a part begins at vertex {part.baseVertex}");
        // Indices count from baseVertex, so the limit shrinks with it: with 100 vertices and a
        // base of 40, 60 are left to point at. A negative base would raise the limit above the
        // real count, hence the test before.
        Validate(_indices.Data.Slice(part.indexStart * IndexSize, part.indexCount * IndexSize), vertexCount - part.baseVertex);
    }

    int ReadCount(BinaryReader reader, int size, string what)
    {
        int count = reader.ReadInt32();
        Require(reader, count, size, what);
        return count;
    }

    void Require(BinaryReader reader, int count, long size, string what)
    {
        // The size is a long, so the product below is worked out in 64 bits and a huge count can't
        // wrap round to a small or negative number.
        long left = reader.BaseStream.Length - reader.BaseStream.Position;
        if (count < 0 || count * size > left) throw new InvalidDataException($"Mesh '{name}' is damaged: it states {count} {what}, and {left} bytes are left");
    }
}
