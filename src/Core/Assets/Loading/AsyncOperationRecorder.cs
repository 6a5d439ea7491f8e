using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>
/// Lists the engine's loads that are under way, and sets the engine's loading priority to that of the most urgent one. Loads without a priority of their
/// own are as urgent as the game wants at the moment.
/// </summary>
public static class AsyncOperationRecorder
{
    static readonly Queue<Record> s_sweepList = new();
    /// <summary>How many loads have each priority of their own, and how many have none.</summary>
    static readonly int[] s_enginePriorityCounter = new int[5];
    static int s_followers;
    /// <summary>Whether <see cref="Sweep"/> is called every frame. Until then, each new operation sweeps the list.</summary>
    static bool s_sweepActived;

    readonly record struct Record(AsyncOperation op, EnginePriority priority, long deadlineMS, int startFrame, string? hint);

    /// <summary>False for an operation that is done.</summary>
    /// <param name="timeoutMS">After so long the operation is forgotten; it goes on. 0 for never.</param>
    public static bool Add(AsyncOperation? op, EnginePriority priority, int timeoutMS = 0, string? hint = null)
    {
        for (int i = s_sweepActived ? 0 : s_sweepList.Count; i > 0 && s_sweepList.Count > 0; i--) SweepOne();
        if (op is not { isDone: false }) return false;
        SetAsyncOperationPriority(op, priority);
        if (s_sweepList.Count == 0) (EnginePriority.entryOfLoads, _) = EngineUtils.BackgroundLoadingPriority.Push();
        s_sweepList.Enqueue(
            new Record(op, priority, timeoutMS > 0 ? Utils.GetSystemTicksMS64() + timeoutMS : long.MaxValue, Time.frameCount, hint));
        CounterOf(priority)++;
        ApplyEnginePriority();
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
        if (s_sweepList.Count == 0) return false;
        bool isOver = SweepOne();
        if (s_sweepList.Count > 0) ApplyEnginePriority();
        return isOver;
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
        CounterOf(record.priority)--;
        if (s_sweepList.Count == 0) EnginePriority.entryOfLoads.Dispose();
        return true;
    }

    static ref int CounterOf(EnginePriority priority) =>
        ref priority.followsGame ? ref s_followers : ref s_enginePriorityCounter[(int)priority.threadPriority];

    /// <summary>Every frame, as the game may want something else by now.</summary>
    static void ApplyEnginePriority()
    {
        int highest = System.Array.FindLastIndex(s_enginePriorityCounter, static count => count > 0);
        if (s_followers > 0) highest = System.Math.Max(highest, (int)EnginePriority.current.threadPriority);
        EngineUtils.BackgroundLoadingPriority.Set(EnginePriority.entryOfLoads, (ThreadPriority)highest);
    }
}
