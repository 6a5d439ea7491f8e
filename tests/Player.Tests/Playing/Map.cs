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

/// <summary>Which keys lead to a goal. Who comes no nearer to it goes some steps aside, for he may slide to and fro along what stands in the way.</summary>
sealed class Stride
{
    const float Near = 0.25f, Progress = 0.02f;
    const int LooksBeforeAside = 12, LooksAside = 14;

    (float X, float Z) _goal;
    /// <summary>How near he has come to the goal since he last went aside.</summary>
    float _nearest;
    int _stuck, _aside;
    bool _otherSide;

    internal Keysym[] Choose((float X, float Z) from, (float X, float Z) to)
    {
        var (x, z) = (to.X - from.X, to.Z - from.Z);
        float distance = float.Hypot(x, z);
        if (_aside > 0 || to != _goal) (_nearest, _stuck) = (float.PositiveInfinity, 0);
        _goal = to;
        if (distance < _nearest - Progress) (_nearest, _stuck) = (distance, 0);
        else if (++_stuck > LooksBeforeAside) (_aside, _otherSide) = (LooksAside, !_otherSide);
        if (_aside > 0)
        {
            _aside--;
            (x, z) = _otherSide ? (z, -x) : (-z, x);
        }
        var keys = new List<Keysym>();
        if (MathF.Abs(x) > Near) keys.Add(x > 0 ? Keysym.Right : Keysym.Left);
        if (MathF.Abs(z) > Near) keys.Add(z > 0 ? Keysym.Up : Keysym.Down);
        return [.. keys];
    }
}
