using System;
using Engine;

namespace PlumeGame;

/// <summary>Where one can walk, and how high the ground is there.</summary>
static class Ground
{
    /// <summary>How far from the middle of a place, how deep into water, how high up a step.</summary>
    const float Reach = 17, Deepest = -0.46f, Shore = -0.15f, Water = -0.3f, HighestStep = 0.61f;
    const float Body = 0.4f, Chest = 0.5f, FromAbove = 4;

    /// <summary>By how many degrees a step turns to go along an edge.</summary>
    static readonly float[] s_turns = [0, 15, -15, 30, -30, 45, -45, 60, -60, 75, -75];

    static readonly int s_ground = LayerMask.GetMask("Ground"), s_obstacles = LayerMask.GetMask("Obstacle");

    internal static bool TryFind(Vector3 at, out float height)
    {
        bool isThere = Physics.Raycast(at with { y = at.y + FromAbove }, Vector3.down, out RaycastHit hit, 2 * FromAbove, s_ground);
        height = isThere ? hit.point.y : at.y;
        return isThere;
    }

    internal static Vector3 Put(Vector3 at) => TryFind(at, out float height) ? at with { y = height } : at;

    internal static bool IsDry(Vector3 at) => TryFind(at, out float height) && height > Shore;

    /// <summary>Whether somebody who stands there has wet feet.</summary>
    internal static bool IsWet(Vector3 at) => at.y < Water;

    /// <summary>One step. Who runs into something, or to the edge of the water, slides along it.</summary>
    /// <param name="bump">What stands in the way.</param>
    internal static Vector3 Walk(Vector3 from, Vector3 step, out Collider? bump)
    {
        Vector3 wanted = step;
        step = Slide(from, step, out bump);
        foreach (float turn in s_turns)
        {
            // The more it turns, the shorter it is: straight against an edge nobody moves.
            Vector3 tried = Quaternion.Euler(0, turn, 0) * step * MathF.Cos(turn * MathF.PI / 180), to = from + tried;
            // A step back would be undone by the next one, again and again.
            if (turn != 0 && (Vector3.Dot(tried, wanted) <= 0 || Meets(from, tried, out _))) continue;
            if (new Vector3(to.x, 0, to.z).magnitude > Reach && to.magnitude > from.magnitude) continue;
            if (TryFind(to, out float height) && height > Deepest && height - from.y < HighestStep) return to with { y = height };
        }
        return from;
    }

    static Vector3 Slide(Vector3 from, Vector3 step, out Collider? bump)
    {
        bump = null;
        if (!Meets(from, step, out RaycastHit hit)) return step;
        bump = hit.collider;
        Vector3 normal = new Vector3(hit.normal.x, 0, hit.normal.z).normalized;
        Vector3 along = step - normal * Math.Min(0, Vector3.Dot(step, normal));
        return Physics.Raycast(from + new Vector3(0, Chest, 0), along.normalized, Body * 0.9f + along.magnitude, s_obstacles) ? Vector3.zero : along;
    }

    /// <summary>Whether something stands in the way of the body, in its middle or at its sides.</summary>
    static bool Meets(Vector3 from, Vector3 step, out RaycastHit hit)
    {
        Vector3 way = step.normalized, side = new Vector3(way.z, 0, -way.x) * (Body * 0.8f);
        foreach (float share in (ReadOnlySpan<float>)[0, -1, 1])
        {
            Vector3 origin = from + side * share + new Vector3(0, Chest, 0);
            if (Physics.Raycast(origin, way, out hit, Body + step.magnitude, s_obstacles)) return true;
        }
        hit = default;
        return false;
    }
}
