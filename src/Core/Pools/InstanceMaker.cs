using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>
/// Makes the instances of one template. Binders do their work once, in a hidden copy of the template; all instances are made from that copy then.
/// </summary>
sealed class InstanceMaker(PrefabPool pool)
{
    Transform? _copy;
    int _copyFrame = -1;

    /// <summary>Whether a hidden copy is being made: objects that wake now are templates, not instances.</summary>
    internal static bool isCopying { get; private set; }

    /// <summary>Gives the hidden copy to the caller, who destroys it.</summary>
    internal Transform? GiveUpCopy()
    {
        (Transform? copy, _copy, _copyFrame) = (_copy, null, -1);
        return copy;
    }

    /// <summary>Null when the template has gone.</summary>
    internal Transform? Make(bool isInactive, TransformWorldPose pose)
    {
        Transform? source = _copy != null ? _copy : pool.prefab;
        if (source == null) return null;
        using var scope = new SpawnPool.Scope(pool);
        bool wasActive = isInactive && source.gameObject.activeSelf;
        if (wasActive) source.gameObject.SetActive(false);
        try
        {
            Transform instance = Copy(source, pose);
            // Binders are only destroyed at the end of the frame: a copy that was made in this frame still has them.
            if (_copy != null && _copyFrame == Time.frameCount && Application.isPlaying) RemoveDataBinders(instance);
            instance.name += pool.totalCount + pool.subscriptionCount + 1;
            return instance;
        }
        finally
        {
            if (wasActive) source.gameObject.SetActive(true);
        }
    }

    Transform Copy(Transform source, TransformWorldPose pose)
    {
        ABMApi.BeginLoading();
        try
        {
            using var variant = new AssetLoader.VariantGuard("");
            using var region = new FunctionCallStackScope(pool.prefabName);
            return EngineObject.Instantiate(source.gameObject, pose.position, pose.rotation).transform;
        }
        finally
        {
            ABMApi.EndLoading();
        }
    }

    /// <summary>For a template with binders.</summary>
    internal void MakeCopy()
    {
        isCopying = true;
        try
        {
            using var preload = new SpawnPool.PreloadScope();
            using var scope = new SpawnPool.Scope(pool);
            _copy = Copy(pool.prefab!, TransformWorldPose.Default);
        }
        finally
        {
            isCopying = false;
        }
        _copyFrame = Time.frameCount;
        RemoveDataBinders(_copy);
        _copy.name = pool.prefab!.name;
        _copy.SetParent(pool.spawnPool!.customizedPrefabRoot, false);
    }

    static void RemoveDataBinders(Transform instance)
    {
        if (instance.GetComponent<BehaviourBinderRoot>() is not { } root) return;
        bool isDestroyed = !UDebug.enabled || !BehaviourBinderRoot.DisableAutoRemovingInSpawnPool;
        foreach (BaseBehaviourBinder binder in root.GetBinders() ?? [])
        {
            if (binder == null) continue;
            if (binder.instance is Behaviour bound && bound != null) bound.enabled = true;
            binder.enabled = false;
            if (isDestroyed) EngineUtils.DestroyObject(binder);
        }
        if (isDestroyed) EngineUtils.DestroyObject(root);
    }
}
