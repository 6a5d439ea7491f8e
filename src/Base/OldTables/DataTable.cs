using System.Collections.Generic;
using System.Diagnostics.CodeAnalysis;

namespace Morvek.Base;

/// <summary>
/// The older variant table: entries by name and by position, which convert themselves. An empty slot of the array part reads as
/// absent but counts. New code takes <see cref="Dataset"/>.
/// </summary>
public sealed partial class DataTable
{
    Dictionary<string, Value>? m_table;
    List<Value?>? m_array;

    // Stands in every slot that was emptied, and is never written.
    readonly Value m_defaultValue = new();

    public DataTable() { }

    /// <summary>A copy with nested tables of its own. Texts and user data are shared.</summary>
    public DataTable(DataTable other)
    {
        if (other.m_array != null)
        {
            m_array = new List<Value?>(other.m_array.Count);
            foreach (Value? entry in other.m_array) m_array.Add(entry == null ? new Value() : new Value(entry));
        }
        if (other.m_table == null) return;
        m_table = new Dictionary<string, Value>(other.m_table.Count);
        foreach ((string name, Value entry) in other.m_table) m_table.Add(name, new Value(entry));
    }

    public Value? GetValue(string name) => m_table?.GetValueOrDefault(name);

    public Value? GetValue(int index) =>
        m_array != null && (uint)index < (uint)m_array.Count && m_array[index] is { valueType: not DataType.Nil } entry ? entry : null;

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
}
