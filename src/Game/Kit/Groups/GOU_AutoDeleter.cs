using Engine;
using Morvek.Base;

namespace ZUVovadar;

/// <summary>Destroys another object together with its own.</summary>
public sealed class GOU_AutoDeleter : Behaviour
{
    [NotStored] bool m_allowAsset;
    [NotStored] EngineObject? m_engineObject;

    public static bool Attach(GameObject? go, EngineObject? o, bool? allowAsset)
    {
        if (go == null || o == null) return false;
        using var deleters = GlobalBuffer<GOU_AutoDeleter>.Get();
        go.GetComponents(deleters);
        GOU_AutoDeleter deleter = deleters.Find(known => known.m_engineObject == o) ?? go.AddComponent<GOU_AutoDeleter>()!;
        deleter.m_engineObject = o;
        deleter.m_allowAsset |= allowAsset ?? false;
        return true;
    }

    void OnDestroy()
    {
        EngineObject? held = m_engineObject;
        m_engineObject = null;
        if (held != null) DestroyImmediate(held, m_allowAsset);
    }
}
