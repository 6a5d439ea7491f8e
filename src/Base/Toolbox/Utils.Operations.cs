using System;
using System.Collections.Generic;
using System.Numerics;

namespace Morvek.Base;

partial class Utils
{
    /// <summary>Equality by identity, for objects whose own equality says something else.</summary>
    public sealed class ObjectEqualityComparer : IEqualityComparer<object>
    {
        public new bool Equals(object? x, object? y) => ReferenceEquals(x, y);

        public int GetHashCode(object obj) => obj.GetHashCode();
    }

    public static ObjectEqualityComparer referenceEqualityComparer { get; } = new();

    public static void Swap<T>(ref T a, ref T b) => (a, b) = (b, a);

    /// <summary>Exchanges two entries of a list or array; false when they are the same or one does not exist.</summary>
    public static bool Swap<T>(IList<T> list, int a, int b)
    {
        int count = list.Count;
        if (a == b || (uint)a >= (uint)count || (uint)b >= (uint)count) return false;
        (list[a], list[b]) = (list[b], list[a]);
        return true;
    }

    public static void MemSet(byte[] array, byte value)
    {
        ArgumentNullException.ThrowIfNull(array);
        array.AsSpan().Fill(value);
    }

    /// <summary>The first four characters as the bytes of a number; missing ones are 0.</summary>
    public static int FourCC(string? s, bool bigEndian = false)
    {
        int code = 0;
        for (int i = 0; i < 4 && i < s?.Length; i++) code |= (byte)s[i] << 8 * (bigEndian ? 3 - i : i);
        return code;
    }

    /// <summary>The smallest power of two that is not below the size; 0 for sizes below 1.</summary>
    public static int AlignToBlock(int size) => MathLib.CeilPowerOfTwo(size);

    public static bool IsBlockAligned(int size) => BitOperations.IsPow2(size);
}
