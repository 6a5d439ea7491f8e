/*
 * Holds one value of a DataTable, whose kind decides whether it is read from the overlaid _val or
 * from obj. Nested tables and Vector2 are handled here, other kinds largely by the conversions of
 * TableValue.
 */
using Engine;
using Kind = Morvek.Base.DataTableEx.DataType;

namespace Morvek.Base;

public sealed partial class DataTable
{
    /// <summary>
    /// The numbers must equal those of the first nine kinds in DataTableEx.DataType, because
    /// valueType casts one to the other.
    /// </summary>
    public enum DataType { Nil, UserData, Bool, Integer, Int64, Double, String, Table, Vector2 }

    public sealed class Value : TableValue
    {
        public Value() { }

        public Value(Value other) => (_val, type, obj) = (other._val, other.type, other.ToTable() is { } table ? new DataTable(table) : other.obj);

        public DataType valueType => (DataType)type;

        /// <summary>
        /// A null table still makes the entry a Table, for which ToTable gives null.
        /// </summary>
        public void Set(DataTable? value) => (type, obj) = (Kind.Table, value);
        public void Set(in Vector2 value) => Plain(Kind.Vector2).vec2 = value;

        /// <summary>
        /// Int64, Double and String bypass ToInteger, which is limited to 32 bits: the text
        /// "3000000000" gives 3000000000 here but 0 there.
        /// </summary>
        public long ToInt64() => type switch
        {
            Kind.Int64 => _val.iVal64,
            Kind.Double => Number.Cut<long>(_val.dVal),
            Kind.String => long.TryParse((string?)obj, out long value) ? value : 0,
            _ => ToInteger(),
        };

        /// <summary>
        /// A text counts only if it parses as true, so "1" is false. The number 0.5 is true;
        /// tables, user data and vectors convert to 0 and are false.
        /// </summary>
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
