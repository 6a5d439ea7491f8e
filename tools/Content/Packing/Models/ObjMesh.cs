using System.Collections.Generic;
using System.Linq;
using Engine;

namespace Content;

/// <summary>The faces of one object, with one sub-mesh for each material.</summary>
sealed class ObjMesh(string name)
{
    readonly List<(string Material, List<(ObjCorner Corner, int Smoothing)> Corners)> _parts = [];
    /// <summary>Sum of the face normals around a point, for corners without a normal in one smoothing group.</summary>
    readonly Dictionary<(Vector3 Position, int Smoothing), Vector3> _smoothed = [];
    string _material = "";
    int _face;

    internal string Name => name;

    internal bool IsEmpty => _parts.Count == 0;

    /// <summary>Names of the materials in the order of the sub-meshes.</summary>
    internal IEnumerable<string> Materials => _parts.Select(part => part.Material);

    internal void SelectMaterial(string material) => _material = material;

    /// <param name="smoothing">0 gives each face its own flat normal where the file has none.</param>
    internal void AddTriangle(ObjCorner a, ObjCorner b, ObjCorner c, int smoothing)
    {
        var part = _parts.Find(part => part.Material == _material);
        if (part.Corners == null) _parts.Add(part = (_material, []));
        if (smoothing == 0) smoothing = --_face;
        var normal = Vector3.Cross(b.Position - a.Position, c.Position - a.Position);
        foreach (var corner in (ObjCorner[])[a, b, c])
        {
            part.Corners.Add((corner, smoothing));
            _smoothed[(corner.Position, smoothing)] = _smoothed.GetValueOrDefault((corner.Position, smoothing)) + normal;
        }
    }

    internal Mesh Build()
    {
        var vertices = new OrderedDictionary<(Vector3 Position, Vector2 Uv, Vector3 Normal), int>();
        var indices = _parts.ConvertAll(part => part.Corners.ConvertAll(entry =>
        {
            var (corner, smoothing) = entry;
            var vertex = (corner.Position, corner.Uv ?? default, Vector3.Normalize(corner.Normal ?? _smoothed[(corner.Position, smoothing)]));
            if (!vertices.TryGetValue(vertex, out int index)) vertices[vertex] = index = vertices.Count;
            return index;
        }));

        var mesh = new Mesh
        {
            name = name, indexFormat = vertices.Count > ushort.MaxValue ? IndexFormat.UInt32 : IndexFormat.UInt16, subMeshCount = _parts.Count,
        };
        mesh.SetVertices([.. vertices.Keys.Select(vertex => vertex.Position)]);
        mesh.SetNormals([.. vertices.Keys.Select(vertex => vertex.Normal)]);
        mesh.SetUVs(0, [.. vertices.Keys.Select(vertex => vertex.Uv)]);
        for (int i = 0; i < indices.Count; i++) mesh.SetIndices(indices[i].ToArray(), MeshTopology.Triangles, i);
        return mesh;
    }
}
