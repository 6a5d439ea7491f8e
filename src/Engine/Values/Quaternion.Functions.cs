using System;

namespace Engine;

public partial struct Quaternion
{
    public static float Dot(Quaternion a, Quaternion b) => a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;

    /// <summary>The opposite rotation of a unit quaternion.</summary>
    public static Quaternion Inverse(Quaternion q) => new(-q.x, -q.y, -q.z, q.w);

    /// <summary>Degrees between two rotations, 0 to 180.</summary>
    public static float Angle(Quaternion a, Quaternion b)
    {
        Quaternion between = Inverse(a) * b;
        float sine = new Vector3(between.x, between.y, between.z).magnitude;
        return float.RadiansToDegrees(2 * MathF.Atan2(sine, MathF.Abs(between.w)));
    }

    public static Quaternion AngleAxis(float degrees, Vector3 axis)
    {
        axis = axis.normalized;
        if (axis == Vector3.zero) return identity;
        (float sine, float cosine) = MathF.SinCos(float.DegreesToRadians(degrees) / 2);
        return new Quaternion(axis.x * sine, axis.y * sine, axis.z * sine, cosine);
    }

    /// <summary>Turns +z to <paramref name="forward"/> and +y as near to <paramref name="up"/> as that allows.</summary>
    public static Quaternion LookRotation(Vector3 forward, Vector3 up)
    {
        forward = forward.normalized;
        if (forward == Vector3.zero) return identity;
        Vector3 right = Vector3.Cross(up, forward).normalized;
        if (right == Vector3.zero) return FromToRotation(Vector3.forward, forward);
        return FromAxes(right, Vector3.Cross(forward, right), forward);
    }

    public static Quaternion LookRotation(Vector3 forward) => LookRotation(forward, Vector3.up);

    /// <summary>The shortest turn from one direction to the other.</summary>
    public static Quaternion FromToRotation(Vector3 from, Vector3 to)
    {
        (from, to) = (from.normalized, to.normalized);
        if (from == Vector3.zero || to == Vector3.zero) return identity;
        // Half-way vector: well conditioned everywhere but for opposite directions, where any perpendicular axis will do.
        Vector3 half = from + to;
        if (half.sqrMagnitude < 1e-10f)
            return AngleAxis(180, Vector3.Cross(from, MathF.Abs(from.x) < 0.9f ? Vector3.right : Vector3.up));
        half.Normalize();
        Vector3 axis = Vector3.Cross(from, half);
        return new Quaternion(axis.x, axis.y, axis.z, Vector3.Dot(from, half));
    }

    public static Quaternion Slerp(Quaternion a, Quaternion b, float t) => SlerpUnclamped(a, b, Math.Clamp(t, 0, 1));

    /// <summary>Turns on below 0 and above 1 with the same speed, always the shorter way round.</summary>
    public static Quaternion SlerpUnclamped(Quaternion a, Quaternion b, float t)
    {
        float cosine = Dot(a, b);
        if (cosine < 0) (b, cosine) = (new Quaternion(-b.x, -b.y, -b.z, -b.w), -cosine);
        float partA = 1 - t, partB = t;
        if (cosine < 0.9995f)
        {
            float angle = MathF.Acos(cosine), sine = MathF.Sin(angle);
            partA = MathF.Sin((1 - t) * angle) / sine;
            partB = MathF.Sin(t * angle) / sine;
        }
        return new Quaternion(a.x * partA + b.x * partB, a.y * partA + b.y * partB, a.z * partA + b.z * partB, a.w * partA + b.w * partB).normalized;
    }

    /// <summary>Straight mix of both, then normalised: cheaper than <see cref="Slerp"/>, and close to it for small angles.</summary>
    public static Quaternion Lerp(Quaternion a, Quaternion b, float t)
    {
        t = Math.Clamp(t, 0, 1);
        float partA = 1 - t, partB = Dot(a, b) < 0 ? -t : t;
        return new Quaternion(a.x * partA + b.x * partB, a.y * partA + b.y * partB, a.z * partA + b.z * partB, a.w * partA + b.w * partB).normalized;
    }

    public static Quaternion RotateTowards(Quaternion from, Quaternion to, float maxDegrees)
    {
        float angle = Angle(from, to);
        return angle <= maxDegrees || angle == 0 ? to : SlerpUnclamped(from, to, maxDegrees / angle);
    }
}
