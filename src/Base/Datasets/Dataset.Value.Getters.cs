using System;
using Engine;

namespace Morvek.Base;

partial class Dataset
{
    partial class Value
    {
        public bool GetBoolean() => throw new NotImplementedException();
        public char GetChar() => throw new NotImplementedException();
        public sbyte GetSByte() => throw new NotImplementedException();
        public byte GetByte() => throw new NotImplementedException();
        public short GetInt16() => throw new NotImplementedException();
        public ushort GetUInt16() => throw new NotImplementedException();
        public int GetInt32() => throw new NotImplementedException();
        public uint GetUInt32() => throw new NotImplementedException();
        public long GetInt64() => throw new NotImplementedException();
        public ulong GetUInt64() => throw new NotImplementedException();
        public nint GetIntPtr() => throw new NotImplementedException();
        public nuint GetUIntPtr() => throw new NotImplementedException();
        public Color32 GetColor32() => throw new NotImplementedException();
        public Vector2Int GetVector2Int() => throw new NotImplementedException();
        public Vector3Int GetVector3Int() => throw new NotImplementedException();
        public Vector4Int GetVector4Int() => throw new NotImplementedException();
        public float GetSingle() => throw new NotImplementedException();
        public Vector2 GetVector2() => throw new NotImplementedException();
        public Vector3 GetVector3() => throw new NotImplementedException();
        public Vector4 GetVector4() => throw new NotImplementedException();
        public Quaternion GetQuaternion() => throw new NotImplementedException();
        public Color GetColor() => throw new NotImplementedException();
        public double GetDouble() => throw new NotImplementedException();
        public decimal GetDecimal() => throw new NotImplementedException();
        public Rect GetRect() => throw new NotImplementedException();
        public RectInt GetRectInt() => throw new NotImplementedException();
        public Bounds GetBounds() => throw new NotImplementedException();
        public BoundsInt GetBoundsInt() => throw new NotImplementedException();
    }
}
