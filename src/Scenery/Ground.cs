using System;
using Engine;

namespace Scenery;

/// <summary>A flat meadow among hills, with grass and flowers around its middle.</summary>
static class Ground
{
    const int Rings = 26, Sectors = 72;
    /// <summary>Where the hills begin, and where haze has swallowed them.</summary>
    const float FlatTo = 19, End = 75;

    internal static void Build(Transform parent, ref RandomStream random)
    {
        Texture2D texture = Paint.Meadow();
        texture.wrapMode = TextureWrapMode.Mirror;
        Material meadow = Paint.Model(Color.white, 0, texture);
        // After everything else that is solid: what stands before it need not be shaded twice.
        meadow.renderQueue = 2100;
        Clearing.Add(parent, MakeHills(), meadow);
        Clearing.Add(parent, Grass.Grow(ref random), Paint.Model(Color.white, 0));
    }

    internal static float HeightAt(float x, float z)
    {
        float away = Math.Clamp((MathF.Sqrt(x * x + z * z) - FlatTo) / 30, 0, 1);
        return away * away * (3 - 2 * away) * (0.5f + 8 * Noise.Gradient(x * 0.05f + 9, z * 0.05f + 4));
    }

    /// <summary>Rings around the middle, wider apart the farther out they are.</summary>
    static Mesh MakeHills()
    {
        const int Ring = Sectors + 1;
        var (positions, normals, uvs) = (new Vector3[Rings * Ring], new Vector3[Rings * Ring], new Vector2[Rings * Ring]);
        for (int i = 0; i < positions.Length; i++)
        {
            float away = MathF.Pow((float)(i / Ring) / (Rings - 1), 1.5f) * End;
            (float sin, float cos) = MathF.SinCos(MathF.Tau * (i % Ring) / Sectors);
            float x = sin * away, z = cos * away, height = HeightAt(x, z);
            positions[i] = new Vector3(x, height, z);
            normals[i] = new Vector3(height - HeightAt(x + 1, z), 1, height - HeightAt(x, z + 1)).normalized;
            uvs[i] = new Vector2(x, z) * 0.11f;
        }
        var mesh = new Mesh { name = "Ground" };
        mesh.SetVertices(positions);
        mesh.SetNormals(normals);
        mesh.SetUVs(0, uvs);
        mesh.SetIndices(Lathe.Connect(Rings, Ring), MeshTopology.Triangles, 0);
        return mesh;
    }
}
