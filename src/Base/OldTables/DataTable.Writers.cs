/*
 * Adds nested tables and Vector2 to the shared writers of TableWriters, and keeps the writer found
 * for each T in Writer<T>.
 */
using System;
using Engine;

namespace Morvek.Base;

public sealed partial class DataTable
{
    static readonly TableWriters<Value> s_writers = new TableWriters<Value>()
        .Add<DataTable?>(static (entry, value) => entry.Set(value))
        .Add<Vector2>(static (entry, value) => entry.Set(value));

    /// <summary>How a T gets into an entry.</summary>
    public static class Writer<T>
    {
        public static Action<Value, T?> invoke { get; } = s_writers.Find<T>();
    }
}
