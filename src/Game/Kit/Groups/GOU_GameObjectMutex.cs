using System.Collections.Generic;
using Engine;
using Morvek.Core;

namespace ZUVovadar;

/// <summary>
/// Keeps one of all objects with the same custom tag active: the one that was switched on last. When it is switched off, the one before it comes back.
/// </summary>
[Requires(typeof(GOU_CustomTag))]
public sealed class GOU_GameObjectMutex : Behaviour, ISpawnable
{
    /// <summary>The objects of each tag: the one that is shown first, then those that were shown before it.</summary>
    static readonly Dictionary<string, List<GOU_GameObjectMutex>> s_groups = [];
    /// <summary>
    /// The groups of which a member switches the others at the moment, so that these don't switch any in turn. Other groups go on as usual.
    /// </summary>
    static readonly HashSet<List<GOU_GameObjectMutex>> s_busy = [];

    GOU_CustomTag? _tagObject;
    string _lastCustomTag = "";
    /// <summary>Then nobody else may switch it on.</summary>
    bool _isInPool;

    public string customTag
    {
        get
        {
            if (_tagObject != null || TryGetComponent(out _tagObject)) _lastCustomTag = _tagObject!.customTag;
            return _lastCustomTag;
        }
    }

    /// <summary>Whether its parents are switched on; otherwise it is hidden in any case.</summary>
    bool CanBeShown => !_isInPool && (transform.parent == null || transform.parent.gameObject.activeInHierarchy);

    /// <summary>All live objects that have the tag now.</summary>
    public List<GOU_GameObjectMutex> _GetCurGroup(string? tag)
    {
        string before = _lastCustomTag;
        tag ??= customTag;
        if (before.Length > 0 && before != tag) Clean(before);
        return Clean(tag);
    }

    public void OnDespawned() => _isInPool = true;

    void OnEnable()
    {
        // Nobody sees the copy from which a pool makes its objects.
        if (SpawnPool.currentPreloading) return;
        _isInPool = false;
        List<GOU_GameObjectMutex> group = _GetCurGroup(null);
        if (!s_busy.Add(group))
        {
            if (!group.Contains(this)) group.Add(this);
            return;
        }
        try
        {
            int shown = group.FindIndex(other => other != this && other.CanBeShown);
            if (shown >= 0)
            {
                GOU_GameObjectMutex other = group[shown];
                if (other.gameObject.activeSelf) other.gameObject.SetActive(false);
                Move(group, other, 0);
            }
            HideOthers(group, this);
            Move(group, this, 0);
        }
        finally
        {
            s_busy.Remove(group);
        }
    }

    void OnDisable()
    {
        List<GOU_GameObjectMutex> group = _GetCurGroup(null);
        if (!s_busy.Add(group)) return;
        try
        {
            int place = group.IndexOf(this);
            if (place >= 0) group.RemoveAt(place);
            int next = place < 0 ? -1 : group.FindIndex(place, static other => other.CanBeShown);
            if (next < 0)
            {
                group.Add(this);
                return;
            }
            GOU_GameObjectMutex shown = group[next];
            if (!shown.gameObject.activeSelf) shown.gameObject.SetActive(true);
            HideOthers(group, shown);
            Move(group, shown, 0);
            Move(group, this, 1);
        }
        finally
        {
            s_busy.Remove(group);
        }
    }

    /// <summary>What comes or goes may itself have shown others of the group.</summary>
    static void HideOthers(List<GOU_GameObjectMutex> group, GOU_GameObjectMutex shown)
    {
        for (int i = 0; i < group.Count; i++)
        {
            GOU_GameObjectMutex other = group[i];
            if (other != null && other != shown && other.CanBeShown && other.gameObject.activeSelf) other.gameObject.SetActive(false);
        }
    }

    static void Move(List<GOU_GameObjectMutex> group, GOU_GameObjectMutex member, int place)
    {
        group.Remove(member);
        group.Insert(place, member);
    }

    static List<GOU_GameObjectMutex> Clean(string tag)
    {
        if (!s_groups.TryGetValue(tag, out List<GOU_GameObjectMutex>? group)) return s_groups[tag] = [];
        group.RemoveAll(member => member == null || member.customTag != tag);
        return group;
    }
}
