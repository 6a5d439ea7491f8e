using Jitter2.LinearMath;

namespace Engine;

/// <summary>Converts between the engine's vectors and those of the collision library.</summary>
static class TreeValues
{
    internal static JVector ToTree(this Vector3 v) => new(v.x, v.y, v.z);
    internal static Vector3 ToEngine(this JVector v) => new(v.X, v.Y, v.Z);
    internal static JBoundingBox ToTree(this Bounds bounds) => new(bounds.min.ToTree(), bounds.max.ToTree());
}
