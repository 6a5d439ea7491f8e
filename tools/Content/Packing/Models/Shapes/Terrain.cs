using System;
using Engine;

namespace Content;

/// <summary>A meadow that is flat in its middle and ends in hills, with a hollow for water and a trodden path where they are asked for.</summary>
sealed record Terrain
{
    const float PathWidth = 0.9f;
    static readonly Color s_path = Piece.Parse("#b79a6c");

    /// <summary>Sectors of the outermost ring. Their number is halved on the way to the middle as often as it is even.</summary>
    public int Sectors { get; init; } = 120;

    /// <summary>Distances from the middle: where the hills begin, and where the ground ends, hidden by haze.</summary>
    public float FlatTo { get; init; } = 19;
    public float End { get; init; } = 75;

    /// <summary>Seed of the random hills.</summary>
    public float Seed { get; init; }

    /// <summary>x, z, radius and depth of the hollow.</summary>
    public float[]? Hollow { get; init; }

    /// <summary>x and z of the path's corners.</summary>
    public float[][] Path { get; init; } = [];

    /// <summary>
    /// Adds rings around the middle, wider apart the farther out they are, with sectors about as wide. Small triangles are avoided: where the processor
    /// draws, each costs as much as its pixels.
    /// </summary>
    internal void AddTo(MeshDraft draft, Color[] colors)
    {
        int ring = -1, sectors = 0;
        for (float away = 0, step; away < End; away += step)
        {
            step = Math.Max(0.12f, Math.Max(0.34f * MathF.Cbrt(away), away * MathF.Tau / Sectors));
            int count = Sectors;
            while (count % 2 == 0 && count / 2 * step >= MathF.Tau * away) count /= 2;
            int first = AddRing(draft, away + step < End ? away : End, count, colors);
            if (ring >= 0) Join(draft, ring, sectors, first, count);
            (ring, sectors) = (first, count);
        }
    }

    /// <summary>Adds the corners of one ring, the last of which lies on the first. Returns the index of the first.</summary>
    int AddRing(MeshDraft draft, float away, int sectors, Color[] colors)
    {
        int first = -1;
        for (int j = 0; j <= sectors; j++)
        {
            (float sin, float cos) = MathF.SinCos(MathF.Tau * j / sectors);
            float x = sin * away, z = cos * away, height = HeightAt(x, z);
            var normal = new Vector3(height - HeightAt(x + 0.5f, z), 0.5f, height - HeightAt(x, z + 0.5f));
            int at = draft.Add(new Vector3(x, height, z), normal, new Vector2(x, z) * 0.11f, ColorAt(x, z, colors),
                new Vector2(x, z) * (0.5f / End) + Vector2.one * 0.5f);
            if (first < 0) first = at;
        }
        return first;
    }

    /// <summary>Fills the space between two rings. The outer one has as many sectors as the inner one, or a multiple.</summary>
    static void Join(MeshDraft draft, int inner, int innerSectors, int outer, int outerSectors)
    {
        int each = outerSectors / innerSectors;
        for (int i = 0; i < innerSectors; i++) draft.Triangle(inner + i, outer + i * each + each / 2, inner + i + 1);
        for (int i = 0; i < outerSectors; i++) draft.Triangle(inner + (i + (each + 1) / 2) / each, outer + i, outer + i + 1);
    }

    internal float HeightAt(float x, float z)
    {
        float away = Math.Clamp((MathF.Sqrt(x * x + z * z) - FlatTo) / 30, 0, 1);
        float height = away * away * (3 - 2 * away) * (0.5f + 8 * Noise.Gradient(x * 0.05f + 9 + Seed, z * 0.05f + 4));
        if (Hollow is not [var hx, var hz, var radius, var depth]) return height;
        // Noise changes the radius, so that the shore is no circle.
        float reach = radius * (0.85f + 0.3f * Noise.Gradient(x * 0.25f + 3, z * 0.25f + Seed));
        float inside = Math.Clamp(1.25f - MathF.Sqrt((x - hx) * (x - hx) + (z - hz) * (z - hz)) / reach, 0, 0.5f) * 2;
        return height - inside * inside * (3 - 2 * inside) * depth;
    }

    /// <summary>How much of a place is path, 0 to 1.</summary>
    internal float PathAt(float x, float z)
    {
        float nearest = float.MaxValue;
        for (int i = 1; i < Path.Length; i++)
        {
            Vector2 from = new(Path[i - 1][0], Path[i - 1][1]), way = new Vector2(Path[i][0], Path[i][1]) - from, place = new Vector2(x, z) - from;
            float along = Math.Clamp(Vector2.Dot(place, way) / way.sqrMagnitude, 0, 1);
            nearest = Math.Min(nearest, (place - way * along).magnitude);
        }
        float ragged = PathWidth * (0.7f + 0.6f * Noise.Gradient(x * 0.9f, z * 0.9f + 31));
        return Math.Clamp((ragged - nearest) / 0.35f, 0, 1);
    }

    Color ColorAt(float x, float z, Color[] colors)
    {
        float patch = Noise.Gradient(x * 0.16f + 7 + Seed, z * 0.16f + 3) * 0.6f + Noise.Gradient(x * 0.7f + 1, z * 0.7f) * 0.4f;
        return Color.Lerp(Piece.At01(colors, patch), s_path, PathAt(x, z) * 0.85f);
    }
}
