/*
 * Reads whatever an SValue holds as a vector, quaternion or colour. The type tag picks the payload
 * field, in GetVector4 for floats and in GetVector4Int for integers, and the shorter shapes take
 * their leading components from these two. Kinds without an arm go through the scalar readers.
 * GetColor rescales what GetVector4 returns, while GetColor32 has its own switch and falls back on
 * GetVector4Int.
 */
using Engine;

namespace Morvek.Base;

// Bytes that a kind does not use are zero, so a short vector reads as a long one with zeros behind.
partial struct SValue
{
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
        // Components are copied without normalising, so an empty value gives four zeros, not the
        // identity rotation.
        Vector4 v = GetVector4();
        return new Quaternion(v.x, v.y, v.z, v.w);
    }

    public readonly Vector2Int GetVector2Int()
    {
        // Taken from the integer path because floats would round: a stored 16777217 would come out
        // of GetVector4 as 16777216.
        Vector4Int v = GetVector4Int();
        return new Vector2Int(v.x, v.y);
    }

    public readonly Vector3Int GetVector3Int()
    {
        Vector4Int v = GetVector4Int();
        return new Vector3Int(v.x, v.y, v.z);
    }

    /// <summary>
    /// A Color is scaled before it is cut, so its 1.0 reads as 255, like a full Color32 channel,
    /// while 1.0 in a Vector4 reads as 1.
    /// </summary>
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
        // Color32 is not listed because GetVector4 has already brought it to 0 to 1; a second
        // division would turn 255 into 1/255.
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
    /// <summary>
    /// The step through int settles which byte is left: 1.5 arrives as 382.5, is cut to 382 and
    /// ends as 126.
    /// </summary>
    static Color32 LowBytes(Vector4 v) => new((byte)(int)v.x, (byte)(int)v.y, (byte)(int)v.z, (byte)(int)v.w);
}
