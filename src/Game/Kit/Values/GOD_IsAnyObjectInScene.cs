/*
 * Answers whether a search for objects of a named type finds at least one whose game object is not
 * in m_excludes. GetValueData gets the type from a property that looks it up once and keeps it
 * until a setter changes a name; IsCounted then judges the found objects.
 */
using System;
using Engine;
using Morvek.Base;

namespace GOData;

/// <summary>Whether anything of a type is there, but for some objects.</summary>
public sealed class GOD_IsAnyObjectInScene : GOU_Data
{
    /// <summary>Marks in the cache a type name that no assembly has.</summary>
    static readonly Type s_notFound = typeof(Type);

    [Stored] string m_typename = "", m_assemblyName = "";
    [Stored] GameObject[]? m_excludes;
    public bool includeInactive;
    Type? _type;

    public string typename
    {
        get => m_typename;
        set
        {
            if (m_typename != value) _type = null;
            m_typename = value;
        }
    }

    public string assemblyName
    {
        get => m_assemblyName;
        set
        {
            if ((m_assemblyName ?? "") != (value ?? "")) _type = null;
            m_assemblyName = value ?? "";
        }
    }

    public Type? type
    {
        get
        {
            if (_type != null || string.IsNullOrEmpty(m_typename)) return _type;
            // A failed lookup is kept as the marker, so it is not repeated at each call; readers
            // of this property must check for it.
            return _type = Utils.FindType(m_typename, string.IsNullOrEmpty(m_assemblyName) ? null : m_assemblyName) ?? s_notFound;
        }
    }

    public override SValue GetValueData()
    {
        if (type is not { } wanted || wanted == s_notFound) return SValue.Ctor(false);
        return SValue.Ctor(Array.Exists(FindObjectsOfType(wanted, includeInactive), IsCounted));
    }

    bool IsCounted(EngineObject found)
    {
        // A component is judged by its game object, so excluding that object excludes its
        // components too. Anything that is neither has no owner and counts.
        GameObject? owner = found as GameObject ?? (found as Component)?.gameObject;
        return owner == null || m_excludes == null || Array.IndexOf(m_excludes, owner) < 0;
    }
}
