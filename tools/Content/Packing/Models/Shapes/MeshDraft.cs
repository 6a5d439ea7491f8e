using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;
using Engine;

namespace Content;

/// <summary>A mesh that grows piece by piece, with vertex colours in place of materials: whatever it shows is drawn at once.</summary>
sealed class MeshDraft
{
    readonly List<Vector3> _positions = [], _normals = [];
    readonly List<Vector2> _uvs = [], _lightmapUvs = [];
    readonly List<Color32> _colors = [];
    readonly List<int> _indices = [];

    /// <summary>Where the piece that is being added stands in the mesh.</summary>
    internal Matrix4x4 Place { get; set; } = Matrix4x4.identity;

    internal int Add(Vector3 position, Vector3 normal, Vector2 uv, Color color, Vector2 lightmapUv = default)
    {
        _positions.Add(Place.MultiplyPoint3x4(position));
        // Normals stand upright on what is stretched.
        _normals.Add(Place.inverse.transpose.MultiplyVector(normal).normalized);
        _uvs.Add(uv);
        _lightmapUvs.Add(lightmapUv);
        _colors.Add(color);
        return _positions.Count - 1;
    }

    internal void Triangle(int a, int b, int c) => _indices.AddRange([a, b, c]);

    /// <summary>Joins rings of vertices that were added one after the other.</summary>
    internal void Connect(int first, int rings, int ring)
    {
        for (int i = 0; i < rings - 1; i++)
        {
            for (int j = 0; j < ring - 1; j++)
            {
                int a = first + i * ring + j, b = a + 1, c = a + ring, d = c + 1;
                _indices.AddRange([a, c, b, b, c, d]);
            }
        }
    }

    /// <param name="bones">More than one gives each vertex to the bones nearest to its height, evenly spaced along the model.</param>
    internal Mesh Build(int bones)
    {
        var mesh = new Mesh { indexFormat = _positions.Count > ushort.MaxValue ? IndexFormat.UInt32 : IndexFormat.UInt16 };
        mesh.SetVertices(_positions.ToArray());
        mesh.SetNormals([.. _normals]);
        mesh.SetUVs(0, [.. _uvs]);
        if (_lightmapUvs.Exists(uv => uv != default)) mesh.SetUVs(1, [.. _lightmapUvs]);
        mesh.SetColors(CollectionsMarshal.AsSpan(_colors));
        mesh.SetIndices([.. _indices], MeshTopology.Triangles, 0);
        mesh.RecalculateBounds();
        if (bones > 1) Bind(mesh, bones);
        return mesh;
    }

    void Bind(Mesh mesh, int bones)
    {
        float height = 0;
        foreach (Vector3 position in CollectionsMarshal.AsSpan(_positions)) height = Math.Max(height, position.y);
        mesh.boneWeights = [.. _positions.ConvertAll(position =>
        {
            float place = Math.Clamp(position.y / height, 0, 1) * (bones - 1);
            int lower = Math.Min((int)place, bones - 2);
            return new BoneWeight { boneIndex0 = lower, boneIndex1 = lower + 1, weight0 = 1 - (place - lower), weight1 = place - lower };
        })];
        var poses = new Matrix4x4[bones];
        for (int i = 0; i < bones; i++) poses[i] = Matrix4x4.Translate(new Vector3(0, -height * i / (bones - 1), 0));
        mesh.bindposes = poses;
    }
}
