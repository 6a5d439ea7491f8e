using System.Collections.Generic;
using System.Runtime.InteropServices;
using Jitter2.Collision;

namespace Engine;

/// <summary>
/// Finds which colliders touch and tells both. A trigger also hears of what appears inside it; solid things may stand in each other, as trees
/// do in the ground, and touch only once one of them has moved.
/// </summary>
static class Contacts
{
    static readonly Dictionary<(int, int), Contact> s_touching = [];
    static readonly List<(int, int)> s_ended = [];
    static readonly List<IDynamicTreeProxy> s_near = [];
    static readonly List<(Callback Trigger, Callback Bump, Contact Contact)> s_news = [];

    internal static bool Any => s_touching.Count > 0;

    internal static void Update(DynamicTree tree, List<Collider> changed)
    {
        CheckKnown();
        foreach (Collider collider in changed)
        {
            if (collider.TakesPart) FindNew(tree, collider);
        }
        foreach (Collider collider in changed) collider.HasMoved = collider.IsNoted = false;
        changed.Clear();
        Tell();
    }

    static void CheckKnown()
    {
        foreach (var pair in s_touching.Keys)
        {
            ref Contact known = ref CollectionsMarshal.GetValueRefOrNullRef(s_touching, pair);
            if (known.IsBroken || IsIgnored(known.First, known.Second) || !known.Renew()) s_ended.Add(pair);
            else s_news.Add((Callback.OnTriggerStay, Callback.OnCollisionStay, known));
        }
        foreach (var pair in s_ended)
        {
            s_touching.Remove(pair, out Contact ended);
            s_news.Add((Callback.OnTriggerExit, Callback.OnCollisionExit, ended));
        }
        s_ended.Clear();
    }

    static void FindNew(DynamicTree tree, Collider changed)
    {
        s_near.Clear();
        tree.Query(s_near, changed.WorldBounds.ToTree());
        foreach (IDynamicTreeProxy proxy in s_near)
        {
            Collider other = ((ColliderProxy)proxy).Collider;
            if (ReferenceEquals(other.gameObject, changed.gameObject) || IsIgnored(changed, other)) continue;
            bool isTrigger = changed.isTrigger || other.isTrigger;
            if (!isTrigger && !changed.HasMoved) continue;
            var pair = changed.instanceId < other.instanceId ? (changed.instanceId, other.instanceId) : (other.instanceId, changed.instanceId);
            if (s_touching.ContainsKey(pair) || !changed.Touches(other, out Vector3 point, out Vector3 normal)) continue;
            var contact = new Contact(changed, other, isTrigger) { Point = point, Normal = normal };
            s_touching.Add(pair, contact);
            s_news.Add((Callback.OnTriggerEnter, Callback.OnCollisionEnter, contact));
        }
    }

    static bool IsIgnored(Collider a, Collider b) => Physics.Ignored[a.gameObject.layer, b.gameObject.layer];

    /// <summary>Listeners may move and destroy colliders: they are called when all is found.</summary>
    static void Tell()
    {
        foreach (var (trigger, bump, contact) in CollectionsMarshal.AsSpan(s_news))
        {
            if (contact.KnowsFirst) Tell(contact.First, contact.Second, -contact.Normal);
            if (contact.KnowsSecond) Tell(contact.Second, contact.First, contact.Normal);

            void Tell(Collider listener, Collider other, Vector3 normal)
            {
                if (listener.IsDestroyed) return;
                if (contact.IsTrigger) listener.gameObject.Call(trigger, other);
                else listener.gameObject.Call(bump, new Collision(other, contact.Point, normal));
            }
        }
        s_news.Clear();
    }
}

/// <summary>A pair that touches, and what is known of it.</summary>
struct Contact(Collider first, Collider second, bool isTrigger)
{
    readonly int _firstPauses = first.gameObject.Pauses, _secondPauses = second.gameObject.Pauses;

    internal readonly Collider First = first, Second = second;
    internal readonly bool IsTrigger = isTrigger;
    internal Vector3 Point, Normal;

    /// <summary>The object was not switched off since the contact began.</summary>
    internal readonly bool KnowsFirst => First.gameObject.Pauses == _firstPauses;
    internal readonly bool KnowsSecond => Second.gameObject.Pauses == _secondPauses;

    internal readonly bool IsBroken =>
        !First.TakesPart || !Second.TakesPart || !KnowsFirst || !KnowsSecond || IsTrigger != (First.isTrigger || Second.isTrigger);

    /// <summary>Looks again when one of them is no longer where it was; false when they no longer touch.</summary>
    internal bool Renew()
    {
        if (!First.IsNoted && !Second.IsNoted) return true;
        if (!First.Touches(Second, out Vector3 point, out Vector3 normal)) return false;
        (Point, Normal) = (point, normal);
        return true;
    }
}

/// <summary>Two colliders that touch, as one of them hears of it.</summary>
/// <param name="collider">The other one.</param>
/// <param name="normal">Points away from the other one.</param>
public readonly record struct Collision(Collider collider, Vector3 point, Vector3 normal);
