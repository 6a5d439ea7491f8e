/*
 * Turns a dynamic value into text and compares two of them. Both jobs branch on the kind: plain
 * kinds are handled through the payload, reference kinds through the held object, and registered
 * types through whichever of the two holds them. Neither converts between kinds, so an int 1 and a
 * long 1 print alike without a prefix but are not equal.
 */
using System;
using System.Runtime.InteropServices;
using Engine;

namespace Morvek.Base;

partial struct SValue
{
    /// <summary>The kind and the value.</summary>
    public override readonly string ToString() => ToString(true);

    /// <summary>
    /// Ctor(7) gives "Int32 : 7" with the prefix and "7" without it.
    /// </summary>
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
        // Reads the payload field that belongs to the tag; another field would show the same bytes
        // as a different number.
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
            // A missing reference prints as null, and so does an object whose own ToString returns
            // null.
            case >= DataType.Object and <= DataType.EngineObject: text.Append(_ref?.ToString() ?? "null"); break;
            // Boxed structs and objects of registered types print themselves. The placeholder also
            // appears where Hold kept no reference, as for a null object.
            default: text.Append(_ref?.ToString() ?? unknown); break;
        }
        return text.ToString();
    }

    /// <summary>Plain values are equal when their bytes are. The empty value equals nothing, not even itself.</summary>
    public readonly bool Equals(SValue other)
    {
        // Past this line both tags are the same, so the size and category found for this value
        // hold for the other too.
        if (_type != other._type || _type == DataType.Null) return false;
        (int size, bool isValueType) = Type switch
        {
            > DataType.Null and < DataType._ValueTypeEnd => (Dataset.PODValue.Size, true),
            >= DataType._RefTypeBegin and < DataType._RefTypepeEnd => (0, false),
            _ => TypeIDDatabase.ToTypeInfo(_type) is { } facts ? (facts.Size, facts.IsValueType) : (0, true),
        };
        // Bitwise, so a float 0 differs from -0, a NaN equals one with the same bits, and decimals
        // 1.0 and 1.00 differ by their scale. Size 0 must stay out, as two empty spans would
        // compare equal.
        if (size is > 0 and <= Dataset.PODValue.Size) return BytesOf(in _val, size).SequenceEqual(BytesOf(in other._val, size));
        // With at least one side missing, only two missing references of a reference type are
        // equal; a value type without its box equals nothing.
        if (_ref is null || other._ref is null) return _ref == other._ref && !isValueType;
        // The held object decides: strings compare by content, arrays by identity.
        return _ref.Equals(other._ref);
    }

    /// <summary>
    /// The span looks into the caller's payload without copying it. A size beyond PODValue.Size
    /// would throw in the slice, so Equals checks the range first.
    /// </summary>
    static ReadOnlySpan<byte> BytesOf(in Dataset.PODValue payload, int size) =>
        MemoryMarshal.AsBytes(new ReadOnlySpan<Dataset.PODValue>(in payload))[..size];
}
