using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace ZUVovadar;

// One component of a type serves several users of an object. It goes with the last of them, unless it was there before the first.
partial class GOU_CounterGroup
{
    const HideFlags DontSave = HideFlags.DontSaveInEditor | HideFlags.DontSaveInBuild | HideFlags.DontUnloadUnusedAsset;

    /// <summary>The keys under which a component was asked for, by its type.</summary>
    [NotStored] readonly Dictionary<Type, HashSet<object>> m_askers = [];

    public static T? AquireComponentWithKey<T>(GameObject? owner, string? key, bool dontSave) where T : Component
    {
        if (owner == null) return null;
        var group = EngineUtils.RequireComponent<GOU_CounterGroup>(owner)!;
        T shared = group.Require<T>(dontSave, out int first);
        key = KeyFor<T>(key);
        int place = group.GetOrCreateCounter(key, out bool isNew);
        group.Set(place, isNew ? first : group.m_counters![place]._count + 1);
        group.Note<T>(key);
        return shared;
    }

    /// <summary>True when this was the last user; the component has gone then, and the caller's reference is cleared.</summary>
    public static bool ReleaseComponentWithKey<T>(GameObject? owner, ref T? target, string? key, bool deleteEntry) where T : Component
    {
        if (owner == null || !owner.TryGetComponent(out GOU_CounterGroup? group)) return false;
        key = KeyFor<T>(key);
        if (group.ReleaseCounter(key, deleteEntry) != 0 || group.HasOthers<T>(key)) return false;
        if (!owner.TryGetComponent(out T? shared)) return true;
        target = null;
        EngineUtils.DestroyObject(shared);
        return true;
    }

    public static T? AquireComponentWithRef<T>(GameObject? owner, EngineObject? key, bool dontSave) where T : Component
    {
        if (owner == null) return null;
        var group = EngineUtils.RequireComponent<GOU_CounterGroup>(owner)!;
        T shared = group.Require<T>(dontSave, out int first);
        if ((shared.hideFlags & DontSave) != 0) first = 1;
        key = key != null ? key : owner;
        group.m_countersLut ??= [];
        group.m_countersLut[key] = group.m_countersLut.TryGetValue(key, out int known) ? known + 1 : first;
        group.Note<T>(key);
        return shared;
    }

    /// <summary>True when this was the last user; the component has gone then.</summary>
    public static bool ReleaseComponentWithRef<T>(GameObject? owner, EngineObject? key, bool deleteEntry) where T : Component
    {
        if (owner == null || !owner.TryGetComponent(out T? shared) || !owner.TryGetComponent(out GOU_CounterGroup? group)) return false;
        key = key is not null ? key : owner;
        if (group.ReleaseCounter(key, deleteEntry) != 0 || group.HasOthers<T>(key)) return false;
        DestroyImmediate(shared);
        return true;
    }

    static string KeyFor<T>(string? key) => string.IsNullOrEmpty(key) ? "AquireComponent: " + Utils.GetTypeName(typeof(T)) : key;

    /// <summary>A component that nobody asked for here has a user of its own, who counts too.</summary>
    T Require<T>(bool dontSave, out int first) where T : Component
    {
        T shared = EngineUtils.RequireComponent<T>(gameObject, out bool isNew)!;
        if (isNew && dontSave) shared.hideFlags |= DontSave;
        first = isNew || m_askers.ContainsKey(typeof(T)) ? 1 : 2;
        return shared;
    }

    void Note<T>(object key)
    {
        if (!m_askers.TryGetValue(typeof(T), out HashSet<object>? keys)) m_askers[typeof(T)] = keys = [];
        keys.Add(key);
    }

    /// <summary>Forgets the key, and tells whether another one still counts.</summary>
    bool HasOthers<T>(object key)
    {
        if (!m_askers.TryGetValue(typeof(T), out HashSet<object>? keys)) return false;
        keys.Remove(key);
        foreach (object other in keys)
        {
            if (other is string name ? TryGet(name, out int users) && users > 0 : TryGet(other as EngineObject, out users) && users > 0) return true;
        }
        m_askers.Remove(typeof(T));
        return false;
    }
}
