/*
 * Turns a JSON mesh into an engine Mesh and writes that in the engine's binary form. Pack calls
 * the Read that takes a source, which parses the text and leaves documents with "shapes" to
 * ShapedMesh and others to the Read that takes an element. That one refuses unknown members and
 * fills the mesh through ReadList, with a small converter for each kind of value. Exceptions of
 * the expected kinds become faults of the source.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Runtime.InteropServices;
using System.Text.Json;
using Engine;

namespace Content;

/// <summary>
/// Meshes written as plain lists of numbers, also for models that bones move: {vertices, normals, colors, uv, uv2, indices: [one list for each
/// sub-mesh], bindposes: [16 numbers, column by column], boneWeights: [bone, weight, ..]}. Space and order of corners are the engine's.
/// </summary>
sealed class MeshPacker : IAssetPacker
{
    static readonly string[] s_members = ["vertices", "normals", "colors", "uv", "uv2", "indices", "bindposes", "boneWeights"];

    public AssetData Pack(AssetSource source)
    {
        var stream = new MemoryStream();
        Read(source).Write(new BinaryWriter(stream));
        return new AssetData(nameof(Mesh), stream.ToArray());
    }

    internal static Mesh Read(AssetSource source)
    {
        try
        {
            using var document = JsonDocument.Parse(source.ReadText());
            var mesh = document.RootElement.TryGetProperty("shapes", out _) ? ShapedMesh.Read(document.RootElement) : Read(document.RootElement);
            // Takes off two extensions: chair.mesh.json becomes chair.
            mesh.name = Path.GetFileNameWithoutExtension(Path.GetFileNameWithoutExtension(source.Path));
            return mesh;
        }
        catch (Exception failure) when (failure is JsonException or InvalidOperationException or ArgumentException or FormatException)
        {
            throw source.Fault(ContentException.LineOf(failure), failure.Message);
        }
    }

    static Mesh Read(JsonElement root)
    {
        foreach (JsonProperty member in root.EnumerateObject())
            if (!s_members.Contains(member.Name)) throw new FormatException($"there is no member '{member.Name}', only {string.Join(", ", s_members)}");
        var vertices = ReadList(root, "vertices", 3, n => new Vector3(n[0], n[1], n[2]));
        // 65535 vertices still fit 16-bit indices, as the highest is then 65534; one more switches
        // to 32 bits.
        var mesh = new Mesh { indexFormat = vertices.Length > ushort.MaxValue ? IndexFormat.UInt32 : IndexFormat.UInt16 };
        mesh.SetVertices(vertices);
        mesh.SetNormals(ReadList(root, "normals", 3, n => new Vector3(n[0], n[1], n[2])));
        mesh.SetColors(ReadList<Color32>(root, "colors", 4, n => new Color(n[0], n[1], n[2], n[3])));
        mesh.SetUVs(0, ReadList(root, "uv", 2, n => new Vector2(n[0], n[1])));
        mesh.SetUVs(1, ReadList(root, "uv2", 2, n => new Vector2(n[0], n[1])));
        if (root.TryGetProperty("boneWeights", out _)) mesh.boneWeights = ReadList(root, "boneWeights", 8, ToWeight);
        mesh.bindposes = ReadList(root, "bindposes", 16, ToMatrix);

        // Only the indices must be there; ReadList returns an empty array for other lists that are
        // missing.
        if (!root.TryGetProperty("indices", out JsonElement indices)) throw new FormatException("\"indices\" is missing");
        var subMeshes = indices.EnumerateArray().ToArray();
        mesh.subMeshCount = subMeshes.Length;
        for (int i = 0; i < subMeshes.Length; i++)
            mesh.SetIndices([.. subMeshes[i].EnumerateArray().Select(index => index.GetInt32())], MeshTopology.Triangles, i);
        return mesh;
    }

    /// <summary>
    /// Pairs of bone and weight: 2, 0.75, 5, 0.25 and four zeros tie a vertex to bones 2 and 5.
    /// Unused pairs must be written too, as ReadList cuts by eight.
    /// </summary>
    static BoneWeight ToWeight(float[] n) => new()
    {
        boneIndex0 = (int)n[0], weight0 = n[1], boneIndex1 = (int)n[2], weight1 = n[3],
        boneIndex2 = (int)n[4], weight2 = n[5], boneIndex3 = (int)n[6], weight3 = n[7],
    };

    /// <summary>
    /// Takes the 64 bytes as they lie, so the numbers must follow the memory order of Matrix4x4.
    /// </summary>
    static Matrix4x4 ToMatrix(float[] n) => MemoryMarshal.Read<Matrix4x4>(MemoryMarshal.AsBytes(n.AsSpan()));

    /// <summary>Numbers in groups, nested lists or one long one; empty when the list is missing.</summary>
    static T[] ReadList<T>(JsonElement root, string name, int size, Func<float[], T> convert)
    {
        if (!root.TryGetProperty(name, out var list)) return [];
        float[] numbers = [.. list.EnumerateArray().SelectMany(Flatten)];
        // Without this, Chunk would hand convert a short last group, whose
        // IndexOutOfRangeException is not among those that become faults. Nesting does not matter:
        // [[0, 0, 0], [1, 0, 0]] and [0, 0, 0, 1, 0, 0] both give two vertices.
        if (numbers.Length % size != 0) throw new FormatException($"\"{name}\" holds {numbers.Length} numbers, no multiple of {size}");
        return [.. numbers.Chunk(size).Select(convert)];

        static IEnumerable<float> Flatten(JsonElement item) =>
            item.ValueKind == JsonValueKind.Array ? item.EnumerateArray().Select(n => n.GetSingle()) : [item.GetSingle()];
    }
}
