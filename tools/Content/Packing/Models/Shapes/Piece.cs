using System;
using System.Linq;
using Engine;

namespace Content;

/// <summary>One piece of a shaped mesh. Exactly one of its forms is given.</summary>
sealed record Piece
{
    /// <summary>Radius and height of a form that is turned around its own axis, from the bottom up.</summary>
    public float[][]? Outline { get; init; }

    /// <summary>Width, height and depth of a box that stands on its place.</summary>
    public float[]? Box { get; init; }

    public Terrain? Ground { get; init; }

    public Meadow? Grass { get; init; }

    /// <summary>How many sides a turned form has.</summary>
    public int Sides { get; init; } = 24;

    /// <summary>"#rrggbb", spread evenly from the foot to the tip.</summary>
    public string[] Colors { get; init; } = ["#ffffff"];

    public float[] At { get; init; } = [0, 0, 0];

    /// <summary>Degrees around x, y and z.</summary>
    public float[] Turn { get; init; } = [0, 0, 0];

    public float[] Scale { get; init; } = [1, 1, 1];

    internal void AddTo(MeshDraft draft)
    {
        draft.Place = Matrix4x4.TRS(ToVector(At, nameof(At)), Quaternion.Euler(ToVector(Turn, nameof(Turn))), ToVector(Scale, nameof(Scale)));
        Color[] colors = [.. Colors.Select(Parse)];
        if (Outline != null) Turned.Add(draft, Array.ConvertAll(Outline, point => new Vector2(point[0], point[1])), Sides, colors);
        else if (Box != null) Boxes.Add(draft, ToVector(Box, nameof(Box)), colors);
        else if (Ground != null) Ground.AddTo(draft, colors);
        else if (Grass != null) Grass.AddTo(draft, colors);
        else throw new FormatException("a shape has neither outline, box, ground nor grass");
    }

    /// <summary>The colour at a place between the first and the last one, 0 to 1.</summary>
    internal static Color At01(Color[] colors, float place)
    {
        float at = Math.Clamp(place, 0, 1) * (colors.Length - 1);
        int lower = Math.Min((int)at, Math.Max(0, colors.Length - 2));
        return Color.Lerp(colors[lower], colors[Math.Min(lower + 1, colors.Length - 1)], at - lower);
    }

    internal static Color Parse(string text)
    {
        if (text is not ['#', .. { Length: 6 } digits]) throw new FormatException($"'{text}' is no colour: #rrggbb");
        byte[] bytes = Convert.FromHexString(digits);
        return new Color32(bytes[0], bytes[1], bytes[2], 255);
    }

    static Vector3 ToVector(float[] numbers, string name) =>
        numbers.Length == 3 ? new Vector3(numbers[0], numbers[1], numbers[2]) : throw new FormatException($"'{name.ToLowerInvariant()}' needs three numbers");
}
