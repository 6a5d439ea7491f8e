/*
 * Converts an entry to a requested type on reading. The scalar getters build a Number from the
 * entry's kind and raw bits and let it convert, while the vector, colour, pointer and rectangle
 * getters pass straight to SValue. Nothing here changes the stored value.
 */
using System;
using Engine;

namespace Morvek.Base;

partial class Dataset
{
    // As a value converts, but for two things: a float vector counts as its x here, and an enumeration as its integer.
    partial class Value
    {
        /// <summary>
        /// True for any number other than zero, not just for a stored bool.
        /// </summary>
        public bool GetBoolean() => Scalar.IsNotZero;
        public char GetChar() => Scalar.ToInteger<char>();
        public sbyte GetSByte() => Scalar.ToInteger<sbyte>();
        public byte GetByte() => Scalar.ToInteger<byte>();
        public short GetInt16() => Scalar.ToInteger<short>();
        public ushort GetUInt16() => Scalar.ToInteger<ushort>();
        public int GetInt32() => Scalar.ToInteger<int>();
        public uint GetUInt32() => Scalar.ToInteger<uint>();
        public long GetInt64() => Scalar.ToInteger<long>();
        public ulong GetUInt64() => Scalar.ToInteger<ulong>();
        public float GetSingle() => Scalar.ToSingle();
        public double GetDouble() => Scalar.ToDouble();
        public decimal GetDecimal() => Scalar.ToDecimal();

        /// <summary>
        /// Built anew on each call, so it follows the latest Set. An enumeration has a tag of its
        /// own, so its integer kind is put in its place: one based on byte and holding 3 is read as
        /// the byte 3.
        /// </summary>
        Number Scalar => new(IsEnum ? UnderlyingKind : Type, in _value._val);

        /// <summary>
        /// Asked only for enumerations; a type code outside the eight integer ones is treated as
        /// Null.
        /// </summary>
        SValue.DataType UnderlyingKind => GetEnumUnderlyingTypeCode() switch
        {
            TypeCode.SByte => SValue.DataType.SByte,
            TypeCode.Byte => SValue.DataType.Byte,
            TypeCode.Int16 => SValue.DataType.Int16,
            TypeCode.UInt16 => SValue.DataType.UInt16,
            TypeCode.Int32 => SValue.DataType.Int32,
            TypeCode.UInt32 => SValue.DataType.UInt32,
            TypeCode.Int64 => SValue.DataType.Int64,
            TypeCode.UInt64 => SValue.DataType.UInt64,
            _ => SValue.DataType.Null,
        };

        /// <summary>
        /// From here on Scalar is bypassed, so its handling of enumerations does not apply.
        /// </summary>
        public Vector2 GetVector2() => _value.GetVector2();
        public Vector3 GetVector3() => _value.GetVector3();
        public Vector4 GetVector4() => _value.GetVector4();
        public Quaternion GetQuaternion() => _value.GetQuaternion();
        public Vector2Int GetVector2Int() => _value.GetVector2Int();
        public Vector3Int GetVector3Int() => _value.GetVector3Int();
        public Vector4Int GetVector4Int() => _value.GetVector4Int();
        public Color GetColor() => _value.GetColor();
        public Color32 GetColor32() => _value.GetColor32();
        public nint GetIntPtr() => _value.GetIntPtr();
        public nuint GetUIntPtr() => _value.GetUIntPtr();
        public Rect GetRect() => _value.GetRect();
        public RectInt GetRectInt() => _value.GetRectInt();
    }
}
