using System.Collections.Generic;

namespace Engine;

/// <summary>
/// Ends objects and components. Callbacks may switch, move and destroy other parts of what is being destroyed:
/// each part remembers how far it is, and everything still reads as live until the last callback has run.
/// </summary>
static class Destruction
{
    // What dies while the queue is worked off may queue more; objects that replace themselves for ever must not hold the frame.
    const int MostRounds = 50;

    static List<EngineObject> s_queue = [], s_round = [];

    internal static void Enqueue(EngineObject target) => s_queue.Add(target);

    internal static void Flush()
    {
        for (int round = 0; s_queue.Count > 0 && round < MostRounds; round++)
        {
            (s_queue, s_round) = (s_round, s_queue);
            int waiting = 0;
            foreach (EngineObject target in s_round)
            {
                // What another component requires waits for the next round: the other may go in this one. If all would wait, the last is refused.
                if (IsRequired(target) && ++waiting < s_round.Count) s_queue.Add(target);
                else Destroy(target);
            }
            s_round.Clear();
        }
    }

    internal static void Destroy(EngineObject target)
    {
        switch (target)
        {
            case GameObject owner: Destroy(owner); break;
            case Component component: Destroy(component); break;
            default: target.MarkDestroyed(); break;
        }
    }

    static bool IsRequired(EngineObject target) => target is Component { IsDestroyed: false } component && RequiredComponents.Need(component);

    static void Destroy(Component component)
    {
        if (component.IsDestroyed || component.IsDying) return;
        GameObject owner = component.gameObject;
        if (component is Transform)
        {
            Debug.LogError($"The transform of {owner.Path} cannot be destroyed without its object");
            return;
        }
        if (IsRequired(component))
        {
            Debug.LogError($"{component.GetType().Name} of {owner.Path} cannot be destroyed: another component requires it");
            return;
        }
        component.SendDestroy();
        owner.Remove(component);
        component.MarkDestroyed();
    }

    static void Destroy(GameObject root)
    {
        if (root.IsDestroyed || root.IsDying) return;
        Transform? parent = root.transform.parent;
        root.MarkDying();
        root.RefreshActivity();

        List<GameObject> ended = Scratch<GameObject>.Rent();
        End(root, ended);
        // Callbacks may have put live objects below parts that were through already.
        for (int i = 0; i < ended.Count; i++) EndChildren(ended[i], ended);
        foreach (GameObject part in ended) part.Bury();
        Scratch<GameObject>.Return(ended);

        if (parent is { } above && !above.IsDestroyed) Transform.Tell(above, Callback.OnChildrenChanged);
    }

    static void End(GameObject part, List<GameObject> ended)
    {
        part.MarkDying();
        ended.Add(part);
        List<Component> components = Scratch<Component>.Rent();
        components.AddRange(part.Components);
        foreach (Component component in components)
        {
            if (!RequiredComponents.Need(component)) component.SendDestroy();
        }
        for (int i = components.Count - 1; i >= 0; i--) components[i].SendDestroy();
        Scratch<Component>.Return(components);
        EndChildren(part, ended);
    }

    static void EndChildren(GameObject part, List<GameObject> ended)
    {
        for (int i = 0; i < part.transform.childCount;)
        {
            Transform child = part.transform.GetChild(i);
            if (!child.gameObject.IsDying) End(child.gameObject, ended);
            // A callback that moved children about may have brought new ones to earlier places.
            i = i < part.transform.childCount && ReferenceEquals(part.transform.GetChild(i), child) ? i + 1 : 0;
        }
    }
}
