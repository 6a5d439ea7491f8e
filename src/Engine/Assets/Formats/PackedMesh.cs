/*
 * Writes a mesh through its vertex and index parts, and builds a new one from the same bytes. Read
 * first learns the counts and the layout, lets the mesh make its buffers, then fills these
 * straight from the stream. It uses up exactly one mesh and leaves the reader behind it, which
 * lets ModelLoader read several in a row. Counts are tested before they size anything, and damaged
 * data ends in an exception, not in a partly filled mesh.
 */
using System;
using System.IO;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>A mesh as the content tool packs it: layout, vertices, indices, sub-meshes and bones.</summary>
static class PackedMesh
{
    internal static void Write(this Mesh mesh, BinaryWriter writer)
    {
        writer.Write(mesh.name);
        writer.Write(mesh.vertexCount);
        writer.Write(mesh.Vertices.Layout.Length);
        foreach (var (attribute, format, dimension, stream) in mesh.Vertices.Layout)
        {
            // Four bytes for each attribute, the size that Read counts on when it tests the number
            // of attributes.
            writer.Write((byte)attribute);
            writer.Write((byte)format);
            writer.Write((byte)dimension);
            writer.Write((byte)stream);
        }
        for (int i = 0; i < mesh.Vertices.StreamCount; i++) writer.Write(mesh.Vertices.Read(i));

        writer.Write((byte)mesh.indexFormat);
        writer.Write(mesh.Indices.Count);
        writer.Write(mesh.Indices.Buffer.Data);
        writer.Write(mesh.subMeshCount);
        writer.Write(MemoryMarshal.AsBytes(CollectionsMarshal.AsSpan(mesh.Indices.SubMeshes)));
        // The span needs a variable to point at, so the property's value is copied into a local;
        // Read goes the other way and assigns the local back.
        Bounds bounds = mesh.bounds;
        writer.Write(MemoryMarshal.AsBytes(new Span<Bounds>(ref bounds)));
        writer.Write(mesh.BindPoses.Length);
        writer.Write(MemoryMarshal.AsBytes(mesh.BindPoses.AsSpan()));
    }

    /// <summary>What the numbers state has to be there before room is made for it: those of a damaged file may ask for any amount.</summary>
    internal static Mesh Read(BinaryReader reader)
    {
        var mesh = new Mesh { name = reader.ReadString() };
        int vertexCount = ReadCount(mesh, reader, 0, "vertices");
        var layout = new VertexAttributeDescriptor[ReadCount(mesh, reader, 4, "attributes")];
        long size = 0;
        foreach (ref var attribute in layout.AsSpan())
        {
            attribute = new((VertexAttribute)reader.ReadByte(), (VertexAttributeFormat)reader.ReadByte(), reader.ReadByte(), reader.ReadByte());
            size += VertexFormat.SizeOf(attribute);
        }
        Require(mesh, reader, vertexCount, size, "vertices");
        // Has to come before the loop: the number of streams and the length of each follow from
        // the layout set here.
        mesh.SetVertexBufferParams(vertexCount, layout);
        for (int i = 0; i < mesh.Vertices.StreamCount; i++) reader.BaseStream.ReadExactly(mesh.Vertices.Bytes(i));

        var format = (IndexFormat)reader.ReadByte();
        // The format byte stands before the count because it decides the size of an index: 300
        // indices need 600 bytes as UInt16, otherwise 1200.
        mesh.SetIndexBufferParams(ReadCount(mesh, reader, format == IndexFormat.UInt16 ? 2 : 4, "indices"), format);
        reader.BaseStream.ReadExactly(mesh.Indices.Buffer.Change(0, mesh.Indices.Buffer.Length));
        var subMeshes = mesh.Indices.SubMeshes;
        // SetCount only makes room; the elements hold nothing meaningful until the read below has
        // filled them.
        CollectionsMarshal.SetCount(subMeshes, ReadCount(mesh, reader, Unsafe.SizeOf<SubMeshDescriptor>(), "sub-meshes"));
        reader.BaseStream.ReadExactly(MemoryMarshal.AsBytes(CollectionsMarshal.AsSpan(subMeshes)));
        // Runs after both indices and sub-meshes are in, since it tests the one against the other.
        foreach (var part in subMeshes) mesh.Indices.Check(part);
        Bounds bounds = default;
        reader.BaseStream.ReadExactly(MemoryMarshal.AsBytes(new Span<Bounds>(ref bounds)));
        mesh.bounds = bounds;
        mesh.BindPoses = new Matrix4x4[ReadCount(mesh, reader, Unsafe.SizeOf<Matrix4x4>(), "bones")];
        reader.BaseStream.ReadExactly(MemoryMarshal.AsBytes(mesh.BindPoses.AsSpan()));
        // The value is dropped; the getter is called for its own work, on the thread that decodes
        // and after the bind poses are in place.
        _ = mesh.BoneBoxes;
        return mesh;
    }

    internal static Mesh Copy(Mesh source)
    {
        var data = new MemoryStream();
        source.Write(new BinaryWriter(data));
        data.Position = 0;
        return Read(new BinaryReader(data));
    }

    static int ReadCount(Mesh mesh, BinaryReader reader, int size, string what)
    {
        int count = reader.ReadInt32();
        Require(mesh, reader, count, size, what);
        return count;
    }

    static void Require(Mesh mesh, BinaryReader reader, int count, long size, string what)
    {
        // Counts everything up to the end of the stream, so within a model the meshes that follow
        // are included.
        long left = reader.BaseStream.Length - reader.BaseStream.Position;
        if (count < 0 || count * size > left)
            throw new InvalidDataException($"Mesh '{mesh.name}' is damaged: it states {count} {what}, and {left} bytes are left");
    }
}
