using System.Numerics;
using Kind = Morvek.Base.SValue.DataType;

namespace Morvek.Base;

/// <summary>
/// The number at the start of a dynamic value, on its way into another numeric type. Integers wrap, floats are cut towards
/// zero and held at the bounds; only a decimal that does not fit throws.
/// </summary>
readonly ref struct Number
{
    enum Form : byte { None, Signed, Unsigned, Single, Double, Decimal }

    readonly Kind _kind;
    readonly ref readonly Dataset.PODValue _raw;

    public Number(Kind kind, ref readonly Dataset.PODValue raw)
    {
        _kind = kind;
        _raw = ref raw;
    }

    Form Read(out long integer, out double real)
    {
        (integer, real) = (0, 0);
        switch (_kind)
        {
            case Kind.Boolean or Kind.Byte: integer = _raw._Byte; return Form.Signed;
            case Kind.SByte: integer = _raw._SByte; return Form.Signed;
            case Kind.Char or Kind.UInt16: integer = _raw._UInt16; return Form.Signed;
            case Kind.Int16: integer = _raw._Int16; return Form.Signed;
            case Kind.Int32 or Kind.Vector2Int or Kind.Vector3Int or Kind.Vector4Int: integer = _raw._Int32; return Form.Signed;
            case Kind.UInt32 or Kind.Color32: integer = _raw._UInt32; return Form.Signed;
            case Kind.Int64 or Kind.IntPtr: integer = _raw._Int64; return Form.Signed;
            case Kind.UInt64 or Kind.UIntPtr: integer = _raw._Int64; return Form.Unsigned;
            case Kind.Single or Kind.Vector2 or Kind.Vector3 or Kind.Vector4 or Kind.Quaternion or Kind.Color: real = _raw._Single; return Form.Single;
            case Kind.Double: real = _raw._Double; return Form.Double;
            case Kind.Decimal: return Form.Decimal;
            default: return Form.None;
        }
    }

    public bool IsNotZero => Read(out long integer, out double real) == Form.Decimal ? _raw._Decimal != 0 : integer != 0 || real != 0;

    public T ToInteger<T>() where T : unmanaged, IBinaryInteger<T> => Read(out long integer, out double real) switch
    {
        Form.Single or Form.Double => Cut<T>(real),
        Form.Decimal => T.CreateChecked(_raw._Decimal),
        _ => T.CreateTruncating(integer),
    };

    /// <summary>
    /// Small targets keep the low bits of the 32-bit number, and unsigned ones those of a negative number. Infinity is the
    /// lowest number of a signed target and the highest of an unsigned one.
    /// </summary>
    internal static T Cut<T>(double value) where T : unmanaged, IBinaryInteger<T>
    {
        bool wide = SysUnsafe.SizeOf<T>() == sizeof(long), unsigned = T.CreateTruncating(-1) > T.Zero;
        if (unsigned && value > 0 && SysUnsafe.SizeOf<T>() >= sizeof(int)) return wide ? T.CreateTruncating((ulong)value) : T.CreateTruncating((uint)value);
        if (!unsigned && double.IsPositiveInfinity(value)) return T.CreateTruncating(wide ? long.MinValue : int.MinValue);
        return wide ? T.CreateTruncating((long)value) : T.CreateTruncating((int)value);
    }

    public float ToSingle() => Read(out long integer, out double real) switch
    {
        Form.None or Form.Signed => integer,
        // By way of a double, also where that rounds a large number twice: stored results were made so.
        Form.Unsigned => (float)(double)(ulong)integer,
        Form.Decimal => (float)(double)_raw._Decimal,
        _ => (float)real,
    };

    public double ToDouble() => Read(out long integer, out double real) switch
    {
        Form.None or Form.Signed => integer,
        Form.Unsigned => (ulong)integer,
        Form.Decimal => (double)_raw._Decimal,
        _ => real,
    };

    public decimal ToDecimal() => Read(out long integer, out double real) switch
    {
        Form.None or Form.Signed => integer,
        Form.Unsigned => (ulong)integer,
        Form.Decimal => _raw._Decimal,
        // A float gives fewer digits than a double.
        Form.Single => (decimal)(float)real,
        _ => (decimal)real,
    };
}
