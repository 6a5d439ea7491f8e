/*
 * Ties the game to the engine's callbacks. Awake sets up the pools and their hooks, starts the
 * scene manager, runs OnEnter and its listeners, and registers two static callbacks that drive
 * asset loading. In a frame, Update and LateUpdate call the virtual hook, then the listeners, and
 * Update goes on to the scene manager. PostEnter and PostExit look after the main camera.
 * OnApplicationQuit unregisters the callbacks and tears the systems down in a fixed order.
 */
using System;
using Engine;
using Game;
using Launcher;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx;
using NativeLua;
using UniSound;
using ZUVovadar;

namespace PlumeGame;

/// <summary>The root game behaviour. It starts the game's scene manager, and has the first and the last word of every frame.</summary>
public class BaseMain : IBaseMain
{
    /// <summary>
    /// The two ends of the int range: no other callback can ask for a lower update order or a
    /// higher late-update order.
    /// </summary>
    public const int Order_Update = int.MinValue, Order_LateUpdate = int.MaxValue;

    const string CameraTemplate = "Default/System/Main Camera", CameraName = "Main Camera", CameraTag = "MainCamera";

    /// <summary>
    /// Kept in fields so that Awake and OnApplicationQuit hand over the same delegate objects.
    /// </summary>
    readonly Action _finalUpdate = FinalUpdate, _finalLateUpdate = FinalLateUpdate;

    /// <summary>
    /// Only stores the factory; an instance is made when API_CreateInstance is called.
    /// </summary>
    public static new void ExportAPIs() => API_CreateInstance = static () => new BaseMain();

    /// <summary>One camera for all places: their scenes have none.</summary>
    protected Transform? m_mainCamera;

    /// <summary>
    /// Read anew on each use, and null while there is no scene manager, hence the ?. at the calls.
    /// </summary>
    static IGameSceneManagerAPI? Scenes => IGameSceneManagerAPI.Static.sharedInstance;

    public override void Awake()
    {
        ULogFile.Shared.instance.Log("BaseMain.Awake");
        Utils.SaveMainThreadId();
        // OnDestroy takes this off again; the event would otherwise keep this object reachable and
        // go on calling it.
        Application.lowMemory += OnMemoryLow;
        using var kind = new BehaviourCallTypeGuard(BehaviourCallType.Awake);
        MemoryPoolSettings.Setup();
        GameObjectPool.Create();
        PrefabPool.onWarmup = MaterialWarmupHelper.WarmupPrefabPool;
        SpawnPool.onDestroyInstance = Setup.OnInstanceDestroyed;
        SpawnPool.onDestroyInstanceFinished = MaterialWarmupHelper.OnSpawnPoolInstanceDestroyFinished;
        PrefabPool.onSpawnInstance = Setup.OnEffectSpawned;
        // Added with += after the assignment above, which would wipe it out if the two lines
        // changed places.
        PrefabPool.onSpawnInstance += MarkSpawned;
        GOU_FrameActionSmoother.Ensure();
        FrameTimeStat.Create();
        // Comes before OnEnter, so that the game's own start code and its listeners find the scene
        // manager initialized.
        Scenes?.Initialize();
        OnEnter();
        onEnter?.Invoke();
        if (EngineUtils.RegisterGlobalUpdate(_finalUpdate, Order_Update)) ULogFile.Shared.instance.Log("RegisterGlobalUpdate: FinalUpdate");
        if (EngineUtils.RegisterGlobalLateUpdate(_finalLateUpdate, Order_LateUpdate)) ULogFile.Shared.instance.Log("RegisterGlobalLateUpdate: FinalLateUpdate");
        SceneManager.sceneLoaded += static (scene, mode) =>
        {
            // Scenes that are loaded on top of others are passed over.
            if (mode == LoadSceneMode.Single) OnNotifyLevelWasLoaded(scene.name, scene.buildIndex);
        };
    }

    public override void Update()
    {
        using var place = new FunctionCallStackScope(0);
        using var kind = new BehaviourCallTypeGuard(BehaviourCallType.Update);
        // The tuple below carries this value and the object into a static lambda, so the call
        // captures nothing and needs no closure each frame.
        float dt = Time.deltaTime;
        // What fails in the game's own step, or with a listener, keeps no state from its turn.
        Utils.PCall(static call => call.main.OnUpdate(call.dt), (main: this, dt));
        Utils.PCall(onUpdate, dt);
        Scenes?.Update(dt);
    }

    public override void LateUpdate()
    {
        using var place = new FunctionCallStackScope(0);
        Utils.PCall(static main => main.OnLateUpdate(), this);
        Utils.PCall(onLateUpdate);
    }

    public override void OnGUI() { }

    public override void OnApplicationPause(bool status)
    {
        using var place = new FunctionCallStackScope(0);
        // One try covers both calls: if OnPause throws, the listeners are skipped, but the scene
        // manager below still hears of the change.
        try
        {
            OnPause(status);
            onPause?.Invoke(status);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
        }
        Scenes?.OnApplicationPause(status);
    }

    public override void OnDestroy()
    {
        using var kind = new BehaviourCallTypeGuard(BehaviourCallType.Destroy);
        Application.lowMemory -= OnMemoryLow;
        ULogFile.Shared.instance.Log("{0}.OnDestroy", GetType().Name);
    }

    // For the game-logic module.
    public virtual void OnEnter() { }
    /// <summary>
    /// The first teardown step of OnApplicationQuit, so pools, Lua and assets have not been torn
    /// down by it yet.
    /// </summary>
    public virtual void OnExit() { }
    public virtual void OnUpdate(float dt) { }
    public virtual void OnLateUpdate() { }

    /// <summary>A page in the background must not take much.</summary>
    public virtual void OnPause(bool pause)
    {
        // Acts only on the way into the background; on resuming, pause is false and nothing
        // happens.
        if (pause && EngineUtils.buildPlatform == BuildPlatform.WebGL) AssetMemoryProfilerMethods.FullGC(true);
    }

    public static void OnNotifyLevelWasLoaded(string loadedLevelName, int index) { }

    static void FinalUpdate()
    {
        using var place = new FunctionCallStackScope(0);
        using var kind = new BehaviourCallTypeGuard(BehaviourCallType.Update);
        Utils.PCall(AssetLoaderUpdater.Update);
    }

    static void FinalLateUpdate()
    {
        using var place = new FunctionCallStackScope(0);
        using var kind = new BehaviourCallTypeGuard(BehaviourCallType.LateUpdate);
        Utils.PCall(AssetLoaderUpdater.LateUpdate);
    }

    public override void PostEnter()
    {
        // Without a template, or with one that has no Camera, m_mainCamera stays as it was and no
        // object is made.
        if (Resources.Load<GameObject>(CameraTemplate) is not { } template || template.GetComponent<Camera>() == null) return;
        GameObject made = EngineObject.Instantiate(template);
        EngineUtils.RequireComponent<GOU_CustomTag>(made)!.customTag = CameraTag;
        made.name = CameraName;
        EngineObject.DontDestroyOnLoad(made);
        m_mainCamera = made.transform;
        // Counts down because each detach shortens the child list. Counting up with three children
        // would move the first, then the third, and miss the second.
        for (int i = m_mainCamera.childCount - 1; i >= 0; i--)
        {
            Transform child = m_mainCamera.GetChild(i);
            child.SetParentAndReset(null);
            EngineObject.DontDestroyOnLoad(child.gameObject);
        }
    }

    public override void PostExit()
    {
        // PostEnter may have made no camera, so the field can be null here.
        if (m_mainCamera != null) EngineObject.Destroy(m_mainCamera.gameObject);
        m_mainCamera = null;
    }

    /// <summary>While the game still starts, what it has loaded is what it needs.</summary>
    void OnMemoryLow()
    {
        using var place = new FunctionCallStackScope(0);
        ULogFile.Shared.instance.Log("OnMemoryLow: Application has received a low memory warning!");
        if (!StartupStateAPI.done) return;
        AssetMemoryProfilerMethods.FullGC(true);
        // The pattern names the Lua main thread and tests it in one go; 0 means that there is none
        // to collect for.
        if (LuaTasker.GetLuaMainThread() is var L and not 0) LuaTinker.GC(L, LuaTinker.LUA_GC.Collect, 0);
        // Needed only when the flag says that FullGC leaves unused assets alone.
        if (!AssetMemoryProfilerMethods.enableUnloadUnusedAssetsInFullGC) ABMApi.UnloadUnusedAssets();
    }

    public static void ReportMemoryStat() => AssetMemoryProfilerMethods.ReportMemoryStat();

    /// <summary>While assets are traced: what has no component of its own that knows of pools gets one that notes who took it and gave it back.</summary>
    static void MarkSpawned(PrefabPool pool, Transform instance, bool isSpawned)
    {
        // The flags come before the component search, so a spawn costs next to nothing while
        // tracing is off.
        if (!isSpawned || !UDebug.enabled || !AssetObject.debugTracing || instance == null) return;
        using GlobalBuffer<ISpawnable> known = GlobalBuffer<ISpawnable>.Get();
        instance.GetComponents(known);
        // SpawnableObject is in the list itself, so an instance that is spawned again does not get
        // a second one.
        if (!known.Exists(static part => part is VFXBase or ModelInfoCache or SpawnableObject)) instance.gameObject.AddComponent<SpawnableObject>();
    }

    /// <summary>Each step runs, whatever becomes of the ones before it.</summary>
    public override void OnApplicationQuit()
    {
        using var place = new FunctionCallStackScope(0);
        using var kind = new BehaviourCallTypeGuard(BehaviourCallType.ApplicationQuit);
        ULogFile.Shared.instance.Log("OnApplicationQuit");
        // Both callbacks go first, so that the loader is not driven while the steps below take it
        // down.
        EngineUtils.UnregisterGlobalUpdate(_finalUpdate, Order_Update);
        if (EngineUtils.UnregisterGlobalLateUpdate(_finalLateUpdate, Order_LateUpdate))
            ULogFile.Shared.instance.Log("UnregisterGlobalLateUpdate: Main.FinalLateUpdate");
        // The order matters: exit code runs while the systems still exist, the pools go before the
        // asset manager whose records they hold, and loading is stopped before that manager is
        // destroyed.
        foreach (Action step in (ReadOnlySpan<Action>)
        [
            OnExit,
            () => onExit?.Invoke(),
            static () => Scenes?.OnApplicationQuit(),
            static () =>
            {
                if (Network.Networker.valid) Network.Networker.sharedInstance!.Disconnect(notify: false, clearConnectionInfo: true);
            },
            static () =>
            {
                if (ShadowRenderer.valid) ShadowRenderer.Destroy();
                ShadowRenderer.DisableGlobalShaders();
            },
            GameObjectPool.CleanBeforeDestroy,
            VFXParticleSystemPool.Destroy,
            GameObjectPool.Destroy,
            UniSoundSetup.Close,
            FrameTimeStat.Destroy,
            LuaStartup.Uninitialize,
            AssetLoader.StopAllLoading,
            AssetManager.Destroy,
            ABMApi.Destroy,
            StreamingAssetsPackage.Close,
        ])
        {
            Utils.PCall(step);
        }
    }
}
