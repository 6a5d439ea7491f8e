namespace Morvek.Base;

/// <summary>An optional value, in which a null reference and a destroyed engine object count as no value.</summary>
public struct SafeValue<T>
{
    public static readonly SafeValue<T> Empty;

    readonly T value;
    bool hasValue;

    public SafeValue(T value)
    {
        hasValue = Exists(value);
        this.value = hasValue ? value : default!;
    }

    public static implicit operator SafeValue<T>(T value) => new(value);

    /// <summary>Stays false once the stored object was seen destroyed.</summary>
    public bool HasValue => hasValue = hasValue && Exists(value);

    public readonly T Value => value;

    static bool Exists(T value) => typeof(T).IsValueType || (value is not null && !value.Equals(null));
}
