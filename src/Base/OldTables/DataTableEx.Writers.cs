/*
 * Adds nested tables, larger vectors, rotations and colours to the shared writers of TableWriters,
 * and keeps the writer found for each T in Writer<T>.
 */
using System;
using Engine;

namespace Morvek.Base;

public sealed partial class DataTableEx
{
    /// <summary>
    /// The type argument is the lookup key, and the overload of Set chosen by it marks the kind.
    /// </summary>
    static readonly TableWriters<Value> s_writers = new TableWriters<Value>()
        .Add<DataTableEx?>(static (entry, value) => entry.Set(value))
        .Add<Vector3>(static (entry, value) => entry.Set(value))
        .Add<Vector4>(static (entry, value) => entry.Set(value))
        .Add<Vector4Int>(static (entry, value) => entry.Set(value))
        .Add<Quaternion>(static (entry, value) => entry.Set(value))
        .Add<Color>(static (entry, value) => entry.Set(value))
        .Add<Color32>(static (entry, value) => entry.Set(value));

    /// <summary>How a T gets into an entry.</summary>
    public static class Writer<T>
    {
        /// <summary>
        /// Looked up once per T, so a writer must be registered before that T is first used.
        /// </summary>
        public static Action<Value, T?> invoke { get; } = s_writers.Find<T>();
    }
}
