using System;
using System.Diagnostics.CodeAnalysis;
using Engine;

namespace Morvek.Base;

/// <summary>
/// One value of any type: plain ones of up to 16 bytes lie in it, everything else is referenced. Copied by value, owns
/// nothing, belongs to one thread at a time. <see cref="Get{T}"/> reads exactly, <see cref="Read{T}"/> converts.
/// </summary>
public partial struct SValue : IEquatable<SValue>
{
    static readonly SValue _nil;

    internal EnumInt32<DataType> _type;
    internal Dataset.PODValue _val;
    internal object? _ref;

    public static SValue nil => _nil;

    /// <summary>A kind, or the registered id of any other type.</summary>
    public readonly DataType Type => _type;

    public readonly bool HasValue => _type != DataType.Null;

    public readonly Dataset.PODValue GetRawData() => _val;

    public readonly Type? GetHostType() => new TypeID(_type).ToType();

    /// <summary>Empties the value, and a dataset that it holds: the dataset itself stays with its owner.</summary>
    public void Reset()
    {
        Dataset? held = _type == DataType.Dataset ? Get<Dataset>() : null;
        // Before the dataset, which may hold this value.
        this = default;
        held?.Clear();
    }

    /// <summary>
    /// The kinds of values that have a number of their own. The order of the members is kept as it stands: where a marker
    /// shares a number with a kind, it decides which of the two names is printed.
    /// </summary>
    public enum DataType
    {
        Null = 0,
        Boolean = 1,
        Char = 2,
        SByte = 3,
        Byte = 4,
        Int16 = 5,
        UInt16 = 6,
        Int32 = 7,
        UInt32 = 8,
        Int64 = 9,
        UInt64 = 10,
        IntPtr = 11,
        UIntPtr = 12,
        Color32 = 13,
        Vector2Int = 14,
        Vector3Int = 15,
        Vector4Int = 16,
        Single = 17,
        Vector2 = 18,
        Vector3 = 19,
        Vector4 = 20,
        Quaternion = 21,
        Color = 22,
        Double = 23,
        Decimal = 24,
        Object = 25,
        String = 26,
        Dataset = 27,
        EngineObject = 28,
        _Count = 29,
        _IntegerBegin = 1,
        _IntegerEnd = 17,
        _SingleBegin = 17,
        _SingleEnd = 23,
        _ValueTypeBegin = 1,
        _ValueTypeEnd = 25,
        _RefTypeBegin = 25,
        _RefTypepeEnd = 29,
    }

    // What is larger than a register comes by readonly reference, which takes plain values as well.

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
    public static SValue Ctor(string? v) => new() { _type = DataType.String, _ref = v };

    /// <summary>The bytes of the value first, zeros behind them: values are compared by their bytes.</summary>
    static SValue Plain<T>(DataType type, in T v) where T : unmanaged
    {
        SValue value = default;
        value._type = type;
        SysUnsafe.As<Dataset.PODValue, T>(ref value._val) = v;
        return value;
    }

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
    public void Set(Rect v) => Set<Rect>(v);
    public void Set(RectInt v) => Set<RectInt>(v);
    public void Set(Bounds v) => Set<Bounds>(v);
    public void Set(BoundsInt v) => Set<BoundsInt>(v);

    // Converting reads. What cannot be converted reads as zero; only decimals that do not fit throw.

    public readonly bool GetBoolean() => new Number(_type, in _val).IsNotZero;
    public readonly char GetChar() => Scalar.ToInteger<char>();
    public readonly sbyte GetSByte() => Scalar.ToInteger<sbyte>();
    public readonly byte GetByte() => Scalar.ToInteger<byte>();
    public readonly short GetInt16() => Scalar.ToInteger<short>();
    public readonly ushort GetUInt16() => Scalar.ToInteger<ushort>();
    public readonly int GetInt32() => Scalar.ToInteger<int>();
    public readonly uint GetUInt32() => Scalar.ToInteger<uint>();
    public readonly long GetInt64() => Scalar.ToInteger<long>();
    public readonly ulong GetUInt64() => Scalar.ToInteger<ulong>();
    public readonly float GetSingle() => Scalar.ToSingle();
    public readonly double GetDouble() => Scalar.ToDouble();
    public readonly decimal GetDecimal() => Scalar.ToDecimal();

    /// <summary>A float vector counts as the bits of its x here, in contrast to an entry of a dataset: scripts rely on it.</summary>
    [UnscopedRef]
    readonly Number Scalar => new(Type is >= DataType.Vector2 and <= DataType.Vector4 ? DataType.Int32 : Type, in _val);

    // Read only as what they are.
    public nint GetIntPtr() => Get<nint>();
    public nuint GetUIntPtr() => Get<nuint>();
    public Rect GetRect() => Get<Rect>();
    public RectInt GetRectInt() => Get<RectInt>();
    public Bounds GetBounds() => Get<Bounds>();
    public BoundsInt GetBoundsInt() => Get<BoundsInt>();
}
