/*
 * Makes meshes by turning an outline around the y axis, and joins rings of vertices into
 * triangles. Turn lays one ring per outline point, Connect links neighbouring rings, and Bind adds
 * weights and rest poses when there is more than one bone. Connect also serves the ground, which
 * has the same layout of rings. An outline needs at least two points, as the texture's height
 * divides by their number less one.
 */
using System;
using Engine;

namespace Scenery;

/// <summary>Turned models: an outline of radius and height, from the bottom up, that goes once around the y axis.</summary>
static class Lathe
{
    /// <param name="bones">More than one gives each vertex to the bones nearest to its height, evenly spaced along the model.</param>
    internal static Mesh Turn(ReadOnlySpan<Vector2> outline, int sides = 28, int bones = 1)
    {
        // The first vertex is repeated at the end of the ring, so that u can run to 1 there rather
        // than back to 0.
        int ring = sides + 1;
        var positions = new Vector3[outline.Length * ring];
        var normals = new Vector3[positions.Length];
        var uvs = new Vector2[positions.Length];
        for (int i = 0; i < outline.Length; i++)
        {
            // The direction between both neighbours gives a smooth normal; at the ends the point
            // itself replaces the missing one.
            Vector2 along = outline[Math.Min(i + 1, outline.Length - 1)] - outline[Math.Max(i - 1, 0)];
            for (int j = 0; j < ring; j++)
            {
                (float sin, float cos) = MathF.SinCos(MathF.Tau * j / sides);
                int at = i * ring + j;
                positions[at] = new Vector3(cos * outline[i].x, outline[i].y, sin * outline[i].x);
                normals[at] = new Vector3(cos * along.y, -along.x, sin * along.y).normalized;
                uvs[at] = new Vector2((float)j / sides, (float)i / (outline.Length - 1));
            }
        }
        var mesh = new Mesh { name = "Turned" };
        mesh.SetVertices(positions);
        mesh.SetNormals(normals);
        mesh.SetUVs(0, uvs);
        mesh.SetIndices(Connect(outline.Length, ring), MeshTopology.Triangles, 0);
        mesh.RecalculateBounds();
        if (bones > 1) Bind(mesh, positions, outline[^1].y, bones);
        return mesh;
    }

    internal static int[] Connect(int rings, int ring)
    {
        var indices = new int[(rings - 1) * (ring - 1) * 6];
        int next = 0;
        for (int i = 0; i < rings - 1; i++)
        {
            for (int j = 0; j < ring - 1; j++)
            {
                int a = i * ring + j, b = a + 1, c = a + ring, d = c + 1;
                foreach (int corner in (ReadOnlySpan<int>)[a, c, b, b, c, d]) indices[next++] = corner;
            }
        }
        return indices;
    }

    static void Bind(Mesh mesh, Vector3[] positions, float height, int bones)
    {
        var weights = new BoneWeight[positions.Length];
        for (int i = 0; i < weights.Length; i++)
        {
            // With 5 bones and height 2.4, y = 1.5 gives 2.5: bones 2 and 3 get half each. At the
            // top, place is 4 and lower is held at 3, so bone 4 has full weight and no index runs
            // past the end.
            float place = Math.Clamp(positions[i].y / height, 0, 1) * (bones - 1);
            int lower = Math.Min((int)place, bones - 2);
            weights[i] = new BoneWeight { boneIndex0 = lower, boneIndex1 = lower + 1, weight0 = 1 - (place - lower), weight1 = place - lower };
        }
        mesh.boneWeights = weights;
        var poses = new Matrix4x4[bones];
        // Undoes each bone's rest height, so an unmoved skeleton leaves the mesh as it was turned.
        for (int i = 0; i < bones; i++) poses[i] = Matrix4x4.Translate(new Vector3(0, -height * i / (bones - 1), 0));
        mesh.bindposes = poses;
    }
}
