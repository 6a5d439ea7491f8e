/*
 * Finds, by type, the delegate that stores an array wrapper in an SValue through HoldArray, which
 * shares the array; for any other type Find returns null and Writer<T> uses Set.
 */
using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>How arrays get into an <see cref="SValue"/>; see <see cref="SValueReaders"/>.</summary>
static class SValueWriters
{
    static readonly Dictionary<Type, Delegate> s_writers = [];

    static SValueWriters()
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
        // The cast makes the element type E[], so the tag becomes that of E[][], which the reader
        // checks with IsArrayOf<E[]>.
        Add(static (ref TArrayView2D<E> array, ref SValue target) => target.HoldArray((E[]?[]?)array.InternalData, array.Length));
    }

    static void Add<T>(Action_ByRef<T, SValue> writer) => s_writers.Add(typeof(T), writer);

    public static Action_ByRef<T, SValue>? Find<T>() => (Action_ByRef<T, SValue>?)s_writers.GetValueOrDefault(typeof(T));
}
