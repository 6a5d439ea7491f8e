using System;

namespace Morvek.Base;

public static partial class MathLib
{
    // 1.5 x 2^23: added to a small float, it leaves the rounded value in the lowest bits.
    const float RoundingBias = 12582912;
    const int RoundingBiasBits = 0x4B400000;

    public static int F2I(float fval) => BitConverter.SingleToInt32Bits(fval);
    public static uint F2UI(float fval) => BitConverter.SingleToUInt32Bits(fval);
    public static float I2F(int ival) => BitConverter.Int32BitsToSingle(ival);

    public static float FastAbs(float fval) => MathF.Abs(fval);
    public static float Abs(float f) => MathF.Abs(f);
    public static int Abs(int x) => x < 0 ? unchecked(-x) : x;
    public static float Negate(float fval) => -fval;

    /// <summary>An estimate, up to 0.2 % too small: one Newton step from a guess by the bits.</summary>
    public static float InvSqrt(float x)
    {
        float y = I2F(0x5F375A86 - (F2I(x) >> 1));
        return (x * -0.5f * y * y + 1.5f) * y;
    }

    /// <summary>An estimate by <see cref="InvSqrt"/>; 0 for what is too small to have an exponent.</summary>
    public static float FastSqrt1(float fval) => (F2I(fval) & 0x7F800000) == 0 ? 0 : InvSqrt(fval) * fval;

    /// <summary>A rough fourth root, by a quarter of the exponent.</summary>
    public static float FastSqrt2(float fval) => I2F(0x3F800000 + ((F2I(fval) & 0x7FFFFFFF) - 0x3F800000 >> 2));

    public static float ClampNonnegative(float fval) => I2F(F2I(fval) & ~(F2I(fval) >> 31));
    public static float Clamp01(float fval) => 1 - ClampNonnegative(1 - ClampNonnegative(fval));
    public static float ClampAB(float fval, float A, float B) => (B - A) * Clamp01((fval - A) / (B - A)) + A;

    /// <summary>The nearest integer, a half to the even one. Only for magnitudes below 2^22.</summary>
    public static int FloatToInt(float fval) => (F2I(fval + RoundingBias) & 0x7FFFFF) - 0x400000;

    /// <summary>Only for magnitudes below 2^22.</summary>
    public static float IntToFloat(int ival) => I2F(unchecked(ival + RoundingBiasBits)) - RoundingBias;

    public static float NormalizeAngle(float degree) => degree % 360 is var rest && rest < 0 ? rest + 360 : rest;
    public static float NormalizeRadian(float radian) => radian % PI2 is var rest && rest < 0 ? rest + PI2 : rest;

    public static float CalculateRatio(int currentNum, int fullNum) => fullNum == 0 ? 0 : Math.Clamp(currentNum / (float)fullNum, 0, 1);
}
