/*
 * Maps a value's static type to the delegate that stores it in an entry. The constructor registers
 * the types that both tables share, each table chains its own with Add, and Find then serves their
 * Writer<T>.
 */
using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>The functions that write a value into an entry, by the value's type. Both old tables have these, and add their own.</summary>
sealed class TableWriters<TEntry> where TEntry : TableValue
{
    /// <summary>
    /// Each delegate must be an Action&lt;TEntry, T&gt; for the T of its key, as Find casts it back
    /// to that.
    /// </summary>
    readonly Dictionary<Type, Delegate> _writers = [];

    internal TableWriters()
    {
        Add<bool>(static (entry, value) => entry.Set(value));
        // Small integer types are stored as Integer: 'A' becomes 65.
        Add<char>(static (entry, value) => entry.Set((int)value));
        Add<byte>(static (entry, value) => entry.Set((int)value));
        Add<sbyte>(static (entry, value) => entry.Set((int)value));
        Add<short>(static (entry, value) => entry.Set((int)value));
        Add<ushort>(static (entry, value) => entry.Set((int)value));
        Add<int>(static (entry, value) => entry.Set(value));
        // The bits are kept, not the number: 3000000000 is stored as -1294967296, and only reading
        // it as uint restores it.
        Add<uint>(static (entry, value) => entry.Set(unchecked((int)value)));
        Add<long>(static (entry, value) => entry.Set(value));
        Add<ulong>(static (entry, value) => entry.Set(unchecked((long)value)));
        Add<string?>(static (entry, value) => entry.Set(value));
        Add<float>(static (entry, value) => entry.Set((double)value));
        Add<double>(static (entry, value) => entry.Set(value));
        // Goes by the static type, so an int passed as object becomes user data and ToInteger
        // gives 0 for it.
        Add<object?>(static (entry, value) => entry.SetUserData(value));
    }

    /// <summary>
    /// Throws if the type already has a writer, so a table cannot replace a shared one.
    /// </summary>
    internal TableWriters<TEntry> Add<T>(Action<TEntry, T> writer)
    {
        _writers.Add(typeof(T), writer);
        return this;
    }

    /// <summary>Types that are not known become user data.</summary>
    internal Action<TEntry, T?> Find<T>() => (Action<TEntry, T?>?)_writers.GetValueOrDefault(typeof(T)) ?? (static (entry, value) => entry.SetUserData(value));
}
