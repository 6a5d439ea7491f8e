using System.Runtime.InteropServices;
using Engine;
using Kind = Morvek.Base.DataTableEx.DataType;

namespace Morvek.Base;

/// <summary>An entry of one of the two old tables: it holds one kind of value at a time. Numbers and texts convert on demand.</summary>
public abstract class TableValue
{
    [StructLayout(LayoutKind.Explicit)]
    private protected struct __Value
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

    private protected __Value _val;
    /// <summary>The kinds that both tables have go by the same numbers.</summary>
    private protected Kind type;
    private protected object? obj;

    private protected TableValue() { }

    internal bool IsNil => type == Kind.Nil;

    /// <summary>The dump of the table that the entry holds; null when it holds none.</summary>
    internal abstract string? NestedText(int level);

    public void SetUserData(object? value) => (type, obj) = (Kind.UserData, value);
    public void Set(string? value) => (type, obj) = (Kind.String, value);
    public void Set(bool value) => Plain(Kind.Bool).bVal = value;
    public void Set(int value) => Plain(Kind.Integer).iVal = value;
    public void Set(long value) => Plain(Kind.Int64).iVal64 = value;
    public void Set(double value) => Plain(Kind.Double).dVal = value;

    private protected ref __Value Plain(Kind kind)
    {
        (type, obj) = (kind, null);
        return ref _val;
    }

    public int ToInteger() => type switch
    {
        Kind.Bool => _val.bVal ? 1 : 0,
        Kind.Integer => _val.iVal,
        Kind.Int64 => unchecked((int)_val.iVal64),
        Kind.Double => Number.Cut<int>(_val.dVal),
        Kind.String => int.TryParse((string?)obj, out int value) ? value : 0,
        _ => 0,
    };

    public double ToNumber() => type switch
    {
        Kind.Int64 => _val.iVal64,
        Kind.Double => _val.dVal,
        Kind.String => double.TryParse((string?)obj, out double value) ? value : 0,
        _ => ToInteger(),
    };

    /// <summary>Empty for what has no text; null for a text entry without a text.</summary>
    public override string? ToString() => type switch
    {
        Kind.Bool => _val.bVal.ToString(),
        Kind.Integer => _val.iVal.ToString(),
        Kind.Int64 => _val.iVal64.ToString(),
        Kind.Double => _val.dVal.ToString(),
        Kind.String => (string?)obj,
        _ => "",
    };

    public object? ToUserData() => type == Kind.UserData ? obj : null;
}
