/*
 * Moves the game from one state to another behind the curtain. Go stores the request in s_wanted,
 * lowers the curtain and queues an action that enters this state once the curtain is down or the
 * frame limit is reached. OnUpdate then takes the request over into _way, ticks a task that opens
 * the place and loads assets, and changes to the requested state when the task is no longer
 * loading.
 */
using System;
using System.Collections.Generic;
using DBConfig;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.GameManager;

namespace PlumeGame;

/// <summary>Stands between two places: the curtain falls, the next place opens behind it, and its state begins.</summary>
sealed class LevelLoadingState(IGameScene scene) : LevelLoadingStateBase(scene)
{
    /// <summary>The curtain may be missing.</summary>
    const int MostFramesToWait = 120;

    sealed record Way(GameStateId To, object? Argument, Action? OnFinish);

    /// <summary>The last one that was asked for. It counts also when another one has begun.</summary>
    static Way? s_wanted;
    /// <summary>
    /// True from the moment Go lowers the curtain until the queued action runs, so that further
    /// calls of Go don't queue a second change of state.
    /// </summary>
    static bool s_isCurtainFalling;

    /// <summary>
    /// The request being carried out. It is null before the first one is taken and again once its
    /// state has been asked for; OnUpdate then only ticks the task.
    /// </summary>
    Way? _way;
    LoadingTask _task = new();
    EngineUtils.BackgroundLoadingPriority.Key _haste;

    public static new void ExportAPIs()
    {
        API_ChangeState = static (type, onFinish) => Go(type, null, onFinish);
        API_GetRemainingDBLoadingTasks = AddTables;
    }

    static void AddTables(LoadingTask? task, List<(string, Func<bool>)> raw)
    {
        foreach ((string name, Func<bool> load) in DBLoadedItems.GetRemaining())
        {
            // The table loads inside this call, so the step reports Done or Failed and never
            // Loading. The task may be null: the same functions also go into raw, for a caller
            // that runs them itself.
            task?.Add(name, 1, _ => load() ? LoadingTask.State.Done : LoadingTask.State.Failed);
            raw.Add((name, load));
        }
    }

    /// <summary>The present state goes on until the curtain hides it.</summary>
    internal static void Go(GameStateId to, object? argument = null, Action? onFinish = null)
    {
        // Stored before the early return below, so a call during the fall or the loading still
        // changes the destination. The onFinish of a request that is replaced is not called.
        s_wanted = new Way(to, argument, onFinish);
        if (s_isCurtainFalling || IGameSceneManagerAPI.Static.curStateId == GameStateId.LevelLoading) return;
        s_isCurtainFalling = true;
        Curtain.Lower(PlaceTable.TitleFor(to));
        // Called in frame 1000, this gives 1120: from that frame on the change goes ahead even if
        // the curtain is not down.
        int lastFrame = Time.frameCount + MostFramesToWait;
        DeferredActionQueue.PostTick(
            static lastFrame =>
            {
                if (!Curtain.IsDown && Time.frameCount < lastFrame) return false;
                s_isCurtainFalling = false;
                IGameSceneManagerAPI.Static.curScene?.ChangeToState(GameStateId.LevelLoading, null, ReservedAction.Terminate);
                return true;
            },
            lastFrame);
    }

    /// <summary>Nobody sees frames that take long now.</summary>
    public override void OnEnter(StateCue cue) => (_haste, _) = EngineUtils.BackgroundLoadingPriority.Push(ThreadPriority.High, EngineUtils.BackgroundLoadingPriority.Mode.Replace);

    /// <summary>
    /// Gives back the priority taken in OnEnter, which is meant for the time behind the curtain
    /// only.
    /// </summary>
    public override void OnLeave(StateCue cue) => _haste.Dispose();

    public override bool OnUpdate(float deltaTime)
    {
        // A request that comes in while another is loading takes its place here, with a new task
        // of its own.
        if (s_wanted != null)
        {
            (_way, s_wanted) = (s_wanted, null);
            _task = MakeTask(_way.To);
        }
        _task.Tick();
        // Only Loading holds the game here. A failed task is logged and then goes on to the wanted
        // state just as a finished one does.
        if (_way is not { } way || _task.state == LoadingTask.State.Loading) return true;
        if (_task.state == LoadingTask.State.Failed) ULogFile.Shared.instance.LogError("The place '{0}' did not open.", PlaceTable.NameFor(way.To));
        // Cleared before the change, so that another update of this state can't ask for the same
        // change again.
        _way = null;
        gameScene.ChangeToState(way.To, way.Argument, ReservedAction.Terminate);
        way.OnFinish?.Invoke();
        return true;
    }

    static LoadingTask MakeTask(GameStateId to)
    {
        var task = new LoadingTask();
        string name = PlaceTable.NameFor(to);
        PlaceOpening? place = null;
        task.Add("Place", 3, _ =>
        {
            // Made at the first call of this step and kept by the closure, so later calls ask the
            // same opening how far it is.
            place ??= new PlaceOpening(name);
            return (place.IsOpen ? LoadingTask.State.Done : place.HasFailed ? LoadingTask.State.Failed : LoadingTask.State.Loading, place.Progress);
        });
        LevelAssetsLoader assets = LevelAssetsLoader.sharedInstance!;
        task.Add("Assets", 1, state =>
        {
            // Nobody walks there yet: the player need not wait for it now.
            if (state == LoadingTask.State.None && to != GameStateId.Login) assets.BuildLoadingItems_Common();
            // A load that is already running is waited for whatever the destination, Login
            // included.
            return (assets.isLoading ? LoadingTask.State.Loading : LoadingTask.State.Done, assets.progress);
        });
        task.Start();
        return task;
    }
}
