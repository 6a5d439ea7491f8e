using System;
using System.Numerics;
using Kind = Morvek.Base.SValue.DataType;

namespace Morvek.Base;

/// <summary>
/// The number at the start of a dynamic value, on its way into another numeric type. Integers wrap, floats are cut towards
/// zero and held at the bounds; only a decimal that does not fit throws.
/// </summary>
readonly struct Number
{
    enum Form : byte { None, Signed, Unsigned, Single, Double, Decimal }

    readonly Form _form;
    readonly Dataset.PODValue _raw;

    public Number(Kind kind, in Dataset.PODValue raw)
    {
        _raw = raw;
        _form = kind switch
        {
            Kind.Single or Kind.Vector2 or Kind.Vector3 or Kind.Vector4 or Kind.Quaternion or Kind.Color => Form.Single,
            Kind.Double => Form.Double,
            Kind.Decimal => Form.Decimal,
            Kind.UInt64 or Kind.UIntPtr => Form.Unsigned,
            > Kind.Null and < Kind.Single => Form.Signed,
            _ => Form.None,
        };
        if (_form == Form.Signed) _raw._Int64 = Widen(kind, raw);
    }

    static long Widen(Kind kind, in Dataset.PODValue raw) => kind switch
    {
        Kind.Boolean or Kind.Byte => raw._Byte,
        Kind.SByte => raw._SByte,
        Kind.Char or Kind.UInt16 => raw._UInt16,
        Kind.Int16 => raw._Int16,
        Kind.UInt32 or Kind.Color32 => raw._UInt32,
        Kind.Int64 or Kind.IntPtr => raw._Int64,
        _ => raw._Int32,
    };

    public bool IsNotZero => _form switch
    {
        Form.None => false,
        Form.Single => _raw._Single != 0,
        Form.Double => _raw._Double != 0,
        Form.Decimal => _raw._Decimal != 0,
        _ => _raw._Int64 != 0,
    };

    public T ToInteger<T>() where T : unmanaged, IBinaryInteger<T> => _form switch
    {
        Form.None => T.Zero,
        Form.Single => Cut<T>(_raw._Single),
        Form.Double => Cut<T>(_raw._Double),
        Form.Decimal => T.CreateChecked(_raw._Decimal),
        _ => T.CreateTruncating(_raw._Int64),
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

    public float ToSingle() => _form switch
    {
        Form.None => 0,
        Form.Signed => _raw._Int64,
        Form.Single => _raw._Single,
        // By way of a double, also where that rounds a large number twice: stored results were made so.
        _ => (float)ToDouble(),
    };

    public double ToDouble() => _form switch
    {
        Form.None => 0,
        Form.Signed => _raw._Int64,
        Form.Unsigned => _raw._UInt64,
        Form.Single => _raw._Single,
        Form.Double => _raw._Double,
        _ => (double)_raw._Decimal,
    };

    public decimal ToDecimal() => _form switch
    {
        Form.None => 0,
        Form.Signed => _raw._Int64,
        Form.Unsigned => _raw._UInt64,
        Form.Single => (decimal)_raw._Single,
        Form.Double => (decimal)_raw._Double,
        _ => _raw._Decimal,
    };
}
