using System;
using System.Collections.Generic;
using System.Threading;

namespace Engine;

/// <summary>
/// Base of everything the engine owns. A destroyed object equals null, keeps its identity as a map key and stays readable;
/// <c>is null</c>, <c>?.</c> and <c>??</c> see only the reference: they suit what was found just now.
/// </summary>
public abstract class EngineObject
{
    static int s_lastInstanceId;

    volatile bool _destroyed;

    HideFlags _hideFlags;

    protected EngineObject() => instanceId = Interlocked.Increment(ref s_lastInstanceId);

    /// <summary>Above 0, counted up, never used again; readable on any thread and after destruction.</summary>
    public int instanceId { get; }

    public virtual string name { get; set; } = "";

    internal bool IsDestroyed => _destroyed;

    internal void MarkDestroyed()
    {
        if (_destroyed) return;
        _destroyed = true;
        FreeResources();
    }

    /// <summary>Assets free what they hold outside the managed heap, here at the latest.</summary>
    internal virtual void FreeResources() { }

    public static bool operator ==(EngineObject? a, EngineObject? b)
    {
        if (ReferenceEquals(a, b)) return true;
        return (a is null || a._destroyed) && (b is null || b._destroyed) && (a is null || b is null);
    }

    public static bool operator !=(EngineObject? a, EngineObject? b) => !(a == b);

    /// <summary>True for an object that is there and has not been destroyed.</summary>
    public static implicit operator bool(EngineObject? o) => o is { _destroyed: false };

    public override bool Equals(object? other) => ReferenceEquals(this, other) || (other is null && _destroyed);

    public override int GetHashCode() => instanceId;

    public override string ToString() => $"{name} ({GetType().FullName})";

    /// <summary>
    /// A deep copy named "name(Clone)". An object lands as a root of the active scene and wakes inside the call if it is switched on itself;
    /// of a component the whole object is copied. Assets that it refers to are shared. Null for assets that no program can change.
    /// </summary>
    public static T Instantiate<T>(T source) where T : EngineObject => (T)Copy(source, null)!;

    public static T Instantiate<T>(T source, Vector3 position, Quaternion rotation) where T : EngineObject => (T)Copy(source, (position, rotation))!;

    /// <summary>Later in this frame, before its picture is drawn if update or late update asked for it.</summary>
    public static void Destroy(EngineObject? target)
    {
        if (!target) return;
        if (EngineHost.Current == null) DestroyImmediate(target);
        else Destruction.Enqueue(target!);
    }

    /// <summary>OnDisable and OnDestroy run inside the call; everything below the object is dead when it returns.</summary>
    public static void DestroyImmediate(EngineObject? target, bool allowAssets = false)
    {
        if (target) Destruction.Destroy(target!);
    }

    /// <summary>Moves a root object to a scene that no load replaces.</summary>
    public static void DontDestroyOnLoad(EngineObject? root)
    {
        if (!root) return;
        Transform? moved = (root as GameObject)?.transform ?? (root as Component)?.transform;
        if (moved is null) return;
        if (moved.parent is null) moved.MoveToScene(SceneData.Kept);
        else Debug.LogWarning($"Only a root can be kept, not {moved.gameObject.Path}");
    }

    /// <summary>A copy of this asset; null for kinds without one.</summary>
    internal virtual EngineObject? Duplicate() => null;

    static EngineObject? Copy(EngineObject? source, (Vector3, Quaternion)? pose)
    {
        if (!source) return null;
        GameObject? owner = source as GameObject ?? (source as Component)?.gameObject;
        if (owner is null)
        {
            EngineObject? asset = source!.Duplicate();
            if (asset is null) Debug.LogError($"{source} cannot be copied");
            else asset.name = $"{source.name}(Clone)";
            return asset;
        }
        GameObject copy = Cloning.Copy(owner);
        copy.name = $"{owner.name}(Clone)";
        if (pose is var (position, rotation)) copy.transform.SetPositionAndRotation(position, rotation);
        // Found before anything wakes: callbacks may change what stands where.
        EngineObject result = source is Component component ? copy.Components[owner.Components.IndexOf(component)] : copy;
        copy.EnterScene(SceneManager.GetActiveScene().Data!);
        return result;
    }

    /// <summary>The first one in the loaded scenes; on active objects only, unless inactive ones are asked for.</summary>
    public static EngineObject? FindObjectOfType(Type type, bool inactive = false)
    {
        if (type == typeof(GameObject)) return (FindObjectOfType(typeof(Transform), inactive) as Transform)?.gameObject;
        foreach (SceneData scene in SceneData.Loaded)
        {
            foreach (Transform root in scene.RootSpan)
            {
                if (root.gameObject.GetComponentInChildren(type, inactive) is { } found) return found;
            }
        }
        return null;
    }

    public static EngineObject[] FindObjectsOfType(Type type, bool inactive = false)
    {
        if (type == typeof(GameObject)) return Array.ConvertAll(FindObjectsOfType<Transform>(inactive), transform => (EngineObject)transform.gameObject);
        List<Component> found = [];
        foreach (SceneData scene in SceneData.Loaded)
        {
            foreach (Transform root in scene.RootSpan) root.gameObject.AddComponentsInChildrenTo(type, inactive, found);
        }
        return [.. found];
    }

    public static T? FindObjectOfType<T>(bool inactive = false) where T : class => FindObjectOfType(typeof(T), inactive) as T;

    public static T[] FindObjectsOfType<T>(bool inactive = false) where T : class =>
        Array.ConvertAll(FindObjectsOfType(typeof(T), inactive), found => (T)(object)found);

    public HideFlags hideFlags
    {
        get => _hideFlags;
        set
        {
            bool keep = value.HasFlag(HideFlags.DontUnloadUnusedAsset);
            if (keep != _hideFlags.HasFlag(HideFlags.DontUnloadUnusedAsset)) UnusedAssets.Keep(this, keep);
            _hideFlags = value;
        }
    }

    /// <summary>The asset that this object was loaded from; null for what was made at run time.</summary>
    internal LoadedAsset? Source { get; set; }

    /// <summary>Its memory was freed by <see cref="FreeMemory"/>; loading the asset again fills it.</summary>
    internal virtual bool IsFreed => false;

    /// <summary>For assets that can be read again: drops what is large. The object stays as it is.</summary>
    internal virtual void FreeMemory() { }
}
