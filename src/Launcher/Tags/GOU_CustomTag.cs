using System;
using System.Collections.Generic;
using System.Linq;
using System.Threading;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace ZUVovadar;

/// <summary>
/// A free tag of an object, and flags beside it. All components with a tag stand in one registry, so that they are found without walking the
/// scene: from the moment they are loaded or copied, whether they are active or not.
/// </summary>
public class GOU_CustomTag : Behaviour, GOU_ICustomTag, ISpawnable
{
    [Stored] string m_tag = "";
    [Stored] List<string>? m_flags;

    HashSet<string>? _flagsLut;
    /// <summary>With what a pooled object comes to each of its users.</summary>
    string _ownTag = "";
    string[] _ownFlags = [];
    bool _wasSpawned;

    static readonly Lock s_lock = new();
    /// <summary>In the order of registration. Components that were destroyed before they woke stay until somebody meets them.</summary>
    static readonly Dictionary<string, LinkedList<GOU_CustomTag>> s_tagged = new(StringComparer.Ordinal);

    /// <summary>The component's place in the list of its tag.</summary>
    readonly LinkedListNode<GOU_CustomTag> _entry;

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

    public bool ContainsFlag(string? flag) => !string.IsNullOrEmpty(flag) && _flagsLut != null && _flagsLut.Contains(flag);

    /// <summary>Adds a flag. False when the object has it already.</summary>
    public bool AddFlag(string? flag)
    {
        if (string.IsNullOrEmpty(flag) || !(_flagsLut ??= new HashSet<string>(StringComparer.Ordinal)).Add(flag)) return false;
        (m_flags ??= []).Add(flag);
        return true;
    }

    public bool RemoveFlag(string? flag) => !string.IsNullOrEmpty(flag) && _flagsLut != null && _flagsLut.Remove(flag) && m_flags!.Remove(flag);

    public bool ClearFlag()
    {
        if (m_flags == null || _flagsLut == null) return false;
        m_flags.Clear();
        _flagsLut.Clear();
        return true;
    }

    /// <summary>What the object's own components have set while it woke belongs to it.</summary>
    public void OnSpawned()
    {
        if (_wasSpawned) return;
        _wasSpawned = true;
        RememberOwn();
    }

    public void OnDespawned()
    {
        customTag = _ownTag;
        if (m_flags == null || m_flags.SequenceEqual(_ownFlags)) return;
        ClearFlag();
        foreach (string flag in _ownFlags) AddFlag(flag);
    }

    void RememberOwn() => (_ownTag, _ownFlags) = (m_tag, m_flags is { Count: > 0 } ? [.. m_flags] : []);

    /// <summary>Called by the engine on any thread, also for templates.</summary>
    protected virtual void OnAfterDeserialize()
    {
        _OnTagChanged();
        _flagsLut = null;
        ReadFlags();
        RememberOwn();
    }

    void ReadFlags()
    {
        if (m_flags is not { Count: > 0 }) return;
        _flagsLut = new HashSet<string>(m_flags, StringComparer.Ordinal);
        _flagsLut.RemoveWhere(string.IsNullOrEmpty);
        if (_flagsLut.Count == m_flags.Count) return;
        m_flags = [.. _flagsLut];
        m_flags.Sort();
    }

    void OnDestroy() => Unregister();

    /// <summary>Which flags an object must have, one of them.</summary>
    public readonly struct Flags
    {
        readonly string? _flag;
        readonly IReadOnlyList<string>? _flags;

        public Flags(string flag) => _flag = flag;
        public Flags(IReadOnlyList<string> flags) => _flags = flags;

        internal bool Match(GOU_CustomTag component)
        {
            if (_flags == null) return component.ContainsFlag(_flag);
            for (int i = 0; i < _flags.Count; i++)
            {
                if (component.ContainsFlag(_flags[i])) return true;
            }
            return false;
        }
    }

    public static void ExportAPIs() => GOU_ICustomTag.API_FindGameObjectsWithCustomTag =
        static (tag, list, includeInactive, allowNonSceneObjects) => FindGameObjectsWithCustomTag(tag, list, includeInactive, allowNonSceneObjects);

    /// <summary>Fills the list with the objects that have the tag. Main thread only.</summary>
    /// <param name="allowNonSceneObjects">Templates too.</param>
    public static void FindGameObjectsWithCustomTag(string? tag, List<GameObject>? list, bool includeInactive, bool allowNonSceneObjects, Flags? flags = null)
    {
        list?.Clear();
        if (list == null || string.IsNullOrEmpty(tag)) return;
        lock (s_lock)
        {
            if (!s_tagged.TryGetValue(tag, out LinkedList<GOU_CustomTag>? components)) return;
            Trim(components);
            foreach (GOU_CustomTag component in components)
            {
                if (!allowNonSceneObjects && component.gameObject.scene is { rootCount: 0, name: "" }) continue;
                if (!includeInactive && !component.isActiveAndEnabled) continue;
                if (flags?.Match(component) ?? true) list.Add(component.gameObject);
            }
        }
    }

    public static List<Camera> FindCamerasWithTag(string tag)
    {
        using GlobalBuffer<GameObject> owners = GlobalBuffer<GameObject>.Get();
        FindGameObjectsWithCustomTag(tag, owners, true, false);
        var cameras = new List<Camera>();
        foreach (GameObject owner in owners)
        {
            if (owner.TryGetComponent(out Camera? camera) && camera.isActiveAndEnabled) cameras.Add(camera);
        }
        return cameras;
    }

    /// <summary>To be called when a scene was unloaded.</summary>
    public static void TrimNullObjects()
    {
        lock (s_lock)
        {
            foreach (LinkedList<GOU_CustomTag> components in s_tagged.Values) Trim(components);
        }
    }

    public static void DumpAll()
    {
        TrimNullObjects();
        lock (s_lock)
        {
            foreach (LinkedList<GOU_CustomTag> components in s_tagged.Values)
            {
                foreach (GOU_CustomTag component in components)
                {
                    Scene scene = component.gameObject.scene;
                    string path = EngineUtils.GetHierarchyPath(component.transform);
                    UDebug.Print($"[{scene.name}, isLoaded = {scene.isLoaded}, rootCount = {scene.rootCount}], hierarchy = {path}, asset = \"unknown\"");
                }
            }
        }
    }

    public void _OnTagChanged()
    {
        lock (s_lock)
        {
            Unregister();
            if (string.IsNullOrEmpty(m_tag)) return;
            if (!s_tagged.TryGetValue(m_tag, out LinkedList<GOU_CustomTag>? components)) s_tagged[m_tag] = components = new LinkedList<GOU_CustomTag>();
            components.AddLast(_entry);
        }
    }

    void Unregister()
    {
        lock (s_lock) _entry.List?.Remove(_entry);
    }

    static void Trim(LinkedList<GOU_CustomTag> components)
    {
        LinkedListNode<GOU_CustomTag>? next;
        for (LinkedListNode<GOU_CustomTag>? entry = components.First; entry != null; entry = next)
        {
            next = entry.Next;
            if (entry.Value == null) components.Remove(entry);
        }
    }
}
