/*
 * Hands out ready-made objects for common values, so that passing them as object allocates
 * nothing. Each getter checks whether its value is one of the constants and picks the box from a
 * table; any other value gets a new box. Numbers and IDs are compared exactly, vectors and colors
 * within a small distance through IsNear. One box goes to many callers, so none may change what is
 * inside.
 */
using Engine;

namespace Morvek.Base;

public static partial class GlobalBufferManager
{
    /// <summary>
    /// In the number tables the position is the value itself: slot 0 holds 0 and slot 1 holds 1.
    /// </summary>
    static readonly object[] _boxedBools = [false, true];
    static readonly object[] _boxedBytes = [(byte)0, (byte)1];
    static readonly object[] _boxedSBytes = [(sbyte)0, (sbyte)1];
    static readonly object[] _boxedInts = [0, 1];
    static readonly object[] _boxedUInts = [0u, 1u];
    static readonly object[] _boxedInt64s = [0L, 1L];
    static readonly object[] _boxedUInt64s = [0ul, 1ul];
    static readonly object[] _boxedSingles = [0f, 1f];
    static readonly object[] _boxedDoubles = [0d, 1d];
    static readonly object[] _boxedVector2s = [Vector2.zero, Vector2.one];
    static readonly object[] _boxedVector3s = [Vector3.zero, Vector3.one];
    static readonly object[] _boxedVector4s = [Vector4.zero, Vector4.one];
    static readonly object[] _boxedColors = [Color.clear, Color.black, Color.white];
    /// <summary>
    /// Slot 1 holds the mask with all bits set.
    /// </summary>
    static readonly object[] _boxedLayerMasks = [new LayerMask { value = 0 }, new LayerMask { value = -1 }];
    static readonly object[] _boxedID32s = [new ID32(0), new ID32(1)];
    static readonly object[] _boxedID64s = [new ID64(0), new ID64(1)];

    public static readonly object boxedRect_Zero = default(Rect);
    public static readonly object boxedQuaternion_Identity = Quaternion.identity;
    public static readonly object boxedMatrix4x4_Identity = Matrix4x4.identity;

    public static object GetBoxedBool(bool value) => _boxedBools[value ? 1 : 0];
    public static object GetBoxedByte(byte value) => value <= 1 ? _boxedBytes[value] : value;
    /// <summary>
    /// A signed value needs both constants named: a test for &lt;= 1 would let -1 through as an
    /// index.
    /// </summary>
    public static object GetBoxedSByte(sbyte value) => value is 0 or 1 ? _boxedSBytes[value] : value;
    public static object GetBoxedInt(int value) => value is 0 or 1 ? _boxedInts[value] : value;
    public static object GetBoxedUInt(uint value) => value <= 1 ? _boxedUInts[value] : value;
    public static object GetBoxedInt64(long value) => value is 0 or 1 ? _boxedInt64s[value] : value;
    public static object GetBoxedUInt64(ulong value) => value <= 1 ? _boxedUInt64s[value] : value;
    /// <summary>
    /// The cast is exact because only 0 and 1 get that far; 0.5 is boxed anew.
    /// </summary>
    public static object GetBoxedSingle(float value) => value is 0 or 1 ? _boxedSingles[(int)value] : value;
    public static object GetBoxedDouble(double value) => value is 0 or 1 ? _boxedDoubles[(int)value] : value;
    public static object GetBoxedID32(ID32 value) => value.Value is 0 or 1 ? _boxedID32s[value.Value] : value;
    public static object GetBoxedID64(ID64 value) => value.Value is 0 or 1 ? _boxedID64s[value.Value] : value;

    public static object GetBoxedVector2(Vector2 value) => Nearest(value, _boxedVector2s, Vector2.one) ?? value;
    public static object GetBoxedVector3(Vector3 value) => Nearest(value, _boxedVector3s, Vector3.one) ?? value;
    public static object GetBoxedVector4(Vector4 value) => Nearest(value, _boxedVector4s, Vector4.one) ?? value;

    public static object GetBoxedColor(Color value) =>
        IsNear(value, Color.clear) ? _boxedColors[0]
        : IsNear(value, Color.black) ? _boxedColors[1]
        : IsNear(value, Color.white) ? _boxedColors[2]
        : value;

    /// <summary>
    /// Negating turns the mask into its slot: 0 stays 0 and -1 becomes 1.
    /// </summary>
    public static object GetBoxedLayerMask(LayerMask mask) => mask.value is 0 or -1 ? _boxedLayerMasks[-mask.value] : mask;

    /// <summary>
    /// Gives null when neither constant is near, and the caller then boxes the value in its own
    /// type. The caller also passes its own one, so that it is widened to Vector4 just as the value
    /// was.
    /// </summary>
    static object? Nearest(Vector4 value, object[] boxes, Vector4 one) =>
        IsNear(value, Vector4.zero) ? boxes[0] : IsNear(value, one) ? boxes[1] : null;

    // Closer than 0.00001 is the constant itself.
    static bool IsNear(Vector4 a, Vector4 b) => (a - b).sqrMagnitude < 9.99999944E-11f;
}
