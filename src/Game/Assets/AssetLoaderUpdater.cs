using System;
using Engine;
using Morvek.Base;
using Morvek.Core;
using UniSound;
using ZUVovadar;

namespace PlumeGame;

/// <summary>
/// Steps the asset system once a frame. What cleans up waits for a frame that has time left, but not for ever: each sweep has a limit of frames
/// that it may be put off. Main thread.
/// </summary>
public static class AssetLoaderUpdater
{
    static readonly Job[] s_sweeps =
    [
        new(7, static () => SimplePoolSweeper.Sweep(Time.frameCount)),
        new(13, static () => UILoader.Sweep(false, false)),
        new(11, static () =>
        {
            PrefabLoader.Sweep(false, false);
            // The profiler would measure the debug mode's own checks.
            if (UDebug.enabled && UDebug.profilerEnabled) UDebug.enabled = false;
        }),
        new(27, static () => ABMApi.Sweep(false)),
        new(13, static () => SweepSFXCache(DataCacheSweepLevel.Default)),
    ];

    public static void Setup() => Game.MemoryPoolSettings.Setup();

    public static void Update() => AssetLoader.TickAsyncLoading();

    public static void LateUpdate()
    {
        ABMApi.Update();
        if (AssetManager.valid) AssetManager.sharedInstance!.Update();
        AssetLoader.TickAsyncLoading();
        bool isLoading = EngineUtils.BackgroundLoadingPriority.current == ThreadPriority.High;
        float budget = isLoading ? 0 : GOU_FrameActionSmoother.GetFrameBudget();
        foreach (Job sweep in s_sweeps) sweep.Run(isLoading, budget);
    }

    /// <summary>Whole milliseconds that this frame has left of its budget in seconds.</summary>
    public static int _GetBudgetRemainMS(float frameBudget) => ToInt((frameBudget - GamePlayerLoop.curFrameElapsed) * 1000);

    public static void SweepSFXCache(DataCacheSweepLevel level)
    {
        if (!UniSoundSystem.disableAudio && UniSoundSystem.HasInitialized()) UniSoundBufferEx.Sweep(level);
    }

    /// <summary>An infinite budget counts as none.</summary>
    static int ToInt(float milliseconds) => float.IsFinite(milliseconds) ? (int)milliseconds : int.MinValue;

    /// <param name="limit">The sweep runs in any case after it was put off for one frame more than this.</param>
    sealed class Job(int limit, Action sweep)
    {
        int _putOff;

        /// <summary>Reads the remaining time anew, as the sweeps before it have used some.</summary>
        internal void Run(bool atOnce, float budget)
        {
            if (!atOnce && _putOff <= limit && _GetBudgetRemainMS(budget) < 1)
            {
                _putOff++;
                return;
            }
            sweep();
            _putOff = 0;
        }
    }
}
