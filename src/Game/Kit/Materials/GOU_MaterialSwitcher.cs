using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace ZUVovadar;

/// <summary>Gives groups of material slots other materials, and reverts that. A slot that had an instance of its own has one afterwards, too.</summary>
public sealed class GOU_MaterialSwitcher : Behaviour, ISpawnable
{
    [Stored] GOU_MaterialCache? m_materialCache;
    [Stored] List<SwitchGroup>? m_switchGroups;
    [Stored] bool m_switchOnAwake;
    [Stored] string m_defaultGroup = "";
    /// <summary>Name of the group that was applied last; "" for none. Stored, as a copy shows its materials, too.</summary>
    [Stored] string _curGroup = "";
    /// <summary>Whether the object went back to its pool, and this part has not been seen since.</summary>
    bool _wasReturned;

    public struct SwitchGroup
    {
        public string? name;
        public List<SwitchValue>? values;
    }

    public struct SwitchValue
    {
        public Renderer? renderer;
        /// <summary>Null: instances are made from the slot's original material again.</summary>
        public Material? material;
        /// <summary>The renderer's slot.</summary>
        public int index;
    }

    /// <summary>Applies a group and gives the number of changed slots. The slots of the last group stay as they are, unless this one names them too.</summary>
    /// <param name="groupName">"" is the first group.</param>
    public int DoMaterialSwitch(string? groupName)
    {
        if (m_switchGroups is not { Count: > 0 } || m_materialCache == null) return 0;
        int found = string.IsNullOrEmpty(groupName) ? 0 : Find(groupName);
        if (found < 0 || m_switchGroups[found].values is not { } values) return 0;
        int count = 0;
        foreach (SwitchValue value in values)
        {
            if (value.renderer != null && value.index >= 0 && Switch(m_materialCache, value.renderer, value)) count++;
        }
        if (count > 0) _curGroup = m_switchGroups[found].name ?? "";
        return count;
    }

    /// <summary>Reverts the last group, and gives the number of its slots.</summary>
    public int Revert()
    {
        int found = _curGroup.Length > 0 && m_materialCache != null ? Find(_curGroup) : -1;
        _curGroup = "";
        if (found < 0) return 0;
        int count = 0;
        foreach (SwitchValue value in m_switchGroups![found].values ?? [])
        {
            if (value.renderer == null) continue;
            (int position, bool hadInstance) = m_materialCache!.RevertAllMaterialInstanceForRenderer(value.renderer, value.index, true);
            if (hadInstance) m_materialCache.GetMaterialInstance(position, true, value.index);
            count++;
        }
        return count;
    }

    /// <summary>Called by the pool, as all that follows is for the next user.</summary>
    public void OnSpawned() => ApplyDefault();

    /// <summary>Also the slots of groups before the last one.</summary>
    public void OnDespawned()
    {
        (_curGroup, _wasReturned) = ("", true);
        if (m_materialCache != null) m_materialCache.OnDespawned();
    }

    void Awake()
    {
        if (m_materialCache == null) m_materialCache = EngineUtils.RequireComponent<GOU_MaterialCache>(gameObject);
        ApplyDefault();
    }

    /// <summary>A part that is hidden does not hear of its next user.</summary>
    void OnEnable()
    {
        if (_wasReturned) ApplyDefault();
    }

    void ApplyDefault()
    {
        _wasReturned = false;
        if (m_switchOnAwake && !string.IsNullOrEmpty(m_defaultGroup)) Utils.PCall(static switcher => switcher.DoMaterialSwitch(switcher.m_defaultGroup), this);
    }

    void OnDestroy() => Revert();

    static bool Switch(GOU_MaterialCache cache, Renderer renderer, in SwitchValue value)
    {
        (int position, bool hadInstance) = cache.RevertAllMaterialInstanceForRenderer(renderer, value.index, false);
        if (!cache.Redirect(renderer, value.index, value.material)) return false;
        if (value.material == null) return true;
        if (hadInstance) cache.GetMaterialInstance(position, true, value.index);
        else cache.RawSetSharedMaterialToRenderer(renderer, value.material, value.index);
        return true;
    }

    int Find(string name) => m_switchGroups?.FindIndex(group => string.Equals(group.name, name, StringComparison.OrdinalIgnoreCase)) ?? -1;
}
