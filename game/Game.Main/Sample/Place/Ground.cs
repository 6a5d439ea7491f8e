using System;
using Engine;

namespace PlumeGame;

/// <summary>Where one can walk, and how high the ground is there.</summary>
static class Ground
{
    /// <summary>How far from the middle of a place, how deep into water, how high up a step.</summary>
    const float Reach = 17, Deepest = -0.46f, Shore = -0.15f, Water = -0.3f, HighestStep = 0.45f;
    const float Body = 0.4f, Chest = 0.5f, FromAbove = 4;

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

    /// <summary>One step. Who runs into something slides along it.</summary>
    /// <param name="bump">What stands in the way.</param>
    internal static Vector3 Walk(Vector3 from, Vector3 step, out Collider? bump)
    {
        step = Slide(from, step, out bump);
        foreach (Vector3 tried in (ReadOnlySpan<Vector3>)[step, step with { z = 0 }, step with { x = 0 }])
        {
            Vector3 to = from + tried;
            if (new Vector3(to.x, 0, to.z).magnitude > Reach && to.magnitude > from.magnitude) continue;
            if (TryFind(to, out float height) && height > Deepest && height - from.y < HighestStep) return to with { y = height };
        }
        return from;
    }

    static Vector3 Slide(Vector3 from, Vector3 step, out Collider? bump)
    {
        bump = null;
        Vector3 way = step.normalized, side = new Vector3(way.z, 0, -way.x) * (Body * 0.8f);
        foreach (float share in (ReadOnlySpan<float>)[0, -1, 1])
        {
            Vector3 origin = from + side * share + new Vector3(0, Chest, 0);
            if (!Physics.Raycast(origin, way, out RaycastHit hit, Body + step.magnitude, s_obstacles)) continue;
            bump = hit.collider;
            Vector3 normal = new Vector3(hit.normal.x, 0, hit.normal.z).normalized;
            Vector3 along = step - normal * Math.Min(0, Vector3.Dot(step, normal));
            return Physics.Raycast(from + new Vector3(0, Chest, 0), along.normalized, Body * 0.9f + along.magnitude, s_obstacles) ? Vector3.zero : along;
        }
        return step;
    }
}
