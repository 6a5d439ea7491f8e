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
    /// <summary>Held while the fields below change and while a task enters its queue, so that no task enters a queue that was given up.</summary>
    static readonly Lock s_lock = new();
    static volatile TaskPriorityQueue? s_tasks;
    /// <summary>The tasks of the step that runs; empty between steps, and then the next one to be filled.</summary>
    static volatile TaskPriorityQueue s_due = new();
    static bool s_destroyed;
    static int s_posted;

    /// <summary>Whether there is a queue. Asking creates none, so that callers do not bring it back while the program quits.</summary>
    public static bool Exists => s_tasks != null;

    public static void Create()
    {
        lock (s_lock)
        {
            s_destroyed = false;
            s_tasks ??= new TaskPriorityQueue();
        }
    }

    /// <summary>Gives up all waiting tasks, and the later ones too until it is created again.</summary>
    public static void Destroy()
    {
        TaskPriorityQueue? tasks;
        lock (s_lock) (tasks, s_tasks, s_destroyed) = (s_tasks, null, true);
        while ((tasks?.Dequeue() ?? s_due.Dequeue()) is { } task) task.Dispose();
    }

    public static WorkerTask Queue(Action work, int priority = 0) => Queue(new WorkerTask(work), priority);

    public static WorkerTask<T> Queue<T>(Func<T> work, int priority = 0) => Queue(new WorkerTask<T>(work), priority);

    /// <summary>Runs the tasks that wait now; what these add waits for the next step, however urgent it is. Main thread.</summary>
    public static void Step()
    {
        Volatile.Write(ref s_posted, 0);
        TaskPriorityQueue due;
        lock (s_lock)
        {
            if (s_tasks == null) return;
            (due, s_due, s_tasks) = (s_tasks, s_tasks, s_due);
        }
        for (int left = due.Count; left > 0; left--) due.Dequeue()?.Run();
    }

    /// <summary>Runs only those tasks for which other threads wait: the rest expects to run between frames. Main thread.</summary>
    internal static void RunAwaited()
    {
        while ((s_due.DequeueAwaited() ?? s_tasks?.DequeueAwaited()) is { } task) task.Run();
    }

    internal static bool IsServedHere(WorkerTask task) =>
        MainThread.IsCurrent && (s_due.Holds(task) || s_tasks is { } tasks && tasks.Holds(task));

    static TTask Queue<TTask>(TTask task, int priority) where TTask : WorkerTask
    {
        bool isTaken;
        lock (s_lock)
        {
            isTaken = !s_destroyed;
            if (isTaken) (s_tasks ??= new TaskPriorityQueue()).Enqueue(task, priority);
        }
        if (!isTaken) task.Dispose();
        else if (Interlocked.Exchange(ref s_posted, 1) == 0) MainThread.Post(s_step);
        return task;
    }
}
