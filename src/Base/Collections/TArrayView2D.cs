/*
 * Keeps the given jagged array itself, not a copy, and makes a view of a row only when that row is
 * asked for.
 */
namespace Morvek.Base;

/// <summary>The rows of a jagged array, each as a view.</summary>
public readonly struct TArrayView2D<T> : IArrayView
{
    public static readonly TArrayView2D<T> Empty = new([]);

    readonly T[]?[]? _items;

    public TArrayView2D(T[]?[]? raw) => _items = raw ?? Empty._items;

    public static implicit operator TArrayView2D<T>(T[]?[]? v) => new(v);

    public int Dimension => 2;

    /// <summary>
    /// A default view holds null and counts as empty.
    /// </summary>
    public int Length => _items?.Length ?? 0;

    public object? InternalData => _items;

    public TArrayView<T> this[int index] => _items![index];

    public object? Get(int index) => this[index];
}
