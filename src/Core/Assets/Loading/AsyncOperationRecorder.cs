using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>
/// Lists the engine's loads that are under way, and sets the engine's loading priority to that of the most urgent one.
/// </summary>
public static class AsyncOperationRecorder
{
    static readonly Queue<Record> s_sweepList = new();
    static readonly int[] s_enginePriorityCounter = new int[5];
    static EngineUtils.BackgroundLoadingPriority.Key s_priorityKey;
    /// <summary>Whether <see cref="Sweep"/> is called every frame. Until then, each new operation sweeps the list.</summary>
    static bool s_sweepActived;

    readonly record struct Record(AsyncOperation op, ThreadPriority priority, long deadlineMS, int startFrame, string? hint);

    /// <summary>False for an operation that is done.</summary>
    /// <param name="timeoutMS">After so long the operation is forgotten; it goes on. 0 for never.</param>
    public static bool Add(AsyncOperation? op, EnginePriority priority, int timeoutMS = 0, string? hint = null)
    {
        for (int i = s_sweepActived ? 0 : s_sweepList.Count; i > 0 && s_sweepList.Count > 0; i--) SweepOne();
        if (op is not { isDone: false }) return false;
        SetAsyncOperationPriority(op, priority);
        if (s_sweepList.Count == 0) (s_priorityKey, _) = EngineUtils.BackgroundLoadingPriority.Push();
        s_sweepList.Enqueue(
            new Record(op, priority.threadPriority, timeoutMS > 0 ? Utils.GetSystemTicksMS64() + timeoutMS : long.MaxValue, Time.frameCount, hint));
        if (s_enginePriorityCounter[(int)priority.threadPriority]++ == 0) ApplyEnginePriority();
        return true;
    }

    /// <summary>Sets an operation's priority by a thread priority. Gives the priority that it got.</summary>
    public static int SetAsyncOperationPriority(AsyncOperation? op, EnginePriority priority)
    {
        int value = priority.asyncPriority + (int)ThreadPriority.High - (int)priority.threadPriority;
        if (op != null) CustomResourceRequest.SetPriority(op, value);
        return value;
    }

    /// <summary>Looks at one operation; true when it is over.</summary>
    public static bool Sweep()
    {
        s_sweepActived = true;
        return s_sweepList.Count > 0 && SweepOne();
    }

    static bool SweepOne()
    {
        Record record = s_sweepList.Dequeue();
        bool isLate = Time.frameCount > record.startFrame && Utils.GetSystemTicksMS64() > record.deadlineMS;
        if (!record.op.isDone && !isLate)
        {
            s_sweepList.Enqueue(record);
            return false;
        }
        if (isLate) ULogFile.Shared.instance.Log("AsyncOperation timeout! type: {0}, hint: '{1}'", record.op.GetType().Name, record.hint ?? "");
        if (--s_enginePriorityCounter[(int)record.priority] == 0) ApplyEnginePriority();
        if (s_sweepList.Count == 0) s_priorityKey.Dispose();
        return true;
    }

    static void ApplyEnginePriority()
    {
        int highest = System.Array.FindLastIndex(s_enginePriorityCounter, static count => count > 0);
        if (highest >= 0) EngineUtils.BackgroundLoadingPriority.Set(s_priorityKey, (ThreadPriority)highest);
    }
}
