using System.Collections.Generic;
using Morvek.Base;
using Kind = Morvek.Base.SValue.DataType;

namespace NetProto;

/// <summary>
/// Whether the values of fields stay what they are when they are sent or read. Numbers may be of another type as long as they fit; all else would
/// become 0, nothing or another number.
/// </summary>
static class FieldTypes
{
    /// <param name="value">Of the field.</param>
    /// <param name="isList">Whether the form says so.</param>
    /// <param name="code">The type that the form gives.</param>
    internal static bool CanSend(Dataset.Value value, bool isList, char code) => (isList, code) switch
    {
        (false, 'n') => Is<string>(value),
        (false, 'r') => IsWhole(value, long.MinValue, long.MaxValue),
        (false, 't') => IsWhole(value, int.MinValue, int.MaxValue),
        (false, 'w') => IsWhole(value, byte.MinValue, byte.MaxValue),
        (false, 'x') => IsWhole(value, sbyte.MinValue, sbyte.MaxValue),
        (false, 'y') => Is<bool>(value),
        (true, 'n') => Is<List<string>>(value),
        (true, 'r') => Is<List<long>>(value),
        (true, 't') => Is<List<int>>(value),
        (true, 'w') => Is<List<byte>>(value),
        (true, 'x') => Is<List<sbyte>>(value),
        (true, 'y') => Is<List<bool>>(value),
        _ => Is<Dataset>(value),
    };

    internal static bool CanRead<T>(Dataset.Value value) => Is<T>(value) || default(T) switch
    {
        sbyte => IsWhole(value, sbyte.MinValue, sbyte.MaxValue),
        byte => IsWhole(value, byte.MinValue, byte.MaxValue),
        short => IsWhole(value, short.MinValue, short.MaxValue),
        ushort => IsWhole(value, ushort.MinValue, ushort.MaxValue),
        int => IsWhole(value, int.MinValue, int.MaxValue),
        uint => IsWhole(value, uint.MinValue, uint.MaxValue),
        long => IsWhole(value, long.MinValue, long.MaxValue),
        ulong => IsWhole(value, 0, long.MaxValue),
        float or double or decimal => IsNumber(value),
        _ => false,
    };

    internal static string Describe(bool isList, char code)
    {
        string type = code switch
        {
            'n' => "String", 'r' => "Int64", 't' => "Int32", 'w' => "Byte", 'x' => "SByte", 'y' => "Boolean", _ => "Dataset",
        };
        return !isList ? type : type == "Dataset" ? "Dataset of Datasets" : $"List<{type}>";
    }

    /// <summary>Only numbers with their value: texts may be secrets.</summary>
    internal static string Describe(Dataset.Value value)
    {
        string type = ((Dataset.ValueView)value).ToSValue().GetHostType()?.Name ?? "";
        return IsNumber(value) ? $"{type} {value.ValueToString()}" : type;
    }

    static bool IsNumber(Dataset.Value value) => value.Type is >= Kind.SByte and <= Kind.UInt64 or Kind.Single or Kind.Double or Kind.Decimal;

    /// <summary>The type alone counts for an empty reference.</summary>
    static bool Is<T>(Dataset.Value value) => value.IsTypeOf<T>(false) || value.IsTypeOf<T>(true);

    static bool IsWhole(Dataset.Value value, long least, long most)
    {
        if (value.Type is >= Kind.SByte and <= Kind.Int64 || value.IsEnum) return value.GetInt64() >= least && value.GetInt64() <= most;
        if (value.Type == Kind.UInt64) return value.GetUInt64() <= (ulong)most;
        // Here the largest number of 64 bits is one too large: floats do not know it.
        return value.Type is Kind.Single or Kind.Double && value.GetDouble() >= least && value.GetDouble() < most + 1.0 && value.GetDouble() % 1 == 0;
    }
}
