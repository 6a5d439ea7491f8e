using System;

namespace Engine;

public abstract partial class EngineObject
{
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
}
