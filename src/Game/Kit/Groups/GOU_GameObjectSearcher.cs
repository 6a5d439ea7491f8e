using Engine;
using Morvek.Base;

namespace ZUVovadar;

/// <summary>Finds an object by the engine tag of its own, or by a custom tag, and keeps it as long as it fits.</summary>
public class GOU_GameObjectSearcher : Behaviour
{
    const string NoTag = "Untagged";

    [Stored] string m_customTag = "";
    [Stored] bool m_includeInactive, m_useCustomTag;
    GameObject? _gameObject;
    /// <summary>The tag by which the object was found.</summary>
    (string Tag, bool IsCustom, bool IncludesInactive) _last;

    public string customTag
    {
        get => m_customTag;
        set
        {
            string tag = value ?? "";
            m_useCustomTag = tag.Length > 0;
            if (!m_useCustomTag) m_includeInactive = false;
            if (tag != m_customTag) _gameObject = null;
            m_customTag = tag;
        }
    }

    /// <summary>Keeps an object that was found by its engine tag while it is inactive. Stays off with a custom tag.</summary>
    public bool includeInactive
    {
        get => m_includeInactive;
        set
        {
            bool include = value && (!m_useCustomTag || m_customTag.Length == 0);
            if (include != m_includeInactive) _gameObject = null;
            m_includeInactive = include;
        }
    }

    public GameObject? target
    {
        get
        {
            (string, bool, bool) wanted = (m_useCustomTag ? m_customTag : tag, m_useCustomTag, m_includeInactive);
            if (_gameObject != null && !IsStale(_gameObject) && wanted == _last) return _gameObject;
            GameObject? found = ChangeTarget(Find(gameObject, wanted.Item1, m_useCustomTag, m_includeInactive));
            if (found != null) _last = wanted;
            return found;
        }
    }

    public GameObject? ChangeTarget(GameObject? newTarget)
    {
        GameObject? old = _gameObject;
        if (old == newTarget) return old;
        _gameObject = newTarget;
        OnTargetObjectChanged(old, newTarget);
        return newTarget;
    }

    /// <summary>A search by an engine tag prefers other objects to its own.</summary>
    public static GameObject? Find(GameObject self, string? tag, bool useCustomTag, bool includeInactive)
    {
        if (string.IsNullOrEmpty(tag)) return null;
        if (useCustomTag)
        {
            using var found = GlobalBuffer<GameObject>.Get();
            GOU_CustomTag.FindGameObjectsWithCustomTag(tag, found, includeInactive, false);
            return found.Find(item => item != null && (includeInactive || item.activeInHierarchy));
        }
        if (tag == NoTag) return null;
        foreach (GameObject item in GameObject.FindGameObjectsWithTag(tag))
        {
            if (item != null && item != self) return item;
        }
        return self;
    }

    protected virtual void OnAwake() { }
    protected virtual void OnFinish() { }
    protected virtual void OnTargetObjectChanged(GameObject? old, GameObject? now) { }

    void Awake()
    {
        if (m_useCustomTag && string.IsNullOrEmpty(m_customTag)) m_useCustomTag = false;
        OnAwake();
    }

    void OnDestroy() => OnFinish();

    bool IsStale(GameObject found)
    {
        if (!found.activeInHierarchy && !m_includeInactive) return true;
        return !m_useCustomTag && !found.CompareTag(NoTag) && found.tag != tag;
    }
}
