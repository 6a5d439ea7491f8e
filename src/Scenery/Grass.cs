/*
 * Grows the meadow's grass as loose triangles in a single mesh. Grow picks a place for each tuft,
 * decides whether it has a flower, and lets AddBlade or AddPetals fill the next three corners of
 * shared arrays. Corners are not shared between triangles, so the indices simply count up. The
 * caller's random stream is advanced, by a number of draws that varies with the places rejected.
 */
using System;
using System.Linq;
using Engine;

namespace Scenery;

/// <summary>Tufts of grass, some with a flower, in one mesh. It is seen from the south, where cameras stand: one side is enough.</summary>
static class Grass
{
    const int Tufts = 1500, BladesPerTuft = 4;
    const float Reach = 13;

    static readonly Color[] s_flowers = [new(1, 0.97f, 0.9f, 1), new(1, 0.83f, 0.3f, 1), new(0.93f, 0.55f, 0.72f, 1)];
    static readonly Color s_foot = new(0.36f, 0.49f, 0.2f, 1), s_tip = new(0.62f, 0.74f, 0.32f, 1);

    internal static Mesh Grow(ref RandomStream random)
    {
        var (positions, normals, colors) = (new Vector3[Tufts * BladesPerTuft * 3], new Vector3[Tufts * BladesPerTuft * 3], new Color32[Tufts * BladesPerTuft * 3]);
        // Lit like the ground below, or every blade would have a shade of its own.
        Array.Fill(normals, Vector3.up);
        for (int tuft = 0, next = 0; tuft < Tufts; tuft++)
        {
            Vector3 place = FindPlace(ref random);
            Color? flower = random.Range(0, 1f) < 0.1f ? s_flowers[tuft % s_flowers.Length] : null;
            for (int blade = 0; blade < BladesPerTuft; blade++, next += 3)
            {
                var corners = positions.AsSpan(next, 3);
                // In a flower tuft the first two triangles are the halves of the star, and the
                // other two remain blades.
                if (flower is { } color && blade < 2) AddPetals(corners, colors.AsSpan(next, 3), place, blade, color);
                else AddBlade(corners, colors.AsSpan(next, 3), place, ref random);
            }
        }
        var mesh = new Mesh { name = "Grass" };
        mesh.SetVertices(positions);
        mesh.SetNormals(normals);
        mesh.SetColors(colors);
        mesh.SetIndices([.. Enumerable.Range(0, positions.Length)], MeshTopology.Triangles, 0);
        return mesh;
    }

    static void AddBlade(Span<Vector3> corners, Span<Color32> colors, Vector3 place, ref RandomStream random)
    {
        float height = random.Range(0.1f, 0.25f);
        (float sin, float cos) = MathF.SinCos(random.Range(-1.1f, 1.1f));
        // The angle stays within 1.1, where the cosine is at least 0.45, so side points towards +x
        // and the corners keep the same turning sense towards the south. A blade turned further
        // could show its unseen back.
        Vector3 side = new Vector3(cos, 0, sin) * 0.028f, way = new Vector3(sin, 0, cos) * random.Range(-1f, 1f), foot = place + way * 0.07f;
        (corners[0], corners[1], corners[2]) = (foot - side, foot + way * (height * 0.4f) + Vector3.up * height, foot + side);
        (colors[0], colors[1], colors[2]) = (s_foot, s_tip, s_foot);
    }

    /// <summary>Two triangles make a star with six points; it leans towards the south.</summary>
    static void AddPetals(Span<Vector3> corners, Span<Color32> colors, Vector3 place, int half, Color color)
    {
        // Corners are sixths of a circle: half 0 takes 0, 2 and 4, half 1 takes 1, 3 and 5.
        for (int i = 0; i < 3; i++)
        {
            (float sin, float cos) = MathF.SinCos(-MathF.Tau * (i * 2 + half) / 6);
            corners[i] = place + new Vector3(cos, 2.6f + sin * 0.75f, sin * 0.65f) * 0.075f;
            colors[i] = color;
        }
    }

    /// <summary>Grass grows in patches.</summary>
    static Vector3 FindPlace(ref RandomStream random)
    {
        while (true)
        {
            float x = random.Range(-Reach, Reach), z = random.Range(-Reach, Reach);
            // The threshold is drawn again for each try, which makes the patches' edges ragged
            // instead of sharp. The second condition leaves the table's place bare.
            if (Noise.Gradient(x * 0.4f + 20, z * 0.4f) > random.Range(0.35f, 0.65f) && x * x + z * z > 1) return new Vector3(x, 0, z);
        }
    }
}
