using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace ZUVovadar;

/// <summary>Counts the users of an object's features, by name or by the user: a feature is enabled for the first user and disabled after the last.</summary>
public sealed class GOU_CounterGroup : Behaviour
{
    const HideFlags DontSave = HideFlags.DontSaveInEditor | HideFlags.DontSaveInBuild | HideFlags.DontUnloadUnusedAsset;

    static readonly Comparison<Counter> s_byName = static (a, b) => string.CompareOrdinal(a._name, b._name);

    [Stored] List<Counter>? m_counters;
    bool _sorted;
    [Stored] SerializedDictionary? m_countersLut;

    /// <summary>The keys under which a component was asked for, by its type.</summary>
    readonly Dictionary<Type, HashSet<object>> _askers = [];
    /// <summary>Given back by their last users. They live until the end of the frame, but nobody new may count on them.</summary>
    readonly List<Component> _leaving = [];

    public struct Counter(string name, int count)
    {
        public string _name = name;
        public int _count = count;

        public readonly string name => _name;
        public readonly int count => _count;
    }

    public sealed class SerializedDictionary : EngineSerializedDictionary<EngineObject, int>;

    public int count => (m_counters?.Count ?? 0) + (m_countersLut?.Count ?? 0);
    public bool empty => count == 0;
    public bool notEmpty => count > 0;
    public bool hasAnyDynamicCounter => m_countersLut is { Count: > 0 };

    public bool Exists(string name) => TryGet(name, out _);
    public bool Exists(EngineObject key) => TryGet(key, out _);

    public bool TryGet(string name, out int count)
    {
        int place = Find(name);
        count = place < 0 ? 0 : m_counters![place]._count;
        return place >= 0;
    }

    public bool TryGet(EngineObject? key, out int count)
    {
        count = 0;
        return key is not null && m_countersLut != null && m_countersLut.TryGetValue(key, out count);
    }

    public void EnsureSorted(bool force)
    {
        if (m_counters != null && (force || !_sorted)) m_counters.Sort(s_byName);
        _sorted = m_counters != null;
    }

    /// <summary>The index of the first name that is not sorted before the key.</summary>
    public int LowerBound(string key)
    {
        EnsureSorted(false);
        int first = 0;
        for (int n = m_counters!.Count; n > 0;)
        {
            int half = n / 2;
            if (string.CompareOrdinal(m_counters[first + half]._name, key) < 0) (first, n) = (first + half + 1, n - half - 1);
            else n = half;
        }
        return first;
    }

    /// <summary>The index of the counter; a new one starts at 0.</summary>
    public int GetOrCreateCounter(string name, out bool isNew)
    {
        m_counters ??= [];
        int place = LowerBound(name);
        isNew = place == m_counters.Count || m_counters[place]._name != name;
        if (isNew) m_counters.Insert(place, new Counter(name, 0));
        return place;
    }

    public bool EnsureCounter(string name, int count = 0)
    {
        GetOrCreateCounter(name, out _);
        return true;
    }

    /// <summary>Adds one to a counter and gives the new value.</summary>
    public int AddCounter(string name)
    {
        int place = GetOrCreateCounter(name, out _);
        return Set(place, m_counters![place]._count + 1);
    }

    /// <summary>Takes one from a counter and gives the new value. At 0 the counter can be deleted.</summary>
    public int ReleaseCounter(string name, bool deleteEntry)
    {
        int place = Find(name);
        if (place < 0 || m_counters![place]._count < 1) return 0;
        int left = Set(place, m_counters[place]._count - 1);
        if (left == 0 && deleteEntry) m_counters.RemoveAt(place);
        return left;
    }

    public bool DeleteCounter(string name)
    {
        int place = Find(name);
        if (place >= 0) m_counters!.RemoveAt(place);
        return place >= 0;
    }

    public int AddCounter(EngineObject? key)
    {
        if (key == null) return 0;
        TryGet(key, out int known);
        m_countersLut ??= [];
        return m_countersLut[key] = known + 1;
    }

    public int ReleaseCounter(EngineObject? key, bool deleteEntry)
    {
        if (!TryGet(key, out int known) || known < 1) return 0;
        if (known == 1 && deleteEntry) m_countersLut!.Remove(key!);
        else m_countersLut![key!] = known - 1;
        return known - 1;
    }

    public bool DeleteCounter(EngineObject? key) => key is not null && m_countersLut != null && m_countersLut.Remove(key);

    /// <summary>Deletes all counters and gives how many there were.</summary>
    public int DeleteAll()
    {
        int before = count;
        m_counters?.Clear();
        m_countersLut?.Clear();
        return before;
    }

    int Find(string name)
    {
        if (m_counters == null) return -1;
        int place = LowerBound(name);
        return place < m_counters.Count && m_counters[place]._name == name ? place : -1;
    }

    int Set(int place, int value)
    {
        m_counters![place] = new Counter(m_counters[place]._name, value);
        return value;
    }

    // One component of a type serves several users of an object. It goes with the last of them, unless it was there before the first.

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
        group._leaving.RemoveAll(static gone => gone == null);
        group._leaving.Add(shared);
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

    /// <summary>A component that was there before the first request counts as used.</summary>
    T Require<T>(bool dontSave, out int first) where T : Component
    {
        if (_leaving.Count > 0 && TryGetComponent(out T? old) && _leaving.Remove(old)) DestroyImmediate(old);
        T shared = EngineUtils.RequireComponent<T>(gameObject, out bool isNew)!;
        if (isNew && dontSave) shared.hideFlags |= DontSave;
        first = isNew || _askers.ContainsKey(typeof(T)) ? 1 : 2;
        return shared;
    }

    void Note<T>(object key)
    {
        if (!_askers.TryGetValue(typeof(T), out HashSet<object>? keys)) _askers[typeof(T)] = keys = [];
        keys.Add(key);
    }

    /// <summary>Forgets the key, and tells whether another one still counts.</summary>
    bool HasOthers<T>(object key)
    {
        if (!_askers.TryGetValue(typeof(T), out HashSet<object>? keys)) return false;
        keys.Remove(key);
        foreach (object other in keys)
        {
            if (other is string name ? TryGet(name, out int users) && users > 0 : TryGet(other as EngineObject, out users) && users > 0) return true;
        }
        _askers.Remove(typeof(T));
        return false;
    }
}
