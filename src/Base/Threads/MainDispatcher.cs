using System;
using System.Threading;
using Engine;

namespace Morvek.Base;

/// <summary>
/// Tasks for the main thread. The boot component takes them on after the game's own update; without one, the engine does early
/// in the next frame. Any thread.
/// </summary>
public static class MainDispatcher
{
    static readonly Action s_step = Step;
    static TaskPriorityQueue? s_tasks;
    static volatile bool s_destroyed;
    static int s_posted;

    /// <summary>Asks without creating it, for callers that must not bring it back during the quit.</summary>
    public static bool Exists => Volatile.Read(ref s_tasks) != null;

    public static void Create()
    {
        s_destroyed = false;
        Interlocked.CompareExchange(ref s_tasks, new TaskPriorityQueue(), null);
    }

    /// <summary>Gives up all waiting tasks, and the later ones too until it is created again.</summary>
    public static void Destroy()
    {
        s_destroyed = true;
        TaskPriorityQueue? tasks = Interlocked.Exchange(ref s_tasks, null);
        while (tasks?.Dequeue() is { } task) task.Dispose();
    }

    public static WorkerTask Queue(Action work, int priority = 0) => Queue(new WorkerTask(work), priority);

    public static WorkerTask<T> Queue<T>(Func<T> work, int priority = 0) => Queue(new WorkerTask<T>(work), priority);

    /// <summary>Runs the tasks that wait now; what these add waits for the next step. Main thread.</summary>
    public static void Step()
    {
        Volatile.Write(ref s_posted, 0);
        TaskPriorityQueue? tasks = Volatile.Read(ref s_tasks);
        for (int left = tasks?.Count ?? 0; left > 0; left--) tasks!.Dequeue()?.Run();
    }

    internal static bool IsServedHere(WorkerTask task) =>
        MainThread.IsCurrent && Volatile.Read(ref s_tasks) is { } tasks && tasks.Holds(task);

    static TTask Queue<TTask>(TTask task, int priority) where TTask : WorkerTask
    {
        if (!Exists && !s_destroyed) Create();
        TaskPriorityQueue? tasks = Volatile.Read(ref s_tasks);
        tasks?.Enqueue(task, priority);
        // Destroyed before or meanwhile: nobody would ever run it.
        if (tasks == null || tasks != Volatile.Read(ref s_tasks)) task.Dispose();
        else if (Interlocked.Exchange(ref s_posted, 1) == 0) MainThread.Post(s_step);
        return task;
    }
}
