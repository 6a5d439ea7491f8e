using System;
using System.Collections.Generic;
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Engine;

/// <summary>All colliders that take part, in a bounding-volume tree.</summary>
static class PhysicsWorld
{
    static readonly DynamicTree s_tree = new(static (_, _) => false);
    /// <summary>
    /// Not in the tree yet. Most things are made at one place and then put where they belong; a tree of things at one place is a list.
    /// </summary>
    static readonly List<Collider> s_new = [];
    /// <summary>Objects with colliders that have moved since the last question.</summary>
    static readonly List<Transform> s_moved = [];
    /// <summary>Colliders that are no longer what or where they were at the last step.</summary>
    static readonly List<Collider> s_changed = [];

    // The tree filters through a delegate: the arguments of the present ray lie in fields, so that one delegate serves all rays.
    static readonly DynamicTree.RayCastFilterPre s_isAskedFor = static proxy => IsAskedFor(((ColliderProxy)proxy).Collider);
    static readonly List<IDynamicTreeProxy> s_inTheWay = [];
    static int s_layers;
    static bool s_triggers;

    internal static void Add(Collider collider)
    {
        if (!collider.IsNew) s_new.Add(collider);
        collider.IsNew = true;
        collider.FollowTransform();
        Note(collider);
    }

    internal static void Remove(Collider collider)
    {
        if (collider.IsInTree) s_tree.RemoveProxy(collider.Proxy);
        collider.IsInTree = false;
    }

    internal static void MarkMoved(Transform place) => s_moved.Add(place);

    /// <summary>Takes in what is new or has moved since the last question.</summary>
    internal static void Follow()
    {
        if (s_new.Count > 0) TakeNew();
        if (s_moved.Count == 0) return;
        foreach (Transform place in s_moved)
        {
            if (place.IsDestroyed) continue;
            foreach (Component component in place.gameObject.Components)
            {
                if (component is Collider { IsInTree: true } collider && collider.FollowTransform()) Move(collider);
            }
        }
        s_moved.Clear();
    }

    static void TakeNew()
    {
        foreach (Collider collider in s_new)
        {
            collider.IsNew = false;
            if (!collider.TakesPart) continue;
            collider.HasMoved |= collider.FollowTransform();
            s_tree.AddProxy(collider.Proxy, active: false);
            collider.IsInTree = true;
        }
        s_new.Clear();
    }

    internal static void Step()
    {
        Follow();
        if (s_changed.Count > 0 || Contacts.Any) Contacts.Update(s_tree, s_changed);
    }

    static void Move(Collider collider)
    {
        s_tree.Update(collider.Proxy);
        collider.HasMoved = true;
        Note(collider);
    }

    /// <summary>The object changed its layer: its contacts are looked up anew.</summary>
    internal static void Note(GameObject changed)
    {
        foreach (Component component in changed.Components)
        {
            if (component is Collider { TakesPart: true } collider) Note(collider);
        }
    }

    /// <summary>The layer hears of another one again, whose colliders may stand in its own.</summary>
    internal static void Note(int layer)
    {
        foreach (IDynamicTreeProxy proxy in s_tree.Proxies)
        {
            Collider collider = ((ColliderProxy)proxy).Collider;
            if (collider.gameObject.layer == layer) Note(collider);
        }
    }

    internal static void Note(Collider collider)
    {
        if (collider.IsNoted) return;
        collider.IsNoted = true;
        s_changed.Add(collider);
    }

    internal static bool RayCast(Vector3 origin, Vector3 direction, float distance, int layers, bool triggers, out RaycastHit hit)
    {
        hit = default;
        direction = direction.normalized;
        if (!(distance > 0) || direction == Vector3.zero) return false;
        Follow();
        (s_layers, s_triggers) = (layers, triggers);
        bool isHit = s_tree.RayCast(
            origin.ToTree(), direction.ToTree(), distance, s_isAskedFor, null, out IDynamicTreeProxy? proxy, out JVector normal, out float lambda);
        if (!isHit) return false;
        hit = new RaycastHit
        {
            collider = ((ColliderProxy)proxy!).Collider, point = origin + direction * lambda, normal = normal.ToEngine().normalized, distance = lambda,
        };
        return true;
    }

    internal static int RayCastAll(Vector3 origin, Vector3 direction, float distance, int layers, bool triggers, Span<RaycastHit> results)
    {
        direction = direction.normalized;
        if (!(distance > 0) || direction == Vector3.zero) return 0;
        Follow();
        (s_layers, s_triggers) = (layers, triggers);
        s_inTheWay.Clear();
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

    static bool IsAskedFor(Collider collider) => (s_layers & 1 << collider.gameObject.layer) != 0 && (s_triggers || !collider.isTrigger);

    /// <summary>Keeps the nearest ones; the farthest falls out of a full buffer.</summary>
    static int Insert(Span<RaycastHit> results, int count, RaycastHit hit)
    {
        int at = count;
        while (at > 0 && results[at - 1].distance > hit.distance) at--;
        if (at == results.Length) return count;
        int kept = Math.Min(count, results.Length - 1);
        results[at..kept].CopyTo(results[(at + 1)..]);
        results[at] = hit;
        return kept + 1;
    }
}
