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
