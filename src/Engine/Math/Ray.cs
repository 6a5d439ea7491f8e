using System;

namespace Engine;

public struct Ray : IEquatable<Ray>
{
    public Vector3 origin, direction;

    /// <summary>The direction is kept with length 1, so that distances along the ray are distances in the world.</summary>
    public Ray(Vector3 origin, Vector3 direction) => (this.origin, this.direction) = (origin, direction.normalized);

    public readonly Vector3 GetPoint(float distance) => origin + direction * distance;

    public readonly bool Equals(Ray other) => origin.Equals(other.origin) && direction.Equals(other.direction);
    public override readonly bool Equals(object? other) => other is Ray r && Equals(r);
    public override readonly int GetHashCode() => HashCode.Combine(origin, direction);
    public override readonly string ToString() => $"Origin: {origin}, Dir: {direction}";
}
