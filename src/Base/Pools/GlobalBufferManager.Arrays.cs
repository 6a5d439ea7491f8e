/*
 * Keeps arrays that callers share instead of allocating their own: empty ones of many element
 * types, type arrays of fixed lengths up to 4 and a buffer for raycast hits. The empty ones have
 * no slots that could change, so many callers can hold them at once. Type arrays with slots are
 * wiped by Cleared on each request, while the hit buffer comes back as it was left.
 */
using System;
using Engine;

namespace Morvek.Base;

public static partial class GlobalBufferManager
{
    public static readonly object[] emptyObjectArray = [];
    public static readonly string[] emptyStringArray = [];
    public static readonly bool[] emptyBoolArray = [];
    public static readonly sbyte[] emptySByteArray = [];
    public static readonly byte[] emptyByteArray = [];
    public static readonly short[] emptyShortArray = [];
    public static readonly ushort[] emptyUShortArray = [];
    public static readonly int[] emptyIntArray = [];
    public static readonly uint[] emptyUIntArray = [];
    public static readonly long[] emptyInt64Array = [];
    public static readonly ulong[] emptyUInt64Array = [];
    public static readonly float[] emptyFloatArray = [];
    public static readonly double[] emptyDoubleArray = [];
    public static readonly nint[] emptyIntPtrArray = [];
    public static readonly nuint[] emptyUIntPtrArray = [];
    public static readonly Vector2[] emptyVector2Array = [];
    public static readonly Vector3[] emptyVector3Array = [];
    public static readonly Vector4[] emptyVector4Array = [];
    public static readonly Color[] emptyColorArray = [];
    public static readonly Quaternion[] emptyQuaternionArray = [];

    /// <summary>The argument list of a reflective call without arguments.</summary>
    public static readonly object[] boxedEmpty = new object[0];

    static readonly Type?[] _typeArrayEmpty = [];
    static readonly Type?[] _typeArraySize1 = new Type?[1];
    static readonly Type?[] _typeArraySize2 = new Type?[2];
    static readonly Type?[] _typeArraySize3 = new Type?[3];
    static readonly Type?[] _typeArraySize4 = new Type?[4];
    static readonly RaycastHit[] _RaycastHitBuff = new RaycastHit[32];

    // Each of these arrays is there once: main thread only, and done with before anybody asks again.
    public static Type?[] typeArrayEmpty => _typeArrayEmpty;
    public static Type?[] typeArraySize1 => Cleared(_typeArraySize1);
    /// <summary>
    /// Asking twice gives the same array, and the second request wipes what was written after the
    /// first.
    /// </summary>
    public static Type?[] typeArraySize2 => Cleared(_typeArraySize2);
    public static Type?[] typeArraySize3 => Cleared(_typeArraySize3);
    public static Type?[] typeArraySize4 => Cleared(_typeArraySize4);
    /// <summary>
    /// Up to 32 hits fit. Those of an earlier query stay in the slots that a later one does not
    /// write.
    /// </summary>
    public static RaycastHit[] rayCastHitBuff => _RaycastHitBuff;

    static Type?[] Cleared(Type?[] types)
    {
        Array.Clear(types);
        return types;
    }
}
