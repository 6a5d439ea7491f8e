using System;
using System.Threading;

namespace Morvek.Base;

/// <summary>
/// The base of what a <see cref="FastPriorityQueue{T}"/> holds, with T the derived type itself. A node knows its place, so
/// that nothing has to search the queue for it.
/// </summary>
public class FastPriorityQueueNode<T> where T : FastPriorityQueueNode<T>
{
    int _priority;
    int _insertionIndex;
    int _queueIndex = -1;
    FastPriorityQueue<T>? _owner;

    /// <summary>Smaller is served first. Setting it moves a queued node only with <see cref="UpdateTaskPriority"/>.</summary>
    public int Priority
    {
        get => Volatile.Read(ref _priority);
        set => Volatile.Write(ref _priority, value);
    }

    /// <summary>Grows with every enqueue and puts nodes of equal priority in order.</summary>
    public int InsertionIndex
    {
        get => Volatile.Read(ref _insertionIndex);
        set => Volatile.Write(ref _insertionIndex, value);
    }

    /// <summary>The node's place in its queue, from 1; -1 while it is in none.</summary>
    public int QueueIndex
    {
        get => Volatile.Read(ref _queueIndex);
        set => Volatile.Write(ref _queueIndex, value);
    }

    /// <summary>The queue of the <see cref="TaskPriorityQueue"/> that holds the node.</summary>
    public FastPriorityQueue<T>? Owner
    {
        get => Volatile.Read(ref _owner);
        set => Volatile.Write(ref _owner, value);
    }

    /// <summary>Moves this node, which the caller passes, to the place that its priority gives it. Any thread.</summary>
    public void UpdateTaskPriority(T node)
    {
        FastPriorityQueue<T>? owner = Owner;
        if (owner == null) return;
        try
        {
            lock (owner) owner.UpdatePriority(node, Priority);
        }
        catch (Exception)
        {
            // Whoever waits for a task only wants it sooner: it must not fail for that.
            Owner = null;
        }
    }
}
