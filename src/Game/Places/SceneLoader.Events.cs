/*
 * Reacts to the engine's scene events and ties the record in s_currentSceneAssets to the life of
 * its scene. OnSceneLoaded marks the record as open when the paths match and creates a holder
 * object, whose destruction deletes the record; OnSceneUnloaded deletes a matching one that is
 * still there, then trims what the scene left behind. AttachSceneObjectToAsset adds memory
 * accounting to the same record while tracing is on.
 */
using System;
using Engine;
using Game;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx;
using ZUVovadar;

namespace PlumeGame;

// What happens when a scene comes or goes, whoever asked for it.
partial class SceneLoader
{
    const string RootName = "SceneRoot";

    /// <summary>The root object of a place that is open.</summary>
    public static GameObject? GetSceneRoot(string name)
    {
        Scene scene = SceneManager.GetSceneByName(name);
        // Null while the scene is not loaded, or when none of its top objects has that exact name.
        return scene.isLoaded ? Array.Find(scene.GetRootGameObjects(), static root => root.name == RootName) : null;
    }

    static void OnSceneLoaded(Scene scene, LoadSceneMode mode)
    {
        ULogFile.Shared.instance.Log("SceneManager.sceneLoaded: '{0}', mode: {1}", scene.path, mode);
        Utils.PCall(MaterialWarmupHelper.WarmupCurrentScene);
        if (s_currentSceneAssets.refvalue is not { } record) return;
        if (!IsOurs(record))
        {
            ULogFile.Shared.instance.LogError("Scene asset's owner bind error: {0}", scene.path);
            return;
        }
        // Only ever set here, so another scene that loads later with a different path does not
        // clear it.
        s_isCurrentOpen |= record.loadPath == scene.path;
        HoldWithScene(s_currentSceneAssets);
    }

    /// <summary>An object in the scene, whose end lets go of the scene's record.</summary>
    static void HoldWithScene(HandleRef<AssetObject> assets)
    {
        var holder = new GameObject("[SceneAsset]");
        holder.hideFlags |= HideFlags.NotEditable;
        holder.AddComponent<BehaviourCallback_AwakeDestroy>().onDestroy += destroyed =>
        {
            // A new object goes to the active scene, which need not be the one that was loaded;
            // the end of a holder elsewhere must not delete the record.
            if (assets.refvalue is not { } record || !IsOurs(record) || destroyed.scene.path != record.loadPath) return;
            AssetObject.Delete(ref assets);
        };
        // Has to follow AddComponent: the engine reports the destruction only of components whose
        // object was active once.
        holder.SetActive(false);
    }

    static void OnSceneUnloaded(Scene scene)
    {
        ULogFile.Shared.instance.Log("SceneManager.sceneUnloaded: '{0}'", scene.path);
        // Without s_isCurrentOpen, the end of an earlier scene with the same path would delete the
        // record of one that has yet to open.
        if (s_isCurrentOpen && s_currentSceneAssets.refvalue is { } record && IsOurs(record) && record.loadPath == scene.path) DeleteCurrent();
        GOU_CustomTag.TrimNullObjects();
        // Beside the frames: nobody shall wait for it.
        if (!Application.isEditor) GC.Collect(GC.MaxGeneration, GCCollectionMode.Forced, blocking: false);
        EngineObjectInstanceIDMapping.Sweep(DataCacheSweepLevel.Default);
    }

    static void OnActiveSceneChanged(Scene before, Scene now) => ULogFile.Shared.instance.Log("SceneManager.activeSceneChanged: '{0}' -> '{1}'", before.path, now.path);

    /// <summary>The record of an open place holds its root, and its memory counts among that of the assets.</summary>
    static void AttachSceneObjectToAsset(string name)
    {
        if (s_currentSceneAssets.IsNull() || !s_memoryTracingEnabled || GetSceneRoot(name) is not { } root || root.GetComponent<SceneObjectCache>() is not { } cache) return;
        Scene scene = SceneManager.GetSceneByName(name);
        string id = $"Runtime Level[{scene.buildIndex}]: '{scene.name}'";
        long size = cache.memory.lightProbes + cache.memory.staticBatchingMeshes + cache.memory.others;
        bool isAttached = AssetObject.PostAttachAsset(
            s_currentSceneAssets, root, typeof(AssetLoader.Level),
            static id =>
            {
                if (AssetMemoryRecordsManager.valid) AssetMemoryRecordsManager.sharedInstance!.DecRef(id as string);
            },
            id, withoutUnload: true);
        // Counted only when attached, because the callback above, which gets the same id, is what
        // takes the count back. A scene whose sizes add up to 0 is entered with 1.
        if (isAttached && AssetMemoryRecordsManager.valid) AssetMemoryRecordsManager.sharedInstance!.AddRef(id, root, AssetType.Level, Math.Max(1, size));
    }
}
