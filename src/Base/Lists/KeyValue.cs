namespace Morvek.Base;

public readonly struct KeyValue<TKey, TValue>(TKey key, TValue value)
{
    readonly TKey key = key;
    readonly TValue value = value;

    public TKey Key => key;
    public TValue Value => value;

    public override string ToString() => $"[{key}, {value}]";
}
