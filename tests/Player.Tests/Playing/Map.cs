using System;
using System.Collections.Generic;
using System.Globalization;
using System.Linq;

namespace Player.Tests;

/// <summary>Where things are around the hero, in the numbers of the place.</summary>
sealed record Map(string Place, (float X, float Z) Hero, (float X, float Z) Way, (float X, float Z)[] Acorns, (float X, float Z)[] Lanterns)
{
    const float WellAtLantern = 2;

    internal (float X, float Z)? NearestAcorn => Nearest(Acorns);
    internal (float X, float Z)? NearestLantern => Nearest(Lanterns);

    /// <summary>So near that a few more steps lead nobody away from it.</summary>
    internal bool IsAtLantern => NearestLantern is { } lantern && DistanceTo(lantern) < WellAtLantern;

    /// <summary>Null while there is no place.</summary>
    internal static Map? Read(string answer)
    {
        string[] lines = answer.Split('\n', StringSplitOptions.RemoveEmptyEntries);
        if (lines.Length < 3) return null;
        (float, float) At(string line) => line.Split(' ') is [_, var x, var z]
            ? (float.Parse(x, CultureInfo.InvariantCulture), float.Parse(z, CultureInfo.InvariantCulture)) : default;
        (float, float)[] All(string name) => [.. lines.Where(line => line.StartsWith(name + " ", StringComparison.Ordinal)).Select(At)];
        return new Map(lines[0], At(lines[1]), At(lines[2]), All("acorn"), All("lantern"));
    }

    (float X, float Z)? Nearest((float X, float Z)[] things) =>
        things.Length == 0 ? null : things.MinBy(DistanceTo);

    float DistanceTo((float X, float Z) thing) => float.Hypot(thing.X - Hero.X, thing.Z - Hero.Z);
}

/// <summary>Which keys lead to a goal. Where something stands in the way, some steps lead aside.</summary>
sealed class Stride
{
    const float Near = 0.25f;
    const int LooksBeforeAside = 12, LooksAside = 14;

    (float X, float Z) _last;
    int _stuck, _aside;
    bool _otherSide;

    internal Keysym[] Choose((float X, float Z) from, (float X, float Z) to)
    {
        var (x, z) = (to.X - from.X, to.Z - from.Z);
        _stuck = MathF.Abs(from.X - _last.X) + MathF.Abs(from.Z - _last.Z) < 0.02f ? _stuck + 1 : 0;
        _last = from;
        if (_stuck > LooksBeforeAside) (_stuck, _aside, _otherSide) = (0, LooksAside, !_otherSide);
        if (_aside-- > 0) (x, z) = _otherSide ? (z, -x) : (-z, x);
        var keys = new List<Keysym>();
        if (MathF.Abs(x) > Near) keys.Add(x > 0 ? Keysym.Right : Keysym.Left);
        if (MathF.Abs(z) > Near) keys.Add(z > 0 ? Keysym.Up : Keysym.Down);
        return [.. keys];
    }
}
