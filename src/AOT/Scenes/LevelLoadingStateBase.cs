using System;
using System.Collections.Generic;
using Morvek.Base;
using Morvek.GameManager;

namespace PlumeGame;

/// <summary>The state between two places of the game, and the way for the layers below to ask for it.</summary>
public class LevelLoadingStateBase(IGameScene mgr) : GameStateBase(mgr, GameStateId.LevelLoading)
{
    public static Action<LoadingTask?, List<(string, Func<bool>)>>? API_GetRemainingDBLoadingTasks;
    public static Action<GameStateId, Action?>? API_ChangeState;

    static LevelLoadingStateBase() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs() =>
        Facade.Bind(typeof(LevelLoadingStateBase), "PlumeGame.LevelLoadingState", AssemblyID.Game_Main, AssemblyID.Assembly_Host);

    /// <summary>Adds what is left to read of the configuration tables, as steps and as tests whether each is done.</summary>
    public static void GetRemainingDBLoadingTasks(LoadingTask? taskList, List<(string, Func<bool>)> rawTaskList) =>
        API_GetRemainingDBLoadingTasks?.Invoke(taskList, rawTaskList);

    /// <summary>Loads what the state needs and changes to it.</summary>
    public static void ChangeState(GameStateId type, Action? onFinish) => API_ChangeState?.Invoke(type, onFinish);
}
