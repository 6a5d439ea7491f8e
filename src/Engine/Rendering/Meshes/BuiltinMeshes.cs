/*
 * Makes the simple shapes the engine needs and keeps each in a static field, so later uses get the
 * same Mesh object and a change to it shows wherever it is used. The makers work out corners,
 * normals, UVs and triangle indices, and hand them to Make, which fills the mesh. In each shape
 * the triangles are wound so that the cross product of their first two edges points along the
 * normal.
 */
using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>Meshes that the engine makes itself, each at its first use.</summary>
static class BuiltinMeshes
{
    static Mesh? s_fullScreen, s_quad, s_cube, s_sphere;

    /// <summary>From -1 to 1 in x and y: the whole target when nothing moves it.</summary>
    internal static Mesh FullScreen => s_fullScreen != null ? s_fullScreen : s_fullScreen = MakeQuad("full screen", 1);

    /// <summary>1 x 1, seen from -z.</summary>
    internal static Mesh Quad => s_quad != null ? s_quad : s_quad = MakeQuad("Quad", 0.5f);

    internal static Mesh Cube => s_cube != null ? s_cube : s_cube = MakeCube();

    /// <summary>Diameter 1.</summary>
    internal static Mesh Sphere => s_sphere != null ? s_sphere : s_sphere = MakeSphere(32, 20);

    /// <summary>
    /// The corners run lower left, upper left, upper right, lower right. A half of 0.5 gives the 1
    /// x 1 quad, a half of 1 the span from -1 to 1.
    /// </summary>
    static Mesh MakeQuad(string name, float half)
    {
        Vector3[] corners = [new(-half, -half, 0), new(-half, half, 0), new(half, half, 0), new(half, -half, 0)];
        Vector3[] normals = [Vector3.back, Vector3.back, Vector3.back, Vector3.back];
        return Make(name, corners, normals, [new(0, 0), new(0, 1), new(1, 1), new(1, 0)], [0, 1, 2, 0, 2, 3]);
    }

    static Mesh MakeCube()
    {
        // Sides share no corners, because normals and UVs differ at the edges: 6 sides of 4 make
        // 24 vertices and 36 indices.
        List<Vector3> corners = [], normals = [];
        List<Vector2> uvs = [];
        List<int> indices = [];
        ReadOnlySpan<Vector3> sides = [Vector3.back, Vector3.forward, Vector3.left, Vector3.right, Vector3.up, Vector3.down];
        foreach (Vector3 normal in sides)
        {
            // The top and bottom need another up direction; with Vector3.up the cross product
            // below would be zero.
            Vector3 up = normal.y == 0 ? Vector3.up : Vector3.forward;
            // To the right for somebody who looks at the side from outside.
            Vector3 right = Vector3.Cross(normal, up);
            int first = corners.Count;
            for (int i = 0; i < 4; i++)
            {
                // Same order as in MakeQuad: i = 0 to 3 gives (-0.5, -0.5), (-0.5, 0.5), (0.5,
                // 0.5), (0.5, -0.5).
                float x = i >= 2 ? 0.5f : -0.5f, y = i is 1 or 2 ? 0.5f : -0.5f;
                corners.Add(normal * 0.5f + right * x + up * y);
                normals.Add(normal);
                uvs.Add(new Vector2(x + 0.5f, y + 0.5f));
            }
            indices.AddRange([first, first + 1, first + 2, first, first + 2, first + 3]);
        }
        return Make("Cube", corners.ToArray(), normals.ToArray(), uvs.ToArray(), indices.ToArray());
    }

    static Mesh MakeSphere(int around, int down)
    {
        List<Vector3> corners = [], normals = [];
        List<Vector2> uvs = [];
        List<int> indices = [];
        for (int row = 0; row <= down; row++)
            for (int column = 0; column <= around; column++)
            {
                // The last column lies on the first but has u = 1 instead of 0, so the texture
                // closes without running backwards. With 32 and 20 that makes 33 * 21 = 693
                // vertices.
                float u = (float)column / around, v = (float)row / down;
                var (sin, cos) = MathF.SinCos(u * MathF.Tau);
                // Row 0 has ring 0 and height 1, which the minus sign below turns into the bottom
                // pole, so v grows upwards.
                var (ring, height) = MathF.SinCos(v * MathF.PI);
                var normal = new Vector3(cos * ring, -height, sin * ring);
                corners.Add(normal * 0.5f);
                normals.Add(normal);
                uvs.Add(new Vector2(u, v));
                // The last row and column only close the grid; no cell starts there.
                if (row == down || column == around) continue;
                // A row holds around + 1 vertices. With 32 around, the first cell uses 0, 33, 34
                // and 0, 34, 1.
                int first = row * (around + 1) + column, above = first + around + 1;
                indices.AddRange([first, above, above + 1, first, above + 1, first + 1]);
            }
        return Make("Sphere", corners.ToArray(), normals.ToArray(), uvs.ToArray(), indices.ToArray());
    }

    static Mesh Make(string name, Vector3[] corners, Vector3[] normals, Vector2[] uvs, int[] indices)
    {
        var mesh = new Mesh { name = name, hideFlags = HideFlags.DontUnloadUnusedAsset };
        // Vertices go first: they set the vertex count that normals, UVs and indices are checked
        // against.
        mesh.SetVertices(corners);
        mesh.SetNormals(normals);
        mesh.SetUVs(0, uvs);
        mesh.SetIndices(indices, MeshTopology.Triangles, 0);
        return mesh;
    }
}
