using System;
using System.Collections.Generic;
using Engine;
using Morvek.Generators;

namespace Morvek.Base;

/// <summary>Short-lived allocations that hot code need not make, and the register of the leased collections.</summary>
public static partial class GlobalBufferManager
{
    internal static readonly List<Func<(Type type, int bytes)>> _getInfoFuncs = [];
    internal static readonly List<Action> _clearFuncs = [];

    static readonly object s_registryLock = new();

    /// <summary>Enters a closed collection type, once, when it is first used; any thread may be the first.</summary>
    internal static void Register(Action clear, Func<(Type type, int bytes)> getInfo)
    {
        lock (s_registryLock)
        {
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
            foreach (Action clear in _clearFuncs) clear();
        }
    }

    /// <summary>Bytes held by the spares of all leased collection types.</summary>
    public static int GetTotalMemoryUsed()
    {
        lock (s_registryLock)
        {
            int bytes = 0;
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

    // Shared arrays for arguments. Main thread only, and only until the next caller asks for the same array.
    public static Type?[] typeArrayEmpty => _typeArrayEmpty;
    public static Type?[] typeArraySize1 => Cleared(_typeArraySize1);
    public static Type?[] typeArraySize2 => Cleared(_typeArraySize2);
    public static Type?[] typeArraySize3 => Cleared(_typeArraySize3);
    public static Type?[] typeArraySize4 => Cleared(_typeArraySize4);
    public static RaycastHit[] rayCastHitBuff => _RaycastHitBuff;

    static Type?[] Cleared(Type?[] types)
    {
        Array.Clear(types);
        return types;
    }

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
    static readonly object[] _boxedLayerMasks = [new LayerMask { value = 0 }, new LayerMask { value = -1 }];
    static readonly object[] _boxedID32s = [new ID32(0), new ID32(1)];
    static readonly object[] _boxedID64s = [new ID64(0), new ID64(1)];

    public static readonly object boxedRect_Zero = default(Rect);
    public static readonly object boxedQuaternion_Identity = Quaternion.identity;
    public static readonly object boxedMatrix4x4_Identity = Matrix4x4.identity;

    public static object GetBoxedBool(bool value) => _boxedBools[value ? 1 : 0];
    public static object GetBoxedByte(byte value) => value <= 1 ? _boxedBytes[value] : value;
    public static object GetBoxedSByte(sbyte value) => value is 0 or 1 ? _boxedSBytes[value] : value;
    public static object GetBoxedInt(int value) => value is 0 or 1 ? _boxedInts[value] : value;
    public static object GetBoxedUInt(uint value) => value <= 1 ? _boxedUInts[value] : value;
    public static object GetBoxedInt64(long value) => value is 0 or 1 ? _boxedInt64s[value] : value;
    public static object GetBoxedUInt64(ulong value) => value <= 1 ? _boxedUInt64s[value] : value;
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

    public static object GetBoxedLayerMask(LayerMask mask) => mask.value is 0 or -1 ? _boxedLayerMasks[-mask.value] : mask;

    static object? Nearest(Vector4 value, object[] boxes, Vector4 one) =>
        IsNear(value, Vector4.zero) ? boxes[0] : IsNear(value, one) ? boxes[1] : null;

    // Closer than 0.00001 is the constant itself.
    static bool IsNear(Vector4 a, Vector4 b) => (a - b).sqrMagnitude < 9.99999944E-11f;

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
        var lease = new TempArray(values.Length);
        arrayRef = lease.ToArray()!;
        values.CopyTo(arrayRef);
        return lease;
    }

    const int PooledLengths = 32;

    /// <summary>One argument array of each length, null while it is on lease; the list is also its lock.</summary>
    static readonly List<object?[]?> _objectsPool = MakeArrays();

    static List<object?[]?> MakeArrays()
    {
        var arrays = new List<object?[]?>(PooledLengths);
        for (int length = 0; length < PooledLengths; length++) arrays.Add(new object?[length]);
        return arrays;
    }

    /// <summary>A lease of an argument array. Copies share it; one of them is disposed, once.</summary>
    public struct TempArray : IDisposable
    {
        object?[]? _array;
        int _index;

        public TempArray(int sizeIndex)
        {
            _index = -1;
            if (sizeIndex < PooledLengths)
            {
                lock (_objectsPool)
                {
                    _array = _objectsPool[sizeIndex];
                    _objectsPool[sizeIndex] = null;
                }
                if (_array != null) _index = sizeIndex;
            }
            _array ??= new object?[sizeIndex];
        }

        public readonly int Length => _array?.Length ?? 0;

        public object? this[int index]
        {
            readonly get => (uint)index < (uint)Length ? _array![index] : null;
            set => Set(index, value);
        }

        public readonly void Set(int index, object? value)
        {
            if ((uint)index < (uint)Length) _array![index] = value;
        }

        /// <summary>The leased array itself.</summary>
        public readonly object?[]? ToArray() => _array;

        public static implicit operator object?[]?(TempArray lease) => lease._array;

        public void Dispose()
        {
            if (_array != null && _index >= 0)
            {
                Array.Clear(_array);
                lock (_objectsPool) _objectsPool[_index] = _array;
            }
            _index = -1;
            _array = null;
        }
    }
}
