using System;
using System.Collections.Generic;
using Engine;
using Launcher;
using Morvek.Base;
using Morvek.Core;
using Morvek.GameManager;
using Morvek.Modules.PatchSystem;

namespace PlumeGame;

/// <summary>Brings the game's data up to date before anything of it is used. The game goes on whatever comes of it.</summary>
sealed class AssetsTransitionState(IGameScene scene) : GameStateBase(scene, GameStateId.AssetsTransition)
{
    /// <summary>The patch system looks but once a second whether its work is done, and before it lets each of its texts stand as long.</summary>
    const float UsualWait = 1, ShortWait = 0.1f;

    PatchSystem? _patch;
    PatchScreen _screen = null!;
    bool _isValidation, _isOver;

    public override void OnEnter(StateCue cue)
    {
        WebGameProgressorAPI.Post(GAPoints.Event.AssetsTransitionState);
        // This call also tells the patch system where the list of versions lies.
        IDefaultResources.Static.GetRemoteVersioningURL();
        DataErrors.Settle(isLast: false);
        _isValidation = LocalPrefs.GetInt(PatchSystem.PrefsKey_PatchSystem_SelfValidation) != 0;
        _screen = new PatchScreen();
        _patch = new GameObject("[PatchSystem]").AddComponent<PatchSystem>()!;
        Root.coro!.RunCoroutine(Run(_patch.StartTask(_screen.Slots)), RoutineSegment.Update);
    }

    public override bool OnUpdate(float deltaTime)
    {
        if (!_isOver) return true;
        _isOver = false;
        StartClock.Mark("the look for an update");
        EngineAPIWrapperBase.RuntimePrefsAPI.Set("CURRENT_ASSETS_VERSION", _screen.Version);
        bool isDone = _isValidation || _patch!.status == PatchSystem.Status.Successed;
        // This happens once: the new start finds the data up to date, and no validation is asked for any more.
        if (isDone && _screen.NeedsRestart && EngineAPIWrapperBase.ApplicationAPI.Reboot(false)) return true;
        if (_screen.HasChanged) SignedDigests.Reload();
        gameScene.ChangeToState(GameStateId.Startup, null, ReservedAction.Terminate);
        return true;
    }

    public override void OnLeave(StateCue cue)
    {
        if (_patch != null) EngineObject.Destroy(_patch.gameObject);
        _patch = null;
    }

    /// <summary>An exception ends the patch system's routine, but not the game.</summary>
    IEnumerator<float> Run(IEnumerator<float> task)
    {
        try
        {
            // Most updates are small, and over sooner.
            while (task.MoveNext()) yield return task.Current <= UsualWait ? MathF.Min(task.Current, ShortWait) : task.Current;
        }
        finally
        {
            task.Dispose();
            _isOver = true;
        }
    }
}
