namespace Engine;

/// <summary>One of a mesh, in the mesh's own space.</summary>
readonly struct MeshTriangle(Vector3 a, Vector3 b, Vector3 c)
{
    internal Vector3 Min => Vector3.Min(a, Vector3.Min(b, c));
    internal Vector3 Max => Vector3.Max(a, Vector3.Max(b, c));
    internal Vector3 Center => (a + b + c) / 3;

    internal TriangleShape Moved(Matrix4x4 pose) => new(pose.MultiplyPoint3x4(a), pose.MultiplyPoint3x4(b), pose.MultiplyPoint3x4(c));

    /// <summary>Corners run clockwise as seen from the front, the only side that is hit.</summary>
    internal bool IsHit(Ray ray, out float distance, out Vector3 normal)
    {
        Vector3 ab = b - a, ac = c - a;
        normal = Vector3.Cross(ab, ac);
        distance = 0;
        float towards = -Vector3.Dot(ray.direction, normal);
        if (towards <= 0) return false;
        Vector3 from = ray.origin - a, cross = Vector3.Cross(from, ray.direction);
        float height = Vector3.Dot(from, normal), v = Vector3.Dot(ac, cross), w = -Vector3.Dot(ab, cross);
        distance = height / towards;
        return height >= 0 && v >= 0 && w >= 0 && v + w <= towards;
    }
}
