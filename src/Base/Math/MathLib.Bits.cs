using System.Buffers.Binary;
using System.Numerics;

namespace Morvek.Base;

public static partial class MathLib
{
    /// <summary>The exponent of a float. The sign takes part, so that negative numbers give useless results.</summary>
    public static int IntLog2(float fval) => (F2I(fval) >> 23) - 127;

    /// <summary>As <see cref="IntLog2"/>, but right for numbers too small to have an exponent, too.</summary>
    public static int IntLog2Exact(float fval)
    {
        int bits = F2I(fval);
        return bits >> 23 != 0 || bits == 0 ? IntLog2(fval) : BitOperations.Log2((uint)bits) - 149;
    }

    /// <summary>The smallest power of two not below x; 0 for x below 1, a negative number where there is none.</summary>
    public static int CeilPowerOfTwo(int x) => x <= 0 ? 0 : (int)BitOperations.RoundUpToPowerOf2((uint)x);

    /// <summary>Half of <see cref="CeilPowerOfTwo"/>: for a power of two, the one below it.</summary>
    public static int FloorPowerOfTwo(int x) => CeilPowerOfTwo(x) >> 1;

    public static bool IsPowerOfTwo(int x) => BitOperations.IsPow2(x);
    public static bool IsPowerOfTwo(long x) => BitOperations.IsPow2(x);

    /// <summary>The smallest power of two not below v, at least 1; 0 when 32 bits cannot hold it.</summary>
    public static uint Right_PowerOf2(uint v) => v <= 1 ? 1 : BitOperations.RoundUpToPowerOf2(v);

    public static int BitCount(int x) => BitOperations.PopCount((uint)x);

    public static int BitReverse(int x)
    {
        uint v = (uint)x;
        v = v >> 1 & 0x55555555 | (v & 0x55555555) << 1;
        v = v >> 2 & 0x33333333 | (v & 0x33333333) << 2;
        v = v >> 4 & 0x0F0F0F0F | (v & 0x0F0F0F0F) << 4;
        return (int)BinaryPrimitives.ReverseEndianness(v);
    }

    /// <summary>Rounds up to a multiple; the division cuts towards zero. 0 for a factor of 0.</summary>
    public static int GetNextMultiple(int num, int factor) =>
        factor == 0 ? 0 : unchecked((int)((long)(num + factor - 1) / factor * factor));
}
