using System.Collections.Generic;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine;

namespace Morvek.Base;

// The dataset takes over the entries themselves, clears the caller's variable, and hands back to the pool what it replaces.
partial class Dataset
{
    public ValueView RawSet(string? name, ref Value? value)
    {
        if (value == null || string.IsNullOrEmpty(name) || !_CheckTable()) return ValueView.Null;
        return Store(name, ref value);
    }

    /// <summary>Stores a copy of what the view shows, or an empty entry for a stale view.</summary>
    public ValueView RawSet(string? name, ValueView view)
    {
        if (string.IsNullOrEmpty(name) || !_CheckTable()) return ValueView.Null;
        Value? copy = CopyOf(view);
        return Store(name, ref copy);
    }

    public ValueView RawSet(int index, ref Value? value)
    {
        if (index < 0 || value == null || !_CheckArray()) return ValueView.Null;
        if (MakePlace(index) != value) Vacate(index);
        m_array![index] = value;
        return Take(ref value);
    }

    /// <summary>
    /// Stores a copy of what the view shows. The entry replaced goes first: a view on that very entry shows nothing any more.
    /// </summary>
    public ValueView RawSet(int index, ValueView view)
    {
        if (index < 0 || !_CheckArray()) return ValueView.Null;
        Vacate(index);
        return m_array![index] = CopyOf(view);
    }

    public Dataset RawAdd(ref Value? value)
    {
        if (value == null || !_CheckArray()) return this;
        m_array!.Add(value);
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
        if (m_table!.TryGetValue(name, out Value? old) && old != value)
        {
            old.Dispose();
            // The old entry may have held this very dataset, and emptied it.
            _CheckTable();
        }
        m_table[name] = value!;
        return Take(ref value);
    }

    static ValueView Take(ref Value? value)
    {
        ValueView view = value;
        value = null;
        return view;
    }

    static Value CopyOf(ValueView view)
    {
        Value copy = Value.FromPool();
        copy.CopyFrom(view._ref.refvalue);
        return copy;
    }

    /// <summary>Grows the array part to hold the position, and tells what is there.</summary>
    Value? MakePlace(int index)
    {
        m_array!.Resize(System.Math.Max(m_array!.Count, index + 1));
        return m_array[index];
    }

    /// <summary>Hands back what is at the position, which is there afterwards, even if that entry held this very dataset and emptied it.</summary>
    void Vacate(int index)
    {
        MakePlace(index)?.Dispose();
        _CheckArray();
        MakePlace(index);
    }

    public bool Remove(string? name)
    {
        if (name == null || m_table == null || !m_table.Remove(name, out Value? entry)) return false;
        entry.Dispose();
        return true;
    }

    /// <summary>Empties the position; later ones keep their indices.</summary>
    public bool Remove(int index)
    {
        if (m_array == null || (uint)index >= (uint)m_array.Count) return false;
        Value? entry = m_array[index];
        m_array[index] = null;
        entry?.Dispose();
        return true;
    }

    // A part leaves the dataset before its entries are emptied: one of them may hold this very dataset.

    public void ClearArray()
    {
        if (GetArrayCount() == 0) return;
        List<Value?>? array = m_array;
        m_array = null;
        foreach (Value? entry in array!) entry?.Dispose();
        SimplePool<List<Value?>>.sharedInstance.Free(ref array);
    }

    public void ClearTable()
    {
        if (GetTableCount() == 0) return;
        Dictionary<string, Value>? table = m_table;
        m_table = null;
        foreach (Value entry in table!.Values) entry.Dispose();
        SimplePool<Dictionary<string, Value>>.sharedInstance.Free(ref table);
    }

    public void Clear()
    {
        ClearArray();
        ClearTable();
    }

    /// <summary>The plain part of a dynamic value: all members lie over each other from the first byte on.</summary>
    [StructLayout(LayoutKind.Explicit, Size = Size)]
    public struct PODValue
    {
        public const int Size = 16;

        public static readonly PODValue zero;

        [FieldOffset(0)] public bool _Boolean;
        [FieldOffset(0)] public char _Char;
        [FieldOffset(0)] public sbyte _SByte;
        [FieldOffset(0)] public byte _Byte;
        [FieldOffset(0)] public short _Int16;
        [FieldOffset(0)] public ushort _UInt16;
        [FieldOffset(0)] public int _Int32;
        [FieldOffset(0)] public uint _UInt32;
        [FieldOffset(0)] public long _Int64;
        [FieldOffset(0)] public ulong _UInt64;
        [FieldOffset(0)] public nint _IntPtr;
        [FieldOffset(0)] public nuint _UIntPtr;
        [FieldOffset(0)] public Color32 _Color32;
        [FieldOffset(0)] public Vector2Int _Vector2Int;
        [FieldOffset(0)] public Vector3Int _Vector3Int;
        [FieldOffset(0)] public Vector4Int _Vector4Int;
        [FieldOffset(0)] public float _Single;
        [FieldOffset(0)] public Vector2 _Vector2;
        [FieldOffset(0)] public Vector3 _Vector3;
        [FieldOffset(0)] public Vector4 _Vector4;
        [FieldOffset(0)] public Quaternion _Quaternion;
        [FieldOffset(0)] public Color _Color;
        [FieldOffset(0)] public double _Double;
        [FieldOffset(0)] public decimal _Decimal;
        [FieldOffset(0)] public Bytes _Buffer;

        /// <summary>Not a fixed buffer: that would make every method that touches a value guard its stack.</summary>
        [InlineArray(Size)]
        public struct Bytes
        {
            byte _first;
        }
    }
}
