/*
 * Saves hot code from allocating, and lets the leased collections be counted and emptied together.
 * Collection types enter two functions through Register, and Clear, GetTotalMemoryUsed and
 * GetAllTypes run these under the same lock. The rest hands out shared objects: empty arrays, type
 * arrays that are wiped on request, ready-made boxes for common values, and argument arrays leased
 * through Fill, which the caller disposes. Boxes and empty arrays may be kept; the type arrays and
 * the hit buffer are good only until the next request, and a leased array until its lease is
 * disposed.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Generators;

namespace Morvek.Base;

/// <summary>Short-lived allocations that hot code need not make, and the register of the leased collections.</summary>
public static partial class GlobalBufferManager
{
    /// <summary>
    /// Both lists grow together under the lock, so the same position in each belongs to the same
    /// type.
    /// </summary>
    internal static readonly List<Func<(Type type, int bytes)>> _getInfoFuncs = [];
    internal static readonly List<Action> _clearFuncs = [];

    static readonly object s_registryLock = new();

    /// <summary>Enters a closed collection type, once, when it is first used; any thread may be the first.</summary>
    internal static void Register(Action clear, Func<(Type type, int bytes)> getInfo)
    {
        lock (s_registryLock)
        {
            // Nothing looks for duplicates here: GlobalBuffer calls this from its static
            // constructor, which runs once for each closed type.
            _clearFuncs.Add(clear);
            _getInfoFuncs.Add(getInfo);
        }
    }

    /// <summary>Bytes that one element takes in its collection; 0 for values that hold references.</summary>
    internal static int SizeOfElement<T>() => typeof(T).IsValueType ? TypeID<T>.Size : IntPtr.Size;

    /// <summary>Drops the spares of every leased collection type.</summary>
    public static void Clear()
    {
        lock (s_registryLock)
        {
            // Runs under the lock, which the same thread may enter again: a function that
            // registered a type from here would change the list and make the loop throw.
            foreach (Action clear in _clearFuncs) clear();
        }
    }

    /// <summary>Bytes held by the spares of all leased collection types.</summary>
    public static int GetTotalMemoryUsed()
    {
        lock (s_registryLock)
        {
            int bytes = 0;
            // A spare GlobalBuffer of strings with a capacity of 100 counts as 800 in a 64-bit
            // process, although it is empty.
            foreach (Func<(Type type, int bytes)> getInfo in _getInfoFuncs) bytes += getInfo().bytes;
            return bytes;
        }
    }

    /// <summary>Fills the list with the element type of each leased collection type.</summary>
    public static int GetAllTypes(List<Type>? types)
    {
        if (types == null) return 0;
        types.Clear();
        lock (s_registryLock)
        {
            foreach (Func<(Type type, int bytes)> getInfo in _getInfoFuncs) types.Add(getInfo().type);
        }
        return types.Count;
    }

    // Empty arrays.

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

    // Shared arrays for arguments. Main thread only, and only until the next caller asks for the same array.

    static readonly Type?[] s_typeArrayEmpty = [];
    static readonly Type?[] s_typeArraySize1 = new Type?[1];
    static readonly Type?[] s_typeArraySize2 = new Type?[2];
    static readonly Type?[] s_typeArraySize3 = new Type?[3];
    static readonly Type?[] s_typeArraySize4 = new Type?[4];
    static readonly RaycastHit[] s_raycastHitBuff = new RaycastHit[32];

    public static Type?[] typeArrayEmpty => s_typeArrayEmpty;
    /// <summary>
    /// Each count of arguments has an array of its own, since the length tells how many there are.
    /// A caller that needs two of the same length at once must copy the first, because the second
    /// request returns the same array, emptied.
    /// </summary>
    public static Type?[] typeArraySize1 => Cleared(s_typeArraySize1);
    public static Type?[] typeArraySize2 => Cleared(s_typeArraySize2);
    public static Type?[] typeArraySize3 => Cleared(s_typeArraySize3);
    public static Type?[] typeArraySize4 => Cleared(s_typeArraySize4);
    /// <summary>
    /// Handed out without wiping: slots beyond the hits of the latest query may still hold older
    /// ones.
    /// </summary>
    public static RaycastHit[] rayCastHitBuff => s_raycastHitBuff;

    static Type?[] Cleared(Type?[] types)
    {
        Array.Clear(types);
        return types;
    }

    // Common values as objects, so that passing them on allocates nothing.

    static readonly object[] s_boxedBools = [false, true];
    static readonly object[] s_boxedBytes = [(byte)0, (byte)1];
    static readonly object[] s_boxedSBytes = [(sbyte)0, (sbyte)1];
    static readonly object[] s_boxedInts = [0, 1];
    static readonly object[] s_boxedUInts = [0u, 1u];
    static readonly object[] s_boxedInt64s = [0L, 1L];
    static readonly object[] s_boxedUInt64s = [0ul, 1ul];
    static readonly object[] s_boxedSingles = [0f, 1f];
    static readonly object[] s_boxedDoubles = [0d, 1d];
    static readonly object[] s_boxedVector2s = [Vector2.zero, Vector2.one];
    static readonly object[] s_boxedVector3s = [Vector3.zero, Vector3.one];
    static readonly object[] s_boxedVector4s = [Vector4.zero, Vector4.one];
    static readonly object[] s_boxedColors = [Color.clear, Color.black, Color.white];
    static readonly object[] s_boxedLayerMasks = [new LayerMask { value = 0 }, new LayerMask { value = -1 }];
    static readonly object[] s_boxedID32s = [new ID32(0), new ID32(1)];
    static readonly object[] s_boxedID64s = [new ID64(0), new ID64(1)];

    public static readonly object boxedRect_Zero = default(Rect);
    public static readonly object boxedQuaternion_Identity = Quaternion.identity;
    public static readonly object boxedMatrix4x4_Identity = Matrix4x4.identity;

    public static object GetBoxedBool(bool value) => s_boxedBools[value ? 1 : 0];
    public static object GetBoxedByte(byte value) => value <= 1 ? s_boxedBytes[value] : value;
    /// <summary>
    /// Signed values are matched one by one, as -1 also passes &lt;= 1 and would index outside the
    /// table.
    /// </summary>
    public static object GetBoxedSByte(sbyte value) => value is 0 or 1 ? s_boxedSBytes[value] : value;
    public static object GetBoxedInt(int value) => value is 0 or 1 ? s_boxedInts[value] : value;
    public static object GetBoxedUInt(uint value) => value <= 1 ? s_boxedUInts[value] : value;
    public static object GetBoxedInt64(long value) => value is 0 or 1 ? s_boxedInt64s[value] : value;
    public static object GetBoxedUInt64(ulong value) => value <= 1 ? s_boxedUInt64s[value] : value;
    /// <summary>
    /// Only exactly 0 and 1 reach the cast, so it loses no fraction; 0.999 gets a box of its own.
    /// </summary>
    public static object GetBoxedSingle(float value) => value is 0 or 1 ? s_boxedSingles[(int)value] : value;
    public static object GetBoxedDouble(double value) => value is 0 or 1 ? s_boxedDoubles[(int)value] : value;
    public static object GetBoxedID32(ID32 value) => value.Value is 0 or 1 ? s_boxedID32s[value.Value] : value;
    public static object GetBoxedID64(ID64 value) => value.Value is 0 or 1 ? s_boxedID64s[value.Value] : value;

    /// <summary>
    /// The value is widened to Vector4 for the test, but what is boxed on a miss is the Vector2
    /// itself.
    /// </summary>
    public static object GetBoxedVector2(Vector2 value) => Nearest(value, s_boxedVector2s, Vector2.one) ?? value;
    public static object GetBoxedVector3(Vector3 value) => Nearest(value, s_boxedVector3s, Vector3.one) ?? value;
    public static object GetBoxedVector4(Vector4 value) => Nearest(value, s_boxedVector4s, Vector4.one) ?? value;

    /// <summary>
    /// The slots follow the order of the table: clear, black, white. A color that is only near a
    /// constant comes back as the exact constant.
    /// </summary>
    public static object GetBoxedColor(Color value) =>
        IsNear(value, Color.clear) ? s_boxedColors[0]
        : IsNear(value, Color.black) ? s_boxedColors[1]
        : IsNear(value, Color.white) ? s_boxedColors[2]
        : value;

    /// <summary>
    /// With no bits set, 0 picks slot 0; with all bits set, -1 is negated and picks slot 1.
    /// </summary>
    public static object GetBoxedLayerMask(LayerMask mask) => mask.value is 0 or -1 ? s_boxedLayerMasks[-mask.value] : mask;

    /// <summary>
    /// Null means a miss. IsNear compares squared distances and so needs no root: a difference of
    /// 0.000001 in one component gives about 1E-12, which is below the limit and counts as the
    /// constant.
    /// </summary>
    static object? Nearest(Vector4 value, object[] boxes, Vector4 one) =>
        IsNear(value, Vector4.zero) ? boxes[0] : IsNear(value, one) ? boxes[1] : null;

    // Closer than 0.00001 is the constant itself.
    static bool IsNear(Vector4 a, Vector4 b) => (a - b).sqrMagnitude < 9.99999944E-11f;

    // Leased argument arrays.

    public static TempArray MakeTempArray() => new(0);

    // A parameter array would spread an array that is meant as one argument.
    [Overloads(8)]
    public static TempArray MakeTempArray(object? arg1) => Fill([arg1]);

    public static TempArray MakeTempArray(out object?[] arrayRef) => Fill([], out arrayRef);

    [Overloads(8)]
    public static TempArray MakeTempArray(object? arg1, out object?[] arrayRef) => Fill([arg1], out arrayRef);

    static TempArray Fill(ReadOnlySpan<object?> values) => Fill(values, out _);

    static TempArray Fill(ReadOnlySpan<object?> values, out object?[] arrayRef)
    {
        // Exactly as long as the values, so the copy below fills every slot and cannot run past
        // the end.
        var lease = new TempArray(values.Length);
        // The leased array itself and not a copy: what the caller writes here is seen through the
        // lease, and after Dispose it may belong to another lease.
        arrayRef = lease.ToArray()!;
        values.CopyTo(arrayRef);
        return lease;
    }
}
