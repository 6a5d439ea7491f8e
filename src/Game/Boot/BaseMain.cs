using System;
using Engine;
using Game;
using Morvek.Base;
using Morvek.Core;
using ZUVovadar;

namespace PlumeGame;

/// <summary>The root game behaviour. It starts the game's scene manager, and has the first and the last word of every frame.</summary>
public partial class BaseMain : IBaseMain
{
    public const int Order_Update = int.MinValue, Order_LateUpdate = int.MaxValue;

    readonly Action _finalUpdate = FinalUpdate, _finalLateUpdate = FinalLateUpdate;

    public static new void ExportAPIs() => API_CreateInstance = static () => new BaseMain();

    static IGameSceneManagerAPI? Scenes => IGameSceneManagerAPI.Static.sharedInstance;

    public override void Awake()
    {
        ULogFile.Shared.instance.Log("BaseMain.Awake");
        Utils.SaveMainThreadId();
        Application.lowMemory += OnMemoryLow;
        using var kind = new BehaviourCallTypeGuard(BehaviourCallType.Awake);
        MemoryPoolSettings.Setup();
        GameObjectPool.Create();
        PrefabPool.onWarmup = MaterialWarmupHelper.WarmupPrefabPool;
        SpawnPool.onDestroyInstance = Setup.OnInstanceDestroyed;
        SpawnPool.onDestroyInstanceFinished = MaterialWarmupHelper.OnSpawnPoolInstanceDestroyFinished;
        PrefabPool.onSpawnInstance = Setup.OnEffectSpawned;
        PrefabPool.onSpawnInstance += MarkSpawned;
        GOU_FrameActionSmoother.Ensure();
        FrameTimeStat.Create();
        Scenes?.Initialize();
        OnEnter();
        onEnter?.Invoke();
        if (EngineUtils.RegisterGlobalUpdate(_finalUpdate, Order_Update)) ULogFile.Shared.instance.Log("RegisterGlobalUpdate: FinalUpdate");
        if (EngineUtils.RegisterGlobalLateUpdate(_finalLateUpdate, Order_LateUpdate)) ULogFile.Shared.instance.Log("RegisterGlobalLateUpdate: FinalLateUpdate");
        SceneManager.sceneLoaded += static (scene, mode) =>
        {
            if (mode == LoadSceneMode.Single) OnNotifyLevelWasLoaded(scene.name, scene.buildIndex);
        };
    }

    public override void Update()
    {
        using var place = new FunctionCallStackScope(0);
        using var kind = new BehaviourCallTypeGuard(BehaviourCallType.Update);
        float dt = Time.deltaTime;
        OnUpdate(dt);
        onUpdate?.Invoke(dt);
        Scenes?.Update(dt);
    }

    public override void LateUpdate()
    {
        using var place = new FunctionCallStackScope(0);
        OnLateUpdate();
        onLateUpdate?.Invoke();
    }

    public override void OnGUI() { }

    public override void OnApplicationPause(bool status)
    {
        using var place = new FunctionCallStackScope(0);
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
    public virtual void OnExit() { }
    public virtual void OnUpdate(float dt) { }
    public virtual void OnLateUpdate() { }

    /// <summary>A page in the background must not take much.</summary>
    public virtual void OnPause(bool pause)
    {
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
}
