using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>
/// How an <see cref="SValue"/> is read as a plain kind or an array; any other type is read as it was stored. The readers are found by type here,
/// and not by the generic class that uses them: so no two static initialisers ever wait for each other, whichever thread comes first.
/// </summary>
static class SValueReaders
{
    static readonly Dictionary<Type, Delegate> s_readers = [];

    static SValueReaders()
    {
        Add(static (ref SValue v) => v.GetBoolean());
        Add(static (ref SValue v) => v.GetChar());
        Add(static (ref SValue v) => v.GetSByte());
        Add(static (ref SValue v) => v.GetByte());
        Add(static (ref SValue v) => v.GetInt16());
        Add(static (ref SValue v) => v.GetUInt16());
        Add(static (ref SValue v) => v.GetInt32());
        Add(static (ref SValue v) => v.GetUInt32());
        Add(static (ref SValue v) => v.GetInt64());
        Add(static (ref SValue v) => v.GetUInt64());
        Add(static (ref SValue v) => v.GetSingle());
        Add(static (ref SValue v) => v.GetDouble());
        Add(static (ref SValue v) => v.GetDecimal());
        Add(static (ref SValue v) => v.GetVector2());
        Add(static (ref SValue v) => v.GetVector3());
        Add(static (ref SValue v) => v.GetVector4());
        Add(static (ref SValue v) => v.GetQuaternion());
        Add(static (ref SValue v) => v.GetColor());
        Add(static (ref SValue v) => v.GetColor32());
        Add(static (ref SValue v) => v.GetVector2Int());
        Add(static (ref SValue v) => v.GetVector3Int());
        Add(static (ref SValue v) => v.GetVector4Int());
        AddArrays<int>();
        AddArrays<float>();
        AddArrays<double>();
        AddArrays<string>();
    }

    static void AddArrays<E>()
    {
        Add(static (ref SValue v) => v.IsArrayOf<E>() ? new TArray<E>(v._ref as E[], false) : default);
        Add(static (ref SValue v) => v.IsArrayOf<E>() ? new TArrayView<E>(v._ref as E[], v.ArrayCount) : default);
        Add(static (ref SValue v) => v.IsArrayOf<E[]>() ? new TArrayView2D<E>(v._ref as E[][]) : default);
    }

    static void Add<T>(Func_ByRef<SValue, T> reader) => s_readers.Add(typeof(T), reader);

    public static Func_ByRef<SValue, T?>? Find<T>() =>
        typeof(T).IsEnum ? ReadEnum<T> : (Func_ByRef<SValue, T?>?)s_readers.GetValueOrDefault(typeof(T));

    /// <summary>A number stands for the value that it has in the enumeration.</summary>
    static T? ReadEnum<T>(ref SValue v) =>
        v.Type is >= SValue.DataType.Char and <= SValue.DataType.UInt64 or SValue.DataType.Single or SValue.DataType.Double
            ? (T)Enum.ToObject(typeof(T), v.GetInt64())
            : v.Get<T>();
}
