/*
 * Converts points, vectors and directions between local and world space: outward by the cached
 * world pose, inward for points and vectors by undoing one parent after another.
 */
namespace Engine;

public partial class Transform
{
    public Vector3 TransformPoint(Vector3 point) => localToWorldMatrix.MultiplyPoint3x4(point);

    /// <summary>Turned and scaled.</summary>
    public Vector3 TransformVector(Vector3 vector) => localToWorldMatrix.MultiplyVector(vector);

    /// <summary>Turned only.</summary>
    public Vector3 TransformDirection(Vector3 direction) => rotation * direction;

    public Vector3 InverseTransformPoint(Vector3 point)
    {
        // The outermost parent is undone first. With a parent at x 10, scaled by 2, and this at
        // local x 1, unscaled and all unturned, world 14 becomes 2, then 1.
        if (_parent is { } above) point = above.InverseTransformPoint(point);
        return Unscale(Quaternion.Inverse(_localRotation) * (point - _localPosition));
    }

    /// <summary>
    /// Position plays no part here.
    /// </summary>
    public Vector3 InverseTransformVector(Vector3 vector)
    {
        if (_parent is { } above) vector = above.InverseTransformVector(vector);
        return Unscale(Quaternion.Inverse(_localRotation) * vector);
    }

    public Vector3 InverseTransformDirection(Vector3 direction) => Quaternion.Inverse(rotation) * direction;

    // Along an axis that is scaled to nothing every place is the same; 0 stands for all of them.
    Vector3 Unscale(Vector3 v) => new(
        _localScale.x == 0 ? 0 : v.x / _localScale.x,
        _localScale.y == 0 ? 0 : v.y / _localScale.y,
        _localScale.z == 0 ? 0 : v.z / _localScale.z);
}
