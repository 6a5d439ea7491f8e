using System;
using Engine;
using Morvek.Base;

namespace Morvek.Pylonix;

/// <summary>How much of a frame the loading of bundles and assets may take. The more urgent the game's loading is, the more.</summary>
sealed class FrameBudget
{
    const int MaxStepMS = 5;

    long _frameStart = Utils.GetSystemTicksMS64();

    internal int elapsedMS => (int)(Utils.GetSystemTicksMS64() - _frameStart);

    internal void BeginFrame() => _frameStart = Utils.GetSystemTicksMS64();

    /// <summary>Whether this frame has time for one more step of a load. The game's hook is asked first.</summary>
    internal bool HasTime(ThreadPriority? priority = null)
    {
        ThreadPriority background = EngineUtils.BackgroundLoadingPriority.current;
        int elapsed = elapsedMS;
        if (AssetBundleManager._ItsTimeToABMStepFowardHook is { } hook && Ask(hook, priority ?? background, elapsed) is { } answer) return answer;
        return elapsed <= MaxStepMS || background != ThreadPriority.Low && priority is null or ThreadPriority.High;
    }

    /// <summary>How many loads may run at once, where <paramref name="count"/> is the number at normal priority.</summary>
    internal static int Scale(int count)
    {
        int scaled = EngineUtils.BackgroundLoadingPriority.current switch
        {
            ThreadPriority.Low => count >> 2,
            ThreadPriority.BelowNormal => count >> 1,
            ThreadPriority.High => count << 2,
            _ => count,
        };
        return scaled < 1 ? count : scaled;
    }

    static bool? Ask(Func<ThreadPriority, int, bool?> hook, ThreadPriority priority, int elapsed)
    {
        try
        {
            return hook(priority, elapsed);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return null;
        }
    }
}
