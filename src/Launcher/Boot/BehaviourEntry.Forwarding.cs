using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Launcher;

public sealed partial class BehaviourEntry
{
    static bool _isPauseFromEngine;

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
        _isPauseFromEngine = true;
        _OnApplicationPause(paused);
    }

    /// <summary>The game's clock stands still while the game is not shown.</summary>
    void _OnApplicationPause(bool paused)
    {
        if (!_isPauseFromEngine) return;
        using BehaviourCallTypeGuard kind = GlobalStatus.EnterBehaviourCallScope(BehaviourCallType.ApplicationPause);
        if (paused) Utils.PauseGlobalTimer();
        else Utils.ResumeGlobalTimer();
        ULogFile.Shared.instance.Log("OnApplicationPause( {0} ): {1} global timer.", paused, paused ? "Pause" : "Resume");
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
