using System.Runtime.InteropServices;
using Engine;

namespace Morvek.Base;

public sealed partial class DataTable
{
    public enum DataType { Nil, UserData, Bool, Integer, Int64, Double, String, Table, Vector2 }

    /// <summary>An entry, which holds one kind of value at a time and converts it on demand.</summary>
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
        }

        __Value _val;
        DataType type;
        object? obj;

        public Value() { }

        public Value(Value other) => (_val, type, obj) = (other._val, other.type, other.ToTable() is { } table ? new DataTable(table) : other.obj);

        public DataType valueType => type;

        public void SetUserData(object? value) => (type, obj) = (DataType.UserData, value);
        public void Set(string? value) => (type, obj) = (DataType.String, value);
        public void Set(DataTable? value) => (type, obj) = (DataType.Table, value);
        public void Set(bool value) => Plain(DataType.Bool).bVal = value;
        public void Set(int value) => Plain(DataType.Integer).iVal = value;
        public void Set(long value) => Plain(DataType.Int64).iVal64 = value;
        public void Set(double value) => Plain(DataType.Double).dVal = value;
        public void Set(in Vector2 value) => Plain(DataType.Vector2).vec2 = value;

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

        public long ToInt64() => type switch
        {
            DataType.Int64 => _val.iVal64,
            DataType.Double => Number.Cut<long>(_val.dVal),
            DataType.String => long.TryParse((string?)obj, out long value) ? value : 0,
            _ => ToInteger(),
        };

        public double ToNumber() => type switch
        {
            DataType.Int64 => _val.iVal64,
            DataType.Double => _val.dVal,
            DataType.String => double.TryParse((string?)obj, out double value) ? value : 0,
            _ => ToInteger(),
        };

        public bool ToBoolean() => type switch
        {
            DataType.String => bool.TryParse((string?)obj, out bool value) && value,
            _ => ToNumber() != 0,
        };

        /// <summary>"null" for what has no text; null itself for a text entry without a text.</summary>
        public override string? ToString() => type switch
        {
            DataType.Bool => _val.bVal.ToString(),
            DataType.Integer => _val.iVal.ToString(),
            DataType.Int64 => _val.iVal64.ToString(),
            DataType.Double => _val.dVal.ToString(),
            DataType.String => (string?)obj,
            DataType.UserData => obj?.ToString() ?? "null",
            DataType.Table => ToTable()?.ToString() ?? "null",
            _ => "null",
        };

        public object? ToUserData() => type == DataType.UserData ? obj : null;
        public DataTable? ToTable() => type == DataType.Table ? obj as DataTable : null;
        public Vector2 ToVector2() => type == DataType.Vector2 ? _val.vec2 : Vector2.zero;

        bool ITableEntry.IsNil => type == DataType.Nil;
        string? ITableEntry.NestedText(int level) => ToTable()?.ToString(level);
    }
}
