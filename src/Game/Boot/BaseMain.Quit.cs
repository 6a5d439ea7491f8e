/*
 * Shuts the game down when the application quits. OnApplicationQuit first takes the two per-frame
 * callbacks off the global loop, then runs a list of teardown steps in order, each through
 * Utils.PCall. The game's exit code comes first, and the asset system goes last.
 */
using System;
using Launcher;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx;
using NativeLua;
using UniSound;

namespace PlumeGame;

partial class BaseMain
{
    /// <summary>Each step runs, whatever becomes of the ones before it.</summary>
    public override void OnApplicationQuit()
    {
        using var place = new FunctionCallStackScope(0);
        using var kind = new BehaviourCallTypeGuard(BehaviourCallType.ApplicationQuit);
        ULogFile.Shared.instance.Log("OnApplicationQuit");
        // Passes the stored delegate with the order constant that belongs to it.
        EngineUtils.UnregisterGlobalUpdate(_finalUpdate, Order_Update);
        if (EngineUtils.UnregisterGlobalLateUpdate(_finalLateUpdate, Order_LateUpdate)) ULogFile.Shared.instance.Log("UnregisterGlobalLateUpdate: Main.FinalLateUpdate");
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
                // Outside the check above, so the global shaders are switched off even when no
                // shadow renderer exists.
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
            // One call per step keeps an exception from ending the loop.
            Utils.PCall(step);
        }
    }
}
