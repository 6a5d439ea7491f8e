using System;

namespace Engine;

public abstract partial class EngineObject
{
    public static T Instantiate<T>(T source) where T : EngineObject => throw new NotImplementedException();
    public static T Instantiate<T>(T source, Vector3 position, Quaternion rotation) where T : EngineObject => throw new NotImplementedException();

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
}
