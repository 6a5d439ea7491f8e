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

    /// <param name="Place">The scene that opens: behind the login there is one too.</param>
    sealed record Way(GameStateId To, string Place, object? Argument, Action? OnFinish)
    {
        internal string Title => To == GameStateId.Login ? Application.productName : GameRules.Own.TitleOf(Place);

        internal bool LeadsWhere(Way? other) => (To, Place) == (other?.To, other?.Place);
    }

    /// <summary>Where the player is to go, from the moment that somebody asks for it to the arrival. Another call can change it meanwhile.</summary>
    static Way? s_wanted;

    /// <summary>The way whose place is being opened.</summary>
    Way? _way;
    LoadingTask _task = new();
    /// <summary>What tries again, while the player is asked whether to.</summary>
    Action? _retry;
    EngineUtils.BackgroundLoadingPriority.Key _haste;

    /// <summary>The place that is open. Its scene can have another name, as there may be one for the player's region.</summary>
    internal static string Place { get; private set; } = "";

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

    /// <summary>Leads the player to a place, named by its scene.</summary>
    internal static void GoTo(string place) =>
        SetOut(new Way(place == GameRules.Own.PlaceOf(GameStateId.Lobby) ? GameStateId.Lobby : GameStateId.World, place, null, null));

    internal static void Go(GameStateId to, object? argument = null, Action? onFinish = null) =>
        SetOut(new Way(to, GameRules.Own.PlaceOf(to), argument, onFinish));

    /// <summary>The present state goes on until the curtain hides it. All who asked hear of the arrival, wherever it is.</summary>
    static void SetOut(Way way)
    {
        Way? before = s_wanted;
        Action? onFinish = before?.OnFinish + way.OnFinish;
        // Who has to sign in again may stand at the way out of a place, but does not get through there.
        s_wanted = (before?.To == GameStateId.Login && way.To != GameStateId.Login ? before : way) with { OnFinish = onFinish };
        if (before == null) Root.coro!.RunCoroutine(Leave(), RoutineSegment.Update);
    }

    static IEnumerator<float> Leave()
    {
        // The last way may just have ended, and its place not have begun yet.
        while (IGameSceneManagerAPI.Static.curStateId == GameStateId.LevelLoading) yield return 0;
        // Below the curtain nobody would see what the keys do there.
        GameWindows.CloseAll(WindowLayer.Window);
        for (int i = 0; i < MostFramesToWait; i++)
        {
            Curtain.Lower(s_wanted!.Title);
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
        if (!way.LeadsWhere(_way))
        {
            // A place that had begun to open is open now, or its question has no meaning any more; another one follows it.
            if (_retry != null) GameWindows.Find<ConfirmWindow>()?.Withdraw(_retry);
            (_way, _task, _retry) = (way, MakeTask(way), null);
            return true;
        }
        if (_task.state == LoadingTask.State.Failed)
        {
            if (_retry == null) AskToTryAgain(way);
            return true;
        }
        _way = s_wanted = null;
        Place = way.Place;
        gameScene.ChangeToState(way.To, way.Argument, ReservedAction.Terminate);
        way.OnFinish?.Invoke();
        return true;
    }

    /// <summary>Who comes from the login has no place to go back to, and can only try again.</summary>
    void AskToTryAgain(Way way)
    {
        _retry = () => End(way.To);
        ULogFile.Shared.instance.LogError("The place '{0}' did not open.", way.Place);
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

    static LoadingTask MakeTask(Way way)
    {
        var task = new LoadingTask();
        PlaceOpening? place = null;
        task.Add("Place", 3, _ =>
        {
            place ??= new PlaceOpening(way.Place);
            return (place.IsOpen ? LoadingTask.State.Done : place.HasFailed ? LoadingTask.State.Failed : LoadingTask.State.Loading, place.Progress);
        });
        LevelAssetsLoader assets = LevelAssetsLoader.sharedInstance!;
        task.Add("Assets", 1, state =>
        {
            // The login shows none of the models that all places share; they are loaded on the way to the first place.
            if (state == LoadingTask.State.None && way.To != GameStateId.Login) assets.BuildLoadingItems_Common();
            if (assets.isLoading) return (LoadingTask.State.Loading, assets.progress);
            return (way.To == GameStateId.Login || GameRules.Own.IsReadyFor(way.Place) ? LoadingTask.State.Done : LoadingTask.State.Failed, 1);
        });
        task.Start();
        return task;
    }
}
