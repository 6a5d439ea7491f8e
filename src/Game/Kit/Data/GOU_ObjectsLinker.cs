using System;
using Engine;

namespace ZUVovadar;

/// <summary>Holds references to other objects under names, so that code need not search the scene for them.</summary>
public sealed class GOU_ObjectsLinker : Behaviour
{
    /// <summary>Not read here; tells several linkers on one object apart.</summary>
    public int m_id;
    [Stored] Link m_link;
    [Stored] Link[]? m_links;

    [Serializable]
    public struct Link
    {
        public string? name;
        public EngineObject? reference;
    }

    public EngineObject? Get(string? key)
    {
        key ??= "";
        if (m_link.reference != null && (m_link.name ?? "") == key) return m_link.reference;
        foreach (Link link in m_links ?? [])
        {
            if ((link.name ?? "") == key) return link.reference;
        }
        return null;
    }

    /// <summary>Replaces all links with this one; a destroyed object leaves none.</summary>
    public void SetLink(string key, EngineObject? value)
    {
        m_links = null;
        m_link = value != null ? new Link { name = key, reference = value } : default;
    }

    /// <summary>Replaces all links.</summary>
    public void SetLinks((string name, EngineObject? reference)[]? links)
    {
        m_link = default;
        m_links = links == null ? null : Array.ConvertAll(links, static link => new Link { name = link.name, reference = link.reference });
    }
}
