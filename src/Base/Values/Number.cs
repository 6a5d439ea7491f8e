using System;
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

    readonly Form _form;
    readonly long _integer;
    readonly double _real;
    readonly ref readonly Dataset.PODValue _raw;

    public Number(Kind kind, ref readonly Dataset.PODValue raw)
    {
        _raw = ref raw;
        (_form, _integer, _real) = kind switch
        {
            Kind.Boolean or Kind.Byte => (Form.Signed, raw._Byte, 0),
            Kind.SByte => (Form.Signed, raw._SByte, 0),
            Kind.Char or Kind.UInt16 => (Form.Signed, raw._UInt16, 0),
            Kind.Int16 => (Form.Signed, raw._Int16, 0),
            Kind.Int32 or Kind.Vector2Int or Kind.Vector3Int or Kind.Vector4Int => (Form.Signed, raw._Int32, 0),
            Kind.UInt32 or Kind.Color32 => (Form.Signed, raw._UInt32, 0),
            Kind.Int64 or Kind.IntPtr => (Form.Signed, raw._Int64, 0),
            Kind.UInt64 or Kind.UIntPtr => (Form.Unsigned, raw._Int64, 0),
            Kind.Single or Kind.Vector2 or Kind.Vector3 or Kind.Vector4 or Kind.Quaternion or Kind.Color => (Form.Single, 0, raw._Single),
            Kind.Double => (Form.Double, 0, raw._Double),
            Kind.Decimal => (Form.Decimal, 0, 0),
            _ => default((Form, long, double)),
        };
    }

    public bool IsNotZero => _form == Form.Decimal ? _raw._Decimal != 0 : _integer != 0 || _real != 0;

    public T ToInteger<T>() where T : unmanaged, IBinaryInteger<T> => _form switch
    {
        Form.Single or Form.Double => Cut<T>(_real),
        Form.Decimal => T.CreateChecked(_raw._Decimal),
        _ => T.CreateTruncating(_integer),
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
        Form.None or Form.Signed => _integer,
        // By way of a double, also where that rounds a large number twice: stored results were made so.
        _ => (float)ToDouble(),
    };

    public double ToDouble() => _form switch
    {
        Form.None or Form.Signed => _integer,
        Form.Unsigned => (ulong)_integer,
        Form.Decimal => (double)_raw._Decimal,
        _ => _real,
    };

    public decimal ToDecimal() => _form switch
    {
        Form.None or Form.Signed => _integer,
        Form.Unsigned => (ulong)_integer,
        Form.Decimal => _raw._Decimal,
        // A float gives fewer digits than a double.
        Form.Single => (decimal)(float)_real,
        _ => (decimal)_real,
    };
}
