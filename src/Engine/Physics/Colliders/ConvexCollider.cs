/*
 * Turns a pose into one world-space shape and answers ray and contact tests against it. Place
 * stores what MakeShape builds, so it has to run before IsHit or Touches reads Shape.
 */
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Engine;

/// <summary>What boxes, balls and capsules have in common.</summary>
public abstract class ConvexCollider : Collider
{
    public Vector3 center { get; set => Reshape(ref field, value.Or(field)); }

    internal ConvexShape Shape { get; private set; }

    private protected sealed override Bounds Place(Matrix4x4 pose)
    {
        Shape = MakeShape(pose);
        return Shape.Bounds;
    }

    private protected abstract ConvexShape MakeShape(Matrix4x4 pose);

    internal override bool IsHit(Ray ray, out float distance, out Vector3 normal)
    {
        // The distance check drops a hit at the ray's very origin.
        bool isHit = NarrowPhase.RayCast(Shape, ray.origin.ToTree(), ray.direction.ToTree(), out distance, out JVector side) && distance > 0;
        normal = side.ToEngine();
        return isHit;
    }

    internal override bool Touches(Collider other, out Vector3 point, out Vector3 normal)
    {
        if (other is not ConvexCollider convex)
        {
            // The roles are swapped here, so the normal comes back reversed and is negated.
            bool touches = other.Touches(this, out point, out normal);
            normal = -normal;
            return touches;
        }
        // Shapes already hold world coordinates, hence identity rotations and zero offsets.
        bool overlap = NarrowPhase.MprEpa(
            Shape, convex.Shape, JQuaternion.Identity, JQuaternion.Identity, JVector.Zero, JVector.Zero, out JVector own, out _, out JVector side, out _);
        (point, normal) = (own.ToEngine(), side.ToEngine());
        return overlap;
    }
}
