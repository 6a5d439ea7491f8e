/*
 * Ties the lifetime of one object to a GameObject: Attach reuses the component that already holds
 * the object or adds one, and OnDestroy then destroys what is held.
 */
using Engine;
using Morvek.Base;

namespace ZUVovadar;

/// <summary>Destroys another object together with its own.</summary>
public sealed class GOU_AutoDeleter : Behaviour
{
    bool _allowAsset;
    EngineObject? _engineObject;

    public static bool Attach(GameObject? go, EngineObject? o, bool? allowAsset)
    {
        if (go == null || o == null) return false;
        using var deleters = GlobalBuffer<GOU_AutoDeleter>.Get();
        go.GetComponents(deleters);
        GOU_AutoDeleter deleter = deleters.Find(known => known._engineObject == o) ?? go.AddComponent<GOU_AutoDeleter>()!;
        deleter._engineObject = o;
        // Permission only accumulates: after one call with true, a later false or null leaves it
        // true.
        deleter._allowAsset |= allowAsset ?? false;
        return true;
    }

    void OnDestroy()
    {
        EngineObject? held = _engineObject;
        _engineObject = null;
        if (held != null) DestroyImmediate(held, _allowAsset);
    }
}
