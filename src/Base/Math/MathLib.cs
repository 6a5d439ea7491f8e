using System;
using System.Buffers.Binary;
using Engine;
using BitOperations = System.Numerics.BitOperations;

namespace Morvek.Base;

/// <summary>
/// The framework's math. The ground plane is XOZ with y up: what ends in _XOZ works on x and z only. Arguments are read, never
/// changed, unless the name says Self; each operation rounds to single precision on its own, in the order written.
/// </summary>
public static partial class MathLib
{
    public const float PI2 = 6.2831855f, PI_Div2 = 1.5707964f, PI_Div4 = 0.7853982f, PI_Div8 = 0.3926991f;

    public static readonly float Sqrt2 = 1.4142135f, Sqrt2Half = 0.70710677f;
    public static readonly Quaternion Quaternion_identity = Quaternion.identity;
    public static readonly Matrix4x4 Matrix4x4_identity = Matrix4x4.identity;

    public static readonly Vector2 Vector2_zero = Vector2.zero, Vector2_one = Vector2.one;
    public static readonly Vector2 Vector2_max = Vector2_one * float.MaxValue, Vector2_min = Vector2_one * float.MinValue;
    public static readonly Vector3 Vector3_zero = Vector3.zero, Vector3_one = Vector3.one;
    public static readonly Vector3 Vector3_max = Vector3_one * float.MaxValue, Vector3_min = Vector3_one * float.MinValue;
    public static readonly Vector4 Vector4_zero = Vector4.zero, Vector4_one = Vector4.one;
    public static readonly Vector4 Vector4_max = Vector4_one * float.MaxValue, Vector4_min = Vector4_one * float.MinValue;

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

    public static Vector2 Add(in Vector2 a, in Vector2 b) => a + b;
    public static Vector3 Add(in Vector3 a, in Vector3 b) => a + b;
    public static Vector4 Add(in Vector4 a, in Vector4 b) => a + b;
    public static Color Add(in Color a, in Color b) => a + b;

    public static Vector2 Sub(in Vector2 a, in Vector2 b) => a - b;
    public static Vector3 Sub(in Vector3 a, in Vector3 b) => a - b;
    public static Vector4 Sub(in Vector4 a, in Vector4 b) => a - b;
    public static Color Sub(in Color a, in Color b) => a - b;

    public static Vector2 Mul(in Vector2 a, in Vector2 b) => a * b;
    public static Vector3 Mul(in Vector3 a, in Vector3 b) => Vector3.Scale(a, b);
    public static Vector4 Mul(in Vector4 a, in Vector4 b) => Vector4.Scale(a, b);
    public static Color Mul(in Color a, in Color b) => a * b;

    public static Vector2 Scale(in Vector2 a, float b) => a * b;
    public static Vector3 Scale(in Vector3 a, float b) => a * b;
    public static Vector4 Scale(in Vector4 a, float b) => a * b;
    public static Color Scale(in Color a, float b) => a * b;

    public static void AddSelf(ref Vector2 a, in Vector2 b) => a += b;
    public static void AddSelf(ref Vector3 a, in Vector3 b) => a += b;
    public static void AddSelf(ref Vector4 a, in Vector4 b) => a += b;
    public static void AddSelf(ref Color a, in Color b) => a += b;

    public static void SubSelf(ref Vector2 a, in Vector2 b) => a -= b;
    public static void SubSelf(ref Vector3 a, in Vector3 b) => a -= b;
    public static void SubSelf(ref Vector4 a, in Vector4 b) => a -= b;
    public static void SubSelf(ref Color a, in Color b) => a -= b;

    public static void MulSelf(ref Vector2 a, in Vector2 b) => a = a * b;
    public static void MulSelf(ref Vector3 a, in Vector3 b) => a = Vector3.Scale(a, b);
    public static void MulSelf(ref Vector4 a, in Vector4 b) => a = Vector4.Scale(a, b);
    public static void MulSelf(ref Color a, in Color b) => a = a * b;

    public static void ScaleSelf(ref Vector2 a, float b) => a *= b;
    public static void ScaleSelf(ref Vector3 a, float b) => a *= b;
    public static void ScaleSelf(ref Vector4 a, float b) => a *= b;
    public static void ScaleSelf(ref Color a, float b) => a *= b;

    // Goes on outside 0 to 1.
    public static Vector2 Lerp(in Vector2 a, in Vector2 b, float t) => a + (b - a) * t;
    public static Vector3 Lerp(in Vector3 a, in Vector3 b, float t) => a + (b - a) * t;
    public static Vector4 Lerp(in Vector4 a, in Vector4 b, float t) => a + (b - a) * t;
    public static Color Lerp(in Color a, in Color b, float t) => a + (b - a) * t;

    /// <summary>Scales to length 1; one that is almost zero stays as it is.</summary>
    public static void QNormalize(ref Quaternion q)
    {
        double length = Math.Sqrt(q.x * q.x + q.y * q.y + q.z * q.z + q.w * q.w);
        if (length <= 1e-5f) return;
        double scale = 1 / length;
        q = new Quaternion((float)(q.x * scale), (float)(q.y * scale), (float)(q.z * scale), (float)(q.w * scale));
    }

    /// <summary>The shorter way round; t is not limited and the result not normalised.</summary>
    public static Quaternion Slerp(in Quaternion a, in Quaternion b, float t)
    {
        float dot = Quaternion.Dot(a, b), cosine = MathF.Abs(dot);
        float partA = 1 - t, partB = t;
        if (1 - cosine > 1e-6f)
        {
            float angle = MathF.Acos(cosine), scale = 1 / MathF.Sin(angle);
            partA = MathF.Sin((1 - t) * angle) * scale;
            partB = MathF.Sin(angle * t) * scale;
        }
        if (dot < 0) partB = -partB;
        return new Quaternion(b.x * partB + a.x * partA, b.y * partB + a.y * partA, b.z * partB + a.z * partA, b.w * partB + a.w * partA);
    }
}
