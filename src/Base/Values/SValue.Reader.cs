using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;

namespace Morvek.Base;

// Access by type with conversion. The tables know their holders only by type, so that no two static initialisers ever wait
// for each other, whichever thread comes first.
partial struct SValue
{
    /// <summary>Reads a value as a T, converting between the plain kinds.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public T? Read<T>()
    {
        // Only plain kinds and arrays have readers of their own, and all of them are value types.
        if (!typeof(T).IsValueType) return Get<T>();
        return IsInline<T>() && _type == (int)TypeID<T>.ID ? SysUnsafe.As<Dataset.PODValue, T>(ref _val) : Reader<T>.invoke(ref this);
    }

    /// <summary>How values are read as a T: <see cref="Get{T}"/> for all but the plain kinds and the arrays.</summary>
    public static class Reader<T>
    {
        /// <summary>None when <see cref="Get{T}"/> reads the type.</summary>
        internal static readonly Func_ByRef<SValue, T?>? special = ReaderInit.Find<T>();

        public static readonly Func_ByRef<SValue, T?> invoke = special ?? (static (ref SValue v) => v.Get<T>());
    }

    static class ReaderInit
    {
        static readonly Dictionary<Type, Delegate> s_readers = [];

        static ReaderInit()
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

        public static Func_ByRef<SValue, T?>? Find<T>() => (Func_ByRef<SValue, T?>?)s_readers.GetValueOrDefault(typeof(T));
    }
}
