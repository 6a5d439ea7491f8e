using System;
using System.Collections.Generic;
using Morvek.Base;

namespace Morvek.Pylonix;

/// <summary>One queue for each of the engine's thread priorities. A walk over them begins with the most urgent.</summary>
sealed class PriorityQueues<T>
{
    /// <summary>The engine's priorities are numbers up to 4.</summary>
    const int Count = 5;

    readonly LinkedList<T>[] _queues = new LinkedList<T>[Count];

    internal PriorityQueues()
    {
        for (int i = 0; i < Count; i++) _queues[i] = new LinkedList<T>();
    }

    internal LinkedList<T> this[EnginePriority priority] => _queues[Count - 1 - (int)priority.threadPriority];

    public ReadOnlySpan<LinkedList<T>>.Enumerator GetEnumerator() => new ReadOnlySpan<LinkedList<T>>(_queues).GetEnumerator();
}
