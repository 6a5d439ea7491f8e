/*
 * Applies a 4x4 matrix to vectors, taken as columns to its right. The rotated and scaled part
 * comes from the upper three rows, TransformCoord adds column 3 to it, and MultiplyPoint then
 * divides by what the bottom row gives. The other forms leave that row unread, so a projection
 * through them lacks its perspective divide.
 */
using Engine;

namespace Morvek.Base;

public static partial class MathLib
{
    /// <summary>Direction through a matrix: rotated and scaled, not moved.</summary>
    public static Vector3 MultiplyVector(in Matrix4x4 mat, in Vector3 v) => new(
        v.x * mat.m00 + v.y * mat.m01 + v.z * mat.m02,
        v.x * mat.m10 + v.y * mat.m11 + v.z * mat.m12,
        v.x * mat.m20 + v.y * mat.m21 + v.z * mat.m22);

    /// <summary>Point through a matrix that is no projection.</summary>
    public static Vector3 TransformCoord(in Matrix4x4 mat, in Vector3 p) => Matrix_ExtractPosition(mat) + MultiplyVector(mat, p);

    /// <summary>
    /// Another name for TransformCoord, with the same result to the bit.
    /// </summary>
    public static Vector3 MultiplyPoint3x4(in Matrix4x4 mat, in Vector3 v) => TransformCoord(mat, v);

    /// <summary>Point through a projection.</summary>
    public static Vector3 MultiplyPoint(in Matrix4x4 mat, in Vector3 v) =>
        TransformCoord(mat, v) * (1 / (mat.m33 + (v.x * mat.m30 + v.y * mat.m31 + v.z * mat.m32)));

    /// <summary>The point (x, y, 0) through a matrix that is no projection.</summary>
    public static Vector3 TransformCoordXY(in Matrix4x4 mat, in Vector3 p) => Matrix_ExtractPosition(mat) + new Vector3(
        p.x * mat.m00 + p.y * mat.m01,
        p.x * mat.m10 + p.y * mat.m11,
        p.x * mat.m20 + p.y * mat.m21);

    /// <summary>
    /// In these out forms the whole vector is computed before result is written, so v and result
    /// may be the same variable.
    /// </summary>
    public static void MultiplyVector(in Matrix4x4 mat, in Vector3 v, out Vector3 result) => result = MultiplyVector(mat, v);
    public static void TransformCoord(in Matrix4x4 mat, in Vector3 p, out Vector3 o) => o = TransformCoord(mat, p);
    public static void MultiplyPoint3x4(in Matrix4x4 mat, in Vector3 v, out Vector3 result) => result = TransformCoord(mat, v);
    public static void MultiplyPoint(in Matrix4x4 mat, in Vector3 v, out Vector3 result) => result = MultiplyPoint(mat, v);
    public static void TransformCoordXY(in Matrix4x4 mat, in Vector3 p, out Vector3 result) => result = TransformCoordXY(mat, p);
    /// <summary>
    /// The z that the conversion adds is not read.
    /// </summary>
    public static void TransformCoordXY(in Matrix4x4 mat, in Vector2 p, out Vector3 result) => result = TransformCoordXY(mat, (Vector3)p);
}
