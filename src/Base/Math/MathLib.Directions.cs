using System;
using Engine;

namespace Morvek.Base;

public static partial class MathLib
{
    public static Vector3 ToVector3_XOZ(in Vector2 point, float y = 0) => new(point.x, y, point.y);
    public static Vector2 ToVector2_XOZ(in Vector3 point) => new(point.x, point.z);
    public static Vector2 ToVector2_XOZ(in Vector4 point) => new(point.x, point.z);

    // Two points in the same place have no direction. What they give differs from form to form, and callers know it.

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
}
