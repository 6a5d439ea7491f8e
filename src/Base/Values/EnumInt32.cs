using System;
using System.Collections.Generic;
using System.Text;
using Engine;

namespace Morvek.Base;

/// <summary>
/// A value of an enumeration kept as an integer, which compares and hashes without boxing. Generic callers also use it
/// with T = int, so there is no constraint.
/// </summary>
[Serializable]
public struct EnumInt32<T> : IEquatable<EnumInt32<T>>, IComparable<EnumInt32<T>>
{
    public static readonly EnumInt32<T> Default;

    [Stored] int data_i;

    static EnumHelper.EnumValues? s_cache;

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

    static EnumHelper.EnumValues Names => s_cache ??= EnumHelper.GetCache(typeof(T)) ?? throw new InvalidOperationException($"{typeof(T)} is no enumeration");

    public override readonly string ToString() => ToString(ToEnum());

    /// <summary>The name of the value; for a value without one, the names of its flags or its number.</summary>
    public static string ToString(T v) => Names._infoLUT.TryGetValue(ToInt32(v), out EnumValue known) ? known.name! : v!.ToString()!;

    public static object ToBoxed(T v) => Names._infoLUT.TryGetValue(ToInt32(v), out EnumValue known) ? known.boxed! : v!;

    /// <summary>With <see cref="StringComparison.CurrentCulture"/> an exact name is looked up first; the search takes longer.</summary>
    public static bool TryParse(string s, out T value, StringComparison comparisonType)
    {
        if (comparisonType == StringComparison.CurrentCulture && Names._name2ValueIndexLUT.TryGetValue(s, out int index))
        {
            value = ToEnum(Names._values[index].value);
            return true;
        }
        foreach (EnumValue known in Names._values)
        {
            if (known.name == null || !known.name.Equals(s, comparisonType)) continue;
            value = ToEnum(known.value);
            return true;
        }
        value = ToEnum(0);
        return false;
    }

    public static TArrayView<EnumValue> GetDefines() => Names._values;

    /// <summary>Calls the function with each value until it answers false, and tells how often it answered true. A failing call counts as none.</summary>
    public static int ForeachDefined(Func<T, bool>? func)
    {
        if (func == null) return 0;
        int accepted = 0;
        foreach (EnumValue known in Names._values)
        {
            try
            {
                if (!func(ToEnum(known.value))) break;
                accepted++;
            }
            catch (Exception e)
            {
                ULogFile.Shared.instance.LogException(e);
            }
        }
        return accepted;
    }

    public static string DumpDefines()
    {
        var text = new StringBuilder();
        text.AppendLine($"enum {Utils.GetTypeName(typeof(T))} {{");
        foreach (EnumValue known in Names._values) text.AppendLine($"\t{known.name} = {known.value},");
        return text.AppendLine("}").ToString();
    }
}

/// <summary>Compares enumeration values as integers, for maps with such keys.</summary>
public struct EnumInt32Comparer<T> : IEqualityComparer<T>, IComparer<T>
{
    static readonly object s_boxed = new EnumInt32Comparer<T>();

    public static readonly IEqualityComparer<T> sharedInstance = (IEqualityComparer<T>)s_boxed;
    public static readonly IComparer<T> comparer = (IComparer<T>)s_boxed;

    public static IEqualityComparer<T> equalityComparer => sharedInstance;

    public readonly bool Equals(T? x, T? y) => EnumInt32<T>.ToInt32(x!) == EnumInt32<T>.ToInt32(y!);
    public readonly int GetHashCode(T obj) => EnumInt32<T>.ToInt32(obj);
    public readonly int Compare(T? x, T? y) => EnumInt32<T>.ToInt32(x!).CompareTo(EnumInt32<T>.ToInt32(y!));
}

/// <summary>One name of an enumeration.</summary>
public struct EnumValue
{
    public int index;
    /// <summary>Shared by all who need the value as an object.</summary>
    public object? boxed;
    public string? name;
    public long value;
}
