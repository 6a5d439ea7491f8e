using System;
using System.Threading;

namespace Morvek.Base;

/// <summary>
/// Threads that work off a queue of tasks, first come first served among equal priorities. They start with the first tasks
/// and live as long as the process, which does not wait for them. Any thread.
/// </summary>
public sealed class WorkerPool(string name, int workerCount, ThreadPriority priority = ThreadPriority.Normal)
{
    [ThreadStatic] static WorkerPool? s_servedPool;

    readonly TaskPriorityQueue _tasks = new();
    readonly SemaphoreSlim _queued = new(0);
    int _started;

    /// <summary>For work that needs no pool of its own.</summary>
    public static WorkerPool Shared { get; } = new("Worker", Math.Max(2, Environment.ProcessorCount - 1));

    public WorkerTask Queue(Action work, int priority = 0) => Queue(new WorkerTask(work), priority);

    public WorkerTask<T> Queue<T>(Func<T> work, int priority = 0) => Queue(new WorkerTask<T>(work), priority);

    internal static bool IsServedHere(WorkerTask task) => s_servedPool != null && s_servedPool._tasks.Holds(task);

    TTask Queue<TTask>(TTask task, int priority) where TTask : WorkerTask
    {
        task.Pool = this;
        _tasks.Enqueue(task, priority);
        if (_started < workerCount && Interlocked.Increment(ref _started) is var number && number <= workerCount) StartWorker(number);
        _queued.Release();
        return task;
    }

    /// <summary>Gives a task that no worker has taken on a thread of its own.</summary>
    internal void RunApart(WorkerTask task) => new Thread(() =>
    {
        s_servedPool = this;
        task.Run();
    }) { Name = $"{name}, urgent", IsBackground = true, Priority = priority }.Start();

    void StartWorker(int number) =>
        new Thread(Work) { Name = $"{name} {number}", IsBackground = true, Priority = priority }.Start();

    void Work()
    {
        s_servedPool = this;
        while (true)
        {
            _queued.Wait();
            _tasks.Dequeue()?.Run();
        }
    }
}
