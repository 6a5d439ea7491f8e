using System;
using Engine;

namespace Morvek.Base;

public static partial class MathLib
{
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
    public static Vector3 Matrix_ExtractScale(in Matrix4x4 matrix) => new(matrix.GetColumn(0).magnitude, matrix.GetColumn(1).magnitude, matrix.GetColumn(2).magnitude);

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

    const FrustumPlaneMask _fpMash = FrustumPlaneMask.All;

    static Camera? _frameCalcedCamera;
    static int _frameCalcedFrustum;
    static readonly GPlane[] _fustrumPlanes = new GPlane[6];

    static void _GetCameraFrustumPlanes(GPlane[] planes, Camera camera, FrustumPlaneMask fustrumPlaneMask)
    {
        Mul(out Matrix4x4 clip, camera.projectionMatrix, camera.worldToCameraMatrix);
        Vector4 w = clip.GetRow(3);
        for (int i = 0; i < 6; i++)
        {
            if (((int)fustrumPlaneMask & 1 << i) == 0) continue;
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
        if (userCamera == null) return _fustrumPlanes;
        if (Time.frameCount != _frameCalcedFrustum || userCamera != _frameCalcedCamera || !Application.isPlaying)
        {
            _GetCameraFrustumPlanes(_fustrumPlanes, userCamera, _fpMash);
            (_frameCalcedCamera, _frameCalcedFrustum) = (userCamera, Time.frameCount);
        }
        return _fustrumPlanes;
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
