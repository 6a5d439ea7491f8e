/*
 * Gives the collision library the corner farthest along a direction, which is all it needs to
 * treat a triangle as a convex body.
 */
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Engine;

/// <summary>A triangle in the world, for the moment of one test.</summary>
readonly struct TriangleShape(Vector3 a, Vector3 b, Vector3 c) : ISupportMappable
{
    public void SupportMap(in JVector direction, out JVector result)
    {
        Vector3 way = direction.ToEngine();
        float toA = Vector3.Dot(way, a), toB = Vector3.Dot(way, b), toC = Vector3.Dot(way, c);
        // On a tie the earlier corner wins; a zero direction gives a.
        result = (toA >= toB && toA >= toC ? a : toB >= toC ? b : c).ToTree();
    }

    public void GetCenter(out JVector point) => point = ((a + b + c) / 3).ToTree();
}
