/*
 * Answers ray questions from the tree, either with the nearest hit or with a sorted buffer of
 * hits. Both ways normalize the direction, call Follow so that pending moves count, and then store
 * layers and triggers in the fields that IsAskedFor reads.
 */
using System;
using System.Collections.Generic;
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Engine;

static partial class PhysicsWorld
{
    // The tree asks through delegates; the question lies here so that none has to be made for it.
    static readonly DynamicTree.RayCastFilterPre s_isAskedFor = static proxy => IsAskedFor(((ColliderProxy)proxy).Collider);
    static readonly List<IDynamicTreeProxy> s_inTheWay = [];
    static int s_layers;
    static bool s_triggers;

    internal static bool RayCast(Vector3 origin, Vector3 direction, float distance, int layers, bool triggers, out RaycastHit hit)
    {
        hit = default;
        direction = direction.normalized;
        // Written as a negation so that NaN is turned away too.
        if (!(distance > 0) || direction == Vector3.zero) return false;
        Follow();
        (s_layers, s_triggers) = (layers, triggers);
        // The direction has length one, so lambda is a distance in world units.
        if (!s_tree.RayCast(origin.ToTree(), direction.ToTree(), distance, s_isAskedFor, null, out IDynamicTreeProxy? proxy, out JVector normal, out float lambda)) return false;
        hit = new RaycastHit { collider = ((ColliderProxy)proxy!).Collider, point = origin + direction * lambda, normal = normal.ToEngine().normalized, distance = lambda };
        return true;
    }

    internal static int RayCastAll(Vector3 origin, Vector3 direction, float distance, int layers, bool triggers, Span<RaycastHit> results)
    {
        direction = direction.normalized;
        if (!(distance > 0) || direction == Vector3.zero) return 0;
        Follow();
        (s_layers, s_triggers) = (layers, triggers);
        s_inTheWay.Clear();
        // This query knows no maximum distance and goes by bounding boxes, so each candidate still
        // needs the exact test and the check against distance.
        s_tree.Query(s_inTheWay, origin.ToTree(), direction.ToTree());
        int count = 0;
        foreach (IDynamicTreeProxy proxy in s_inTheWay)
        {
            Collider collider = ((ColliderProxy)proxy).Collider;
            if (!IsAskedFor(collider) || !collider.IsHit(new Ray(origin, direction), out float at, out Vector3 normal) || at > distance) continue;
            count = Insert(results, count, new RaycastHit { collider = collider, point = origin + direction * at, normal = normal.normalized, distance = at });
        }
        return count;
    }

    /// <summary>
    /// A mask of -1 has every bit set and lets all layers through.
    /// </summary>
    static bool IsAskedFor(Collider collider) => (s_layers & 1 << collider.gameObject.layer) != 0 && (s_triggers || !collider.isTrigger);

    /// <summary>Keeps the nearest ones; the farthest falls out of a full buffer.</summary>
    static int Insert(Span<RaycastHit> results, int count, RaycastHit hit)
    {
        // Equal distances keep their order of arrival.
        int at = count;
        while (at > 0 && results[at - 1].distance > hit.distance) at--;
        // Full of nearer hits, or a buffer of length zero.
        if (at == results.Length) return count;
        int kept = Math.Min(count, results.Length - 1);
        // With distances 1, 4, 6 in a buffer of three, a hit at 2 gets at 1 and kept 2: 4 moves
        // up, 6 is overwritten.
        results[at..kept].CopyTo(results[(at + 1)..]);
        results[at] = hit;
        return kept + 1;
    }
}
