using System.Diagnostics.CodeAnalysis;
using Engine;

namespace Morvek.Base;

// Converting reads. What cannot be converted reads as zero; only decimals that do not fit throw.
partial struct SValue
{
    public readonly bool GetBoolean() => new Number(_type, in _val).IsNotZero;
    public readonly char GetChar() => Scalar.ToInteger<char>();
    public readonly sbyte GetSByte() => Scalar.ToInteger<sbyte>();
    public readonly byte GetByte() => Scalar.ToInteger<byte>();
    public readonly short GetInt16() => Scalar.ToInteger<short>();
    public readonly ushort GetUInt16() => Scalar.ToInteger<ushort>();
    public readonly int GetInt32() => Scalar.ToInteger<int>();
    public readonly uint GetUInt32() => Scalar.ToInteger<uint>();
    public readonly long GetInt64() => Scalar.ToInteger<long>();
    public readonly ulong GetUInt64() => Scalar.ToInteger<ulong>();
    public readonly float GetSingle() => Scalar.ToSingle();
    public readonly double GetDouble() => Scalar.ToDouble();
    public readonly decimal GetDecimal() => Scalar.ToDecimal();

    /// <summary>A float vector counts as the bits of its x here, in contrast to an entry of a dataset: scripts rely on it.</summary>
    [UnscopedRef]
    readonly Number Scalar => new(Type is >= DataType.Vector2 and <= DataType.Vector4 ? DataType.Int32 : Type, in _val);

    // Read only as what they are.
    public nint GetIntPtr() => Get<nint>();
    public nuint GetUIntPtr() => Get<nuint>();
    public Rect GetRect() => Get<Rect>();
    public RectInt GetRectInt() => Get<RectInt>();
    public Bounds GetBounds() => Get<Bounds>();
    public BoundsInt GetBoundsInt() => Get<BoundsInt>();
}
