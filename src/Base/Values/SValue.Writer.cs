using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Base;

partial struct SValue
{
    /// <summary>Stores what <see cref="Read{T}"/> reads back.</summary>
    public bool Write<T>(T value)
    {
        if (IsInline<T>() || !typeof(T).IsValueType) Set(value);
        else Writer<T>.invokeByRef(ref value, ref this);
        return true;
    }

    /// <summary>How a T gets into a value: <see cref="Set{T}(T)"/> for all but the arrays.</summary>
    public static class Writer<T>
    {
        /// <summary>None when <see cref="Set{T}(T)"/> writes the type.</summary>
        internal static readonly Action_ByRef<T, SValue>? special = WriterInit.Find<T>();

        public static readonly Action_ByRef<T, SValue> invokeByRef = special ?? (static (ref T value, ref SValue target) => target.Set(value));

        public static readonly Func<T, SValue> invoke = static value =>
        {
            SValue made = default;
            invokeByRef(ref value, ref made);
            return made;
        };
    }

    static class WriterInit
    {
        static readonly Dictionary<Type, Delegate> s_writers = [];

        static WriterInit()
        {
            AddArrays<int>();
            AddArrays<float>();
            AddArrays<double>();
            AddArrays<string>();
        }

        static void AddArrays<E>()
        {
            Add(static (ref TArray<E> array, ref SValue target) => target.HoldArray(array.InternalData, array.InternalData?.Length ?? 0));
            Add(static (ref TArrayView<E> array, ref SValue target) => target.HoldArray(array.InternalData, array.Length));
            Add(static (ref TArrayView2D<E> array, ref SValue target) => target.HoldArray((E[]?[]?)array.InternalData, array.Length));
        }

        static void Add<T>(Action_ByRef<T, SValue> writer) => s_writers.Add(typeof(T), writer);

        public static Action_ByRef<T, SValue>? Find<T>() => (Action_ByRef<T, SValue>?)s_writers.GetValueOrDefault(typeof(T));
    }

    /// <summary>The array itself, not a copy, under its own type, with the count as the second integer.</summary>
    void HoldArray<E>(E[]? array, int count)
    {
        Reset();
        _type = (int)TypeID<E[]>.ID;
        _ref = array;
        _val._Vector2Int = new Vector2Int(0, count);
    }

    readonly bool IsArrayOf<E>() => _type == (int)TypeID<E[]>.ID;

    /// <summary>Entries of datasets keep the count as the first integer, and are copied as they are.</summary>
    readonly int ArrayCount => _val._Vector2Int.x != 0 ? _val._Vector2Int.x : _val._Vector2Int.y;

    internal void MoveArrayCount() => _val._Vector2Int = new Vector2Int(_val._Vector2Int.y, 0);
}
