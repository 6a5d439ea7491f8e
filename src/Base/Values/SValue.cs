using System;
using System.Diagnostics.CodeAnalysis;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine;

namespace Morvek.Base;

/// <summary>
/// One value of any type: plain ones of up to 16 bytes lie in it, everything else is referenced. Copied by value, owns
/// nothing, belongs to one thread at a time. <see cref="Get{T}"/> reads exactly, <see cref="Read{T}"/> converts.
/// </summary>
public struct SValue : IEquatable<SValue>
{
    static readonly SValue s_nil;

    internal EnumInt32<DataType> _type;
    internal Dataset.PODValue _val;
    internal object? _ref;

    public static SValue nil => s_nil;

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
        held?.ClearNested();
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

    // Values that are larger than a register are passed by readonly reference.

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

    // These are not converted: a value of another kind reads as the default.
    public nint GetIntPtr() => Get<nint>();
    public nuint GetUIntPtr() => Get<nuint>();
    public Rect GetRect() => Get<Rect>();
    public RectInt GetRectInt() => Get<RectInt>();
    public Bounds GetBounds() => Get<Bounds>();
    public BoundsInt GetBoundsInt() => Get<BoundsInt>();

    // Exact access: a value is read back only as what it was stored as, and nothing here ever fails.

    public void Set<T>(T val)
    {
        this = default;
        _type = (int)TypeID<T>.ID;
        if (IsInline<T>()) SysUnsafe.As<Dataset.PODValue, T>(ref _val) = val;
        else Hold(val, TypeID<T>.IsRefable);
    }

    public void Set<T>(HandleRef<T> val) where T : class, IRefable
    {
        this = default;
        _type = (int)TypeID<T>.ID;
        Hold(val.refvalue, true);
    }

    /// <summary>Keeps the handle's id also when the handle is stale.</summary>
    public static SValue Ctor<T>(HandleRef<T> val) where T : class, IRefable
    {
        SValue value = default;
        value._type = (int)TypeID<T>.ID;
        (value._val._Int64, value._ref) = val.Raw;
        return value;
    }

    /// <summary>
    /// Keeps a reference, and which use of a pooled object it means. What equals null or lies in its pool is not kept.
    /// </summary>
    void Hold(object? held, bool refable)
    {
        if (held is null || held.Equals(null)) return;
        if (refable)
        {
            long id = ((IRefable)held).GetRefID().Value;
            if (id == 0) return;
            _val._Int64 = id;
        }
        _ref = held;
        // As HoldArray does it, so that views read the array, too.
        if (held is Array array) _val._Vector2Int = new Vector2Int(0, array.Length);
    }

    public T? Get<T>()
    {
        if (IsInline<T>()) return _type == (int)TypeID<T>.ID ? SysUnsafe.As<Dataset.PODValue, T>(ref _val) : default;
        return TryGetHeld(out T? held) ? held : default;
    }

    public bool IsTypeOf<T>() => IsInline<T>() ? _type == (int)TypeID<T>.ID : TryGetHeld<T>(out _);

    public HandleRef<T> GetRef<T>() where T : class, IRefable
    {
        T? held = Get<T>();
        return held is null ? HandleRef<T>.Null : new HandleRef<T>(_val._Int64, held);
    }

    /// <summary>Plain types of up to 16 bytes lie in the value; the compiler settles this per type.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal static bool IsInline<T>() => !RuntimeHelpers.IsReferenceOrContainsReferences<T>() && SysUnsafe.SizeOf<T>() <= Dataset.PODValue.Size;

    bool TryGetHeld<T>(out T? value)
    {
        value = default;
        try
        {
            // The tag is compared for copies of plain types only: an object may be read as any of its base types.
            if (_ref is null || _ref.Equals(null) || (typeof(T).IsValueType && _type != (int)TypeID<T>.ID)) return false;
            if (TypeID<T>.IsRefable && !IsSameUse<T>()) return false;
            if (_ref is not T held) return false;
            value = held;
            return true;
        }
        catch (Exception)
        {
            // An object that cannot even be compared or asked for its id is as good as none.
            return false;
        }
    }

    /// <summary>Whether the pooled object still serves the owner it was stored for. If not, the value lets go of it.</summary>
    bool IsSameUse<T>()
    {
        if (_val._Int64 == 0 || _ref is not IRefable pooled) return false;
        if (pooled.GetRefID().Value == _val._Int64) return true;
        if (_type == (int)TypeID<T>.ID)
        {
            _ref = null;
            _val._Int64 = 0;
        }
        return false;
    }

    // Bytes that a kind does not use are zero, so a short vector reads as a long one with zeros behind.

    public readonly Vector2 GetVector2() => GetVector4();
    public readonly Vector3 GetVector3() => GetVector4();

    public readonly Vector4 GetVector4() => (DataType)_type switch
    {
        DataType.IntPtr or DataType.UIntPtr => default,
        DataType.Color32 => (Color)_val._Color32,
        DataType.Vector2Int or DataType.Vector3Int or DataType.Vector4Int => _val._Vector4Int,
        DataType.Vector2 or DataType.Vector3 or DataType.Vector4 or DataType.Quaternion or DataType.Color => _val._Vector4,
        _ => new Vector4(GetSingle(), 0, 0, 0),
    };

    public readonly Quaternion GetQuaternion()
    {
        Vector4 v = GetVector4();
        return new Quaternion(v.x, v.y, v.z, v.w);
    }

    public readonly Vector2Int GetVector2Int()
    {
        Vector4Int v = GetVector4Int();
        return new Vector2Int(v.x, v.y);
    }

    public readonly Vector3Int GetVector3Int()
    {
        Vector4Int v = GetVector4Int();
        return new Vector3Int(v.x, v.y, v.z);
    }

    public readonly Vector4Int GetVector4Int() => (DataType)_type switch
    {
        DataType.IntPtr or DataType.UIntPtr => default,
        DataType.Color32 => new Vector4Int(_val._Color32.r, _val._Color32.g, _val._Color32.b, _val._Color32.a),
        DataType.Vector2Int or DataType.Vector3Int or DataType.Vector4Int => _val._Vector4Int,
        DataType.Vector2 or DataType.Vector3 or DataType.Vector4 or DataType.Quaternion => Cut(_val._Vector4),
        DataType.Color => Cut(_val._Vector4 * 255),
        _ => new Vector4Int(GetInt32()),
    };

    static Vector4Int Cut(Vector4 v) =>
        new(Number.Cut<int>(v.x), Number.Cut<int>(v.y), Number.Cut<int>(v.z), Number.Cut<int>(v.w));

    /// <summary>Integers count as channels of 0 to 255, and so does a decimal; floats as channels of 0 to 1.</summary>
    public readonly Color GetColor()
    {
        Vector4 v = GetVector4();
        bool isBytes = (DataType)_type is (>= DataType.Char and <= DataType.UInt64) or (>= DataType.Vector2Int and <= DataType.Vector4Int) or DataType.Decimal;
        return isBytes ? new Color(v.x / 255, v.y / 255, v.z / 255, v.w / 255) : new Color(v.x, v.y, v.z, v.w);
    }

    /// <summary>Only a colour is held within its bounds and rounded; any other float is cut, and its low byte taken.</summary>
    public readonly Color32 GetColor32() => (DataType)_type switch
    {
        DataType.Color => _val._Color,
        DataType.Color32 => _val._Color32,
        DataType.Boolean => new Color32((byte)((_val._Byte & 1) * 255), 0, 0, 0),
        DataType.Decimal => new Color32((byte)(_val._Decimal * 255), 0, 0, 0),
        DataType.Double => new Color32((byte)(int)(_val._Double * 255), 0, 0, 0),
        DataType.Single or DataType.Vector2 or DataType.Vector3 or DataType.Vector4 or DataType.Quaternion => LowBytes(_val._Vector4 * 255),
        _ => LowBytes(GetVector4Int()),
    };

    static Color32 LowBytes(Vector4Int v) => new((byte)v.x, (byte)v.y, (byte)v.z, (byte)v.w);
    static Color32 LowBytes(Vector4 v) => new((byte)(int)v.x, (byte)(int)v.y, (byte)(int)v.z, (byte)(int)v.w);

    /// <summary>The kind and the value.</summary>
    public override readonly string ToString() => ToString(true);

    public readonly string ToString(bool withPrefix) => Text(withPrefix ? Type.ToString() : null, "<...>");

    /// <summary>The value as text. Structures of other types than the known kinds have none: <paramref name="unknown"/> stands for them.</summary>
    internal readonly string Text(string? kind, string unknown)
    {
        using var text = new TextBuilder();
        if (kind != null)
        {
            text.Append(kind);
            text.Append(" : ");
        }
        switch (Type)
        {
            case DataType.Null: text.Append("null"); break;
            case DataType.Boolean: text.Append(_val._Byte != 0); break;
            case DataType.Char: text.Append(_val._Char); break;
            case DataType.SByte: text.Append(_val._SByte); break;
            case DataType.Byte: text.Append(_val._Byte); break;
            case DataType.Int16: text.Append(_val._Int16); break;
            case DataType.UInt16: text.Append(_val._UInt16); break;
            case DataType.Int32: text.Append(_val._Int32); break;
            case DataType.UInt32: text.Append(_val._UInt32); break;
            case DataType.Int64: text.Append(_val._Int64); break;
            case DataType.UInt64: text.Append(_val._UInt64); break;
            case DataType.IntPtr: text.Append(_val._IntPtr); break;
            case DataType.UIntPtr: text.Append(_val._UIntPtr); break;
            case DataType.Color32: text.Append(_val._Color32); break;
            case DataType.Vector2Int: text.Append(_val._Vector2Int); break;
            case DataType.Vector3Int: text.Append(_val._Vector3Int); break;
            case DataType.Vector4Int: text.Append(_val._Vector4Int); break;
            case DataType.Single: text.Append(_val._Single); break;
            case DataType.Vector2: text.Append(_val._Vector2); break;
            case DataType.Vector3: text.Append(_val._Vector3); break;
            case DataType.Vector4: text.Append(_val._Vector4); break;
            case DataType.Quaternion: text.Append(_val._Quaternion); break;
            case DataType.Color: text.Append(_val._Color); break;
            case DataType.Double: text.Append(_val._Double); break;
            case DataType.Decimal: text.Append(_val._Decimal); break;
            case >= DataType.Object and <= DataType.EngineObject: text.Append(_ref?.ToString() ?? "null"); break;
            default: text.Append(_ref?.ToString() ?? unknown); break;
        }
        return text.ToString();
    }

    /// <summary>Plain values are equal when their bytes are. The empty value equals nothing, not even itself.</summary>
    public readonly bool Equals(SValue other)
    {
        if (_type != other._type || _type == DataType.Null) return false;
        (int size, bool isValueType) = Type switch
        {
            > DataType.Null and < DataType._ValueTypeEnd => (Dataset.PODValue.Size, true),
            >= DataType._RefTypeBegin and < DataType._RefTypepeEnd => (0, false),
            _ => TypeIDDatabase.ToTypeInfo(_type) is { } facts ? (facts.Size, facts.IsValueType) : (0, true),
        };
        if (size is > 0 and <= Dataset.PODValue.Size) return BytesOf(in _val, size).SequenceEqual(BytesOf(in other._val, size));
        if (_ref is null || other._ref is null) return _ref == other._ref && !isValueType;
        return _ref.Equals(other._ref);
    }

    static ReadOnlySpan<byte> BytesOf(in Dataset.PODValue payload, int size) =>
        MemoryMarshal.AsBytes(new ReadOnlySpan<Dataset.PODValue>(in payload))[..size];

    /// <summary>Reads a value as a T, converting between the plain kinds.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public T? Read<T>()
    {
        // Only plain kinds and arrays have readers of their own, and all of them are value types.
        if (!typeof(T).IsValueType) return Get<T>();
        return IsInline<T>() && _type == (int)TypeID<T>.ID ? SysUnsafe.As<Dataset.PODValue, T>(ref _val) : Reader<T>.invoke(ref this);
    }

    /// <summary>Reads a value as a T: like <see cref="Get{T}"/>, but the plain kinds and the arrays are converted.</summary>
    public static class Reader<T>
    {
        /// <summary>Null when <see cref="Get{T}"/> reads the type.</summary>
        internal static readonly Func_ByRef<SValue, T?>? special = SValueReaders.Find<T>();

        public static readonly Func_ByRef<SValue, T?> invoke = special ?? (static (ref SValue v) => v.Get<T>());
    }

    /// <summary>Stores what <see cref="Read{T}"/> reads back.</summary>
    public bool Write<T>(T value)
    {
        if (IsInline<T>() || !typeof(T).IsValueType) Set(value);
        else Writer<T>.invokeByRef(ref value, ref this);
        return true;
    }

    /// <summary>Writes a T into a value: like <see cref="Set{T}(T)"/>, but for the arrays.</summary>
    public static class Writer<T>
    {
        /// <summary>Null when <see cref="Set{T}(T)"/> writes the type.</summary>
        internal static readonly Action_ByRef<T, SValue>? special = SValueWriters.Find<T>();

        public static readonly Action_ByRef<T, SValue> invokeByRef = special ?? (static (ref T value, ref SValue target) => target.Set(value));

        public static readonly Func<T, SValue> invoke = static value =>
        {
            SValue made = default;
            invokeByRef(ref value, ref made);
            return made;
        };
    }

    /// <summary>The array itself, not a copy, under its own type, with the count as the second integer.</summary>
    internal void HoldArray<E>(E[]? array, int count)
    {
        Reset();
        _type = (int)TypeID<E[]>.ID;
        _ref = array;
        _val._Vector2Int = new Vector2Int(0, count);
    }

    internal readonly bool IsArrayOf<E>() => _type == (int)TypeID<E[]>.ID;

    /// <summary>Entries of datasets keep the count as the first integer, and are copied as they are.</summary>
    internal readonly int ArrayCount => _val._Vector2Int.x != 0 ? _val._Vector2Int.x : _val._Vector2Int.y;

    internal void MoveArrayCount() => _val._Vector2Int = new Vector2Int(_val._Vector2Int.y, 0);
}
