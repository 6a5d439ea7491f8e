using System;
using Engine;

namespace Morvek.Base;

partial struct SValue
{
    public readonly bool GetBoolean() => throw new NotImplementedException();
    public readonly char GetChar() => throw new NotImplementedException();
    public readonly sbyte GetSByte() => throw new NotImplementedException();
    public readonly byte GetByte() => throw new NotImplementedException();
    public readonly short GetInt16() => throw new NotImplementedException();
    public readonly ushort GetUInt16() => throw new NotImplementedException();
    public readonly int GetInt32() => throw new NotImplementedException();
    public readonly uint GetUInt32() => throw new NotImplementedException();
    public readonly long GetInt64() => throw new NotImplementedException();
    public readonly ulong GetUInt64() => throw new NotImplementedException();
    public readonly nint GetIntPtr() => throw new NotImplementedException();
    public readonly nuint GetUIntPtr() => throw new NotImplementedException();
    public readonly Color32 GetColor32() => throw new NotImplementedException();
    public readonly Vector2Int GetVector2Int() => throw new NotImplementedException();
    public readonly Vector3Int GetVector3Int() => throw new NotImplementedException();
    public readonly Vector4Int GetVector4Int() => throw new NotImplementedException();
    public readonly float GetSingle() => throw new NotImplementedException();
    public readonly Vector2 GetVector2() => throw new NotImplementedException();
    public readonly Vector3 GetVector3() => throw new NotImplementedException();
    public readonly Vector4 GetVector4() => throw new NotImplementedException();
    public readonly Quaternion GetQuaternion() => throw new NotImplementedException();
    public readonly Color GetColor() => throw new NotImplementedException();
    public readonly double GetDouble() => throw new NotImplementedException();
    public readonly decimal GetDecimal() => throw new NotImplementedException();
    public readonly Rect GetRect() => throw new NotImplementedException();
    public readonly RectInt GetRectInt() => throw new NotImplementedException();
    public readonly Bounds GetBounds() => throw new NotImplementedException();
    public readonly BoundsInt GetBoundsInt() => throw new NotImplementedException();
}
