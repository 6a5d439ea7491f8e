using System.Collections.Generic;
using Jitter2.Collision;

namespace Engine;

/// <summary>All colliders that take part, in a tree by place.</summary>
static partial class PhysicsWorld
{
    static readonly DynamicTree s_tree = new(static (_, _) => false);
    static readonly List<Collider> s_colliders = [];
    static int s_knownMoves = -1;
    static bool s_isReshaped;

    internal static void Add(Collider collider)
    {
        collider.FollowTransform();
        collider.HasMoved = false;
        s_colliders.Add(collider);
        s_tree.AddProxy(collider.Proxy, active: false);
    }

    internal static void Remove(Collider collider)
    {
        s_colliders.Remove(collider);
        s_tree.RemoveProxy(collider.Proxy);
    }

    internal static void MarkReshaped() => s_isReshaped = true;

    /// <summary>Takes in what has moved since the last question.</summary>
    internal static void Follow()
    {
        if (s_knownMoves == Transform.Moves && !s_isReshaped) return;
        foreach (Collider collider in s_colliders)
        {
            if (!collider.FollowTransform()) continue;
            collider.HasMoved = true;
            s_tree.Update(collider.Proxy);
        }
        // Last: to read a pose may settle others that had not been read.
        (s_knownMoves, s_isReshaped) = (Transform.Moves, false);
    }

    internal static void Step(float seconds)
    {
        if (s_colliders.Count == 0 && !Contacts.Any) return;
        Follow();
        Contacts.Update(s_tree, s_colliders);
    }
}
