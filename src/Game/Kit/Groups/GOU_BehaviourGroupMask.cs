using System;
using System.Collections.Generic;
using Engine;
using Morvek.Core;

namespace ZUVovadar;

/// <summary>Switches components and objects by the bits that they answer to, and knows how they were before.</summary>
public sealed class GOU_BehaviourGroupMask : Behaviour, ISpawnable
{
    /// <summary>Not read here; the game may mark groups with it.</summary>
    [Stored] int m_type;
    [Stored] List<ComponentMask>? m_targets;
    [Stored] bool m_autoSet;
    [Stored] int m_autoSetMask = -1;
    [Stored] bool m_oneShot, m_autoReset;
    /// <summary>Stored, so that a copy of the object knows that its parts are switched, too.</summary>
    [Stored] int _curMask;
    int _count;

    [Flags]
    public enum DefaultFlags
    {
        _0 = 1 << 0, _1 = 1 << 1, _2 = 1 << 2, _3 = 1 << 3, _4 = 1 << 4, _5 = 1 << 5, _6 = 1 << 6, _7 = 1 << 7,
        _8 = 1 << 8, _9 = 1 << 9, _10 = 1 << 10, _11 = 1 << 11, _12 = 1 << 12, _13 = 1 << 13, _14 = 1 << 14, _15 = 1 << 15,
        _16 = 1 << 16, _17 = 1 << 17, _18 = 1 << 18, _19 = 1 << 19, _20 = 1 << 20, _21 = 1 << 21, _22 = 1 << 22, _23 = 1 << 23,
        _24 = 1 << 24, _25 = 1 << 25, _26 = 1 << 26, _27 = 1 << 27, _28 = 1 << 28, _29 = 1 << 29, _30 = 1 << 30, _31 = 1 << 31,
    }

    public struct ComponentMask
    {
        public Behaviour? behaviour;
        public GameObject? gameObject;
        public bool initialState;
        /// <summary>Switched to the opposite of its initial state; otherwise it is switched on.</summary>
        public bool flipMode;
        public int mask;
    }

    public int type => m_type;
    public int curMask { get => _curMask; set => _curMask = value; }

    public static void ApplyMask(Transform transform, int activeMask)
    {
        if (transform != null && transform.TryGetComponent(out GOU_BehaviourGroupMask? mask)) mask.ApplyMask(activeMask);
    }

    /// <summary>Gives the number of components and objects that were switched.</summary>
    public int ApplyMask(int activeMask)
    {
        int switched = 0;
        foreach (ComponentMask target in m_targets ?? [])
        {
            if ((target.mask & activeMask) != 0) switched += Switch(target, !target.flipMode || !target.initialState);
        }
        _curMask = activeMask;
        _count++;
        return switched;
    }

    public int Revert()
    {
        if (_curMask == 0) return 0;
        _curMask = 0;
        return Restore();
    }

    public int RevertWithCounter()
    {
        _count = 0;
        return Revert();
    }

    public int GetTargets(List<ComponentMask>? list)
    {
        if (list == null || m_targets == null) return 0;
        list.Clear();
        list.AddRange(m_targets);
        return list.Count;
    }

    public int SetTargets(List<ComponentMask>? list)
    {
        m_targets = list?.FindAll(static target => target.behaviour != null || target.gameObject != null);
        return m_targets?.Count ?? 0;
    }

    public void OnSpawned() { }

    /// <summary>Whoever gets the object next finds it as if no mask had ever been applied.</summary>
    public void OnDespawned()
    {
        Restore();
        (_curMask, _count) = (0, 0);
    }

    void OnEnable()
    {
        // In the copy from which a pool makes its objects, the parts stay as they are.
        if (!SpawnPool.currentPreloading && m_autoSet && m_autoSetMask != 0 && (!m_oneShot || _count == 0)) ApplyMask(m_autoSetMask);
    }

    void OnDisable()
    {
        if (m_autoReset) Revert();
    }

    int Restore()
    {
        int switched = 0;
        foreach (ComponentMask target in m_targets ?? []) switched += Switch(target, target.initialState);
        return switched;
    }

    static int Switch(in ComponentMask target, bool on)
    {
        int switched = 0;
        if (target.behaviour != null)
        {
            target.behaviour.enabled = on;
            switched++;
        }
        if (target.gameObject != null)
        {
            target.gameObject.SetActive(on);
            switched++;
        }
        return switched;
    }
}
