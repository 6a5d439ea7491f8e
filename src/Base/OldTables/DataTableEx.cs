using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;
using Engine;

namespace Morvek.Base;

/// <summary>
/// The older variant table with vectors and colours. What is used of it are its entries, which hold a value of any kind, and the
/// pooled table as an environment.
/// </summary>
public sealed class DataTableEx
{
    internal readonly Dictionary<string, Value> m_table = [];
    internal readonly List<Value?> m_array = [];

    /// <summary>Keeps the room, so that a pooled table does not grow again.</summary>
    public void Clear()
    {
        m_array.Clear();
        m_table.Clear();
    }

    /// <summary>One line per entry, nested tables indented.</summary>
    public override string ToString() => ToString(0);

    internal string ToString(int level) => TableText.Write(m_table, m_array, level);

    public enum DataType { Nil, UserData, Bool, Integer, Int64, Double, String, Table, Vector2, Vector3, Vector4, Quaternion, Color4f, Color32, Vector4i }

    /// <summary>An entry, which holds one kind of value at a time. Numbers and texts convert, vectors and colours are read as they are.</summary>
    public sealed class Value : ITableEntry
    {
        [StructLayout(LayoutKind.Explicit)]
        struct __Value
        {
            [FieldOffset(0)] public bool bVal;
            [FieldOffset(0)] public int iVal;
            [FieldOffset(0)] public long iVal64;
            [FieldOffset(0)] public double dVal;
            [FieldOffset(0)] public Vector2 vec2;
            [FieldOffset(0)] public Vector3 vec3;
            [FieldOffset(0)] public Vector4 vec4;
            [FieldOffset(0)] public Quaternion quat;
            [FieldOffset(0)] public Color color4f;
            [FieldOffset(0)] public Color32 color32;
            [FieldOffset(0)] public Vector4Int vec4i;
        }

        __Value _val;
        DataType type;
        object? obj;

        public DataType valueType => type;

        public void SetUserData(object? value) => (type, obj) = (DataType.UserData, value);
        public void Set(string? value) => (type, obj) = (DataType.String, value);
        public void Set(DataTableEx? value) => (type, obj) = (DataType.Table, value);
        public void Set(bool value) => Plain(DataType.Bool).bVal = value;
        public void Set(int value) => Plain(DataType.Integer).iVal = value;
        public void Set(long value) => Plain(DataType.Int64).iVal64 = value;
        public void Set(double value) => Plain(DataType.Double).dVal = value;
        public void Set(in Vector2 value) => Plain(DataType.Vector2).vec2 = value;
        public void Set(in Vector3 value) => Plain(DataType.Vector3).vec3 = value;
        public void Set(in Vector4 value) => Plain(DataType.Vector4).vec4 = value;
        public void Set(in Vector4Int value) => Plain(DataType.Vector4i).vec4i = value;
        public void Set(in Quaternion value) => Plain(DataType.Quaternion).quat = value;
        public void Set(in Color value) => Plain(DataType.Color4f).color4f = value;
        public void Set(Color32 value) => Plain(DataType.Color32).color32 = value;

        ref __Value Plain(DataType kind)
        {
            (type, obj) = (kind, null);
            return ref _val;
        }

        public int ToInteger() => type switch
        {
            DataType.Bool => _val.bVal ? 1 : 0,
            DataType.Integer => _val.iVal,
            DataType.Int64 => unchecked((int)_val.iVal64),
            DataType.Double => Number.Cut<int>(_val.dVal),
            DataType.String => int.TryParse((string?)obj, out int value) ? value : 0,
            _ => 0,
        };

        public double ToNumber() => type switch
        {
            DataType.Int64 => _val.iVal64,
            DataType.Double => _val.dVal,
            DataType.String => double.TryParse((string?)obj, out double value) ? value : 0,
            _ => ToInteger(),
        };

        /// <summary>Empty for what has no text; null for a text entry without a text.</summary>
        public override string? ToString() => type switch
        {
            DataType.Bool => _val.bVal.ToString(),
            DataType.Integer => _val.iVal.ToString(),
            DataType.Int64 => _val.iVal64.ToString(),
            DataType.Double => _val.dVal.ToString(),
            DataType.String => (string?)obj,
            _ => "",
        };

        public object? ToUserData() => type == DataType.UserData ? obj : null;
        public DataTableEx? ToTable() => type == DataType.Table ? obj as DataTableEx : null;

        public void Get(out int value) => value = ToInteger();
        public void Get(out double value) => value = ToNumber();
        public void Get(out Vector2 value) => value = type == DataType.Vector2 ? _val.vec2 : default;
        public void Get(out Vector3 value) => value = type == DataType.Vector3 ? _val.vec3 : default;
        public void Get(out Vector4 value) => value = type == DataType.Vector4 ? _val.vec4 : default;
        public void Get(out Quaternion value) => value = type == DataType.Quaternion ? _val.quat : Quaternion.identity;
        public void Get(out Color value) => value = type == DataType.Color4f ? _val.color4f : default;
        public void Get(out Color32 value) => value = type == DataType.Color32 ? _val.color32 : default;

        bool ITableEntry.IsNil => type == DataType.Nil;
        string? ITableEntry.NestedText(int level) => ToTable()?.ToString(level);
    }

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
        public static Action<Value, T?> invoke { get; } = s_writers.Find<T>();
    }
}
