using Engine;
using Morvek.Base;
using ZUVovadar;

namespace Morvek.Core;

/// <summary>
/// Spreads heavy steps over frames: deferred actions and the steps of loads ask whether the frame has room for what they took before. None waits for
/// long.
/// </summary>
static class LoadSmoother
{
    const int LongestWaitFrames = 5, LongestWaitMS = 100, LoadTypeBits = 3;

    /// <summary>Asked for each time: it may lie in a scene that closes.</summary>
    static GOU_FrameActionSmoother Smoother => GOU_FrameActionSmoother.Ensure();

    internal static void Setup()
    {
        DeferredActionQueue.onActionBegin = OnActionBegin;
        DeferredActionQueue.onActionEnd = OnActionEnd;
        ABMApi.SetupFrameAsyncLoadSmootherHooks(OnStep, OnLoad, OnLoadFinished);
    }

    /// <summary>Decides whether a deferred action may run in this frame. Actions without a name are not measured.</summary>
    static bool? OnActionBegin(ref DeferredActionQueue.ExcAction action)
    {
        if (action.nameId == 0) return null;
        int now = (int)Utils.GetSystemTicksMS64();
        if (action.customData == null)
        {
            action.customData = Dataset.Value.FromPool();
            (action.dodgeBeginFrame, action.dodgeBeginTimeMS) = (Time.frameCount, now);
        }
        return HasRoom(action.customData, action.nameId) || Time.frameCount - action.dodgeBeginFrame > LongestWaitFrames
            || now - action.dodgeBeginTimeMS > LongestWaitMS;
    }

    static void OnActionEnd(ref DeferredActionQueue.ExcAction action)
    {
        if (action.nameId == 0 || action.customData == null) return;
        OnLoadFinished(action.customData);
        SimplePool<Dataset.Value>.sharedInstance.Free(ref action.customData);
    }

    /// <summary>Decides whether a load may go on in this frame. The slower the game runs, the less time loads get.</summary>
    static bool? OnStep(ThreadPriority priority, int elapsedMS)
    {
        if (priority == ThreadPriority.High) return true;
        return elapsedMS < GamePlayerLoop.shortTerm_PerformanceFPS_Level switch { 1 => 2, 2 => 3, _ => 5 };
    }

    static bool? OnLoad(ThreadPriority priority, (int waited, int lived, int longest) time, string key, int type, Dataset.Value? notes)
    {
        if (time.waited > time.longest || time.lived > 2 * time.longest || notes == null) return true;
        return HasRoom(notes, key.GetHashCode() << LoadTypeBits | type & (1 << LoadTypeBits) - 1);
    }

    static void OnLoadFinished(Dataset.Value? notes)
    {
        if (notes?.GetRef<FrameActionId>() is { } id && !id.IsNull()) Smoother.UpdateActionTimeCost(id);
    }

    static bool HasRoom(Dataset.Value notes, int key)
    {
        HandleRef<FrameActionId> id = notes.GetRef<FrameActionId>();
        if (id.IsNull()) notes.Set(id = FrameActionId.New(key));
        return Smoother.CheckExecutable(id.refvalue, false);
    }
}
