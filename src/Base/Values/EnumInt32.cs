using System;
using Engine;

namespace Morvek.Base;

/// <summary>
/// A value of an enumeration kept as an integer, which compares and hashes without boxing. Generic callers also use it
/// with T = int, so there is no constraint.
/// </summary>
[Serializable]
public partial struct EnumInt32<T> : IEquatable<EnumInt32<T>>, IComparable<EnumInt32<T>>
{
    public static readonly EnumInt32<T> Default;

    [Stored] int data_i;

    public EnumInt32(int v) => data_i = v;
    public EnumInt32(T v) => data_i = ToInt32(v);

    public readonly int ToInt32() => data_i;
    public readonly T ToEnum() => ToEnum(data_i);

    public static int ToInt32(T v) => Unsafe.serialize_enum_helper<T>._I2E.ToInt32(v);
    public static T ToEnum(int v) => Unsafe.serialize_enum_helper<T>._I2E.ToEnum(v);
    public static T ToEnum(long v) => ToEnum((int)v);

    public static implicit operator int(EnumInt32<T> v) => v.data_i;
    public static implicit operator T(EnumInt32<T> v) => v.ToEnum();
    public static implicit operator EnumInt32<T>(int v) => new(v);
    public static implicit operator EnumInt32<T>(T v) => new(v);

    public static bool operator ==(EnumInt32<T> a, EnumInt32<T> b) => a.data_i == b.data_i;
    public static bool operator !=(EnumInt32<T> a, EnumInt32<T> b) => a.data_i != b.data_i;
    public static bool operator <(EnumInt32<T> a, EnumInt32<T> b) => a.data_i < b.data_i;
    public static bool operator >(EnumInt32<T> a, EnumInt32<T> b) => a.data_i > b.data_i;
    public static bool operator <=(EnumInt32<T> a, EnumInt32<T> b) => a.data_i <= b.data_i;
    public static bool operator >=(EnumInt32<T> a, EnumInt32<T> b) => a.data_i >= b.data_i;

    public readonly bool Equals(EnumInt32<T> other) => data_i == other.data_i;
    /// <summary>Takes only a boxed value of this type; anything else throws.</summary>
    public override readonly bool Equals(object? obj) => data_i == ((EnumInt32<T>)obj!).data_i;
    public readonly int CompareTo(EnumInt32<T> other) => data_i.CompareTo(other.data_i);
    public override readonly int GetHashCode() => data_i;
}
