using System.Linq;

namespace Morvek.Base;

/// <summary>The waiting tasks of a dispatcher or worker pool. Any thread.</summary>
public sealed class TaskPriorityQueue
{
    /// <summary>The queue, which is also the lock for every change: a task that changes its own priority takes it too.</summary>
    readonly FastPriorityQueue<WorkerTask> _imp = new(8, growAble: true);

    public int Count
    {
        get
        {
            lock (_imp) return _imp.Count;
        }
    }

    /// <summary>Adds a task; one that waits in a queue already stays there.</summary>
    public void Enqueue(WorkerTask node, int priority)
    {
        lock (_imp)
        {
            if (node.QueueIndex >= 0) return;
            _imp.Enqueue(node, priority);
            node.Owner = _imp;
        }
    }

    /// <summary>The next task, or null when none waits.</summary>
    public WorkerTask? Dequeue()
    {
        lock (_imp)
        {
            if (_imp.Count == 0) return null;
            WorkerTask task = _imp.Dequeue();
            task.Owner = null;
            return task;
        }
    }

    /// <summary>A task for which a thread waits, or null.</summary>
    internal WorkerTask? DequeueAwaited()
    {
        lock (_imp)
        {
            WorkerTask? awaited = _imp.Count == 0 ? null : _imp.FirstOrDefault(static task => task.IsAwaited);
            if (awaited == null) return null;
            _imp.Remove(awaited);
            awaited.Owner = null;
            return awaited;
        }
    }

    internal bool Holds(WorkerTask task) => task.Owner == _imp;
}
