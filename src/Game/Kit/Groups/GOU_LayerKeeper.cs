using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace ZUVovadar;

/// <summary>Moves its object, or all below it, to another layer, and knows where each was before. Pools get their objects back as they were.</summary>
public class GOU_LayerKeeper : Behaviour, ILayerKeeper, ISpawnable
{
    [Stored] bool m_autoChildrenSync, m_autoRestore;
    /// <summary>The object and all below it, with the layers that they had before the first change.</summary>
    [NotStored] List<Transform>? m_savedGOs;
    [NotStored] List<int>? m_savedLayers;
    bool m_childrenDirty;
    int? m_recursiveLayer;

    /// <summary>The layer that all of them have; none when they differ.</summary>
    public virtual int? recursiveLayer => m_recursiveLayer;
    public bool hasRecursiveLayer => m_recursiveLayer != null;
    public virtual bool cached => m_savedGOs is { Count: > 0 };
    public bool childrenDirty => m_childrenDirty;
    /// <summary>The layers come back when the component goes.</summary>
    public virtual bool autoRestore { get => m_autoRestore; set => m_autoRestore = value; }

    /// <summary>New children get the layer at once.</summary>
    public virtual bool autoChildrenSync
    {
        get => m_autoChildrenSync;
        set
        {
            if (m_autoChildrenSync == value) return;
            m_autoChildrenSync = value;
            if (value) UpdateCache(m_recursiveLayer, 0);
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
        else if (m_recursiveLayer != layer || ignoreLayerMask != 0 || m_childrenDirty) UpdateCache(layer, ignoreLayerMask);
    }

    /// <summary>From now on these are the layers that come back.</summary>
    public virtual void Save()
    {
        m_savedGOs = null;
        UpdateCache(null, 0);
    }

    /// <summary>Takes in what has come since, and moves all to the layer.</summary>
    public void UpdateCache(int? layer, int ignoreLayerMask)
    {
        if (m_savedGOs == null || m_childrenDirty || layer == null || m_autoChildrenSync) Collect();
        var shared = new SharedLayer();
        foreach (Transform part in m_savedGOs!)
        {
            if (part == null) continue;
            if (layer != null && !IsIgnored(part, ignoreLayerMask)) part.gameObject.layer = layer.Value;
            shared.Add(part.gameObject.layer);
        }
        m_recursiveLayer = shared.Value;
    }

    public void RestoreCache()
    {
        m_recursiveLayer = null;
        if (m_savedGOs == null) return;
        if (m_childrenDirty) Collect();
        var shared = new SharedLayer();
        for (int i = m_savedGOs.Count - 1; i >= 0; i--)
        {
            if (m_savedGOs[i] == null)
            {
                m_savedGOs.RemoveAt(i);
                m_savedLayers!.RemoveAt(i);
                continue;
            }
            m_savedGOs[i].gameObject.layer = m_savedLayers![i];
            shared.Add(m_savedLayers[i]);
        }
        m_recursiveLayer = shared.Value;
    }

    public virtual void OnSpawned() { }
    public virtual void OnDespawned() => RestoreCache();

    void OnChildrenChanged()
    {
        if (m_autoChildrenSync) UpdateCache(m_recursiveLayer, 0);
        else m_childrenDirty = true;
    }

    void OnDestroy()
    {
        if (m_autoRestore) RestoreCache();
        (m_savedGOs, m_savedLayers) = (null, null);
    }

    void SetOwn(int layer, int ignoreLayerMask)
    {
        if (m_savedGOs == null || m_childrenDirty) UpdateCache(null, 0);
        if (IsIgnored(transform, ignoreLayerMask)) return;
        gameObject.layer = layer;
        if (m_recursiveLayer != layer) m_recursiveLayer = null;
    }

    void RestoreOwn(int ignoreLayerMask)
    {
        int place = m_savedGOs?.IndexOf(transform) ?? -1;
        if (place < 0 || IsIgnored(transform, ignoreLayerMask)) return;
        gameObject.layer = m_savedLayers![place];
        if (m_recursiveLayer != m_savedLayers[place]) m_recursiveLayer = null;
    }

    /// <summary>Those that were there keep the layers that were saved.</summary>
    void Collect()
    {
        m_childrenDirty = false;
        using var known = GlobalBuffer<(Transform Part, int Layer)>.Get();
        for (int i = 0; i < m_savedGOs?.Count; i++)
        {
            if (m_savedGOs[i] != null) known.Add((m_savedGOs[i], m_savedLayers![i]));
        }
        (m_savedGOs ??= []).Clear();
        (m_savedLayers ??= []).Clear();
        EngineUtils.WalkHierarchy(transform, static (part, keeper) =>
        {
            keeper.m_savedGOs!.Add(part);
            return true;
        }, this);
        // Both lists are in the order of the walk, so that the next known one is mostly the right one.
        int next = 0;
        foreach (Transform part in m_savedGOs)
        {
            int place = next < known.Count && ReferenceEquals(known[next].Part, part) ? next : known.FindIndex(entry => ReferenceEquals(entry.Part, part));
            m_savedLayers.Add(place < 0 ? part.gameObject.layer : known[place].Layer);
            if (place >= 0) next = place + 1;
        }
    }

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
