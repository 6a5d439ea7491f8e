using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace ZUVovadar;

/// <summary>
/// Moves its object, or all below it, to another layer, and restores the old layers later; at the latest when the object goes back to its pool.
/// </summary>
public class GOU_LayerKeeper : Behaviour, ILayerKeeper, ISpawnable
{
    enum State
    {
        /// <summary>The saved layers are restored as often as somebody asks.</summary>
        Saved,
        Moved,
        /// <summary>All have their own layers again. The game may give them others, which count from then on.</summary>
        Restored,
    }

    /// <summary>Those that have moved their objects to a layer, and may have lost some of them since.</summary>
    static readonly HashSet<GOU_LayerKeeper> s_holding = [];

    [Stored] bool m_autoChildrenSync, m_autoRestore;
    /// <summary>The object and all below it, with the layers that they had before they were moved. A copy goes back to those, too.</summary>
    [Stored] List<Transform>? _savedGOs;
    [Stored] List<int>? _savedLayers;
    /// <summary>Those that they had before all changes. The next user of a pooled object gets it with these.</summary>
    [Stored] List<int>? _firstLayers;
    [Stored] State _state;
    /// <summary>The layer to which all were moved last; null while they have their own.</summary>
    [Stored] int? _givenLayer;
    bool _childrenDirty;
    int? _recursiveLayer;

    /// <summary>The layer that all of these objects have; null when they differ.</summary>
    public virtual int? recursiveLayer => _recursiveLayer;
    public bool hasRecursiveLayer => _recursiveLayer != null;
    public virtual bool cached => _savedGOs is { Count: > 0 };
    public bool childrenDirty => _childrenDirty;
    /// <summary>Whether the old layers are restored when the component is destroyed.</summary>
    public virtual bool autoRestore { get => m_autoRestore; set => m_autoRestore = value; }

    /// <summary>Whether new children get the layer at once.</summary>
    public virtual bool autoChildrenSync
    {
        get => m_autoChildrenSync;
        set
        {
            if (m_autoChildrenSync == value) return;
            m_autoChildrenSync = value;
            if (value) UpdateCache(_recursiveLayer, 0);
        }
    }

    public virtual void SetLayer(int layer, bool recursive, int ignoreLayerMask) => SetLayer((int?)layer, recursive, ignoreLayerMask);
    public virtual void ResetLayer(bool recursive, int ignoreLayerMask) => SetLayer(null, recursive, ignoreLayerMask);

    /// <summary>Null restores the layers that the objects had before. Objects on a layer of the ignore mask are not changed.</summary>
    public virtual void SetLayer(int? layer, bool recursive, int ignoreLayerMask)
    {
        if (layer is < 0 or > 31) return;
        if (layer == null)
        {
            if (recursive) RestoreCache();
            else RestoreOwn(ignoreLayerMask);
        }
        else if (!recursive) SetOwn(layer.Value, ignoreLayerMask);
        else UpdateCache(layer, ignoreLayerMask);
    }

    /// <summary>Takes the present layers as those that are restored later.</summary>
    public virtual void Save()
    {
        (_savedGOs, _state) = (null, State.Saved);
        UpdateCache(null, 0);
    }

    /// <summary>Adds new children to the saved objects, and moves all to the layer.</summary>
    public void UpdateCache(int? layer, int ignoreLayerMask)
    {
        Collect();
        if (layer != null)
        {
            (_givenLayer, _state) = (layer, State.Moved);
            // One that never woke does not hear of its end.
            if (s_holding.Add(this)) s_holding.RemoveWhere(static keeper => keeper == null);
        }
        var shared = new SharedLayer();
        foreach (Transform part in _savedGOs!)
        {
            if (part == null) continue;
            if (layer != null && !IsIgnored(part, ignoreLayerMask)) part.gameObject.layer = layer.Value;
            shared.Add(part.gameObject.layer);
        }
        _recursiveLayer = shared.Value;
    }

    /// <summary>What another keeper holds on a layer goes to that one.</summary>
    public void RestoreCache()
    {
        using GlobalBuffer<GOU_LayerKeeper> others = GlobalBuffer<GOU_LayerKeeper>.Get();
        if (_savedGOs != null) FindOthers(others);
        Restore(others);
    }

    void Restore(List<GOU_LayerKeeper> others)
    {
        _recursiveLayer = null;
        if (_savedGOs == null) return;
        Collect();
        // What moves to their layer now may be new to them. As long as this one holds it, they learn its own layer from here.
        foreach (GOU_LayerKeeper other in others) other.Collect();
        _givenLayer = null;
        if (_state == State.Moved) _state = State.Restored;
        s_holding.Remove(this);
        var shared = new SharedLayer();
        for (int i = 0; i < _savedGOs.Count; i++)
        {
            int layer = _savedLayers![i];
            foreach (GOU_LayerKeeper other in others)
            {
                if (_savedGOs[i].IsChildOf(other.transform)) layer = other._givenLayer!.Value;
            }
            _savedGOs[i].gameObject.layer = layer;
            shared.Add(layer);
        }
        _recursiveLayer = shared.Value;
    }

    public virtual void OnSpawned() { }

    /// <summary>The object leaves what it hung on, and all keepers there. What it is like then is for its next user to save.</summary>
    public virtual void OnDespawned()
    {
        using GlobalBuffer<GOU_LayerKeeper> none = GlobalBuffer<GOU_LayerKeeper>.Get();
        Restore(none);
        for (int i = 0; i < _savedGOs?.Count; i++) _savedGOs[i].gameObject.layer = _firstLayers![i];
        (_savedGOs, _savedLayers, _firstLayers, _recursiveLayer, _state) = (null, null, null, null, State.Saved);
    }

    void OnChildrenChanged()
    {
        if (m_autoChildrenSync) UpdateCache(_recursiveLayer, 0);
        else _childrenDirty = true;
    }

    void OnDestroy()
    {
        if (m_autoRestore) RestoreCache();
        (_savedGOs, _savedLayers, _firstLayers) = (null, null, null);
        s_holding.Remove(this);
    }

    void SetOwn(int layer, int ignoreLayerMask)
    {
        if (_savedGOs == null || _childrenDirty || _state == State.Restored) UpdateCache(null, 0);
        if (IsIgnored(transform, ignoreLayerMask)) return;
        gameObject.layer = layer;
        _state = State.Moved;
        if (_recursiveLayer != layer) _recursiveLayer = null;
    }

    void RestoreOwn(int ignoreLayerMask)
    {
        int place = _savedGOs?.IndexOf(transform) ?? -1;
        if (place < 0 || _state == State.Restored || IsIgnored(transform, ignoreLayerMask)) return;
        gameObject.layer = _savedLayers![place];
        if (_state == State.Moved && _givenLayer == null) _state = State.Restored;
        if (_recursiveLayer != _savedLayers[place]) _recursiveLayer = null;
    }

    /// <summary>
    /// Objects that were saved before keep their saved layers, until these are restored. Done before each change: nobody tells of what was added farther down,
    /// such as a weapon in a hand. What has left gets its own layer back.
    /// </summary>
    void Collect()
    {
        _childrenDirty = false;
        using GlobalBuffer<GOU_LayerKeeper> others = GlobalBuffer<GOU_LayerKeeper>.Get();
        FindOthers(others);
        using var known = GlobalBuffer<(Transform Part, int Layer, int First)>.Get();
        for (int i = 0; i < _savedGOs?.Count; i++)
        {
            if (_savedGOs[i] != null) known.Add((_savedGOs[i], _savedLayers![i], _firstLayers![i]));
        }
        (_savedGOs ??= []).Clear();
        (_savedLayers ??= []).Clear();
        (_firstLayers ??= []).Clear();
        EngineUtils.WalkHierarchy(transform, static (part, keeper) =>
        {
            keeper._savedGOs!.Add(part);
            return true;
        }, this);
        // Both lists are in the order of the walk, so that the next known one is mostly the right one.
        int next = 0;
        foreach (Transform part in _savedGOs)
        {
            bool isNext = next < known.Count && ReferenceEquals(known[next].Part, part);
            int place = isNext ? next : known.FindIndex(part, static (entry, part) => ReferenceEquals(entry.Part, part));
            int layer = place < 0 || _state == State.Restored ? FindOwnLayer(part, others) : known[place].Layer;
            _savedLayers.Add(layer);
            _firstLayers.Add(place < 0 ? layer : known[place].First);
            if (place >= 0) next = place + 1;
        }
        if (_givenLayer == null) return;
        foreach ((Transform part, int layer, _) in known)
        {
            if (part.gameObject.layer == _givenLayer && !part.IsChildOf(transform)) part.gameObject.layer = layer;
        }
    }

    /// <summary>Those above and below this one that have moved their objects to a layer.</summary>
    void FindOthers(List<GOU_LayerKeeper> others)
    {
        GetComponentsInChildren(true, others);
        for (Transform? above = transform.parent; above != null; above = above.parent)
        {
            if (above.TryGetComponent(out GOU_LayerKeeper? keeper)) others.Add(keeper);
        }
        for (int i = others.Count - 1; i >= 0; i--)
        {
            if (others[i] == this || others[i]._givenLayer == null) others.RemoveAt(i);
        }
    }

    /// <summary>Another keeper may have moved the object before.</summary>
    int FindOwnLayer(Transform part, List<GOU_LayerKeeper> others)
    {
        foreach (GOU_LayerKeeper other in others)
        {
            if (other.FindSaved(part) is { } saved) return saved;
        }
        // It may come from elsewhere, still on the layer that it had there.
        foreach (GOU_LayerKeeper other in s_holding)
        {
            if (other != this && other._givenLayer == part.gameObject.layer && other.FindSaved(part) is { } saved) return saved;
        }
        return part.gameObject.layer;
    }

    int? FindSaved(Transform part) => _savedGOs?.IndexOf(part) is >= 0 and var place ? _savedLayers![place] : null;

    static bool IsIgnored(Transform part, int mask) => (mask & 1 << part.gameObject.layer) != 0;

    /// <summary>The layer of all objects that were added, as long as they have the same.</summary>
    struct SharedLayer
    {
        bool _differs;

        internal int? Value { get; private set; }

        internal void Add(int layer)
        {
            _differs |= Value != null && Value != layer;
            Value = _differs ? null : layer;
        }
    }
}
