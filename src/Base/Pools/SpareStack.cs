using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>Spare collections of one kind, the latest on top. Any thread.</summary>
sealed class SpareStack<T>(int most) where T : class
{
    readonly List<T> _spares = [];

    internal bool IsEmpty => _spares.Count == 0;

    internal T? Take()
    {
        lock (_spares)
        {
            if (_spares.Count == 0) return null;
            T spare = _spares[^1];
            _spares.RemoveAt(_spares.Count - 1);
            return spare;
        }
    }

    /// <summary>Takes a spare back. If the stack is full, the spare is left to the garbage collector.</summary>
    internal void Give(T spare)
    {
        lock (_spares)
        {
            if (_spares.Count < most) _spares.Add(spare);
        }
    }

    internal void Clear()
    {
        lock (_spares)
        {
            _spares.Clear();
            _spares.Capacity = 0;
        }
    }

    internal int Sum(Func<T, int> size)
    {
        lock (_spares)
        {
            int sum = 0;
            foreach (T spare in _spares) sum += size(spare);
            return sum;
        }
    }
}
