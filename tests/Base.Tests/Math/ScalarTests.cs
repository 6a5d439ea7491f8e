/*
 * Pins the scalar helpers to exact results, edge cases included. Several helpers work on the bits
 * of a float or give approximations, so the expected values are what they return, not the
 * mathematical ones.
 */
using Morvek.Base;

namespace Morvek.Tests.Math;

public class ScalarTests
{
    /// <summary>
    /// Exponent bits zero and the top mantissa bit set: 2 to the power of -127, below the normal
    /// range.
    /// </summary>
    static readonly float s_subnormal = MathLib.I2F(0x00400000);

    [Fact]
    public void Fast_roots_match_to_the_last_bit()
    {
        // InvSqrt(4) is 0.49915406 instead of 0.5. Zero and subnormal input give 0 in FastSqrt1.
        Assert.Equal([0.49915406f, 0.9983081f, 3.9932325f, 0, 0, 2, 1.5f],
            [MathLib.InvSqrt(4), MathLib.InvSqrt(1),
             MathLib.FastSqrt1(16), MathLib.FastSqrt1(0), MathLib.FastSqrt1(s_subnormal), MathLib.FastSqrt2(16), MathLib.FastSqrt2(4)]);
    }

    [Fact]
    public void Clamps_and_rounding()
    {
        Assert.Equal([0, 1, 0.25f, 3, 1],
            [MathLib.Clamp01(-0f), MathLib.Clamp01(2), MathLib.Clamp01(0.25f), MathLib.ClampAB(9, 1, 3), MathLib.ClampAB(5, 1, 1)]);
        // Compares bits, because 0 and -0 are equal as floats: the sign of -0 must be gone.
        Assert.Equal(0, MathLib.F2I(MathLib.Clamp01(-0f)));
        // Halves go to the even neighbour, so 2.5 gives 2 and 3.5 gives 4.
        Assert.Equal([2, 4, -2, 4194303], [MathLib.FloatToInt(2.5f), MathLib.FloatToInt(3.5f), MathLib.FloatToInt(-2.5f), MathLib.FloatToInt(4194303)]);
        Assert.Equal(-77, MathLib.IntToFloat(-77));
        Assert.Equal((270, 5), (MathLib.NormalizeAngle(-90), MathLib.NormalizeAngle(725)));
        // A total of zero gives 0 instead of a division by zero, and other results are held
        // between 0 and 1.
        Assert.Equal((0, 0, 1), (MathLib.CalculateRatio(3, 0), MathLib.CalculateRatio(-1, 4), MathLib.CalculateRatio(5, 4)));
    }

    [Fact]
    public void Logarithms()
    {
        // The result comes from the exponent, so 0.75 gives -1 and zero gives -127. For -1 the
        // sign bit counts as well: -129 - 127 = -256.
        Assert.Equal([-1, 3, -256, -127], [MathLib.IntLog2(0.75f), MathLib.IntLog2(8), MathLib.IntLog2(-1), MathLib.IntLog2(0)]);
        // Below the normal range the highest mantissa bit decides, down to -149 for float.Epsilon.
        // Zero stays at -127.
        Assert.Equal([3, -127, -127, -128, -149],
            [MathLib.IntLog2Exact(8), MathLib.IntLog2Exact(0), MathLib.IntLog2Exact(s_subnormal),
             MathLib.IntLog2Exact(s_subnormal / 2), MathLib.IntLog2Exact(float.Epsilon)]);
    }

    [Fact]
    public void Powers_of_two_and_bits()
    {
        // Past 1 << 30 the next power does not fit into an int and becomes int.MinValue.
        Assert.Equal([0, 0, 1, 8, int.MinValue],
            [MathLib.CeilPowerOfTwo(0), MathLib.CeilPowerOfTwo(-5), MathLib.CeilPowerOfTwo(1), MathLib.CeilPowerOfTwo(5),
             MathLib.CeilPowerOfTwo((1 << 30) + 1)]);
        // This is half of what CeilPowerOfTwo gives, so a power of two yields the one below it: 8
        // gives 4.
        Assert.Equal([0, 4, 8, -(1 << 30)],
            [MathLib.FloorPowerOfTwo(1), MathLib.FloorPowerOfTwo(8), MathLib.FloorPowerOfTwo(9), MathLib.FloorPowerOfTwo((1 << 30) + 1)]);
        Assert.Equal((1u, 1u, 4u, 1u << 31),
            (MathLib.Right_PowerOf2(0), MathLib.Right_PowerOf2(1), MathLib.Right_PowerOf2(3), MathLib.Right_PowerOf2(1u << 31)));
        // int.MinValue has a single bit set but is negative, so it does not count.
        Assert.Equal([false, false, true], [MathLib.IsPowerOfTwo(0), MathLib.IsPowerOfTwo(int.MinValue), MathLib.IsPowerOfTwo(1L << 40)]);
        Assert.Equal([0x8000, int.MinValue, 0x1E6A2C48], [MathLib.BitReverse(0x10000), MathLib.BitReverse(1), MathLib.BitReverse(0x12345678)]);
        Assert.Equal(32, MathLib.BitCount(-1));
        Assert.Equal([8, 0, 0, int.MinValue],
            [MathLib.GetNextMultiple(5, 4), MathLib.GetNextMultiple(-5, 4), MathLib.GetNextMultiple(7, 0), MathLib.GetNextMultiple(int.MinValue + 2, -1)]);
    }
}
