/*
 * Turns a place's name into the path of its scene file, opens that scene's bundle ahead of time,
 * and gets models through PrefabLoader. LevelExists and PreloadLevelAsync both resolve names with
 * GetLevelFullPath, so they agree on the regional or common scene. A preload ends in OnPreloaded,
 * which gives its handle back. Nothing here is remembered between calls.
 */
using System;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Localization;

namespace PlumeGame;

// Where places lie, and what stands in them.
partial class SceneLoader
{
    /// <summary>
    /// Needs its closing slash, as the name is appended straight after it.
    /// </summary>
    const string LevelRoot = "Assets/Scenes/output/";

    /// <summary>A region may have a place of its own.</summary>
    public static string GetLevelFullPath(string levelName)
    {
        var path = new TextBuilder();
        try
        {
            path.Append(LevelRoot);
            path.Append(levelName);
            path.Append('_');
            path.Append(Locale.curRegion.ToString());
            path.Append(AssetLoader.SceneExt);
            // With "Harbor" and a region that prints as "EU", Harbor_EU is tried first, then plain
            // Harbor. The plain path is returned unchecked.
            return AssetLoader.Exists(path.Text, null) ? path.ToString() : LevelRoot + levelName + AssetLoader.SceneExt;
        }
        finally
        {
            path.Dispose();
        }
    }

    /// <summary>
    /// Until ABMApi is loaded the answer is true for any name, so it proves nothing then.
    /// </summary>
    public static bool LevelExists(string levelName) => !ABMApi.loaded || ABMApi.Exists(GetLevelFullPath(levelName));

    /// <summary>Opens the place's bundle, so that the way there is short. False when that can't begin.</summary>
    internal static bool PreloadLevelAsync(string levelName)
    {
        try
        {
            string path = GetLevelFullPath(levelName);
            ULogFile.Shared.instance.Log("PreloadLevelAsync: {0}, ABMApi.loaded = {1}", path, ABMApi.loaded);
            if (!ABMApi.loaded) return false;
            // The path goes in twice: as what to load, and as the context that OnPreloaded logs.
            ID64 request = ABMApi.LoadAsync(path, OnPreloaded, path, null, AssetLoadFlag.None, new EnginePriority { threadPriority = ThreadPriority.Low });
            ULogFile.Shared.instance.Log(request != ID64.Zero ? "PreloadLevelAsync: {0} started!" : "PreloadLevelAsync: {0} failed!", path);
            // True means only that the load began; how it ended shows up in OnPreloaded's log.
            return request != ID64.Zero;
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return false;
        }
    }

    static void OnPreloaded(HandleRef<AssetObject> assets, object? path)
    {
        if (assets.IsNull()) ULogFile.Shared.instance.Log("LoadAsync failed: {0}", path);
        else ULogFile.Shared.instance.Log("LoadAsync succeeded: {0}, name = {1}, path = {2}", path, assets.refvalue?.loadPath ?? "??", assets.refvalue?.loadPath ?? "--");
        // The bundle stays open for a while.
        AssetObject.Delete(ref assets);
    }

    /// <summary>A model out of its pool, at once.</summary>
    public static ResHolder LoadModel(string prefabPath, Action<Transform>? postLoad, ModelLODLevel userLod, AssetLoadFlag flags, int assetUsageScopeMask)
    {
        // An empty path gives an empty holder, and postLoad is not called.
        if (string.IsNullOrEmpty(prefabPath)) return default;
        ResHolder loaded = PrefabLoader.LoadModelFromFile(prefabPath, AssetLoadOption.InstantiatePrefab, flags, assetUsageScopeMask);
        if (loaded) postLoad?.Invoke(loaded.go!.transform);
        return new ResHolder(ModelLODLevel.Default, loaded.go, loaded.prefabPath) { userLod = userLod };
    }

    /// <summary>A model out of its pool, which the callback gets when it is there.</summary>
    public static ResHolder LoadModelAsync(
        string prefabPath, Action<ResHolder, object?>? callback, object? asyncContext, Action<Transform>? postLoad, ModelLODLevel userLod,
        AssetLoadOption option, AssetLoadFlag flags, int assetUsageScopeMask, EnginePriority? priority = null)
    {
        // No request is made for an empty path, so the callback never comes.
        if (string.IsNullOrEmpty(prefabPath)) return default;
        ResHolder loaded = PrefabLoader.LoadModelFromFileAsync(prefabPath, callback, asyncContext, option, flags, assetUsageScopeMask, priority);
        // Runs only if the model is there already; a later one reaches the caller through the
        // callback.
        if (loaded) postLoad?.Invoke(loaded.go!.transform);
        // Unlike LoadModel, this keeps async and asyncGUID, which belong to the request.
        return new ResHolder(ModelLODLevel.Default, loaded.go, loaded.prefabPath, loaded.async, loaded.asyncGUID) { userLod = userLod };
    }
}
