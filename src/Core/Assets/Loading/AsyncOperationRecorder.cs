using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>
/// The engine's loads that are under way. While there are any, the engine loads as fast as the most urgent of them wants.
/// </summary>
public static class AsyncOperationRecorder
{
    static readonly Queue<Record> _sweepList = new();
    static readonly int[] _enginePriorityCounter = new int[5];
    static EngineUtils.BackgroundLoadingPriority.Key _priorityKey;
    /// <summary>Somebody sweeps every frame.</summary>
    static bool _sweepActived;

    readonly record struct Record(AsyncOperation op, ThreadPriority priority, long deadlineMS, int startFrame, string? hint);

    /// <summary>False for an operation that is over.</summary>
    /// <param name="timeoutMS">After so long the operation is forgotten; it goes on. 0 for never.</param>
    public static bool Add(AsyncOperation? op, EnginePriority priority, int timeoutMS = 0, string? hint = null)
    {
        for (int i = _sweepActived ? 0 : _sweepList.Count; i > 0 && _sweepList.Count > 0; i--) SweepOne();
        if (op is not { isDone: false }) return false;
        SetAsyncOperationPriority(op, priority);
        if (_sweepList.Count == 0) (_priorityKey, _) = EngineUtils.BackgroundLoadingPriority.Push();
        _sweepList.Enqueue(new Record(op, priority.threadPriority, timeoutMS > 0 ? Utils.GetSystemTicksMS64() + timeoutMS : long.MaxValue, Time.frameCount, hint));
        if (_enginePriorityCounter[(int)priority.threadPriority]++ == 0) ApplyEnginePriority();
        return true;
    }

    /// <summary>Urgent threads make urgent operations. Gives the priority that the operation got.</summary>
    public static int SetAsyncOperationPriority(AsyncOperation? op, EnginePriority priority)
    {
        int value = priority.asyncPriority + (int)ThreadPriority.High - (int)priority.threadPriority;
        if (op is not (null or CustomResourceRequest)) op.priority = value;
        return value;
    }

    /// <summary>Looks at one operation; true when it is over.</summary>
    public static bool Sweep()
    {
        _sweepActived = true;
        return _sweepList.Count > 0 && SweepOne();
    }

    static bool SweepOne()
    {
        Record record = _sweepList.Dequeue();
        bool isLate = Time.frameCount > record.startFrame && Utils.GetSystemTicksMS64() > record.deadlineMS;
        if (!record.op.isDone && !isLate)
        {
            _sweepList.Enqueue(record);
            return false;
        }
        if (isLate) ULogFile.Shared.instance.Log("AsyncOperation timeout! type: {0}, hint: '{1}'", record.op.GetType().Name, record.hint ?? "");
        if (--_enginePriorityCounter[(int)record.priority] == 0) ApplyEnginePriority();
        if (_sweepList.Count == 0) _priorityKey.Dispose();
        return true;
    }

    static void ApplyEnginePriority()
    {
        int highest = System.Array.FindLastIndex(_enginePriorityCounter, static count => count > 0);
        if (highest >= 0) EngineUtils.BackgroundLoadingPriority.Set(_priorityKey, (ThreadPriority)highest);
    }
}
