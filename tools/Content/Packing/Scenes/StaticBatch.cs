using System.Collections.Generic;
using System.Linq;
using Engine;

namespace Content;

/// <summary>Joins the meshes of things that never move into one whose vertices lie in the world: neighbours with one material are drawn at once.</summary>
sealed class StaticBatch
{
    readonly List<Vector3> _positions = [], _normals = [];
    readonly List<Vector2> _uvs = [], _lightmapUvs = [];
    readonly List<Color> _colors = [];
    readonly List<(int[] Indices, int FirstVertex, int VertexCount)> _subMeshes = [];

    /// <summary>Adds a mesh. Returns the index that its first sub-mesh has in the joined mesh.</summary>
    internal int Add(Mesh mesh, Matrix4x4 place)
    {
        int first = _subMeshes.Count, firstVertex = _positions.Count, count = mesh.vertexCount;
        // Normals stand upright on what is stretched.
        Matrix4x4 normalPlace = place.inverse.transpose;
        _positions.AddRange(mesh.vertices.Select(place.MultiplyPoint3x4));
        _normals.AddRange(Fill(mesh.normals, count, Vector3.up).Select(normal => Vector3.Normalize(normalPlace.MultiplyVector(normal))));
        _uvs.AddRange(Fill(mesh.uv, count, default));
        _lightmapUvs.AddRange(Fill(mesh.uv2, count, default));
        _colors.AddRange(Fill(mesh.colors, count, Color.white));
        for (int i = 0; i < mesh.subMeshCount; i++)
        {
            int[] indices = [.. mesh.GetIndices(i).Select(index => index + firstVertex)];
            // A mirrored mesh would show its inside: the corners of its triangles change their order.
            if (place.determinant < 0) indices = [.. indices.Chunk(3).SelectMany(corners => corners.Reverse())];
            _subMeshes.Add((indices, firstVertex, count));
        }
        return first;
    }

    internal Mesh Build()
    {
        var mesh = new Mesh { indexFormat = _positions.Count > ushort.MaxValue ? IndexFormat.UInt32 : IndexFormat.UInt16, subMeshCount = _subMeshes.Count };
        mesh.SetVertices(_positions.ToArray());
        mesh.SetNormals(_normals.ToArray());
        mesh.SetUVs(0, _uvs.ToArray());
        if (_lightmapUvs.Exists(uv => uv != default)) mesh.SetUVs(1, _lightmapUvs.ToArray());
        if (_colors.Exists(color => color != Color.white)) mesh.SetColors(_colors.Select(color => (Color32)color).ToArray());
        for (int i = 0; i < _subMeshes.Count; i++)
        {
            var (indices, firstVertex, vertexCount) = _subMeshes[i];
            mesh.SetIndices(indices, MeshTopology.Triangles, i);
            // Its bounds are those of the whole thing, whichever of its sub-meshes comes first.
            mesh.SetSubMesh(i, mesh.GetSubMesh(i) with { firstVertex = firstVertex, vertexCount = vertexCount });
        }
        return mesh;
    }

    static IEnumerable<T> Fill<T>(T[] values, int count, T fallback) => values.Length > 0 ? values : Enumerable.Repeat(fallback, count);
}
