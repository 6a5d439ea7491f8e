/*
 * Copies a GameObject tree in three passes: Build makes the objects and components and registers
 * each in a CopyContext, CopyFields fills the pairs that Build collected, and FinishLoad runs on
 * the copies last. A DataAsset is a single object and takes the same steps without pairs. Cleared
 * contexts of tree copies wait in a static stack for reuse.
 */
using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>Makes deep copies of object trees. A copy is complete before any of it wakes.</summary>
static class Cloning
{
    static readonly Stack<CopyContext> s_contexts = new();

    /// <summary>In no scene yet.</summary>
    internal static GameObject Copy(GameObject source)
    {
        // Taken off the stack while in use, so a copy that starts during this one gets another
        // context.
        CopyContext context = s_contexts.TryPop(out CopyContext? free) ? free : new CopyContext();
        List<(Component Source, Component Copy)> pairs = Scratch<(Component, Component)>.Rent();
        GameObject copy = Build(source, context, pairs);
        // Must follow the whole Build: a field of the root may refer to a grandchild, and a target
        // not yet registered would leave the reference on the source.
        foreach (var (from, to) in pairs) CopyFields(from, to, context);
        foreach (var (_, to) in pairs) to.FinishLoad();
        Scratch<(Component, Component)>.Return(pairs);
        context.Clear();
        s_contexts.Push(context);
        return copy;
    }

    internal static EngineObject Copy(DataAsset source)
    {
        var context = new CopyContext();
        StoredType type = StoredType.Of(source.GetType());
        var copy = (EngineObject)type.Create();
        // Registered before its fields are copied, so that a reference of the asset to itself
        // leads to the copy.
        context.Add(source, copy);
        type.BeforeSave(source);
        type.Copy(source, copy, context);
        type.AfterLoad(copy);
        return copy;
    }

    /// <summary>The constructors of nested objects are the program's own: one that fails costs the rest of its component's fields, not the copy.</summary>
    static void CopyFields(Component from, Component to, CopyContext context)
    {
        StoredType type = from.Class.Stored;
        type.BeforeSave(from);
        try
        {
            type.Copy(from, to, context);
        }
        catch (Exception failure)
        {
            Failures.Report(failure, from, "copy");
        }
    }

    static GameObject Build(GameObject source, CopyContext context, List<(Component, Component)> pairs)
    {
        var copy = new GameObject(source.name, source.transform is RectTransform);
        copy.TakeSettings(source);
        context.Add(source, copy);
        AddPair(source.transform, copy.transform, context, pairs);
        // Index 0 is the transform, which the new object already has and which was paired above.
        foreach (Component component in source.Components[1..])
        {
            Component added = copy.Append(component.Class);
            added.CopySwitch(component);
            AddPair(component, added, context, pairs);
        }
        foreach (Transform child in source.transform.Children) Build(child.gameObject, context, pairs).transform.Place(copy.transform, keepWorld: false);
        return copy;
    }

    static void AddPair(Component source, Component copy, CopyContext context, List<(Component, Component)> pairs)
    {
        context.Add(source, copy);
        pairs.Add((source, copy));
    }
}
