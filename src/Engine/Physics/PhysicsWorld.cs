using System.Collections.Generic;
using Jitter2.Collision;

namespace Engine;

/// <summary>All colliders that take part, in a tree by place.</summary>
static partial class PhysicsWorld
{
    static readonly DynamicTree s_tree = new(static (_, _) => false);
    /// <summary>Objects with colliders that have moved since the last question.</summary>
    static readonly List<Transform> s_moved = [];
    /// <summary>Colliders that are no longer where they were at the last step.</summary>
    static readonly List<Collider> s_changed = [];

    internal static void Add(Collider collider)
    {
        collider.FollowTransform();
        s_tree.AddProxy(collider.Proxy, active: false);
    }

    internal static void Remove(Collider collider) => s_tree.RemoveProxy(collider.Proxy);

    internal static void MarkMoved(Transform place) => s_moved.Add(place);

    /// <summary>Takes in what has moved since the last question.</summary>
    internal static void Follow()
    {
        if (s_moved.Count == 0) return;
        foreach (Transform place in s_moved)
        {
            if (place.IsDestroyed) continue;
            foreach (Component component in place.gameObject.Components)
            {
                if (component is Collider { TakesPart: true } collider && collider.FollowTransform()) Move(collider);
            }
        }
        s_moved.Clear();
    }

    internal static void Step()
    {
        Follow();
        if (s_changed.Count > 0 || Contacts.Any) Contacts.Update(s_tree, s_changed);
    }

    static void Move(Collider collider)
    {
        s_tree.Update(collider.Proxy);
        if (collider.HasMoved) return;
        collider.HasMoved = true;
        s_changed.Add(collider);
    }
}
