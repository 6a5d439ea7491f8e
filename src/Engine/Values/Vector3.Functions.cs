using System;

namespace Engine;

public partial struct Vector3
{
    public static float Dot(Vector3 a, Vector3 b) => a.x * b.x + a.y * b.y + a.z * b.z;
    public static Vector3 Cross(Vector3 a, Vector3 b) => new(a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x);
    public static float Distance(Vector3 a, Vector3 b) => (a - b).magnitude;
    public static Vector3 Normalize(Vector3 v) => v.normalized;
    public static Vector3 Scale(Vector3 a, Vector3 b) => new(a.x * b.x, a.y * b.y, a.z * b.z);
    public static Vector3 Min(Vector3 a, Vector3 b) => new(MathF.Min(a.x, b.x), MathF.Min(a.y, b.y), MathF.Min(a.z, b.z));
    public static Vector3 Max(Vector3 a, Vector3 b) => new(MathF.Max(a.x, b.x), MathF.Max(a.y, b.y), MathF.Max(a.z, b.z));
    public static Vector3 Lerp(Vector3 a, Vector3 b, float t) => LerpUnclamped(a, b, Math.Clamp(t, 0, 1));
    public static Vector3 LerpUnclamped(Vector3 a, Vector3 b, float t) => a + (b - a) * t;

    /// <summary>Goes straight towards the target, at most <paramref name="maxStep"/>, and never past it.</summary>
    public static Vector3 MoveTowards(Vector3 current, Vector3 target, float maxStep)
    {
        Vector3 way = target - current;
        float length = way.magnitude;
        return length <= maxStep || length == 0 ? target : current + way * (maxStep / length);
    }

    public static Vector3 Project(Vector3 v, Vector3 onto)
    {
        float square = Dot(onto, onto);
        return square < float.Epsilon ? zero : onto * (Dot(v, onto) / square);
    }

    public static Vector3 ProjectOnPlane(Vector3 v, Vector3 normal) => v - Project(v, normal);
    public static Vector3 Reflect(Vector3 v, Vector3 normal) => v - normal * (2 * Dot(v, normal));
    public static Vector3 ClampMagnitude(Vector3 v, float longest) => v.sqrMagnitude > longest * longest ? v.normalized * longest : v;

    /// <summary>Degrees between two directions, 0 to 180; 0 when one of them has no direction.</summary>
    public static float Angle(Vector3 from, Vector3 to) =>
        // The arc tangent stays exact where the arc cosine loses all digits: near 0 and 180 degrees.
        float.RadiansToDegrees(MathF.Atan2(Cross(from, to).magnitude, Dot(from, to)));

    /// <summary>As <see cref="Angle"/>, negative when the turn about the axis goes the other way.</summary>
    public static float SignedAngle(Vector3 from, Vector3 to, Vector3 axis) => Angle(from, to) * (Dot(axis, Cross(from, to)) < 0 ? -1 : 1);
}
