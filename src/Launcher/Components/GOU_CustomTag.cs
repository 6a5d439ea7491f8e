using System;
using System.Collections.Generic;
using Engine;

namespace ZUVovadar;

/// <summary>
/// A free tag of an object, and flags beside it. All components with a tag stand in one registry, so that they are found without walking the
/// scene: from the moment they are loaded or copied, whether they are active or not.
/// </summary>
public partial class GOU_CustomTag : Behaviour, GOU_ICustomTag
{
    [Stored] string m_tag = "";
    [Stored] List<string>? m_flags;

    HashSet<string>? m_flagsLut;

    public GOU_CustomTag() => _entry = new LinkedListNode<GOU_CustomTag>(this);

    /// <summary>Without a tag the component is not found.</summary>
    public virtual string customTag
    {
        get => m_tag;
        set
        {
            value ??= "";
            if (value == m_tag) return;
            m_tag = value;
            _OnTagChanged();
        }
    }

    public List<string>? flags => m_flags;
    public string defaultFlag => m_flags is { Count: > 0 } ? m_flags[0] : "";

    public bool ContainsFlag(string? flag) => !string.IsNullOrEmpty(flag) && m_flagsLut != null && m_flagsLut.Contains(flag);

    /// <summary>False when it was there.</summary>
    public bool AddFlag(string? flag)
    {
        if (string.IsNullOrEmpty(flag) || !(m_flagsLut ??= new HashSet<string>(StringComparer.Ordinal)).Add(flag)) return false;
        (m_flags ??= []).Add(flag);
        return true;
    }

    public bool RemoveFlag(string? flag) => !string.IsNullOrEmpty(flag) && m_flagsLut != null && m_flagsLut.Remove(flag) && m_flags!.Remove(flag);

    public bool ClearFlag()
    {
        if (m_flags == null || m_flagsLut == null) return false;
        m_flags.Clear();
        m_flagsLut.Clear();
        return true;
    }

    /// <summary>Called by the engine on any thread, also for templates.</summary>
    protected virtual void OnAfterDeserialize()
    {
        _OnTagChanged();
        m_flagsLut = null;
        if (m_flags is not { Count: > 0 }) return;
        m_flagsLut = new HashSet<string>(m_flags, StringComparer.Ordinal);
        m_flagsLut.RemoveWhere(string.IsNullOrEmpty);
        if (m_flagsLut.Count == m_flags.Count) return;
        m_flags = [.. m_flagsLut];
        m_flags.Sort();
    }

    void OnDestroy() => Unregister();
}
