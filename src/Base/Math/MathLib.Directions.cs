/*
 * Answers geometric questions about points and directions: unit directions, distances, view
 * angles, points through matrices and the nearest point on a triangle. The XOZ forms drop the
 * height with Flat before they measure anything. Directions all end in Unit, which holds the test
 * for a missing direction, and distances are roots of the squared forms. The matrix methods build
 * on each other: MultiplyVector rotates and scales, TransformCoord adds the position, and
 * MultiplyPoint also divides by the projection's last row.
 */
using System;
using Engine;

namespace Morvek.Base;

public static partial class MathLib
{
    public static Vector3 ToVector3_XOZ(in Vector2 point, float y = 0) => new(point.x, y, point.y);
    public static Vector2 ToVector2_XOZ(in Vector3 point) => new(point.x, point.z);
    /// <summary>
    /// w is dropped, not divided by.
    /// </summary>
    public static Vector2 ToVector2_XOZ(in Vector4 point) => new(point.x, point.z);

    // Two points in the same place have no direction. What they give differs from form to form, and callers know it.

    public static Vector3 GetDirection_XOZ_Fast(in Vector3 start, in Vector3 end) => Unit(Flat(end - start), isFast: true, new(-1, 0, 0));
    /// <summary>
    /// The height goes before the length is taken, so the result is level and still has length 1:
    /// from the origin to (3, 5, 4) gives (0.6, 0, 0.8).
    /// </summary>
    public static Vector3 GetDirection_XOZ(in Vector3 start, in Vector3 end) => Unit(Flat(end - start), isFast: false, new(-1, 0, 0));
    public static Vector3 GetDirectionFast(in Vector3 start, in Vector3 end) => Unit(end - start, isFast: true, new(1, 1, 1));
    public static Vector3 GetDirection(in Vector3 start, in Vector3 end) => Unit(end - start, isFast: false, new(1, 1, 0));
    /// <summary>
    /// The difference widens to a Vector3 with z = 0 to share Unit, and z is cut off again on
    /// return, which makes the fallback (1, 1).
    /// </summary>
    public static Vector2 GetDirectionFast(in Vector2 start, in Vector2 end) => Unit(end - start, isFast: true, new(1, 1, 0));
    public static Vector2 GetDirection(in Vector2 start, in Vector2 end) => Unit(end - start, isFast: false, new(1, 1, 0));

    static Vector3 Flat(Vector3 v) => new(v.x, 0, v.z);

    static Vector3 Unit(Vector3 v, bool isFast, Vector3 fallback)
    {
        float square = v.sqrMagnitude;
        // Only a square of practically zero takes the fallback, which is returned as given,
        // without scaling. Very short vectors end there too, because their square underflows: a
        // length of 1e-23 squares to 0. A NaN fails the comparison and also gives the fallback.
        return square > float.Epsilon ? v * (isFast ? InvSqrt(square) : 1 / MathF.Sqrt(square)) : fallback;
    }

    public static float GetDistanceSq_XOZ(in Vector3 start, in Vector3 end) => Flat(end - start).sqrMagnitude;
    public static float GetDistance_XOZ(in Vector3 start, in Vector3 end) => MathF.Sqrt(GetDistanceSq_XOZ(start, end));
    public static float GetDistance_XOZ_Fast(in Vector3 start, in Vector3 end) => FastSqrt1(GetDistanceSq_XOZ(start, end));
    /// <summary>
    /// Enough for comparing distances without a root, as long as the limit is squared too.
    /// </summary>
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
        // The dot product of two unit vectors is the cosine of the angle between them. Rounding
        // can push it just past 1, where Acos would give NaN, hence the clamp.
        float angle = MathF.Acos(Math.Clamp(Vector3.Dot(Flat(dir).normalized, dir), -1, 1));
        // Acos cannot tell up from down, so the sign of y decides. For (0, 1, 1) the angle is an
        // eighth of a turn, and looking up makes it seven eighths.
        return dir.y > 0 ? PI2 - angle : angle;
    }

    /// <summary>Radians from +z over +x, 0 to a whole turn.</summary>
    public static float CalculateYaw(Vector3 dir)
    {
        Vector3 flat = Flat(dir).normalized;
        float angle = MathF.Acos(Math.Clamp(flat.z, -1, 1));
        // The cosine is the same on both sides of the z axis, so x picks the half: +x gives a
        // quarter turn, -x three quarters.
        return flat.x < 0 ? PI2 - angle : angle;
    }

    /// <summary>
    /// Each call takes three numbers from the engine's shared random sequence. They span a cube, so
    /// directions towards its corners come up more often than those along the axes.
    /// </summary>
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

    /// <summary>
    /// The out forms store only after the whole result is computed, so the result may be the same
    /// variable as the input.
    /// </summary>
    public static void MultiplyVector(in Matrix4x4 mat, in Vector3 v, out Vector3 result) => result = MultiplyVector(mat, v);
    public static void TransformCoord(in Matrix4x4 mat, in Vector3 p, out Vector3 o) => o = TransformCoord(mat, p);
    public static void MultiplyPoint3x4(in Matrix4x4 mat, in Vector3 v, out Vector3 result) => result = TransformCoord(mat, v);
    public static void MultiplyPoint(in Matrix4x4 mat, in Vector3 v, out Vector3 result) => result = MultiplyPoint(mat, v);
    public static void TransformCoordXY(in Matrix4x4 mat, in Vector3 p, out Vector3 result) => result = TransformCoordXY(mat, p);
    public static void TransformCoordXY(in Matrix4x4 mat, in Vector2 p, out Vector3 result) => result = TransformCoordXY(mat, (Vector3)p);

    /// <summary>Finds out in which region around the triangle the point lies: at a corner, along an edge, or over the face.</summary>
    public static void ClosestPointOnTriangleToPoint(in Vector3 vertex1, in Vector3 vertex2, in Vector3 vertex3, in Vector3 point, out Vector3 result)
    {
        // Both edges start at vertex1, so any point of the triangle is vertex1 plus a share of
        // each.
        Vector3 edge2 = vertex2 - vertex1, edge3 = vertex3 - vertex1;
        Vector3 from1 = point - vertex1, from2 = point - vertex2, from3 = point - vertex3;
        // d1 to d6 measure how far the point lies along the two edges, seen from each corner in
        // turn. Their differences are squared edge lengths: d1 - d3 is that of edge2, d2 - d6 that
        // of edge3.
        float d1 = Vector3.Dot(edge2, from1), d2 = Vector3.Dot(edge3, from1);
        float d3 = Vector3.Dot(edge2, from2), d4 = Vector3.Dot(edge3, from2);
        float d5 = Vector3.Dot(edge2, from3), d6 = Vector3.Dot(edge3, from3);
        // Unscaled weights of the corners for the point's projection onto the plane. One turns
        // negative when the projection lies beyond the edge opposite its corner.
        float area3 = d1 * d4 - d3 * d2, area2 = d5 * d2 - d1 * d6, area1 = d3 * d6 - d5 * d4;
        // The first region that matches wins. With corners (0, 0, 0), (4, 0, 0), (0, 4, 0) and the
        // point (2, -1, 0), d1 = 8, d3 = -8 and area3 = -64, so the third test places the result 8
        // / 16 along edge2, at (2, 0, 0).
        if (d1 <= 0 && d2 <= 0) result = vertex1;
        else if (d3 >= 0 && d4 <= d3) result = vertex2;
        else if (area3 <= 0 && d1 >= 0 && d3 <= 0) result = vertex1 + edge2 * (d1 / (d1 - d3));
        else if (d6 >= 0 && d5 <= d6) result = vertex3;
        else if (area2 <= 0 && d2 >= 0 && d6 <= 0) result = vertex1 + edge3 * (d2 / (d2 - d6));
        else if (area1 <= 0 && d4 - d3 >= 0 && d5 - d6 >= 0) result = vertex2 + (vertex3 - vertex2) * ((d4 - d3) / (d4 - d3 + (d5 - d6)));
        else
        {
            // Brings the weights to a sum of 1, which leaves vertex1 its share without naming it.
            // In the same triangle (1, 1, 5) has weights 128, 64 and 64, so a quarter of each edge
            // gives (1, 1, 0).
            float scale = 1 / (area1 + area2 + area3);
            result = vertex1 + edge2 * (area2 * scale) + edge3 * (area3 * scale);
        }
    }
}
