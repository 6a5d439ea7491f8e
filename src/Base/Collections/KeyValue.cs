using Engine;

namespace Morvek.Base;

public readonly struct KeyValue<TKey, TValue>(TKey key, TValue value)
{
    [Stored] readonly TKey key = key;
    [Stored] readonly TValue value = value;

    public TKey Key => key;
    public TValue Value => value;

    public override string ToString() => $"[{key}, {value}]";
}

public readonly struct KeyIndexValue<TKey, TIndex, TValue>(TKey key, TIndex index, TValue value)
{
    readonly TKey key = key;
    readonly TIndex index = index;
    readonly TValue value = value;

    public TKey Key => key;
    public TIndex Index => index;
    public TValue Value => value;

    public override string ToString() => $"[{key}, {index}, {value}]";
}
