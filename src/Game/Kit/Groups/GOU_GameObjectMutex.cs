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
    /// <summary>Above 0 while a mutex switches other objects, so that their OnEnable and OnDisable don't switch any in turn.</summary>
    static int s_skip;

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
        _isInPool = false;
        if (s_skip > 0) return;
        s_skip++;
        try
        {
            List<GOU_GameObjectMutex> group = _GetCurGroup(null);
            int shown = group.FindIndex(other => other != this && other.CanBeShown);
            if (shown >= 0)
            {
                GOU_GameObjectMutex other = group[shown];
                if (other.gameObject.activeSelf) other.gameObject.SetActive(false);
                Move(group, other, 0);
            }
            Move(group, this, 0);
        }
        finally
        {
            s_skip--;
        }
    }

    void OnDisable()
    {
        if (s_skip > 0) return;
        s_skip++;
        try
        {
            List<GOU_GameObjectMutex> group = _GetCurGroup(null);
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
            Move(group, shown, 0);
            group.Insert(1, this);
        }
        finally
        {
            s_skip--;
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
