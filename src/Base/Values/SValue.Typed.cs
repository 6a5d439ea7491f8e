using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine;

namespace Morvek.Base;

// Exact access: a value is read back only as what it was stored as, and nothing here ever fails.
partial struct SValue
{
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

    /// <summary>What a registered type lays into the value itself has no text: <paramref name="unknown"/> stands for it.</summary>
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
}
