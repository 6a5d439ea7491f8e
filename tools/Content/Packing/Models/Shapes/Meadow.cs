using System;
using Engine;

namespace Content;

/// <summary>Tufts of grass, some with a flower. They are seen from the south, where cameras stand: one side is enough.</summary>
sealed record Meadow
{
    const int BladesPerTuft = 4;
    static readonly Color[] s_flowers = [new(1, 0.97f, 0.9f, 1), new(1, 0.83f, 0.3f, 1), new(0.93f, 0.55f, 0.72f, 1)];

    public int Tufts { get; init; } = 1500;
    public float Reach { get; init; } = 13;
    public int Seed { get; init; } = 1;

    /// <summary>The ground on which the grass grows. None grows on its path and in its water.</summary>
    public Terrain On { get; init; } = new();

    internal void AddTo(MeshDraft draft, Color[] colors)
    {
        var random = new RandomStream(Seed);
        for (int tuft = 0; tuft < Tufts; tuft++)
        {
            Vector3 place = FindPlace(ref random);
            Color? flower = random.Range(0, 1f) < 0.1f ? s_flowers[tuft % s_flowers.Length] : null;
            for (int blade = 0; blade < BladesPerTuft; blade++)
            {
                if (flower is { } color && blade < 2) AddPetals(draft, place, blade, color);
                else AddBlade(draft, place, colors, ref random);
            }
        }
    }

    static void AddBlade(MeshDraft draft, Vector3 place, Color[] colors, ref RandomStream random)
    {
        float height = random.Range(0.1f, 0.25f);
        (float sin, float cos) = MathF.SinCos(random.Range(-1.1f, 1.1f));
        Vector3 side = new Vector3(cos, 0, sin) * 0.028f, way = new Vector3(sin, 0, cos) * random.Range(-1f, 1f), foot = place + way * 0.07f;
        Color low = Piece.At01(colors, 0), high = Piece.At01(colors, 1);
        Add(draft, (foot - side, low), (foot + way * (height * 0.4f) + Vector3.up * height, high), (foot + side, low));
    }

    /// <summary>Two triangles make a star with six points; it leans towards the south.</summary>
    static void AddPetals(MeshDraft draft, Vector3 place, int half, Color color)
    {
        Add(draft, (Point(0), color), (Point(1), color), (Point(2), color));

        Vector3 Point(int i)
        {
            (float sin, float cos) = MathF.SinCos(-MathF.Tau * (i * 2 + half) / 6);
            return place + new Vector3(cos, 2.6f + sin * 0.75f, sin * 0.65f) * 0.075f;
        }
    }

    /// <summary>Adds triangles whose normals point up, as the ground's do: otherwise each blade would have a shade of its own.</summary>
    static void Add(MeshDraft draft, params ReadOnlySpan<(Vector3 Place, Color Color)> corners)
    {
        int first = -1;
        foreach (var (place, color) in corners)
        {
            int at = draft.Add(place, Vector3.up, default, color);
            if (first < 0) first = at;
        }
        draft.Triangle(first, first + 1, first + 2);
    }

    /// <summary>A random place where grass may grow. Noise decides how likely each is, so that the grass grows in patches.</summary>
    Vector3 FindPlace(ref RandomStream random)
    {
        while (true)
        {
            float x = random.Range(-Reach, Reach), z = random.Range(-Reach, Reach), height = On.HeightAt(x, z);
            if (Noise.Gradient(x * 0.4f + 20, z * 0.4f + Seed) <= random.Range(0.35f, 0.65f) || x * x + z * z <= 1) continue;
            if (height > -0.05f && On.PathAt(x, z) < 0.2f) return new Vector3(x, height, z);
        }
    }
}
