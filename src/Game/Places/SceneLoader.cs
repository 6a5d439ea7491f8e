using System;
using System.Collections.Generic;
using System.IO;
using Engine;
using Game;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx;
using Morvek.Localization;
using NativeLua;
using ZUVovadar;

namespace PlumeGame;

/// <summary>
/// Opens the places of the game. The record that holds a place's bundle is the loader's while the place is open, and goes with it. Main thread.
/// </summary>
public static class SceneLoader
{
    const float DefaultAsyncLoadingTimeout = 60, PollingSeconds = DefaultAsyncLoadingTimeout + 5;
    const string EmptyScene = "Off", LevelRoot = "Assets/Scenes/output/", RootName = "SceneRoot";

    /// <summary>The direction of the light in a place without a sun.</summary>
    static readonly Vector3 s_usualLight = new(0.70710677f, -0.70710677f, 0);

    static readonly string s_assetOwner = nameof(SceneLoader);
    static readonly Func<object> s_getAssetOwner = static () => s_assetOwner;
    static readonly Func<AsyncOperation, string, ID64, bool> s_isOpen = IsOpen;
    static readonly Func<ID64, string, bool> s_giveUp = GiveUp;
    static bool s_inited, s_memoryTracingEnabled = true;
    static HandleRef<AssetObject> s_currentSceneAssets;
    /// <summary>
    /// Whether the record's scene has been loaded. Until then, a scene with the same path that is unloaded is an older one, and the record stays.
    /// </summary>
    static bool s_isCurrentOpen;
    /// <summary>The scenes that were asked for and are not open yet, in their order. The record is that of the last one.</summary>
    static readonly List<string> s_awaited = [];

    public static void ExportAPIs(Dataset? exports)
    {
        if (exports == null) return;
        exports.Set("API_get_assetOwner", s_getAssetOwner);
        exports.Set<Func<string, string>>("API_GetLevelFullPath", GetLevelFullPath);
        exports.Set<Func<string, bool>>("API_LevelExists", LevelExists);
        exports.Set<Action>("API_CloseScene", CloseScene);
        exports.Set<Action<string, HandleRef<AssetObject>>>("API_LoadScene", LoadScene);
        exports.Set<Func<string, HandleRef<AssetObject>, AsyncOperation?>>("API_LoadSceneAsync", LoadSceneAsync);
    }

    public static object assetOwner => s_assetOwner;

    /// <summary>Path of the place whose record is held.</summary>
    public static string current => s_currentSceneAssets.refvalue?.loadPath ?? "";

    /// <summary>Whether the memory that places take is recorded.</summary>
    public static bool memoryTracingEnabled
    {
        get => s_memoryTracingEnabled;
        set
        {
            if (s_memoryTracingEnabled == value) return;
            s_memoryTracingEnabled = value;
            ULogFile.Shared.instance.Log("SceneLoader.memoryTracingEnabled: {0}", value);
        }
    }

    /// <summary>Once, at the start: from then on it hears of every scene.</summary>
    public static void Setup()
    {
        if (s_inited) return;
        s_inited = true;
        SceneManager.sceneLoaded += OnSceneLoaded;
        SceneManager.sceneUnloaded += OnSceneUnloaded;
        SceneManager.activeSceneChanged += OnActiveSceneChanged;
    }

    /// <param name="assets">The record that holds the place's bundle. It is the loader's from now on, and goes with the place.</param>
    public static void LoadScene(string name, HandleRef<AssetObject> assets)
    {
        TakeOver(assets, nameof(LoadScene));
        ULogFile.Shared.instance.Log("SceneManager.LoadScene: {0}", name);
        s_awaited.Add(name);
        SceneManager.LoadScene(name);
        DeferredActionQueue.PostAction(AttachSceneObjectToAsset, name, 1, DeferredActionQueue.UpdateType.LateUpdate);
    }

    /// <summary>Null when the engine does not know the scene.</summary>
    public static AsyncOperation? LoadSceneAsync(string name, HandleRef<AssetObject> assets)
    {
        TakeOver(assets, nameof(LoadSceneAsync));
        ULogFile.Shared.instance.Log("SceneManager.LoadSceneAsync: {0}", name);
        if (SceneManager.LoadSceneAsync(name) is not { } loading)
        {
            ULogFile.Shared.instance.LogError("SceneManager.LoadSceneAsync( '{0}' ) failed!", name);
            return null;
        }
        s_awaited.Add(name);
        AsyncOperationRecorder.Add(loading, EnginePriority.current);
        ID64 timeout = DeferredActionQueue.GenAsyncID();
        ID64 polling = DeferredActionQueue.PostTask(
            s_isOpen, loading, name, timeout,
            PollingSeconds, 0, DeferredActionQueue.UpdateType.PreUpdate, DeferredActionQueue.TimeType.ScaledTime);
        DeferredActionQueue.SetNextActionId(timeout);
        DeferredActionQueue.PostTask(
            s_giveUp, polling, name,
            0, DefaultAsyncLoadingTimeout, DeferredActionQueue.UpdateType.LateUpdate, DeferredActionQueue.TimeType.ScaledTime);
        return loading;
    }

    /// <summary>Leaves the place; nothing is open then.</summary>
    public static void CloseScene()
    {
        if (SceneManager.GetActiveScene().name != EmptyScene)
        {
            ULogFile.Shared.instance.Log("SceneManager.LoadScene: Off");
            SceneManager.LoadScene(EmptyScene);
        }
        LetGo(nameof(CloseScene));
    }

    static void TakeOver(HandleRef<AssetObject> assets, string caller)
    {
        LetGo(caller);
        s_currentSceneAssets = assets;
        s_currentSceneAssets.refvalue?.SetOwner(AssetObject.Owner.Scope_Custom, s_assetOwner);
    }

    static void LetGo(string caller)
    {
        if (s_currentSceneAssets.refvalue is { } record)
        {
            UDebug.Ensure(IsOurs(record), "The record of the open place belongs to somebody else.", caller);
            record.SetOwner(AssetObject.Owner.Scope_Reset, null);
        }
        DeleteCurrent();
    }

    static void DeleteCurrent()
    {
        AssetObject.Delete(ref s_currentSceneAssets);
        s_isCurrentOpen = false;
    }

    static bool IsOurs(AssetObject record) => record.IsOwnedBy(AssetObject.Owner.Scope_Custom, s_assetOwner);

    static bool IsOpen(AsyncOperation loading, string name, ID64 timeout)
    {
        if (!loading.isDone) return false;
        ULogFile.Shared.instance.Log("SceneManager.LoadSceneAsync( '{0}' ) done.", name);
        DeferredActionQueue.Cancel(timeout);
        AttachSceneObjectToAsset(name);
        return true;
    }

    static bool GiveUp(ID64 polling, string name)
    {
        if (DeferredActionQueue.IsAlive(polling) != true) return true;
        ULogFile.Shared.instance.LogError("SceneManager.LoadSceneAsync( '{0}' ) timeout!", name);
        DeferredActionQueue.Cancel(polling);
        return true;
    }

    // Where places lie, and what stands in them.

    /// <summary>Prefers the scene of the player's region, if there is one.</summary>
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
            return AssetLoader.Exists(path.Text, null) ? path.ToString() : LevelRoot + levelName + AssetLoader.SceneExt;
        }
        finally
        {
            path.Dispose();
        }
    }

    public static bool LevelExists(string levelName) => !ABMApi.loaded || ABMApi.Exists(GetLevelFullPath(levelName));

    /// <summary>Loads the place's bundle ahead, so that the place opens faster. False when the load can't start.</summary>
    internal static bool PreloadLevelAsync(string levelName)
    {
        try
        {
            string path = GetLevelFullPath(levelName);
            ULogFile.Shared.instance.Log("PreloadLevelAsync: {0}, ABMApi.loaded = {1}", path, ABMApi.loaded);
            if (!ABMApi.loaded) return false;
            ID64 request = ABMApi.LoadAsync(path, OnPreloaded, path, null, AssetLoadFlag.None, new EnginePriority { threadPriority = ThreadPriority.Low });
            ULogFile.Shared.instance.Log(request != ID64.Zero ? "PreloadLevelAsync: {0} started!" : "PreloadLevelAsync: {0} failed!", path);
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
        else
            ULogFile.Shared.instance.Log(
                "LoadAsync succeeded: {0}, name = {1}, path = {2}", path, assets.refvalue?.loadPath ?? "??", assets.refvalue?.loadPath ?? "--");
        // The bundle stays open for a while.
        AssetObject.Delete(ref assets);
    }

    /// <summary>Takes a model out of its pool, and loads it first if need be.</summary>
    public static ResHolder LoadModel(string prefabPath, Action<Transform>? postLoad, ModelLODLevel userLod, AssetLoadFlag flags, int assetUsageScopeMask)
    {
        if (string.IsNullOrEmpty(prefabPath)) return default;
        ResHolder loaded = PrefabLoader.LoadModelFromFile(prefabPath, AssetLoadOption.InstantiatePrefab, flags, assetUsageScopeMask);
        if (loaded) postLoad?.Invoke(loaded.go!.transform);
        return new ResHolder(ModelLODLevel.Default, loaded.go, loaded.prefabPath) { userLod = userLod };
    }

    /// <summary>Like <see cref="LoadModel"/>, but loads in the background; the callback gets the model.</summary>
    public static ResHolder LoadModelAsync(
        string prefabPath, Action<ResHolder, object?>? callback, object? asyncContext, Action<Transform>? postLoad, ModelLODLevel userLod,
        AssetLoadOption option, AssetLoadFlag flags, int assetUsageScopeMask, EnginePriority? priority = null)
    {
        if (string.IsNullOrEmpty(prefabPath)) return default;
        ResHolder loaded = PrefabLoader.LoadModelFromFileAsync(prefabPath, callback, asyncContext, option, flags, assetUsageScopeMask, priority);
        if (loaded) postLoad?.Invoke(loaded.go!.transform);
        return new ResHolder(ModelLODLevel.Default, loaded.go, loaded.prefabPath, loaded.async, loaded.asyncGUID) { userLod = userLod };
    }

    // What happens when a scene comes or goes, whoever asked for it.

    /// <summary>The root object of a place that is open, by the name of the place or of its scene, which may be that of a region.</summary>
    public static GameObject? GetSceneRoot(string name)
    {
        Scene scene = SceneManager.GetSceneByName(name);
        if (!scene.isLoaded) scene = SceneManager.GetSceneByName(Path.GetFileNameWithoutExtension(GetLevelFullPath(name)));
        return scene.isLoaded ? Array.Find(scene.GetRootGameObjects(), static root => root.name == RootName) : null;
    }

    static void OnSceneLoaded(Scene scene, LoadSceneMode mode)
    {
        ULogFile.Shared.instance.Log("SceneManager.sceneLoaded: '{0}', mode: {1}", scene.path, mode);
        Utils.PCall(MaterialWarmupHelper.WarmupCurrentScene);
        bool isLast = IsLast(scene.name);
        if (s_currentSceneAssets.refvalue is not { } record) return;
        if (!IsOurs(record))
        {
            ULogFile.Shared.instance.LogError("Scene asset's owner bind error: {0}", scene.path);
            return;
        }
        // The same place may have been asked for before: the record's own scene is still to come then.
        if (!isLast) return;
        s_isCurrentOpen |= record.loadPath == scene.path;
        HoldWithScene(s_currentSceneAssets);
    }

    /// <summary>Whether no other scene is to follow this one, which has opened now.</summary>
    static bool IsLast(string name)
    {
        // They open in their order: those before it did not open at all.
        s_awaited.RemoveRange(0, s_awaited.IndexOf(name) + 1);
        return s_awaited.Count == 0;
    }

    /// <summary>Adds an object to the scene that releases the scene's record when it is destroyed with it.</summary>
    static void HoldWithScene(HandleRef<AssetObject> assets)
    {
        var holder = new GameObject("[SceneAsset]");
        holder.hideFlags |= HideFlags.NotEditable;
        holder.AddComponent<BehaviourCallback_AwakeDestroy>().onDestroy += destroyed =>
        {
            if (assets.refvalue is not { } record || !IsOurs(record) || destroyed.scene.path != record.loadPath) return;
            AssetObject.Delete(ref assets);
        };
        holder.SetActive(false);
    }

    static void OnSceneUnloaded(Scene scene)
    {
        ULogFile.Shared.instance.Log("SceneManager.sceneUnloaded: '{0}'", scene.path);
        if (s_isCurrentOpen && s_currentSceneAssets.refvalue is { } record && IsOurs(record) && record.loadPath == scene.path) DeleteCurrent();
        GOU_CustomTag.TrimNullObjects();
        CollectScriptValues();
        // In the background, so that no frame waits for the collection.
        if (!Application.isEditor) GC.Collect(GC.MaxGeneration, GCCollectionMode.Forced, blocking: false);
        EngineObjectInstanceIDMapping.Sweep(DataCacheSweepLevel.Default);
    }

    /// <summary>Scripts hold each object that they have touched, and with it the whole place, until Lua collects it.</summary>
    static void CollectScriptValues()
    {
        if (LuaTasker.GetLuaMainThread() is var L and not 0) LuaDLL.lua_gc(L, LuaDLL.LUA_GCCOLLECT, 0);
    }

    static void OnActiveSceneChanged(Scene before, Scene now) =>
        ULogFile.Shared.instance.Log("SceneManager.activeSceneChanged: '{0}' -> '{1}'", before.path, now.path);

    /// <summary>The record of an open place holds its root, and its memory counts among that of the assets.</summary>
    static void AttachSceneObjectToAsset(string name)
    {
        if (s_currentSceneAssets.IsNull() || !s_memoryTracingEnabled || GetSceneRoot(name) is not { } root
            || root.GetComponent<SceneObjectCache>() is not { } cache)
            return;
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
        if (isAttached && AssetMemoryRecordsManager.valid) AssetMemoryRecordsManager.sharedInstance!.AddRef(id, root, AssetType.Level, Math.Max(1, size));
    }

    /// <summary>Has the shadows of models fall as the light of the open place does.</summary>
    public static void SetupShadowRenderer()
    {
        if (ShadowRenderer.sharedInstance is not { } shadows) return;
        shadows.ResetCullingDistance();
        shadows.ResetProjectDirection();
        shadows.RefreshShaderKeywords();
        Light? sun = Array.Find(EngineObject.FindObjectsOfType<Light>(), static light => light.type == LightType.Directional);
        Vector3 direction = sun != null ? sun.transform.forward : s_usualLight;
        if (sun != null)
        {
            ULogFile.Shared.instance.Log("Light for ShadowRenderer: direction = {0}", direction);
            Mark(sun.gameObject);
        }
        shadows.UpdateProjectDirection(direction, sun != null ? sun.transform : null);
        if (shadows.enabled)
        {
            foreach (SceneObjectCache cache in SceneObjectCache.sharedInstances) cache.ActiveShadowReceivers(true);
        }
        shadows.RefreshInstancedShadowReceivers(shadows.enabled);
    }

    /// <summary>Tags the light, so that another one with the tag replaces it while that one is active.</summary>
    static void Mark(GameObject sun)
    {
        if (sun.TryGetComponent(out GOU_CustomTag? _)) return;
        sun.AddComponent<GOU_CustomTag>().customTag = "Light_Scene";
        EngineUtils.RequireComponent<GOU_GameObjectMutex>(sun);
    }
}
