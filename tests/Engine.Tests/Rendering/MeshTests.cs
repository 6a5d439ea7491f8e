/*
 * Drives Mesh through its raw buffer calls and its array properties, and PackedMesh.Read through
 * damaged bytes. The raw tests share one vertex struct and the attribute list that describes it,
 * and the two have to agree. xUnit builds a new instance for each test, so the constructor fetches
 * the host before a mesh is made. No mesh is shared: a test fills its own, provokes it and reads
 * it back.
 */
using System;
using System.IO;
using System.Linq;
using System.Runtime.InteropServices;

namespace Engine.Tests;

public sealed class MeshTests
{
    /// <summary>
    /// Raw vertex writes lay this struct over the buffer, so the order and sizes of its fields have
    /// to match s_layout: a position, four colour bytes, two floats.
    /// </summary>
    [StructLayout(LayoutKind.Sequential)]
    record struct Vertex(Vector3 Position, Color32 Color, Vector2 UV);

    static readonly VertexAttributeDescriptor[] s_layout =
        [new(VertexAttribute.Position), new(VertexAttribute.Color, VertexAttributeFormat.UNorm8, 4), new(VertexAttribute.TexCoord0, Dimension: 2)];

    public MeshTests() => TestHost.Get();

    [Fact]
    public void Writes_out_of_range_throw_and_change_nothing()
    {
        var mesh = new Mesh();
        mesh.SetVertexBufferParams(8, s_layout);
        mesh.SetIndexBufferParams(6, IndexFormat.UInt16);
        var vertices = Enumerable.Range(1, 8).Select(i => new Vertex(new Vector3(i, 0, 0), default, default)).ToArray();
        mesh.SetVertexBufferData<Vertex>(vertices, 0, 0, 8);
        var before = mesh.vertices;

        // Writing 3 vertices from slot 6 would end at 9, one past the 8 there are; the next call
        // reads past the end of its source in the same way.
        Assert.ThrowsAny<ArgumentException>(() => mesh.SetVertexBufferData<Vertex>(vertices, 0, 6, 3));
        Assert.ThrowsAny<ArgumentException>(() => mesh.SetVertexBufferData<Vertex>(vertices, 6, 0, 3));
        // The count fits here but the value does not: index 9 has no vertex among 0 to 7. The call
        // after it asks for a part that ends at 3 + 6 = 9 of 6 indices.
        Assert.ThrowsAny<ArgumentException>(() => mesh.SetIndexBufferData<ushort>([0, 1, 9], 0, 0, 3));
        Assert.ThrowsAny<ArgumentException>(() => mesh.SetSubMesh(0, new SubMeshDescriptor(3, 6)));
        // Good indices go in first, so that the refused call, whose 8 is one past the last vertex,
        // has something to leave alone.
        mesh.SetIndices([3, 4, 5], MeshTopology.Triangles, 0);
        Assert.ThrowsAny<ArgumentException>(() => mesh.SetIndices([0, 1, 8], MeshTopology.Triangles, 0));
        Assert.Equal([3, 4, 5], mesh.GetIndices(0));
        Assert.Equal(before, mesh.vertices);
        Assert.Equal(new Bounds(new Vector3(4.5f, 0, 0), new Vector3(7, 0, 0)), mesh.bounds);
    }

    [Fact]
    public void Raw_data_reads_back_through_the_view()
    {
        var mesh = new Mesh();
        mesh.SetVertexBufferParams(4, s_layout);
        mesh.SetVertexBufferData<Vertex>([new(Vector3.one, new Color32(1, 2, 3, 4), new Vector2(0.5f, 1))], 0, 2, 1, 0, MeshUpdateFlags.All);
        mesh.SetIndexBufferParams(3, IndexFormat.UInt16);
        mesh.SetIndexBufferData<ushort>([2, 1, 0], 0, 0, 3);
        using var view = mesh.AcquireReadOnlyData();
        var data = view[0];
        var (positions, colors, uvs) = (new Vector3[4], new Color32[4], new Vector2[4]);
        data.GetVertices(positions);
        data.GetColors(colors);
        data.GetUVs(0, uvs);
        Assert.Equal((Vector3.one, new Color32(1, 2, 3, 4), new Vector2(0.5f, 1)), (positions[2], colors[2], uvs[2]));
        Assert.Equal([2, 1, 0], data.GetIndexData<ushort>().ToArray());
        Assert.Equal((1, IndexFormat.UInt16, false), (data.vertexStreamCount, data.indexFormat, data.HasVertexAttribute(VertexAttribute.Normal)));
    }

    [Fact]
    public void Arrays_are_copied_and_keep_their_values_when_others_are_added()
    {
        var mesh = new Mesh();
        Vector3[] corners = [Vector3.zero, Vector3.up, Vector3.one];
        mesh.vertices = corners;
        mesh.SetUVs(0, [new(0, 0), new(0, 1), new(1, 1)]);
        // A red of 2 would be lost in a format that ends at 1, so it shows that colours keep their
        // range.
        mesh.colors = [Color.red, Color.green, new Color(2, 0, 0, 1)];
        Array.Clear(corners);
        Assert.Equal([Vector3.zero, Vector3.up, Vector3.one], mesh.vertices);
        Assert.Equal([Color.red, Color.green, new Color(2, 0, 0, 1)], mesh.colors);
        Assert.Equal(new Vector2(0, 1), mesh.uv[1]);

        mesh.subMeshCount = 2;
        mesh.SetIndices([0, 1, 2], MeshTopology.Triangles, 1);
        // Part 0 is written after part 1 and then shrinks from 6 indices to 3; neither step may
        // disturb the indices of part 1.
        mesh.SetIndices([2, 1, 0, 0, 1, 2], MeshTopology.Triangles, 0);
        mesh.SetIndices([1, 1, 1], MeshTopology.Triangles, 0);
        Assert.Equal([1, 1, 1], mesh.GetIndices(0));
        Assert.Equal([0, 1, 2], mesh.GetIndices(1));

        mesh.UploadMeshData(true);
        Assert.Throws<InvalidOperationException>(() => mesh.vertices);
        mesh.Clear();
        Assert.Equal((0, true), (mesh.vertexCount, mesh.isReadable));
    }

    [Fact]
    public void A_part_that_grows_and_shrinks_again_between_two_pictures_is_sent_as_it_is_now()
    {
        var mesh = new Mesh { vertices = new Vector3[3], subMeshCount = 2 };
        mesh.SetIndices(new int[60], MeshTopology.Triangles, 0);
        mesh.SetIndices([0, 1, 2], MeshTopology.Triangles, 1);
        mesh.UploadMeshData(false);
        mesh.SetIndices([0, 1, 2, 2, 1, 0], MeshTopology.Triangles, 1);
        // Part 1 has three indices again, as at the last upload, but in another order: an equal
        // length must not pass for unchanged data.
        mesh.SetIndices([2, 1, 0], MeshTopology.Triangles, 1);
        mesh.UploadMeshData(false);
        Assert.Equal([2, 1, 0], mesh.GetIndices(1));
    }

    /// <summary>Wherever a huge number stands in the file: it is refused before anything makes room for it.</summary>
    [Fact]
    public void Damaged_meshes_are_refused_without_room_for_what_they_state()
    {
        var mesh = new Mesh { name = "m", vertices = [Vector3.zero, Vector3.up, Vector3.one], bindposes = [Matrix4x4.identity] };
        mesh.SetIndices([0, 1, 2], MeshTopology.Triangles, 0);
        var file = new MemoryStream();
        mesh.Write(new BinaryWriter(file));
        byte[] whole = file.ToArray();
        int refused = 0;
        for (int at = 2; at + 4 <= whole.Length; at++)
        {
            byte[] damaged = (byte[])whole.Clone();
            BitConverter.TryWriteBytes(damaged.AsSpan(at), 100_000_000);
            long before = GC.GetAllocatedBytesForCurrentThread();
            // Damage in a plain value such as a coordinate may be read without complaint, so only
            // the kind of a failure is checked here.
            if (Record.Exception(() => PackedMesh.Read(new BinaryReader(new MemoryStream(damaged)))) is { } failure)
            {
                Assert.True(failure is IOException or InvalidDataException or ArgumentException, failure.ToString());
                refused++;
            }
            // A hundred million elements of even one byte each would go a hundred times over this
            // limit.
            Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 1_000_000);
        }
        Assert.True(refused > 10);
    }
}
