using System;
using System.Threading;
using Engine;

namespace Morvek.Base;

/// <summary>
/// A piece of work that waits for the main thread (<see cref="MainDispatcher"/>) or for a <see cref="WorkerPool"/>, and for
/// which others can wait. Its failure is logged. Any thread.
/// </summary>
public class WorkerTask : FastPriorityQueueNode<WorkerTask>, IDisposable
{
    const int Waiting = 0, Running = 1, Ended = 2;
    /// <summary>While the main thread waits, it handles the window's events as often.</summary>
    const int WindowIntervalMS = 15;

    /// <summary>What the main thread waits for.</summary>
    static volatile WorkerTask? s_awaitedByMain;

    readonly object _sync = new();
    Action? _work;
    int _state;
    volatile bool _isAwaited;

    internal WorkerTask(Action? work) => _work = work;

    /// <summary>Whether the work is done, has failed or was given up.</summary>
    public bool ended => Volatile.Read(ref _state) == Ended;

    /// <summary>Null for a task of the main thread.</summary>
    internal WorkerPool? Pool { private get; set; }

    /// <summary>Whether a thread does nothing until the task has ended.</summary>
    internal bool IsAwaited => _isAwaited;

    /// <summary>
    /// Blocks until the task has ended, or for so many seconds; tells whether it has. The main thread does meanwhile what others wait for: the task
    /// itself may need it.
    /// </summary>
    public bool Wait(float seconds = -1)
    {
        if (ended || seconds == 0) return ended;
        Priority--;
        UpdateTaskPriority(this);
        // Waiting for a task that only this thread could take on would last for ever.
        if (MainDispatcher.IsServedHere(this) || WorkerPool.IsServedHere(this)) Run();
        long deadline = seconds < 0 ? long.MaxValue : Environment.TickCount64 + (long)(seconds * 1000);
        if (MainThread.IsCurrent) return WaitOnMainThread(deadline);
        _isAwaited = true;
        s_awaitedByMain?.Wake();
        while (!ended && deadline - Environment.TickCount64 is > 0 and long left) Sleep((int)Math.Min(left, int.MaxValue));
        return ended;
    }

    bool WaitOnMainThread(long deadline)
    {
        WorkerTask? outer = s_awaitedByMain;
        s_awaitedByMain = this;
        bool isHelped = false;
        while (!ended && deadline - Environment.TickCount64 is > 0 and long left)
        {
            MainDispatcher.RunAwaited();
            if (Sleep((int)Math.Min(left, WindowIntervalMS))) continue;
            EngineHost.Current?.KeepWindowAlive();
            // All workers may wait for the main thread in their turn.
            if (!isHelped && Volatile.Read(ref _state) == Waiting) Pool?.RunApart(this);
            isHelped = true;
        }
        s_awaitedByMain = outer;
        return ended;
    }

    /// <summary>False when nobody has ended it before its time.</summary>
    bool Sleep(int milliseconds)
    {
        lock (_sync) return ended || Monitor.Wait(_sync, milliseconds);
    }

    void Wake()
    {
        lock (_sync) Monitor.PulseAll(_sync);
    }

    /// <summary>Gives the task up: work that has not begun never does.</summary>
    public void Dispose()
    {
        if (Interlocked.CompareExchange(ref _state, Running, Waiting) == Waiting) End();
    }

    internal void Run()
    {
        if (Interlocked.CompareExchange(ref _state, Running, Waiting) != Waiting) return;
        try
        {
            Work();
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
        }
        End();
    }

    private protected virtual void Work() => _work?.Invoke();

    void End()
    {
        _work = null;
        Volatile.Write(ref _state, Ended);
        Wake();
    }
}

/// <summary>A task with a result.</summary>
public sealed class WorkerTask<T> : WorkerTask
{
    readonly Func<T> _function;

    internal WorkerTask(Func<T> function) : base(null) => _function = function;

    /// <summary>The default value until the task has ended well.</summary>
    public T? result { get; private set; }

    private protected override void Work() => result = _function();
}
