using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Base;

/// <summary>
/// The older variant table with vectors and colours. What is used of it are its entries, which hold a value of any kind, and the
/// pooled table as an environment.
/// </summary>
public sealed class DataTableEx
{
    internal readonly Dictionary<string, Value> _table = [];
    internal readonly List<Value?> _array = [];

    /// <summary>Keeps the room, so that a pooled table does not grow again.</summary>
    public void Clear()
    {
        _array.Clear();
        _table.Clear();
    }

    /// <summary>One line per entry, nested tables indented.</summary>
    public override string ToString() => ToString(0);

    internal string ToString(int level) => TableText.Write(_table, _array, level);

    public enum DataType { Nil, UserData, Bool, Integer, Int64, Double, String, Table, Vector2, Vector3, Vector4, Quaternion, Color4f, Color32, Vector4i }

    /// <summary>Vectors and colours are read only as what they are.</summary>
    public sealed class Value : TableValue
    {
        public DataType valueType => type;

        public void Set(DataTableEx? value) => (type, obj) = (DataType.Table, value);
        public void Set(in Vector2 value) => Plain(DataType.Vector2).vec2 = value;
        public void Set(in Vector3 value) => Plain(DataType.Vector3).vec3 = value;
        public void Set(in Vector4 value) => Plain(DataType.Vector4).vec4 = value;
        public void Set(in Vector4Int value) => Plain(DataType.Vector4i).vec4i = value;
        public void Set(in Quaternion value) => Plain(DataType.Quaternion).quat = value;
        public void Set(in Color value) => Plain(DataType.Color4f).color4f = value;
        public void Set(Color32 value) => Plain(DataType.Color32).color32 = value;

        public DataTableEx? ToTable() => type == DataType.Table ? obj as DataTableEx : null;

        public void Get(out int value) => value = ToInteger();
        public void Get(out double value) => value = ToNumber();
        public void Get(out Vector2 value) => value = type == DataType.Vector2 ? _val.vec2 : default;
        public void Get(out Vector3 value) => value = type == DataType.Vector3 ? _val.vec3 : default;
        public void Get(out Vector4 value) => value = type == DataType.Vector4 ? _val.vec4 : default;
        public void Get(out Quaternion value) => value = type == DataType.Quaternion ? _val.quat : Quaternion.identity;
        public void Get(out Color value) => value = type == DataType.Color4f ? _val.color4f : default;
        public void Get(out Color32 value) => value = type == DataType.Color32 ? _val.color32 : default;

        internal override string? NestedText(int level) => ToTable()?.ToString(level);
    }

    static readonly TableWriters<Value> s_writers = new TableWriters<Value>()
        .Add<DataTableEx?>(static (entry, value) => entry.Set(value))
        .Add<Vector2>(static (entry, value) => entry.Set(value))
        .Add<Vector3>(static (entry, value) => entry.Set(value))
        .Add<Vector4>(static (entry, value) => entry.Set(value))
        .Add<Vector4Int>(static (entry, value) => entry.Set(value))
        .Add<Quaternion>(static (entry, value) => entry.Set(value))
        .Add<Color>(static (entry, value) => entry.Set(value))
        .Add<Color32>(static (entry, value) => entry.Set(value));

    /// <summary>Writes a T into an entry.</summary>
    public static class Writer<T>
    {
        public static Action<Value, T?> invoke { get; } = s_writers.Find<T>();
    }
}
