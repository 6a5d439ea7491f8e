using System.Threading.Tasks;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Launcher;

public partial class BehaviourEntry
{
    const int CalledByEngine = 1, OnlineServicesTimeout = 30;

    /// <summary>Who reports a pause. The game's own code may call the handler too; only the engine's word counts.</summary>
    static int _OnApplicationPause_CallFromType;

    // What the game's code may ask.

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
}
