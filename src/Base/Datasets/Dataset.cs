using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;
using Engine;

namespace Morvek.Base;

/// <summary>
/// A pooled bag of dynamic values: a list part addressed by position and a table part addressed by name. What it cannot do
/// it answers with false, none or a default, never with an exception. Main thread only.
/// </summary>
public sealed partial class Dataset : IRefable, IDisposable
{
    static ID64Generator s_instIdGen;

    /// <summary>Nested datasets that wait to be emptied, while that is done.</summary>
    [ThreadStatic] static List<Dataset>? s_toClear;

    Type _type;
    internal Dictionary<string, Value>? _table;
    /// <summary>May have empty places.</summary>
    internal List<Value?>? _array;
    ID64 _instId = -1;
    /// <summary>Set while the contents are written out or copied, so that a dataset that contains itself is visited once.</summary>
    internal bool _isVisited;

    public enum Type
    {
        /// <summary>Both parts.</summary>
        Default,
        Array,
        HashTable,
    }

    static Dataset()
    {
        SimplePool<Dataset>.CreateInstance = static () => new Dataset { _instId = GenId() };
        SimplePool<Dataset>.CtorFunc = static set =>
        {
            if (set._instId < 1) set._instId = GenId();
        };
        SimplePool<Dataset>.DtorCheckFunc = static set => set._instId > 0;
        SimplePool<Dataset>.DtorFunc = static set => set.Retire();
        SimplePool<Dataset>.ReleaseFunc = static set => set.Retire();
        SimplePool<Dictionary<string, Value>>.CreateInstance = static () => [];
        SimplePool<Dictionary<string, Value>>.DtorFunc = static table => table.Clear();
        SimplePool<List<Value?>>.CreateInstance = static () => [];
        SimplePool<List<Value?>>.DtorFunc = static array => array.Clear();
    }

    public Dataset() { }
    public Dataset(Type type) => _type = type;

    /// <summary>The caller owns the dataset until it disposes it.</summary>
    public static Dataset FromPool(Type type)
    {
        Dataset set = SimplePool<Dataset>.sharedInstance.Allocate();
        set._type = type;
        return set;
    }

    /// <summary>Makes the pool of entries ready, for classes that keep entries of their own.</summary>
    public static void Ensure() => Value.Ensure();

    public Type type => _type;

    public ID64 GetRefID() => _instId;

    public static ID64 GenId() => s_instIdGen.GenerateUUID();

    /// <summary>Back to the pool; a dataset that was made with a constructor is emptied and stays usable.</summary>
    public void Dispose()
    {
        Dataset? self = this;
        if (_instId > 0) SimplePool<Dataset>.sharedInstance.Free(ref self);
        else if (_instId < 0) Clear();
    }

    void Retire()
    {
        // First, so that an entry which holds this very dataset finds it gone.
        _instId = ID64.Zero;
        _type = Type.Default;
        Clear();
    }

    /// <summary>Makes the part if the kind of this dataset has one.</summary>
    bool EnsureTable()
    {
        if (_type == Type.Array) return false;
        _table ??= SimplePool<Dictionary<string, Value>>.sharedInstance.Allocate();
        return true;
    }

    /// <inheritdoc cref="EnsureTable"/>
    bool EnsureArray()
    {
        if (_type == Type.HashTable) return false;
        _array ??= SimplePool<List<Value?>>.sharedInstance.Allocate();
        return true;
    }

    public Value? GetValue(string? name) => name != null && _table != null && _table.TryGetValue(name, out Value? entry) ? entry : null;

    public Value? GetValue(int index) => _array != null && (uint)index < (uint)_array.Count ? _array[index] : null;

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
    public int GetArrayCount() => _array?.Count ?? 0;
    public int GetTableCount() => _table?.Count ?? 0;

    public List<string>? GetTableKeys() => _table == null ? null : [.. _table.Keys];

    /// <summary>Appends the names to a list, sorts the whole list when asked to, and tells its length.</summary>
    public int GetTableKeys(List<string>? keys, bool sort)
    {
        if (keys == null || _table == null) return 0;
        keys.AddRange(_table.Keys);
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
        for (int i = 0; i < GetArrayCount() && func(ctx, new DatasetKey(null, i), _array![i]); i++) accepted++;
        if (_table == null) return accepted;
        foreach ((string name, Value entry) in _table)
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
        if (other == null || other == this) return;
        Clear();
        if (other.GetArrayCount() > 0 && EnsureArray())
        {
            foreach (Value? entry in other._array!) _array!.Add(CopyOf(entry));
        }
        if (other.GetTableCount() > 0 && EnsureTable())
        {
            foreach ((string name, Value entry) in other._table!) _table!.Add(name, CopyOf(entry));
        }
    }

    /// <summary>A copy from the pool that shares no dataset with this one; the caller owns it, and it owns the nested ones.</summary>
    public Dataset DeepCopy()
    {
        Dataset copy = FromPool(_type);
        // Datasets can be linked in a row that is too long for calls within calls. A step without a copy marks the end of its source.
        using var steps = GlobalBuffer<(Dataset Source, Dataset? Copy)>.Get();
        steps.Add((this, copy));
        while (steps.Count > 0)
        {
            (Dataset source, Dataset? target) = steps[^1];
            steps.RemoveAt(steps.Count - 1);
            if (target == null) source._isVisited = false;
            if (target == null || source._isVisited) continue;
            source._isVisited = true;
            steps.Add((source, null));
            target.CopyFrom(source);
            target.SeparateNested(steps);
        }
        return copy;
    }

    /// <summary>Puts new datasets in the place of those that this copy shares with its source; they are filled in later steps.</summary>
    void SeparateNested(List<(Dataset Source, Dataset? Copy)> steps)
    {
        for (int i = 0; i < GetArrayCount(); i++) Separate(_array![i]!);
        if (_table == null) return;
        foreach (Value entry in _table.Values) Separate(entry);

        void Separate(Value entry)
        {
            if (entry.Type != SValue.DataType.Dataset) return;
            Dataset? source = entry.Get<Dataset>(), copy = source == null ? null : FromPool(source._type);
            entry.Set(copy);
            if (copy != null) steps.Add((source!, copy));
        }
    }

    static Value CopyOf(Value? entry)
    {
        Value copy = Value.FromPool();
        copy.CopyFrom(entry);
        return copy;
    }

    // Entries by type. Reading converts between numbers; an entry that exists but is empty counts as missing, except for Get(name) and Get(index).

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

    static bool Read<T>(Value? entry, out T? value, T? defaultValue)
    {
        bool found = entry is { HasValue: true };
        value = found ? entry!.Read<T>() : defaultValue;
        return found;
    }

    public SafeValue<T?> TryGet<T>(string? name) => TryGetValue(name, out T? value) ? value : SafeValue<T?>.Empty;
    public SafeValue<T?> TryGet<T>(int index) => TryGetValue(index, out T? value) ? value : SafeValue<T?>.Empty;

    /// <summary>Whether the entry was stored as exactly a T.</summary>
    public bool Contains<T>(string? name) => GetValue(name) is { } entry && entry.IsTypeOf<T>(false);
    public bool Contains<T>(int index) => GetValue(index) is { } entry && entry.IsTypeOf<T>(false);

    /// <summary>Writes into the entry that is there, so that views on it stay live.</summary>
    public bool Set<T>(string? name, T? value)
    {
        if (string.IsNullOrEmpty(name) || !EnsureTable()) return false;
        ref Value? entry = ref CollectionsMarshal.GetValueRefOrAddDefault(_table!, name, out _);
        entry ??= Value.FromPool();
        entry.Write(value);
        return true;
    }

    /// <inheritdoc cref="Set{T}(string,T)"/>
    public bool Set<T>(int index, T? value)
    {
        if (index < 0 || !EnsureArray()) return false;
        Value entry = MakePlace(index) ?? (_array![index] = Value.FromPool());
        entry.Write(value);
        return true;
    }

    public Dataset Add<T>(T? value)
    {
        if (EnsureArray()) Set(_array!.Count, value);
        return this;
    }

    public Dataset Add<T>(string? name, T? value)
    {
        Set(name, value);
        return this;
    }

    // Entries as objects: the dataset takes them over, clears the caller's variable, and hands back to the pool what it replaces.

    public ValueView RawSet(string? name, ref Value? value)
    {
        if (value == null || string.IsNullOrEmpty(name) || !EnsureTable()) return ValueView.Null;
        return Store(name, ref value);
    }

    /// <summary>Stores a copy of what the view shows, or an empty entry for a stale view.</summary>
    public ValueView RawSet(string? name, ValueView view)
    {
        if (string.IsNullOrEmpty(name) || !EnsureTable()) return ValueView.Null;
        if (view && GetValue(name) == view._ref.refvalue) return view;   // its nested dataset would be emptied
        Value? copy = CopyOf(view._ref.refvalue);
        return Store(name, ref copy);
    }

    public ValueView RawSet(int index, ref Value? value)
    {
        if (index < 0 || value == null || !EnsureArray()) return ValueView.Null;
        if (MakePlace(index) != value) Vacate(index);
        _array![index] = value;
        return Take(ref value);
    }

    /// <inheritdoc cref="RawSet(string, ValueView)"/>
    public ValueView RawSet(int index, ValueView view)
    {
        if (index < 0 || !EnsureArray()) return ValueView.Null;
        if (view && GetValue(index) == view._ref.refvalue) return view;
        Vacate(index);
        return _array![index] = CopyOf(view._ref.refvalue);
    }

    public Dataset RawAdd(ref Value? value)
    {
        if (value == null || !EnsureArray()) return this;
        _array!.Add(value);
        value = null;
        return this;
    }

    public Dataset RawAdd(string? name, ref Value? value)
    {
        RawSet(name, ref value);
        return this;
    }

    ValueView Store(string name, ref Value? value)
    {
        if (_table!.TryGetValue(name, out Value? old) && old != value)
        {
            old.Dispose();
            // The old entry may have held this very dataset, and emptied it.
            EnsureTable();
        }
        _table[name] = value!;
        return Take(ref value);
    }

    static ValueView Take(ref Value? value)
    {
        ValueView view = value;
        value = null;
        return view;
    }

    /// <summary>Grows the array part to hold the position, and tells what is there.</summary>
    Value? MakePlace(int index)
    {
        _array!.Resize(System.Math.Max(_array!.Count, index + 1));
        return _array[index];
    }

    /// <summary>Hands back what is at the position, which is there afterwards, even if that entry held this very dataset and emptied it.</summary>
    void Vacate(int index)
    {
        MakePlace(index)?.Dispose();
        EnsureArray();
        MakePlace(index);
    }

    public bool Remove(string? name)
    {
        if (name == null || _table == null || !_table.Remove(name, out Value? entry)) return false;
        entry.Dispose();
        return true;
    }

    /// <summary>Empties the position; later ones keep their indices.</summary>
    public bool Remove(int index)
    {
        if (_array == null || (uint)index >= (uint)_array.Count) return false;
        Value? entry = _array[index];
        _array[index] = null;
        entry?.Dispose();
        return true;
    }

    // A part leaves the dataset before its entries are emptied: one of them may hold this very dataset.

    public void ClearArray()
    {
        if (GetArrayCount() == 0) return;
        List<Value?>? array = _array;
        _array = null;
        foreach (Value? entry in array!) entry?.Dispose();
        SimplePool<List<Value?>>.sharedInstance.Free(ref array);
    }

    public void ClearTable()
    {
        if (GetTableCount() == 0) return;
        Dictionary<string, Value>? table = _table;
        _table = null;
        foreach (Value entry in table!.Values) entry.Dispose();
        SimplePool<Dictionary<string, Value>>.sharedInstance.Free(ref table);
    }

    public void Clear()
    {
        ClearArray();
        ClearTable();
    }

    /// <summary>For the entry that held it. Those inside it follow one after another: a long row of them would take too many calls within calls.</summary>
    internal void ClearNested()
    {
        List<Dataset> waiting = s_toClear ??= [];
        waiting.Add(this);
        if (waiting.Count > 1) return;
        try
        {
            for (int i = 0; i < waiting.Count; i++) waiting[i].Clear();
        }
        finally
        {
            waiting.Clear();
        }
    }

    /// <summary>An entry from the pool, for the caller to dispose. Nested datasets come from their pool and belong to it.</summary>
    public static Value? JSONToValue(JsonNode? json) => DatasetJson.Read(json, 0);

    public static JsonNode? ValueToJSON(Value? value) => DatasetJson.Write(value, 0);

    /// <summary>None for an empty dataset.</summary>
    public static JsonNode? DatasetToJSON(Dataset? dataset) => DatasetJson.Write(dataset, 0);

    public JsonNode? ToJSON() => DatasetToJSON(this);

    /// <summary>The JSON text; an object without members for an empty dataset.</summary>
    public string ToJSONString(bool pretty)
    {
        using JsonNode.PoolScope scope = JsonNode.UsePool();
        JsonNode json = ToJSON() ?? JsonNode.NewObject();
        string text = json.ToString(pretty);
        json.Release();
        return text;
    }

    /// <summary>One line per entry, nested datasets indented. What lies deeper than JSON would hold is left out.</summary>
    public override string ToString() => ToString(0);

    public string ToString(int level)
    {
        var text = new TextBuilder();
        try
        {
            WriteTo(ref text, level);
            return text.ToString();
        }
        finally
        {
            text.Dispose();
        }
    }

    void WriteTo(ref TextBuilder text, int level)
    {
        if (_isVisited || level > DatasetJson.DeepestLevel) return;
        _isVisited = true;
        try
        {
            if (GetTableCount() > 0)
            {
                foreach ((string name, Value entry) in _table!) WriteLine(ref text, level, name, entry);
            }
            if (GetArrayCount() == 0) return;
            text.Append('\n');
            for (int i = 0; i < _array!.Count; i++)
            {
                if (_array[i] is { HasValue: true } entry) WriteLine(ref text, level, $"[{i}]", entry);
            }
        }
        finally
        {
            _isVisited = false;
        }
    }

    static void WriteLine(ref TextBuilder text, int level, string key, Value entry)
    {
        for (int i = 0; i < level; i++) text.Append('\t');
        text.Append(key);
        if (entry.Type == SValue.DataType.Dataset)
        {
            text.Append(":\n");
            entry.Get<Dataset>()?.WriteTo(ref text, level + 1);
        }
        else
        {
            text.Append(" = ");
            text.Append(entry.ToString());
        }
        text.Append('\n');
    }

    /// <summary>Writes a T into an entry, as <see cref="SValue"/> does; only the length of an array is kept in another place.</summary>
    public static class Writer<T>
    {
        public static readonly Action<Value, T?> invoke = SValue.Writer<T?>.special == null
            ? static (entry, value) => entry._value.Set(value)
            : static (entry, value) =>
            {
                entry._value.Write(value);
                entry._value.MoveArrayCount();
            };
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
