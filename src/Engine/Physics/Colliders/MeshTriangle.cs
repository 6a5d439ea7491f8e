using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Engine;

sealed class MeshTriangle(Vector3 a, Vector3 b, Vector3 c) : IDynamicTreeProxy, IRayCastable
{
    public int SetIndex { get; set; } = -1;
    public int NodePtr { get; set; }
    public JVector Velocity => JVector.Zero;
    public JBoundingBox WorldBoundingBox { get; } = new(Vector3.Min(a, Vector3.Min(b, c)).ToTree(), Vector3.Max(a, Vector3.Max(b, c)).ToTree());

    internal TriangleShape Moved(Matrix4x4 pose) => new(pose.MultiplyPoint3x4(a), pose.MultiplyPoint3x4(b), pose.MultiplyPoint3x4(c));

    /// <summary>Corners run clockwise as seen from the front.</summary>
    public bool RayCast(in JVector origin, in JVector direction, out JVector normal, out float lambda)
    {
        Vector3 along = direction.ToEngine(), ab = b - a, ac = c - a, side = Vector3.Cross(ab, ac);
        (normal, lambda) = (side.ToTree(), 0);
        float towards = -Vector3.Dot(along, side);
        if (towards <= 0) return false;
        Vector3 from = origin.ToEngine() - a, cross = Vector3.Cross(from, along);
        float height = Vector3.Dot(from, side), v = Vector3.Dot(ac, cross), w = -Vector3.Dot(ab, cross);
        lambda = height / towards;
        return height >= 0 && v >= 0 && w >= 0 && v + w <= towards;
    }
}
