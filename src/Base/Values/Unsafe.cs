using System;

namespace Morvek.Base;

/// <summary>Raw memory: callers vouch for the addresses, and buffers do not overlap.</summary>
public static unsafe class Unsafe
{
    /// <summary>A size of 0 or less copies nothing.</summary>
    public static void memcpy(byte* dest, byte* src, int size)
    {
        if (size > 0) SysUnsafe.CopyBlockUnaligned(dest, src, (uint)size);
    }

    /// <summary>0, or the difference of the first two bytes that differ.</summary>
    public static int memcmp(byte* srcA, byte* srcB, int size)
    {
        if (size <= 0) return 0;
        int same = new ReadOnlySpan<byte>(srcA, size).CommonPrefixLength(new ReadOnlySpan<byte>(srcB, size));
        return same == size ? 0 : srcA[same] - srcB[same];
    }

    /// <summary>The value that lies at an address; the default for a type that holds references.</summary>
    public static T? deref<T>(byte* src) => TypeID<T>.Size > 0 ? SysUnsafe.ReadUnaligned<T>(src) : default;

    /// <summary>Tells how many bytes were written: none when there is no room for the value, or when it holds references.</summary>
    public static int memcpy<T>(byte* dst, ref T value, int size)
    {
        int length = TypeID<T>.Size;
        if (length < 1 || size < length) return 0;
        SysUnsafe.WriteUnaligned(dst, value);
        return length;
    }

    /// <summary>Reads a value of an enumeration as an integer and back, without boxing.</summary>
    internal static class serialize_enum_helper<T>
    {
        internal static class _I2E
        {
            public static int ToInt32(T value) => SysUnsafe.SizeOf<T>() == sizeof(int) ? SysUnsafe.BitCast<T, int>(value) : (int)_L2E.ToInt64(value);

            public static T ToEnum(int value)
            {
                if (SysUnsafe.SizeOf<T>() == sizeof(int)) return SysUnsafe.BitCast<int, T>(value);
                long wide = (uint)value;
                return SysUnsafe.As<long, T>(ref wide);
            }
        }

        internal static class _L2E
        {
            /// <summary>A narrower value is filled up with zeros, also a negative one.</summary>
            public static long ToInt64(T value)
            {
                long wide = 0;
                SysUnsafe.As<long, T>(ref wide) = value;
                return wide;
            }
        }
    }
}
