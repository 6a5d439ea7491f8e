namespace Morvek.Base;

/// <summary>An array and a mark that its holders should only read it.</summary>
public readonly struct TArray<T>(T[]? raw, bool readOnly)
{
    readonly T[]? _items = raw;
    readonly bool _readOnly = readOnly;

    public T[]? InternalData => _items;
}
