using System;
using System.Collections.Generic;
using DBConfig;
using Engine;
using Game.UI;
using Morvek.Base;
using Morvek.Core;
using Morvek.GameManager;

namespace PlumeGame;

/// <summary>Stands between two places: the curtain falls, the next place opens behind it, and its state begins.</summary>
sealed class LevelLoadingState(IGameScene scene) : LevelLoadingStateBase(scene)
{
    /// <summary>After these the player leaves the place also in sight: the curtain's template may not have loaded.</summary>
    const int MostFramesToWait = 120;
    /// <summary>Bytes that the bundles of a place take on the disk when they are taken out of the package.</summary>
    const long RoomForPlaces = 16 << 20;

    sealed record Way(GameStateId To, object? Argument, Action? OnFinish);

    /// <summary>Where the player is to go, from the call of <see cref="Go"/> to the arrival. Another call can change it meanwhile.</summary>
    static Way? s_wanted;

    /// <summary>The way whose place is being opened.</summary>
    Way? _way;
    LoadingTask _task = new();
    /// <summary>What tries again, while the player is asked whether to.</summary>
    Action? _retry;
    EngineUtils.BackgroundLoadingPriority.Key _haste;

    /// <summary>True as soon as somebody has asked for another place.</summary>
    internal static bool IsUnderWay => s_wanted != null;

    public static new void ExportAPIs()
    {
        API_ChangeState = static (type, onFinish) => Go(type, null, onFinish);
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

    /// <summary>The present state goes on until the curtain hides it. All who asked hear of the arrival, wherever it is.</summary>
    internal static void Go(GameStateId to, object? argument = null, Action? onFinish = null)
    {
        Way? before = s_wanted;
        onFinish = before?.OnFinish + onFinish;
        // Who has to sign in again may stand at the way out of a place, but does not get through there.
        s_wanted = before?.To == GameStateId.Login && to != GameStateId.Login ? before with { OnFinish = onFinish } : new Way(to, argument, onFinish);
        if (before == null) Root.coro!.RunCoroutine(Leave(), RoutineSegment.Update);
    }

    static IEnumerator<float> Leave()
    {
        // The last way may just have ended, and its place not have begun yet.
        while (IGameSceneManagerAPI.Static.curStateId == GameStateId.LevelLoading) yield return 0;
        for (int i = 0; i < MostFramesToWait; i++)
        {
            Curtain.Lower(GameRules.Own.TitleOf(s_wanted!.To));
            if (Curtain.IsDown) break;
            yield return 0;
        }
        IGameSceneManagerAPI.Static.curScene?.ChangeToState(GameStateId.LevelLoading, null, ReservedAction.Terminate);
    }

    /// <summary>Loading gets more time of each frame: behind the curtain nobody sees that frames are slow.</summary>
    public override void OnEnter(StateCue cue) =>
        (_haste, _) = EngineUtils.BackgroundLoadingPriority.Push(ThreadPriority.High, EngineUtils.BackgroundLoadingPriority.Mode.Replace);

    public override void OnLeave(StateCue cue) => _haste.Dispose();

    public override bool OnUpdate(float deltaTime)
    {
        if (s_wanted is not { } way) return true;
        _task.Tick();
        if (_task.state == LoadingTask.State.Loading) return true;
        if (way.To != _way?.To)
        {
            // A place that had begun to open is open now, or its question has no meaning any more; another one follows it.
            if (_retry != null) GameWindows.Find<ConfirmWindow>()?.Withdraw(_retry);
            (_way, _task, _retry) = (way, MakeTask(way.To), null);
            return true;
        }
        if (_task.state == LoadingTask.State.Failed)
        {
            if (_retry == null) AskToTryAgain(way);
            return true;
        }
        _way = s_wanted = null;
        gameScene.ChangeToState(way.To, way.Argument, ReservedAction.Terminate);
        way.OnFinish?.Invoke();
        return true;
    }

    /// <summary>Who comes from the login has no place to go back to, and can only try again.</summary>
    void AskToTryAgain(Way way)
    {
        _retry = () => End(way.To);
        ULogFile.Shared.instance.LogError("The place '{0}' did not open.", GameRules.Own.SceneOf(way.To));
        Curtain.Uncover(GameRules.Own.TitleOf(way.To));
        long free = NativeAPI.GetDiskFreeSpace(ProjectPath.persistentDataPath);
        string room = StringUtils.FormatMemorySize(RoomForPlaces), reason = free < RoomForPlaces
            ? Words.Choose($"The disk is full. Please free {room} for it.", $"存储空间不足，请腾出 {room}。")
            : Words.Choose("Its files could not be read.", "文件无法读取。");
        CommonUtilsAPI.OpenConfirmWindow(
            Words.Choose("This place does not open", "无法打开这个地方"), reason, Words.Choose("Try again", "重试"), Words.Choose("Go back", "返回"),
            _retry, () => End(GameStateId.Lobby), way.To == GameStateId.World ? ConfirmType.YesOrNo : ConfirmType.Yes, null);

        void End(GameStateId next)
        {
            (_retry, _way) = (null, null);
            if (next != way.To) Go(next);
        }
    }

    static LoadingTask MakeTask(GameStateId to)
    {
        var task = new LoadingTask();
        string name = GameRules.Own.SceneOf(to);
        PlaceOpening? place = null;
        task.Add("Place", 3, _ =>
        {
            place ??= new PlaceOpening(name);
            return (place.IsOpen ? LoadingTask.State.Done : place.HasFailed ? LoadingTask.State.Failed : LoadingTask.State.Loading, place.Progress);
        });
        LevelAssetsLoader assets = LevelAssetsLoader.sharedInstance!;
        task.Add("Assets", 1, state =>
        {
            // The login shows none of the models that all places share; they are loaded on the way to the first place.
            if (state == LoadingTask.State.None && to != GameStateId.Login) assets.BuildLoadingItems_Common();
            if (assets.isLoading) return (LoadingTask.State.Loading, assets.progress);
            return (to == GameStateId.Login || GameRules.Own.IsReadyFor(to) ? LoadingTask.State.Done : LoadingTask.State.Failed, 1);
        });
        task.Start();
        return task;
    }
}
