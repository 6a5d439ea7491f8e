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
    List<Value?>? m_array;
    ID64 m_instId = -1;

    public Dataset() { }
    public Dataset(Type type) => m_type = type;

    /// <summary>The caller owns the dataset until it disposes it.</summary>
    public static Dataset FromPool(Type type) => throw new NotImplementedException();
    public static void Ensure() => throw new NotImplementedException();
    public void Dispose() => throw new NotImplementedException();

    public Type type => m_type;
    public ID64 GetRefID() => m_instId;
    public static ID64 GenId() => s_instIdGen.GenerateUUID();

    public Value? GetValue(string? name) => throw new NotImplementedException();
    public Value? GetValue(int index) => throw new NotImplementedException();
    public ValueView RawGet(string? name) => throw new NotImplementedException();
    public ValueView RawGet(int index) => throw new NotImplementedException();
    public bool TryGetValue(string? name, out SValue value) => throw new NotImplementedException();
    public bool TryGetValue(int index, out SValue value) => throw new NotImplementedException();
    public bool Contains(string? name) => throw new NotImplementedException();
    public bool Contains(int index) => throw new NotImplementedException();
    public int GetArrayCount() => throw new NotImplementedException();
    public int GetTableCount() => throw new NotImplementedException();
    public List<string>? GetTableKeys() => throw new NotImplementedException();
    public int GetTableKeys(List<string>? keys, bool sort) => throw new NotImplementedException();

    public ValueView RawSet(string? name, ref Value? value) => throw new NotImplementedException();
    public ValueView RawSet(string? name, ValueView view) => throw new NotImplementedException();
    public ValueView RawSet(int index, ref Value? value) => throw new NotImplementedException();
    public ValueView RawSet(int index, ValueView view) => throw new NotImplementedException();
    public Dataset RawAdd(ref Value? value) => throw new NotImplementedException();
    public Dataset RawAdd(string? name, ref Value? value) => throw new NotImplementedException();

    public bool Remove(string? name) => throw new NotImplementedException();
    public bool Remove(int index) => throw new NotImplementedException();
    public void ClearArray() => throw new NotImplementedException();
    public void ClearTable() => throw new NotImplementedException();
    public void Clear() => throw new NotImplementedException();
    public void CopyFrom(Dataset? other) => throw new NotImplementedException();

    public int ForEach(Func<DatasetKey, ValueView, bool> func) => throw new NotImplementedException();
    public int ForEach<CTX>(CTX ctx, Func<CTX, DatasetKey, ValueView, bool> func) => throw new NotImplementedException();
}
