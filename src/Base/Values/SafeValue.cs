namespace Morvek.Base;

/// <summary>An optional value, in which a null reference and a destroyed engine object count as no value.</summary>
public struct SafeValue<T>
{
    public static readonly SafeValue<T> Empty;

    readonly T _value;
    bool _hasValue;

    public SafeValue(T value)
    {
        _hasValue = Exists(value);
        _value = _hasValue ? value : default!;
    }

    public static implicit operator SafeValue<T>(T value) => new(value);

    /// <summary>Stays false once the stored object was seen destroyed.</summary>
    public bool HasValue => _hasValue = _hasValue && Exists(_value);

    public readonly T Value => _value;

    static bool Exists(T value) => typeof(T).IsValueType || (value is not null && !value.Equals(null));
}
