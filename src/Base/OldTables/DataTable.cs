using System;
using System.Collections.Generic;
using System.Diagnostics.CodeAnalysis;
using Engine;
using Kind = Morvek.Base.DataTableEx.DataType;

namespace Morvek.Base;

/// <summary>
/// The older variant table: entries by name and by position, which convert themselves. An empty slot of the array part reads as
/// absent but counts. New code takes <see cref="Dataset"/>.
/// </summary>
public sealed class DataTable
{
    Dictionary<string, Value>? _table;
    List<Value?>? _array;

    // Stands in every slot that was emptied, and is never written.
    readonly Value _defaultValue = new();

    static readonly TableWriters<Value> s_writers = new TableWriters<Value>()
        .Add<DataTable?>(static (entry, value) => entry.Set(value))
        .Add<Vector2>(static (entry, value) => entry.Set(value));

    public DataTable() { }

    /// <summary>A copy with nested tables of its own. Texts and user data are shared.</summary>
    public DataTable(DataTable other)
    {
        if (other._array != null)
        {
            _array = new List<Value?>(other._array.Count);
            foreach (Value? entry in other._array) _array.Add(entry == null ? new Value() : new Value(entry));
        }
        if (other._table == null) return;
        _table = new Dictionary<string, Value>(other._table.Count);
        foreach ((string name, Value entry) in other._table) _table.Add(name, new Value(entry));
    }

    public Value? GetValue(string name) => _table?.GetValueOrDefault(name);

    public Value? GetValue(int index) =>
        _array != null && (uint)index < (uint)_array.Count && _array[index] is { valueType: not DataType.Nil } entry ? entry : null;

    public int GetInteger(string name) => GetValue(name)?.ToInteger() ?? 0;
    public int GetInteger(int index) => GetValue(index)?.ToInteger() ?? 0;
    public double GetNumber(string name) => GetValue(name)?.ToNumber() ?? 0;
    public double GetNumber(int index) => GetValue(index)?.ToNumber() ?? 0;
    public bool GetBoolean(string name) => GetValue(name)?.ToBoolean() ?? false;
    public bool GetBoolean(int index) => GetValue(index)?.ToBoolean() ?? false;

    /// <summary>Empty when there is no entry; null for a text entry without a text.</summary>
    public string? GetString(string name) => GetValue(name) is { } entry ? entry.ToString() : "";

    /// <inheritdoc cref="GetString(string)"/>
    public string? GetString(int index) => GetValue(index) is { } entry ? entry.ToString() : "";

    public object? GetUserData(string name) => GetValue(name)?.ToUserData();
    public object? GetUserData(int index) => GetValue(index)?.ToUserData();
    public DataTable? GetTable(string name) => GetValue(name)?.ToTable();
    public DataTable? GetTable(int index) => GetValue(index)?.ToTable();

    /// <summary>Whether there is an entry of that kind; Nil asks for one of any kind.</summary>
    public bool Contains(string name, DataType type) => IsOfKind(GetValue(name), type);

    /// <inheritdoc cref="Contains(string, DataType)"/>
    public bool Contains(int index, DataType type) => IsOfKind(GetValue(index), type);

    static bool IsOfKind(Value? entry, DataType type) => entry != null && (type == DataType.Nil ? entry.valueType != DataType.Nil : entry.valueType == type);

    public T? Get<T>(string name) => GetValue(name) is { } entry ? Reader<T>.invoke(entry) : default;
    public T? Get<T>(int index) => GetValue(index) is { } entry ? Reader<T>.invoke(entry) : default;

    public bool TryGet<T>(string name, out T? value)
    {
        Value? entry = GetValue(name);
        value = entry != null ? Reader<T>.invoke(entry) : default;
        return entry != null;
    }

    /// <summary>Unlike by name, an entry that reads as null counts as absent.</summary>
    public bool TryGet<T>(int index, [NotNullWhen(true)] out T? value)
    {
        Value? entry = GetValue(index);
        value = entry != null ? Reader<T>.invoke(entry) : default;
        return entry != null && value != null;
    }

    /// <summary>Writes into the entry of that name, which stays the same object, or makes one.</summary>
    public void Set<T>(string name, T? value)
    {
        if (_table?.GetValueOrDefault(name) is { } entry) Writer<T>.invoke(entry, value);
        else Add(name, value);
    }

    /// <summary>False when the name exists.</summary>
    public bool Add<T>(string name, T? value)
    {
        _table ??= [];
        if (_table.ContainsKey(name)) return false;
        var entry = new Value();
        Writer<T>.invoke(entry, value);
        _table.Add(name, entry);
        return true;
    }

    /// <summary>Grows the array part as far as needed; false for a negative index.</summary>
    public bool Set<T>(int index, T? value)
    {
        if (index < 0) return false;
        _array ??= [];
        while (_array.Count <= index) _array.Add(null);
        Value? entry = _array[index];
        if (entry == null || entry == _defaultValue) _array[index] = entry = new Value();
        Writer<T>.invoke(entry, value);
        return true;
    }

    /// <summary>The same as <see cref="Set{T}(int, T)"/>: an entry that exists is overwritten.</summary>
    public bool Add<T>(int index, T? value) => Set(index, value);

    public bool Remove(string name) => _table != null && _table.Remove(name);

    /// <summary>Empties the slot; the others keep their places.</summary>
    public bool Remove(int index)
    {
        if (_array == null || index >= _array.Count) return false;
        _array[index] = _defaultValue;
        return true;
    }

    /// <summary>Makes room for that many slots, or gives spare room back when there is enough.</summary>
    public void SetArrayCapacity(int size)
    {
        _array ??= [];
        if (_array.Capacity < size) _array.Capacity = size;
        else _array.TrimExcess();
    }

    /// <summary>Empty slots count.</summary>
    public int GetArrayCount() => _array?.Count ?? 0;

    public int GetTableCount() => _table?.Count ?? 0;

    /// <summary>Null when nothing was ever written by name.</summary>
    public List<string>? GetTableKeys() => _table == null ? null : [.. _table.Keys];

    public void ClearArray() => _array?.Clear();
    public void ClearTable() => _table?.Clear();

    public void Clear()
    {
        _array?.Clear();
        _array?.TrimExcess();
        _table?.Clear();
    }

    /// <summary>
    /// One line per entry, nested tables indented. Not the general text: as user data a table may well hold itself, and would never end.
    /// </summary>
    public new string ToString() => ToString(0);

    internal string ToString(int level) => TableText.Write(_table, _array, level);

    /// <summary>Reads an entry as a T. Types that are not known come from its user data.</summary>
    public static class Reader<T>
    {
        public static Func<Value, T?> invoke { get; } = ReaderInit.Find<T>() ?? (static entry => entry.ToUserData() is { } data ? (T)data : default);
    }

    static class ReaderInit
    {
        static readonly Dictionary<Type, Delegate> s_readers = [];

        static ReaderInit()
        {
            Add(static entry => entry.ToBoolean());
            Add(static entry => unchecked((char)entry.ToInteger()));
            Add(static entry => unchecked((byte)entry.ToInteger()));
            Add(static entry => unchecked((sbyte)entry.ToInteger()));
            Add(static entry => unchecked((short)entry.ToInteger()));
            Add(static entry => unchecked((ushort)entry.ToInteger()));
            Add(static entry => entry.ToInteger());
            Add(static entry => unchecked((uint)entry.ToInteger()));
            Add(static entry => entry.ToInt64());
            Add(static entry => unchecked((ulong)entry.ToInt64()));
            Add(static entry => entry.ToString());
            Add(static entry => (float)entry.ToNumber());
            Add(static entry => entry.ToNumber());
            Add(static entry => entry.ToTable());
            Add(static entry => entry.ToUserData());
            Add(static entry => entry.ToVector2());
        }

        static void Add<T>(Func<Value, T> reader) => s_readers.Add(typeof(T), reader);

        public static Func<Value, T?>? Find<T>() => (Func<Value, T?>?)s_readers.GetValueOrDefault(typeof(T));
    }

    /// <summary>Writes a T into an entry.</summary>
    public static class Writer<T>
    {
        public static Action<Value, T?> invoke { get; } = s_writers.Find<T>();
    }

    public enum DataType { Nil, UserData, Bool, Integer, Int64, Double, String, Table, Vector2 }

    public sealed class Value : TableValue
    {
        public Value() { }

        public Value(Value other) => (_val, type, obj) = (other._val, other.type, other.ToTable() is { } table ? new DataTable(table) : other.obj);

        public DataType valueType => (DataType)type;

        public void Set(DataTable? value) => (type, obj) = (Kind.Table, value);
        public void Set(in Vector2 value) => Plain(Kind.Vector2).vec2 = value;

        public long ToInt64() => type switch
        {
            Kind.Int64 => _val.iVal64,
            Kind.Double => Number.Cut<long>(_val.dVal),
            Kind.String => long.TryParse((string?)obj, out long value) ? value : 0,
            _ => ToInteger(),
        };

        public bool ToBoolean() => type switch
        {
            Kind.String => bool.TryParse((string?)obj, out bool value) && value,
            _ => ToNumber() != 0,
        };

        /// <summary>"null" for what has no text; null itself for a text entry without a text.</summary>
        public override string? ToString() => type switch
        {
            Kind.Nil or Kind.Vector2 => "null",
            Kind.UserData => obj?.ToString() ?? "null",
            Kind.Table => ToTable()?.ToString() ?? "null",
            _ => base.ToString(),
        };

        public DataTable? ToTable() => type == Kind.Table ? obj as DataTable : null;
        public Vector2 ToVector2() => type == Kind.Vector2 ? _val.vec2 : Vector2.zero;

        internal override string? NestedText(int level) => ToTable()?.ToString(level);
    }
}
