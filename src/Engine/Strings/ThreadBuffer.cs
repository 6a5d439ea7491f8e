using System;
using System.Buffers;

namespace Engine;

/// <summary>
/// Growing buffer that borrows its thread's kept array. A second buffer on the same thread, as when the text of an argument is
/// itself being built, gets an array from the shared pool.
/// </summary>
internal struct ThreadBuffer<T>
{
    const int Kept = 4096;

    [ThreadStatic] static T[]? s_kept;

    T[]? _items;

    public int Length;

    public ThreadBuffer()
    {
        _items = s_kept ?? ArrayPool<T>.Shared.Rent(Kept);
        s_kept = null;
    }

    public readonly Span<T> Free => _items.AsSpan(Length);
    public readonly ReadOnlySpan<T> Written => _items.AsSpan(0, Length);

    /// <summary>Makes room for at least <paramref name="more"/> items, and at least doubles.</summary>
    public void Grow(int more)
    {
        T[] larger = ArrayPool<T>.Shared.Rent(Math.Max(checked(Length + more), (Length + Free.Length) * 2));
        Written.CopyTo(larger);
        if (_items != null) ArrayPool<T>.Shared.Return(_items);
        _items = larger;
    }

    /// <summary>Makes room for a value that did not fit. A formatter that refuses any room is at fault, and ends here.</summary>
    public void GrowFor(Type type)
    {
        if (Free.Length > 1 << 20) throw new FormatException($"{type} does not write its text into a buffer of {Free.Length}");
        Grow(Kept);
    }

    /// <summary>The next items, for the caller to fill.</summary>
    public Span<T> Take(int count)
    {
        if (Free.Length < count) Grow(count);
        Length += count;
        return _items.AsSpan(Length - count, count);
    }

    public void Append(T item)
    {
        if (Free.IsEmpty) Grow(1);
        _items![Length++] = item;
    }

    public void Append(ReadOnlySpan<T> items) => items.CopyTo(Take(items.Length));

    /// <summary>Gives the array back: the usual size to the thread, others to the pool.</summary>
    public void Release()
    {
        if (_items == null) return;
        if (_items.Length == Kept && s_kept == null) s_kept = _items;
        else ArrayPool<T>.Shared.Return(_items);
        (_items, Length) = (null, 0);
    }
}
