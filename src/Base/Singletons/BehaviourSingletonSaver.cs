using System.Collections.Generic;
using Engine;

namespace Morvek.Base;

/// <summary>Remembers the singletons of all types, so that they can be taken down together.</summary>
public static class BehaviourSingletonSaver
{
    static readonly List<Item> s_items = [];

    /// <summary>Set while a singleton adds itself; one that wakes otherwise was placed in a scene.</summary>
    internal static int _createFlag;

    /// <summary>Once the program quits, no singleton is made any more.</summary>
    internal static bool _hasQuit;

    public struct Item
    {
        public string typeName;
        public Component? behaviour;
        public bool executeInEditMode;
        public string callstack;

        public override readonly string ToString() => behaviour == null ? "none" : behaviour.GetType().Name;
    }

    public static bool Exists(string typeName) => s_items.Exists(item => item.typeName == typeName && item.behaviour != null);

    public static void Save(Component? component, bool manuallyCreated)
    {
        if (component == null || Exists(component.GetType().Name)) return;
        s_items.Add(new Item
        {
            typeName = component.GetType().Name, behaviour = component,
            executeInEditMode = component.GetType().IsDefined(typeof(RunInEditModeAttribute), inherit: true),
            callstack = UDebug.showCallStackEnabled ? UDebug.GetCallStack(2) : "",
        });
    }

    public static bool Remove(Component component)
    {
        int index = s_items.FindIndex(item => ReferenceEquals(item.behaviour, component));
        if (index >= 0) s_items.RemoveAt(index);
        return index >= 0;
    }

    /// <summary>Takes those of the first scene out of it, as they and their settings are for the whole game.</summary>
    public static void KeepAll()
    {
        foreach (Item item in s_items)
        {
            if (item.behaviour is { } component && component && !component.transform.IsChildOf(Root.root!)) component.transform.SetParent(Root.root);
        }
    }

    /// <summary>The newest goes first: it may stand on older ones.</summary>
    public static void DeleteAll()
    {
        for (int i = s_items.Count - 1; i >= 0; i--)
        {
            if (i >= s_items.Count || s_items[i].behaviour is not { } component || !component) continue;
            ULogFile.Shared.instance.Log("Delete BehaviourSingleton: {0}\n{1}", component.GetType().Name, s_items[i].callstack);
            Utils.PCall(() => EngineObject.DestroyImmediate(component.gameObject));
        }
        s_items.Clear();
    }
}
