/*
 * Groups the curves that move one property of one component type at one path, so that they are
 * evaluated together as a vector. A property that is a single number uses lane 0.
 */
using System;

namespace Engine;

/// <summary>All curves of one property: up to four numbers.</summary>
sealed class ClipTrack(string path, Type type, string property)
{
    internal const int Lanes = 4;

    internal readonly string Path = path, Property = property;
    internal readonly Type Type = type;
    internal readonly AnimationCurve?[] Curves = new AnimationCurve?[Lanes];

    /// <summary>A bit for each number that has a curve.</summary>
    internal int Moved
    {
        // Curves for x and z give 1 | 4 = 5.
        get
        {
            int lanes = 0;
            for (int i = 0; i < Lanes; i++)
            {
                if (Curves[i] != null) lanes |= 1 << i;
            }
            return lanes;
        }
    }

    /// <summary>
    /// Colours and vectors share the lanes, so "r" and "x" address the same curve.
    /// </summary>
    internal static int LaneOf(char name) => name switch
    {
        'x' or 'r' => 0,
        'y' or 'g' => 1,
        'z' or 'b' => 2,
        'w' or 'a' => 3,
        _ => throw new ArgumentException($"Properties have no part '{name}'"),
    };

    internal ClipTrack Copy()
    {
        var copy = new ClipTrack(Path, Type, Property);
        for (int i = 0; i < Lanes; i++) copy.Curves[i] = Curves[i]?.Copy();
        return copy;
    }

    /// <summary>
    /// Lanes without a curve come out as 0, which looks like an animated 0; only Moved tells the
    /// two apart.
    /// </summary>
    internal Vector4 Evaluate(float time)
    {
        Vector4 value = default;
        for (int i = 0; i < Lanes; i++)
        {
            if (Curves[i] is { } curve) value[i] = curve.Evaluate(time);
        }
        return value;
    }
}
