using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>
/// A pooled bag of dynamic values: a list part addressed by position and a table part addressed by name. What it cannot do
/// it answers with false, none or a default, never with an exception. Main thread only.
/// </summary>
public sealed partial class Dataset : IRefable, IDisposable
{
    public enum Type
    {
        /// <summary>Both parts.</summary>
        Default,
        Array,
        HashTable,
    }

    static ID64Generator s_instIdGen;

    Type m_type;
    Dictionary<string, Value>? m_table;
    /// <summary>May have empty places.</summary>
    List<Value?>? m_array;
    ID64 m_instId = -1;

    static Dataset()
    {
        SimplePool<Dataset>.CreateInstance = static () => new Dataset { m_instId = GenId() };
        SimplePool<Dataset>.CtorFunc = static set =>
        {
            if (set.m_instId < 1) set.m_instId = GenId();
        };
        SimplePool<Dataset>.DtorCheckFunc = static set => set.m_instId > 0;
        SimplePool<Dataset>.DtorFunc = static set => set.Retire();
        SimplePool<Dataset>.ReleaseFunc = static set => set.Retire();
        SimplePool<Dictionary<string, Value>>.CreateInstance = static () => [];
        SimplePool<Dictionary<string, Value>>.DtorFunc = static table => table.Clear();
        SimplePool<List<Value?>>.CreateInstance = static () => [];
        SimplePool<List<Value?>>.DtorFunc = static array => array.Clear();
    }

    public Dataset() { }
    public Dataset(Type type) => m_type = type;

    /// <summary>The caller owns the dataset until it disposes it.</summary>
    public static Dataset FromPool(Type type)
    {
        Dataset set = SimplePool<Dataset>.sharedInstance.Allocate();
        set.m_type = type;
        return set;
    }

    /// <summary>For classes that keep entries of their own: from here on the pool of entries works.</summary>
    public static void Ensure() => Value.Ensure();

    public Type type => m_type;

    public ID64 GetRefID() => m_instId;

    public static ID64 GenId() => s_instIdGen.GenerateUUID();

    /// <summary>Back to the pool; a dataset that was made with a constructor is emptied and stays usable.</summary>
    public void Dispose()
    {
        Dataset? self = this;
        if (m_instId > 0) SimplePool<Dataset>.sharedInstance.Free(ref self);
        else if (m_instId < 0) Clear();
    }

    void Retire()
    {
        // First, so that an entry which holds this very dataset finds it gone.
        m_instId = ID64.Zero;
        m_type = Type.Default;
        Clear();
    }

    bool _CheckTable()
    {
        if (m_type == Type.Array) return false;
        m_table ??= SimplePool<Dictionary<string, Value>>.sharedInstance.Allocate();
        return true;
    }

    bool _CheckArray()
    {
        if (m_type == Type.HashTable) return false;
        m_array ??= SimplePool<List<Value?>>.sharedInstance.Allocate();
        return true;
    }

    public Value? GetValue(string? name) => name != null && m_table != null && m_table.TryGetValue(name, out Value? entry) ? entry : null;

    public Value? GetValue(int index) => m_array != null && (uint)index < (uint)m_array.Count ? m_array[index] : null;

    public ValueView RawGet(string? name) => GetValue(name);
    public ValueView RawGet(int index) => GetValue(index);

    public bool TryGetValue(string? name, out SValue value) => Copy(GetValue(name), out value);
    public bool TryGetValue(int index, out SValue value) => Copy(GetValue(index), out value);

    static bool Copy(Value? entry, out SValue value)
    {
        value = entry?._value ?? default;
        return value.HasValue;
    }

    public bool Contains(string? name) => GetValue(name) is { HasValue: true };
    public bool Contains(int index) => GetValue(index) is { HasValue: true };

    /// <summary>Positions, empty ones included.</summary>
    public int GetArrayCount() => m_array?.Count ?? 0;
    public int GetTableCount() => m_table?.Count ?? 0;

    public List<string>? GetTableKeys() => m_table == null ? null : [.. m_table.Keys];

    /// <summary>Appends the names to a list, sorts the whole list when asked to, and tells its length.</summary>
    public int GetTableKeys(List<string>? keys, bool sort)
    {
        if (keys == null || m_table == null) return 0;
        keys.AddRange(m_table.Keys);
        if (sort) keys.Sort();
        return keys.Count;
    }

    /// <summary>
    /// Walks the array part, then the table part, each until the function answers false, and tells how often it answered true.
    /// It must not add or remove names.
    /// </summary>
    public int ForEach(Func<DatasetKey, ValueView, bool> func) => ForEach(func, static (func, key, view) => func(key, view));

    /// <inheritdoc cref="ForEach"/>
    public int ForEach<CTX>(CTX ctx, Func<CTX, DatasetKey, ValueView, bool> func)
    {
        int accepted = 0;
        for (int i = 0; i < GetArrayCount() && func(ctx, new DatasetKey(null, i), m_array![i]); i++) accepted++;
        if (m_table == null) return accepted;
        foreach ((string name, Value entry) in m_table)
        {
            if (!func(ctx, new DatasetKey(name, 0), entry)) break;
            accepted++;
        }
        return accepted;
    }

    /// <summary>
    /// Takes over the contents as far as the kind of this dataset allows. A nested dataset is shared, so that removing it here
    /// empties it there as well: <see cref="DeepCopy"/> makes copies of its own.
    /// </summary>
    public void CopyFrom(Dataset? other)
    {
        if (other != null && other != this) CopyFrom(other, false);
    }

    /// <summary>A copy from the pool that shares no dataset with this one; the caller owns it, and it owns the nested ones.</summary>
    public Dataset DeepCopy()
    {
        Dataset copy = FromPool(m_type);
        if (_isVisited) return copy;
        _isVisited = true;
        copy.CopyFrom(this, true);
        _isVisited = false;
        return copy;
    }

    void CopyFrom(Dataset other, bool deep)
    {
        Clear();
        if (other.GetArrayCount() > 0 && _CheckArray())
        {
            foreach (Value? entry in other.m_array!) m_array!.Add(CopyOf(entry, deep));
        }
        if (other.GetTableCount() > 0 && _CheckTable())
        {
            foreach ((string name, Value entry) in other.m_table!) m_table!.Add(name, CopyOf(entry, deep));
        }
    }

    static Value CopyOf(Value? entry, bool deep)
    {
        Value copy = Value.FromPool();
        copy.CopyFrom(entry);
        if (deep && copy.Type == SValue.DataType.Dataset) copy.Set(copy.Get<Dataset>()?.DeepCopy());
        return copy;
    }

    /// <summary>A view on one entry, which reads as empty once the entry went back to its pool. Owns nothing.</summary>
    public struct ValueView : IEquatable<ValueView>
    {
        public static readonly ValueView Null;

        internal HandleRef<Value> _ref;

        public static implicit operator ValueView(Value? entry) => new() { _ref = entry };
        public static implicit operator bool(ValueView view) => view._ref;

        public T? Get<T>() => _ref.refvalue is { } entry ? entry.Read<T>() : default;
        public SValue ToSValue() => _ref.refvalue?._value ?? default;

        /// <summary>Compares the contents, which must be there.</summary>
        public bool Equals(ValueView other) => _ref.refvalue is { } entry && entry.Equals(other._ref);
    }
}
