using System;
using System.Threading;
using System.Threading.Tasks;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;

namespace Launcher;

public partial class BehaviourEntry
{
    const int CalledByEngine = 1, OnlineServicesTimeout = 30;

    const int QuitLimitMS = 5000;

    /// <summary>Who reports a pause. The game's own code may call the handler too; only the engine's word counts.</summary>
    static int _OnApplicationPause_CallFromType;

    // What the game's code may ask.

    /// <summary>All handlers are asked, and each must agree to a quit. One that fails does not.</summary>
    public static Func<bool>? onQuit;

    public static SimpleProgressUIBase.ElementMask PatchProgressUIElementMask(SimpleProgressUIBase.ElementMask mask) => mask;
    public static string GetAndroidMainResPkgPath() => Application.dataPath;

    /// <summary>Nothing has to be waited for; a task would have so many seconds.</summary>
    public static Task? StartOnlineServices(out int timeout)
    {
        timeout = OnlineServicesTimeout;
        return null;
    }

    void Update()
    {
        using (GlobalStatus.EnterBehaviourCallScope(BehaviourCallType.Update)) m_main?.Update();
        MainDispatcher.Step();
    }

    void LateUpdate()
    {
        using BehaviourCallTypeGuard kind = GlobalStatus.EnterBehaviourCallScope(BehaviourCallType.LateUpdate);
        m_main?.LateUpdate();
    }

    void OnApplicationPause(bool paused)
    {
        _OnApplicationPause_CallFromType = CalledByEngine;
        _OnApplicationPause(paused);
    }

    /// <summary>The game's clock stands still while the game is not shown.</summary>
    void _OnApplicationPause(bool paused)
    {
        if (_OnApplicationPause_CallFromType != CalledByEngine) return;
        using BehaviourCallTypeGuard kind = GlobalStatus.EnterBehaviourCallScope(BehaviourCallType.ApplicationPause);
        if (paused) Utils.PauseGlobalTimer();
        else Utils.ResumeGlobalTimer();
        ULogFile.Shared.instance.Log("[{0}] OnApplicationPause( {1} ): {2} global timer.", _OnApplicationPause_CallFromType, paused, paused ? "Pause" : "Resume");
        m_main?.OnApplicationPause(paused);
    }

    void OnDestroy()
    {
        using BehaviourCallTypeGuard kind = GlobalStatus.EnterBehaviourCallScope(BehaviourCallType.Destroy);
        m_main?.OnDestroy();
    }

    /// <summary>Immediate drawing costs a pass per frame; only developers get it.</summary>
    void SetupDebugGUI()
    {
        if (!debugEnabled) return;
        BehaviourCallback_OnGUI drawer = EngineUtils.RequireComponent<BehaviourCallback_OnGUI>(gameObject)!;
        drawer.onGUI.Set(OnGUI_);
    }

    void OnGUI_(GameObject owner) => m_main?.OnGUI();

    /// <summary>All have agreed; the end is near.</summary>
    public static bool isQuitting { get; private set; }

    /// <summary>Ends the game, unless a handler objects. Should the engine not get there in time, the process is ended.</summary>
    public static void Quit()
    {
        if (isQuitting) return;
        LocalPrefs.Save();
        bool isAgreed = true;
        foreach (Func<bool> handler in Delegate.EnumerateInvocationList(onQuit)) isAgreed &= Utils.PRCall(handler, false);
        if (!isAgreed) return;
        isQuitting = true;
        bool isKillWanted = Config.global.Get("exit_via_kill_proccess", false);
        ULogFile.Shared.instance.Log("Exit Application: kill = {0}", isKillWanted ? "true" : "false");
        new Thread(() =>
        {
            // The quit handlers, the saves and the log come first, also when the process is to be killed.
            Thread.Sleep(QuitLimitMS);
            if (isKillWanted) Application.Kill();
            Utils.PCall(Application.ForceCrash, CrashKind.Abort);
            Application.Exit();
        }) { Name = "QuitWatchdog", IsBackground = true }.Start();
        Application.Quit();
    }

    /// <summary>Each step runs, whatever becomes of the ones before it.</summary>
    void OnApplicationQuit()
    {
        using BehaviourCallTypeGuard kind = GlobalStatus.EnterBehaviourCallScope(BehaviourCallType.ApplicationQuit);
        GlobalStatus.appQuited = true;
        CollectGarbage();
        Utils.PCall(() => m_main?.OnApplicationQuit());
        CollectGarbage();
        Utils.PCall(MainDispatcher.Destroy);
        Utils.PCall(BehaviourSingletonSaver.DeleteAll);
        Utils.PCall(DetachRootChildren);
    }

    /// <summary>Finalisers hand what they hold to the main thread; they must run while there is somebody to take it.</summary>
    static void CollectGarbage()
    {
        GC.Collect();
        GC.WaitForPendingFinalizers();
    }

    static void DetachRootChildren()
    {
        Transform? root = Root.root;
        while (root != null && root.childCount > 0)
        {
            Transform child = root.GetChild(0);
            UDebug.Print($"Detach Root's child: {child.name}");
            child.SetParent(null, false);
        }
    }
}
