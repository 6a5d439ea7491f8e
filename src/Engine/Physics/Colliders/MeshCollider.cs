using System.Collections.Generic;
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Engine;

/// <summary>The triangles of a mesh, hit from their front only. It touches convex shapes, but no other mesh.</summary>
public sealed class MeshCollider : Collider
{
    static readonly List<MeshTriangle> s_near = [];

    MeshTree? _tree;
    Matrix4x4 _toLocal, _toWorld;

    /// <summary>The mesh that <see cref="_tree"/> was made from.</summary>
    Mesh? _read;

    /// <summary>Null takes the mesh that the object draws. A mesh that was changed is read anew when it is set again.</summary>
    public Mesh? sharedMesh
    {
        get;
        set
        {
            (_tree, _read) = (null, null);
            Reshape(ref field, value);
        }
    }

    private protected override Bounds Place(Matrix4x4 pose)
    {
        Mesh? mesh = sharedMesh != null ? sharedMesh : TryGetComponent(out MeshFilter? drawn) ? drawn.sharedMesh : null;
        if (!ReferenceEquals(mesh, _read))
        {
            // Noted first: a mesh that cannot be read is told once, not with every move.
            (_read, _tree) = (mesh, null);
            _tree = MeshTree.Of(mesh);
        }
        (_toWorld, _toLocal) = (pose, pose.inverse);
        return _tree == null ? new Bounds(pose.position, Vector3.zero) : mesh!.bounds.Transformed(pose);
    }

    /// <summary>In the mesh's own space. The ray keeps its length there, so distances agree.</summary>
    internal override bool IsHit(Ray ray, out float distance, out Vector3 normal)
    {
        (distance, normal) = (0, default);
        if (_tree == null) return false;
        Vector3 origin = _toLocal.MultiplyPoint3x4(ray.origin), direction = _toLocal.MultiplyVector(ray.direction);
        if (!_tree.IsHit(new Ray { origin = origin, direction = direction }, out distance, out normal)) return false;
        normal = _toLocal.transpose.MultiplyVector(normal).normalized;
        return true;
    }

    internal override bool Touches(Collider other, out Vector3 point, out Vector3 normal)
    {
        (point, normal) = (default, default);
        if (_tree == null || other is not ConvexCollider convex) return false;
        s_near.Clear();
        _tree.Find(other.WorldBounds.Transformed(_toLocal), s_near);
        foreach (MeshTriangle near in s_near)
        {
            TriangleShape triangle = near.Moved(_toWorld);
            bool touches = NarrowPhase.MprEpa(
                triangle, convex.Shape, JQuaternion.Identity, JQuaternion.Identity, JVector.Zero, JVector.Zero,
                out JVector own, out _, out JVector side, out _);
            if (!touches) continue;
            (point, normal) = (own.ToEngine(), side.ToEngine());
            return true;
        }
        return false;
    }
}
