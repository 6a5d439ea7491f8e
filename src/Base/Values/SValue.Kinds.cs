/*
 * Builds dynamic values of the known kinds and overwrites existing ones. For a plain kind, Ctor
 * goes through Plain, which pairs a tag with the raw bytes; a string is kept as a reference
 * instead. Set for the same kinds builds a fresh value with Ctor and assigns it over the whole
 * struct. The tag must match the argument's type, because readers pick the payload field by the
 * tag alone.
 */
using Engine;

namespace Morvek.Base;

// What is larger than a register comes by readonly reference, which takes plain values as well.
partial struct SValue
{
    /// <summary>
    /// The default has tag 0, which is DataType.Null: the empty value.
    /// </summary>
    public static SValue Ctor() => default;
    public static SValue Ctor(bool v) => Plain(DataType.Boolean, v);
    public static SValue Ctor(char v) => Plain(DataType.Char, v);
    public static SValue Ctor(sbyte v) => Plain(DataType.SByte, v);
    public static SValue Ctor(byte v) => Plain(DataType.Byte, v);
    public static SValue Ctor(short v) => Plain(DataType.Int16, v);
    public static SValue Ctor(ushort v) => Plain(DataType.UInt16, v);
    public static SValue Ctor(int v) => Plain(DataType.Int32, v);
    public static SValue Ctor(uint v) => Plain(DataType.UInt32, v);
    public static SValue Ctor(in long v) => Plain(DataType.Int64, v);
    public static SValue Ctor(in ulong v) => Plain(DataType.UInt64, v);
    public static SValue Ctor(in nint v) => Plain(DataType.IntPtr, v);
    public static SValue Ctor(in nuint v) => Plain(DataType.UIntPtr, v);
    public static SValue Ctor(Color32 v) => Plain(DataType.Color32, v);
    public static SValue Ctor(in Vector2Int v) => Plain(DataType.Vector2Int, v);
    public static SValue Ctor(in Vector3Int v) => Plain(DataType.Vector3Int, v);
    public static SValue Ctor(in Vector4Int v) => Plain(DataType.Vector4Int, v);
    public static SValue Ctor(float v) => Plain(DataType.Single, v);
    public static SValue Ctor(in Vector2 v) => Plain(DataType.Vector2, v);
    public static SValue Ctor(in Vector3 v) => Plain(DataType.Vector3, v);
    public static SValue Ctor(in Vector4 v) => Plain(DataType.Vector4, v);
    public static SValue Ctor(in Quaternion v) => Plain(DataType.Quaternion, v);
    public static SValue Ctor(in Color v) => Plain(DataType.Color, v);
    public static SValue Ctor(in double v) => Plain(DataType.Double, v);
    public static SValue Ctor(in decimal v) => Plain(DataType.Decimal, v);
    /// <summary>
    /// A null string keeps the String tag and does not become the empty value. So two null strings
    /// are equal, while two empty values are not.
    /// </summary>
    public static SValue Ctor(string? v) => new() { _type = DataType.String, _ref = v };

    /// <summary>The bytes of the value first, zeros behind them: values are compared by their bytes.</summary>
    static SValue Plain<T>(DataType type, in T v) where T : unmanaged
    {
        // Starting from default also clears the reference and the bytes that a short T leaves
        // untouched. GetVector4 relies on this: a stored Vector2 (1, 2) reads as (1, 2, 0, 0).
        SValue value = default;
        value._type = type;
        // Writes the bytes of T over the start of the payload without a size check, so T must not
        // be larger than PODValue. A byte 5 sets the first byte only.
        SysUnsafe.As<Dataset.PODValue, T>(ref value._val) = v;
        return value;
    }

    /// <summary>
    /// Replaces tag, reference and payload together, so setting a bool over a string leaves no
    /// reference to the string behind. An enum argument matches no overload for a plain kind and
    /// binds to the generic Set instead.
    /// </summary>
    public void Set(bool v) => this = Ctor(v);
    public void Set(char v) => this = Ctor(v);
    public void Set(sbyte v) => this = Ctor(v);
    public void Set(byte v) => this = Ctor(v);
    public void Set(short v) => this = Ctor(v);
    public void Set(ushort v) => this = Ctor(v);
    public void Set(int v) => this = Ctor(v);
    public void Set(uint v) => this = Ctor(v);
    public void Set(in long v) => this = Ctor(v);
    public void Set(in ulong v) => this = Ctor(v);
    public void Set(in nint v) => this = Ctor(v);
    public void Set(in nuint v) => this = Ctor(v);
    public void Set(Color32 v) => this = Ctor(v);
    public void Set(in Vector2Int v) => this = Ctor(v);
    public void Set(in Vector3Int v) => this = Ctor(v);
    public void Set(in Vector4Int v) => this = Ctor(v);
    public void Set(float v) => this = Ctor(v);
    public void Set(in Vector2 v) => this = Ctor(v);
    public void Set(in Vector3 v) => this = Ctor(v);
    public void Set(in Vector4 v) => this = Ctor(v);
    public void Set(in Quaternion v) => this = Ctor(v);
    public void Set(in Color v) => this = Ctor(v);
    public void Set(in double v) => this = Ctor(v);
    public void Set(in decimal v) => this = Ctor(v);
    public void Set(string? v) => this = Ctor(v);
    /// <summary>
    /// The type argument is needed: a bare Set(v) would choose this same overload and recurse
    /// without end. These four types have no DataType member, so the generic Set tags them by
    /// TypeID and stores them inline or boxed, depending on their size.
    /// </summary>
    public void Set(Rect v) => Set<Rect>(v);
    public void Set(RectInt v) => Set<RectInt>(v);
    public void Set(Bounds v) => Set<Bounds>(v);
    public void Set(BoundsInt v) => Set<BoundsInt>(v);
}
