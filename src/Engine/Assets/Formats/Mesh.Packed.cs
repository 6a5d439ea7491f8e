using System;
using System.IO;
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
        writer.Write(_indices.Length / IndexSize);
        writer.Write(_indices.Data);
        writer.Write(_subMeshes.Count);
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
        data.Position = 0;
        return Read(new BinaryReader(data));
    }

    internal static Mesh Read(BinaryReader reader)
    {
        var mesh = new Mesh { name = reader.ReadString() };
        int vertexCount = reader.ReadInt32();
        var layout = new VertexAttributeDescriptor[reader.ReadInt32()];
        for (int i = 0; i < layout.Length; i++)
            layout[i] = new((VertexAttribute)reader.ReadByte(), (VertexAttributeFormat)reader.ReadByte(), reader.ReadByte(), reader.ReadByte());
        mesh.SetVertexBufferParams(vertexCount, layout);
        foreach (var stream in mesh._streams) reader.BaseStream.ReadExactly(stream.Buffer.Change(0, stream.Buffer.Length));

        var format = (IndexFormat)reader.ReadByte();
        mesh.SetIndexBufferParams(reader.ReadInt32(), format);
        reader.BaseStream.ReadExactly(mesh._indices.Change(0, mesh._indices.Length));
        CollectionsMarshal.SetCount(mesh._subMeshes, reader.ReadInt32());
        reader.BaseStream.ReadExactly(MemoryMarshal.AsBytes(CollectionsMarshal.AsSpan(mesh._subMeshes)));
        reader.BaseStream.ReadExactly(MemoryMarshal.AsBytes(new Span<Bounds>(ref mesh._bounds)));
        mesh._bindposes = new Matrix4x4[reader.ReadInt32()];
        reader.BaseStream.ReadExactly(MemoryMarshal.AsBytes(mesh._bindposes.AsSpan()));
        return mesh;
    }
}
