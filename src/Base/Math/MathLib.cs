using System;
using System.Buffers.Binary;
using Engine;
using BitOperations = System.Numerics.BitOperations;

namespace Morvek.Base;

/// <summary>
/// The framework's math. The ground plane is XOZ with y up: what ends in _XOZ works on x and z only. Arguments are read, never
/// changed, unless the name says Self; each operation rounds to single precision on its own, in the order written.
/// </summary>
public static class MathLib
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

    static Camera? s_frustumCamera;
    static int s_frustumFrame;
    static readonly GPlane[] s_frustumPlanes = new GPlane[6];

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

    // Outside 0 to 1 the line goes on.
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

    public static Vector3 ToVector3_XOZ(in Vector2 point, float y = 0) => new(point.x, y, point.y);
    public static Vector2 ToVector2_XOZ(in Vector3 point) => new(point.x, point.z);
    public static Vector2 ToVector2_XOZ(in Vector4 point) => new(point.x, point.z);

    // Two points in the same place have no direction. Each form then has a result of its own, which callers know.

    public static Vector3 GetDirection_XOZ_Fast(in Vector3 start, in Vector3 end) => Unit(Flat(end - start), isFast: true, new(-1, 0, 0));
    public static Vector3 GetDirection_XOZ(in Vector3 start, in Vector3 end) => Unit(Flat(end - start), isFast: false, new(-1, 0, 0));
    public static Vector3 GetDirectionFast(in Vector3 start, in Vector3 end) => Unit(end - start, isFast: true, new(1, 1, 1));
    public static Vector3 GetDirection(in Vector3 start, in Vector3 end) => Unit(end - start, isFast: false, new(1, 1, 0));
    public static Vector2 GetDirectionFast(in Vector2 start, in Vector2 end) => Unit(end - start, isFast: true, new(1, 1, 0));
    public static Vector2 GetDirection(in Vector2 start, in Vector2 end) => Unit(end - start, isFast: false, new(1, 1, 0));

    static Vector3 Flat(Vector3 v) => new(v.x, 0, v.z);

    static Vector3 Unit(Vector3 v, bool isFast, Vector3 fallback)
    {
        float square = v.sqrMagnitude;
        return square > float.Epsilon ? v * (isFast ? InvSqrt(square) : 1 / MathF.Sqrt(square)) : fallback;
    }

    public static float GetDistanceSq_XOZ(in Vector3 start, in Vector3 end) => Flat(end - start).sqrMagnitude;
    public static float GetDistance_XOZ(in Vector3 start, in Vector3 end) => MathF.Sqrt(GetDistanceSq_XOZ(start, end));
    public static float GetDistance_XOZ_Fast(in Vector3 start, in Vector3 end) => FastSqrt1(GetDistanceSq_XOZ(start, end));
    public static float GetDistanceSq(in Vector2 start, in Vector2 end) => (end - start).sqrMagnitude;
    public static float GetDistanceSq(in Vector3 start, in Vector3 end) => (end - start).sqrMagnitude;
    public static float GetDistance(in Vector2 start, in Vector2 end) => MathF.Sqrt(GetDistanceSq(start, end));
    public static float GetDistance(in Vector3 start, in Vector3 end) => MathF.Sqrt(GetDistanceSq(start, end));
    public static float GetDistanceFast(in Vector2 start, in Vector2 end) => FastSqrt1(GetDistanceSq(start, end));
    public static float GetDistanceFast(in Vector3 start, in Vector3 end) => FastSqrt1(GetDistanceSq(start, end));

    public static float VectorDot(in Vector2 a, in Vector2 b) => Vector2.Dot(a, b);
    public static float VectorDot(in Vector3 a, in Vector3 b) => Vector3.Dot(a, b);
    public static float VectorDot(in Vector4 a, in Vector4 b) => Vector4.Dot(a, b);

    /// <summary>Radians: 0 when level, up to a quarter turn looking down, from three quarters on looking up.</summary>
    public static float CalculatePitch(Vector3 dir)
    {
        dir = dir.normalized;
        float angle = MathF.Acos(Math.Clamp(Vector3.Dot(Flat(dir).normalized, dir), -1, 1));
        return dir.y > 0 ? PI2 - angle : angle;
    }

    /// <summary>Radians from +z over +x, 0 to a whole turn.</summary>
    public static float CalculateYaw(Vector3 dir)
    {
        Vector3 flat = Flat(dir).normalized;
        float angle = MathF.Acos(Math.Clamp(flat.z, -1, 1));
        return flat.x < 0 ? PI2 - angle : angle;
    }

    public static Vector3 RandomVector3() => new Vector3(Engine.Random.Range(-1f, 1f), Engine.Random.Range(-1f, 1f), Engine.Random.Range(-1f, 1f)).normalized;
    public static Vector2 RandomVector2() => new Vector2(Engine.Random.Range(-1f, 1f), Engine.Random.Range(-1f, 1f)).normalized;

    /// <summary>Direction through a matrix: rotated and scaled, not moved.</summary>
    public static Vector3 MultiplyVector(in Matrix4x4 mat, in Vector3 v) => new(
        v.x * mat.m00 + v.y * mat.m01 + v.z * mat.m02,
        v.x * mat.m10 + v.y * mat.m11 + v.z * mat.m12,
        v.x * mat.m20 + v.y * mat.m21 + v.z * mat.m22);

    /// <summary>Point through a matrix that is no projection.</summary>
    public static Vector3 TransformCoord(in Matrix4x4 mat, in Vector3 p) => Matrix_ExtractPosition(mat) + MultiplyVector(mat, p);

    public static Vector3 MultiplyPoint3x4(in Matrix4x4 mat, in Vector3 v) => TransformCoord(mat, v);

    /// <summary>Point through a projection.</summary>
    public static Vector3 MultiplyPoint(in Matrix4x4 mat, in Vector3 v) =>
        TransformCoord(mat, v) * (1 / (mat.m33 + (v.x * mat.m30 + v.y * mat.m31 + v.z * mat.m32)));

    /// <summary>The point (x, y, 0) through a matrix that is no projection.</summary>
    public static Vector3 TransformCoordXY(in Matrix4x4 mat, in Vector3 p) => Matrix_ExtractPosition(mat) + new Vector3(
        p.x * mat.m00 + p.y * mat.m01,
        p.x * mat.m10 + p.y * mat.m11,
        p.x * mat.m20 + p.y * mat.m21);

    public static void MultiplyVector(in Matrix4x4 mat, in Vector3 v, out Vector3 result) => result = MultiplyVector(mat, v);
    public static void TransformCoord(in Matrix4x4 mat, in Vector3 p, out Vector3 o) => o = TransformCoord(mat, p);
    public static void MultiplyPoint3x4(in Matrix4x4 mat, in Vector3 v, out Vector3 result) => result = TransformCoord(mat, v);
    public static void MultiplyPoint(in Matrix4x4 mat, in Vector3 v, out Vector3 result) => result = MultiplyPoint(mat, v);
    public static void TransformCoordXY(in Matrix4x4 mat, in Vector3 p, out Vector3 result) => result = TransformCoordXY(mat, p);
    public static void TransformCoordXY(in Matrix4x4 mat, in Vector2 p, out Vector3 result) => result = TransformCoordXY(mat, (Vector3)p);

    /// <summary>Finds out in which region around the triangle the point lies: at a corner, along an edge, or over the face.</summary>
    public static void ClosestPointOnTriangleToPoint(in Vector3 vertex1, in Vector3 vertex2, in Vector3 vertex3, in Vector3 point, out Vector3 result)
    {
        Vector3 edge2 = vertex2 - vertex1, edge3 = vertex3 - vertex1;
        Vector3 from1 = point - vertex1, from2 = point - vertex2, from3 = point - vertex3;
        float d1 = Vector3.Dot(edge2, from1), d2 = Vector3.Dot(edge3, from1);
        float d3 = Vector3.Dot(edge2, from2), d4 = Vector3.Dot(edge3, from2);
        float d5 = Vector3.Dot(edge2, from3), d6 = Vector3.Dot(edge3, from3);
        float area3 = d1 * d4 - d3 * d2, area2 = d5 * d2 - d1 * d6, area1 = d3 * d6 - d5 * d4;
        if (d1 <= 0 && d2 <= 0) result = vertex1;
        else if (d3 >= 0 && d4 <= d3) result = vertex2;
        else if (area3 <= 0 && d1 >= 0 && d3 <= 0) result = vertex1 + edge2 * (d1 / (d1 - d3));
        else if (d6 >= 0 && d5 <= d6) result = vertex3;
        else if (area2 <= 0 && d2 >= 0 && d6 <= 0) result = vertex1 + edge3 * (d2 / (d2 - d6));
        else if (area1 <= 0 && d4 - d3 >= 0 && d5 - d6 >= 0) result = vertex2 + (vertex3 - vertex2) * ((d4 - d3) / (d4 - d3 + (d5 - d6)));
        else
        {
            float scale = 1 / (area1 + area2 + area3);
            result = vertex1 + edge2 * (area2 * scale) + edge3 * (area3 * scale);
        }
    }

    /// <summary>Nine floats, row by row.</summary>
    public struct Matrix3x3
    {
        public float m00, m01, m02, m10, m11, m12, m20, m21, m22;
    }

    /// <summary>The quaternion is not normalised first.</summary>
    public static void ToMatrix3(out Matrix3x3 o, in Quaternion q)
    {
        float x2 = q.x + q.x, y2 = q.y + q.y, z2 = q.z * 2;
        o = new Matrix3x3
        {
            m00 = 1 - (q.y * y2 + q.z * z2), m01 = q.x * y2 - q.w * z2, m02 = q.x * z2 + y2 * q.w,
            m10 = q.x * y2 + q.w * z2, m11 = 1 - (q.x * x2 + q.z * z2), m12 = q.y * z2 - x2 * q.w,
            m20 = q.x * z2 - y2 * q.w, m21 = q.y * z2 + x2 * q.w, m22 = 1 - (q.x * x2 + q.y * y2),
        };
    }

    public static void ToMatrix4(out Matrix4x4 o, in Quaternion q)
    {
        ToMatrix3(out Matrix3x3 r, q);
        o = new Matrix4x4
        {
            m00 = r.m00, m01 = r.m01, m02 = r.m02,
            m10 = r.m10, m11 = r.m11, m12 = r.m12,
            m20 = r.m20, m21 = r.m21, m22 = r.m22,
            m33 = 1,
        };
    }

    public static void Mul(out Matrix3x3 o, in Matrix3x3 m1, in Matrix3x3 m2) => o = new Matrix3x3
    {
        m00 = m1.m00 * m2.m00 + m1.m01 * m2.m10 + m1.m02 * m2.m20,
        m01 = m1.m00 * m2.m01 + m1.m01 * m2.m11 + m1.m02 * m2.m21,
        m02 = m1.m00 * m2.m02 + m1.m01 * m2.m12 + m1.m02 * m2.m22,
        m10 = m1.m10 * m2.m00 + m1.m11 * m2.m10 + m1.m12 * m2.m20,
        m11 = m1.m10 * m2.m01 + m1.m11 * m2.m11 + m1.m12 * m2.m21,
        m12 = m1.m10 * m2.m02 + m1.m11 * m2.m12 + m1.m12 * m2.m22,
        m20 = m1.m20 * m2.m00 + m1.m21 * m2.m10 + m1.m22 * m2.m20,
        m21 = m1.m20 * m2.m01 + m1.m21 * m2.m11 + m1.m22 * m2.m21,
        m22 = m1.m20 * m2.m02 + m1.m21 * m2.m12 + m1.m22 * m2.m22,
    };

    // Not the engine's product: its vector instructions may round a product and its sum together.
    public static void Mul(out Matrix4x4 o, in Matrix4x4 m1, in Matrix4x4 m2) =>
        o = new Matrix4x4(Column(m1, m2.GetColumn(0)), Column(m1, m2.GetColumn(1)), Column(m1, m2.GetColumn(2)), Column(m1, m2.GetColumn(3)));

    static Vector4 Column(in Matrix4x4 m, Vector4 v) => new(
        m.m00 * v.x + m.m01 * v.y + m.m02 * v.z + m.m03 * v.w,
        m.m10 * v.x + m.m11 * v.y + m.m12 * v.z + m.m13 * v.w,
        m.m20 * v.x + m.m21 * v.y + m.m22 * v.z + m.m23 * v.w,
        m.m30 * v.x + m.m31 * v.y + m.m32 * v.z + m.m33 * v.w);

    /// <summary>Scales first, then rotates, then moves.</summary>
    public static void CreateFromSRT(out Matrix4x4 rotM, in Vector3 scale, in Quaternion rot, in Vector3 trans)
    {
        CreateFromSRT(out rotM, scale, rot);
        Matrix_SetColumn3(ref rotM, trans);
    }

    public static void CreateFromSRT(out Matrix4x4 rotM, in Quaternion rot, in Vector3 trans)
    {
        ToMatrix4(out rotM, rot);
        Matrix_SetColumn3(ref rotM, trans);
    }

    public static void CreateFromSRT(out Matrix4x4 rotM, in Vector3 scale, in Quaternion rot)
    {
        ToMatrix4(out rotM, rot);
        Matrix_SetColumn0(ref rotM, (Vector3)rotM.GetColumn(0) * scale.x);
        Matrix_SetColumn1(ref rotM, (Vector3)rotM.GetColumn(1) * scale.y);
        Matrix_SetColumn2(ref rotM, (Vector3)rotM.GetColumn(2) * scale.z);
    }

    public static void Matrix_SetColumn0(ref Matrix4x4 mat, in Vector4 value) => mat.SetColumn(0, value);
    public static void Matrix_SetColumn1(ref Matrix4x4 mat, in Vector4 value) => mat.SetColumn(1, value);
    public static void Matrix_SetColumn2(ref Matrix4x4 mat, in Vector4 value) => mat.SetColumn(2, value);
    public static void Matrix_SetColumn3(ref Matrix4x4 mat, in Vector4 value) => mat.SetColumn(3, value);

    // The last row keeps its value.
    public static void Matrix_SetColumn0(ref Matrix4x4 mat, in Vector3 value) => (mat.m00, mat.m10, mat.m20) = (value.x, value.y, value.z);
    public static void Matrix_SetColumn1(ref Matrix4x4 mat, in Vector3 value) => (mat.m01, mat.m11, mat.m21) = (value.x, value.y, value.z);
    public static void Matrix_SetColumn2(ref Matrix4x4 mat, in Vector3 value) => (mat.m02, mat.m12, mat.m22) = (value.x, value.y, value.z);
    public static void Matrix_SetColumn3(ref Matrix4x4 mat, in Vector3 value) => (mat.m03, mat.m13, mat.m23) = (value.x, value.y, value.z);

    /// <summary>The lengths of the first three columns, their last row included.</summary>
    public static Vector3 Matrix_ExtractScale(in Matrix4x4 matrix) =>
        new(matrix.GetColumn(0).magnitude, matrix.GetColumn(1).magnitude, matrix.GetColumn(2).magnitude);

    public static Quaternion Matrix_ExtractRotation(in Matrix4x4 matrix) => Quaternion.LookRotation(matrix.GetColumn(2), matrix.GetColumn(1));
    public static Vector3 Matrix_ExtractPosition(in Matrix4x4 matrix) => new(matrix.m03, matrix.m13, matrix.m23);

    /// <summary>The plane a·x + b·y + c·z + d = 0. Of a view, (a, b, c) has length 1 and points inwards.</summary>
    public struct GPlane
    {
        public float a, b, c, d;
    }

    /// <summary>Bit i stands for the plane at index i.</summary>
    [Flags]
    public enum FrustumPlaneMask { Left = 1, Right = 2, Top = 4, Bottom = 8, Near = 16, Far = 32, All = int.MaxValue }

    static void FindPlanes(Camera camera, GPlane[] planes)
    {
        Mul(out Matrix4x4 clip, camera.projectionMatrix, camera.worldToCameraMatrix);
        Vector4 w = clip.GetRow(3);
        for (int i = 0; i < 6; i++)
        {
            Vector4 row = clip.GetRow(i / 2);
            // Left, bottom and near are the sides of -w.
            Vector4 raw = i is 0 or 3 or 4 ? w + row : w - row;
            float scale = 1 / MathF.Sqrt(raw.x * raw.x + raw.y * raw.y + raw.z * raw.z);
            planes[i] = new GPlane { a = raw.x * scale, b = raw.y * scale, c = raw.z * scale, d = raw.w * scale };
        }
    }

    /// <summary>
    /// The planes of a camera, or of the main one, as they were when first asked for in this frame. The array is shared: it must not
    /// be changed, and another camera's planes may stand in it after the next call.
    /// </summary>
    public static GPlane[] GetCameraFrustumPlanes(out bool isok, Camera? userCamera = null)
    {
        if (userCamera == null) userCamera = EngineUtils.mainCamera;
        isok = userCamera != null;
        if (userCamera == null) return s_frustumPlanes;
        if (Time.frameCount != s_frustumFrame || userCamera != s_frustumCamera || !Application.isPlaying)
        {
            FindPlanes(userCamera, s_frustumPlanes);
            (s_frustumCamera, s_frustumFrame) = (userCamera, Time.frameCount);
        }
        return s_frustumPlanes;
    }

    /// <summary>False when the sphere lies wholly outside one of the four sides. Near and far are not asked.</summary>
    public static bool TestSphereWithPlanes(GPlane[] planes, in Vector3 center, float radius)
    {
        for (int i = 0; i < 4; i++)
        {
            GPlane plane = planes[i];
            if (plane.d + (center.x * plane.a + center.y * plane.b + center.z * plane.c) < -radius) return false;
        }
        return true;
    }

    /// <summary>The sphere against the main camera; false without one.</summary>
    public static bool TestSphereWithCameraFrustum(in Vector3 center, float radius)
    {
        GPlane[] planes = GetCameraFrustumPlanes(out bool isok);
        return isok && TestSphereWithPlanes(planes, center, radius);
    }
}
