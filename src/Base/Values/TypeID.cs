using System;

namespace Morvek.Base;

/// <summary>
/// The number of a type in this process: the place of its facts in the low 28 bits and, for an enumeration, the size class
/// of its integer in the next three and its sign in the highest.
/// </summary>
public readonly partial struct TypeID : IEquatable<TypeID>, IComparable<TypeID>
{
    internal const int IndexMask = 0x0FFFFFFF;
    internal const int SignedEnum = int.MinValue;

    readonly int value;

    internal TypeID(int value) => this.value = value;

    public bool IsEnum => SizeClass != 0;

    int SizeClass => value >> 28 & 7;

    public TypeCode GetEnumUnderlyingTypeCode() => (SizeClass, value < 0) switch
    {
        (1, false) => TypeCode.Byte,
        (1, true) => TypeCode.SByte,
        (2, false) => TypeCode.UInt16,
        (2, true) => TypeCode.Int16,
        (3, false) => TypeCode.UInt32,
        (3, true) => TypeCode.Int32,
        (4, false) => TypeCode.UInt64,
        (4, true) => TypeCode.Int64,
        _ => TypeCode.Empty,
    };

    /// <summary>The bits that an enumeration over this integer adds to its index.</summary>
    internal static int EnumBits(TypeCode underlying) => underlying switch
    {
        TypeCode.SByte => 1 << 28 | SignedEnum,
        TypeCode.Int16 => 2 << 28 | SignedEnum,
        TypeCode.Int32 => 3 << 28 | SignedEnum,
        TypeCode.Int64 => 4 << 28 | SignedEnum,
        TypeCode.UInt16 => 2 << 28,
        TypeCode.UInt32 => 3 << 28,
        TypeCode.UInt64 => 4 << 28,
        _ => 1 << 28,
    };

    public Type? ToType() => TypeIDDatabase.ToType(value);

    public static explicit operator int(TypeID id) => id.value;

    public bool Equals(TypeID other) => value == other.value;
    public override bool Equals(object? other) => other is TypeID id && value == id.value;
    public override int GetHashCode() => value;
    public int CompareTo(TypeID other) => value.CompareTo(other.value);
}
