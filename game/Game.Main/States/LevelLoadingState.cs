using System;
using System.Collections.Generic;
using DBConfig;
using Morvek.Base;
using Morvek.GameManager;

namespace PlumeGame;

/// <summary>Stands between two places while the next one loads.</summary>
sealed class LevelLoadingState(IGameScene scene) : LevelLoadingStateBase(scene)
{
    sealed record Way(GameStateId To, Action? OnFinish);

    public static new void ExportAPIs()
    {
        API_ChangeState = ChangeState;
        API_GetRemainingDBLoadingTasks = AddTables;
    }

    static void AddTables(LoadingTask? task, List<(string, Func<bool>)> raw)
    {
        foreach ((string name, Func<bool> load) in DBLoadedItems.GetRemaining())
        {
            task?.Add(name, 1, _ => load() ? LoadingTask.State.Done : LoadingTask.State.Failed);
            raw.Add((name, load));
        }
    }

    public static new void ChangeState(GameStateId type, Action? onFinish) =>
        IGameSceneManagerAPI.Static.curScene?.ChangeToState(GameStateId.LevelLoading, new Way(type, onFinish), ReservedAction.Terminate);

    public override void OnEnter(StateCue cue)
    {
        if (cue.stateEnterArg is not Way way) return;
        gameScene.ChangeToState(way.To, null, ReservedAction.Terminate);
        way.OnFinish?.Invoke();
    }
}
