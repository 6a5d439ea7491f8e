/*
 * Gives typed access to a dataset by name or by index. Lookups go through GetValue and then
 * Value.Read, which either takes the stored bits as they are or converts through Reader<T>. Stores
 * find or create a pooled entry and fill it through Value.Write, which goes to SValue directly or
 * through Writer<T>. The name side works on m_table and the index side on m_array, and _CheckTable
 * or _CheckArray must succeed before a store touches either.
 */
using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Morvek.Base;

// Reads convert as the entry does; an entry that is there but empty counts as none, except for the plain Get.
partial class Dataset
{
    /// <summary>
    /// A missing entry and a stored zero both give 0 for an int; TryGetValue tells them apart.
    /// </summary>
    public T? Get<T>(string? name) => GetValue(name) is { } entry ? entry.Read<T>() : default;
    public T? Get<T>(int index) => GetValue(index) is { } entry ? entry.Read<T>() : default;

    /// <summary>Leaves the caller's value alone when there is no entry.</summary>
    public bool Get<T>(string? name, ref T? value) => TryGetValue(name, out value, value);
    /// <inheritdoc cref="Get{T}(string,ref T)"/>
    public bool Get<T>(int index, ref T? value) => TryGetValue(index, out value, value);

    public bool TryGetValue<T>(string? name, out T? value) => Read(GetValue(name), out value, default);
    public bool TryGetValue<T>(int index, out T? value) => Read(GetValue(index), out value, default);
    public bool TryGetValue<T>(string? name, out T? value, T? defaultValue) => Read(GetValue(name), out value, defaultValue);
    public bool TryGetValue<T>(int index, out T? value, T? defaultValue) => Read(GetValue(index), out value, defaultValue);

    /// <summary>
    /// The default arrives by value, before the out parameter is written, so the ref overloads of
    /// Get can pass one variable as both.
    /// </summary>
    static bool Read<T>(Value? entry, out T? value, T? defaultValue)
    {
        // Found means that the entry holds something, not that it fits T: a kind that converts
        // poorly still returns true.
        bool found = entry is { HasValue: true };
        value = found ? entry!.Read<T>() : defaultValue;
        return found;
    }

    public SafeValue<T?> TryGet<T>(string? name) => TryGetValue(name, out T? value) ? value : SafeValue<T?>.Empty;
    public SafeValue<T?> TryGet<T>(int index) => TryGetValue(index, out T? value) ? value : SafeValue<T?>.Empty;

    /// <summary>Whether the entry was stored as exactly a T.</summary>
    public bool Contains<T>(string? name) => GetValue(name) is { } entry && entry.IsTypeOf<T>(false);
    /// <summary>
    /// Compares the tag without converting: an int entry does not contain a float, though Get of
    /// float would convert it.
    /// </summary>
    public bool Contains<T>(int index) => GetValue(index) is { } entry && entry.IsTypeOf<T>(false);

    /// <summary>Writes into the entry that is there, so that views on it stay live.</summary>
    public bool Set<T>(string? name, T? value)
    {
        if (string.IsNullOrEmpty(name) || !_CheckTable()) return false;
        // Finds or adds the slot with a single lookup. A new name starts with a null slot, which
        // the next line fills; the table must not gain or lose names while this reference is in
        // use.
        ref Value? entry = ref CollectionsMarshal.GetValueRefOrAddDefault(m_table!, name, out _);
        entry ??= Value.FromPool();
        entry.Write(value);
        return true;
    }

    /// <inheritdoc cref="Set{T}(string,T)"/>
    public bool Set<T>(int index, T? value)
    {
        if (index < 0 || !_CheckArray()) return false;
        // With 2 positions and index 5, MakePlace resizes to 6. Only position 5 is given an entry
        // here.
        Value entry = MakePlace(index) ?? (m_array![index] = Value.FromPool());
        entry.Write(value);
        return true;
    }

    public Dataset Add<T>(T? value)
    {
        // The check goes first because the count is read from m_array. Storing at the count itself
        // grows the list by one.
        if (_CheckArray()) Set(m_array!.Count, value);
        return this;
    }

    public Dataset Add<T>(string? name, T? value)
    {
        // The result is dropped to allow chaining, so a null or empty name stores nothing and goes
        // unreported.
        Set(name, value);
        return this;
    }

    partial class Value
    {
        /// <summary>
        /// The tag test guards the reinterpretation: without it, the bits of a float could be
        /// handed out as an int.
        /// </summary>
        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        internal T? Read<T>() =>
            SValue.IsInline<T>() && _value._type == (int)TypeID<T>.ID ? SysUnsafe.As<PODValue, T>(ref _value._val) : Reader<T>.invoke(this);

        internal void Write<T>(T? value)
        {
            if (SValue.IsInline<T>()) _value.Set(value);
            else Writer<T>.invoke(this, value);
        }
    }

    /// <summary>How entries are read as a T: as values are, but for numbers.</summary>
    public static class Reader<T>
    {
        /// <summary>
        /// Numbers must be looked up first, or they would get SValue's conversions instead of the
        /// entry's.
        /// </summary>
        public static readonly Func<Value, T?> invoke = ReaderInit.Find<T>()
            ?? (SValue.Reader<T>.special == null ? static entry => entry._value.Get<T>() : static entry => entry._value.Read<T>());
    }

    static class ReaderInit
    {
        static readonly Dictionary<System.Type, Delegate> s_readers = [];

        static ReaderInit()
        {
            Add(static entry => entry.GetBoolean());
            Add(static entry => entry.GetChar());
            Add(static entry => entry.GetSByte());
            Add(static entry => entry.GetByte());
            Add(static entry => entry.GetInt16());
            Add(static entry => entry.GetUInt16());
            Add(static entry => entry.GetInt32());
            Add(static entry => entry.GetUInt32());
            Add(static entry => entry.GetInt64());
            Add(static entry => entry.GetUInt64());
            Add(static entry => entry.GetSingle());
            Add(static entry => entry.GetDouble());
            Add(static entry => entry.GetDecimal());
        }

        static void Add<T>(Func<Value, T> reader) => s_readers.Add(typeof(T), reader);

        public static Func<Value, T?>? Find<T>() => (Func<Value, T?>?)s_readers.GetValueOrDefault(typeof(T));
    }

    /// <summary>How a T gets into an entry: as into a value, but for the place of an array's length.</summary>
    public static class Writer<T>
    {
        /// <summary>
        /// Chosen once per T. Only types with a special writer need the array length moved after
        /// the write.
        /// </summary>
        public static readonly Action<Value, T?> invoke = SValue.Writer<T?>.special == null
            ? static (entry, value) => entry._value.Set(value)
            : static (entry, value) =>
            {
                entry._value.Write(value);
                entry._value.MoveArrayCount();
            };
    }
}
