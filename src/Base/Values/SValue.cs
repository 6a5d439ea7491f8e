using System;

namespace Morvek.Base;

/// <summary>
/// One value of any type: plain ones of up to 16 bytes lie in it, everything else is referenced. Copied by value, owns
/// nothing, belongs to one thread at a time. <see cref="Get{T}"/> reads exactly, <see cref="Read{T}"/> converts.
/// </summary>
public partial struct SValue : IEquatable<SValue>
{
    static readonly SValue _nil;

    internal EnumInt32<DataType> _type;
    internal Dataset.PODValue _val;
    internal object? _ref;

    public static SValue nil => _nil;

    /// <summary>A kind, or the registered id of any other type.</summary>
    public readonly DataType Type => _type;

    public readonly bool HasValue => _type != DataType.Null;

    public readonly Dataset.PODValue GetRawData() => _val;

    public readonly Type? GetHostType() => new TypeID(_type).ToType();

    /// <summary>Empties the value, and a dataset that it holds: the dataset itself stays with its owner.</summary>
    public void Reset()
    {
        Dataset? held = _type == DataType.Dataset ? Get<Dataset>() : null;
        // Before the dataset, which may hold this value.
        this = default;
        held?.Clear();
    }
}
