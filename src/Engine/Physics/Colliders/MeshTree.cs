using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>
/// The triangles of one mesh, ordered by place. Made when first needed and shared by all colliders of the mesh. A frame waits while the ground of a whole
/// place is ordered: that has to be quick.
/// </summary>
sealed class MeshTree
{
    /// <summary>A node with so few triangles is not divided.</summary>
    const int FewTriangles = 4;
    /// <summary>Relative rounding error of positions. A ray along the common edge of two boxes must not slip through between them.</summary>
    const float Rounding = 1e-5f;

    static readonly ConditionalWeakTable<Mesh, MeshTree> s_known = [];

    readonly int _version;
    readonly MeshTriangle[] _triangles;
    /// <summary>Each node is followed by its two halves, and all that is below them.</summary>
    readonly List<Node> _nodes;

    /// <param name="Next">The node after all those below this one.</param>
    readonly record struct Node(Bounds Box, int First, int Count, int Next);

    MeshTree(Mesh mesh)
    {
        _version = mesh.Version;
        Vector3[] vertices = mesh.vertices;
        List<MeshTriangle> triangles = [];
        for (int part = 0; part < mesh.subMeshCount; part++)
        {
            if (mesh.GetSubMesh(part).topology != MeshTopology.Triangles) continue;
            int[] indices = mesh.GetIndices(part);
            for (int i = 0; i + 2 < indices.Length; i += 3)
                triangles.Add(new MeshTriangle(vertices[indices[i]], vertices[indices[i + 1]], vertices[indices[i + 2]]));
        }
        _triangles = [.. triangles];
        _nodes = new List<Node>(_triangles.Length);
        if (_triangles.Length > 0) Add(0, _triangles.Length, BoxOf(_triangles));
    }

    /// <summary>Null without a mesh, and for one whose vertices can no longer be read.</summary>
    internal static MeshTree? Of(Mesh? mesh)
    {
        if (mesh == null) return null;
        if (s_known.TryGetValue(mesh, out MeshTree? known) && (known._version == mesh.Version || !mesh.isReadable)) return known;
        if (!mesh.isReadable)
        {
            Debug.LogWarning($"Nothing can touch the mesh '{mesh.name}': it was made unreadable before a collider used it");
            return null;
        }
        var tree = new MeshTree(mesh);
        s_known.AddOrUpdate(mesh, tree);
        return tree;
    }

    /// <summary>The nearest triangle in the way. The distance counts in lengths of the ray's direction.</summary>
    internal bool IsHit(Ray ray, out float distance, out Vector3 normal)
    {
        (distance, normal) = (float.PositiveInfinity, default);
        for (int i = 0; i < _nodes.Count;)
        {
            Node node = _nodes[i];
            bool isInTheWay = node.Box.IntersectRay(ray, out float entry) && entry < distance;
            if (isInTheWay && node.Next == i + 1)
            {
                foreach (MeshTriangle triangle in _triangles.AsSpan(node.First, node.Count))
                {
                    if (triangle.IsHit(ray, out float found, out Vector3 side) && found < distance) (distance, normal) = (found, side);
                }
            }
            i = isInTheWay ? i + 1 : node.Next;
        }
        return distance < float.PositiveInfinity;
    }

    /// <summary>Adds the triangles that may touch the box.</summary>
    internal void Find(Bounds box, List<MeshTriangle> found)
    {
        for (int i = 0; i < _nodes.Count;)
        {
            Node node = _nodes[i];
            bool isNear = node.Box.Intersects(box);
            if (isNear && node.Next == i + 1) found.AddRange(_triangles.AsSpan(node.First, node.Count));
            i = isNear ? i + 1 : node.Next;
        }
    }

    /// <param name="space">Around the triangles' centres.</param>
    void Add(int first, int count, Bounds space)
    {
        int index = _nodes.Count;
        _nodes.Add(default);
        if (count > FewTriangles) Divide(first, count, space);
        Bounds box = count > FewTriangles ? _nodes[index + 1].Box : BoxOf(_triangles.AsSpan(first, count));
        if (count > FewTriangles) box.Encapsulate(_nodes[_nodes[index + 1].Next].Box);
        else box.Expand(Rounding * (box.center.magnitude + box.extents.magnitude));
        _nodes[index] = new Node(box, first, count, _nodes.Count);
    }

    /// <summary>Across the longest side. Triangles that all lie in one half are divided as they come.</summary>
    void Divide(int first, int count, Bounds space)
    {
        Vector3 size = space.extents;
        int axis = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
        int lower = 0;
        for (int i = first; i < first + count; i++)
        {
            if (_triangles[i].Center[axis] >= space.center[axis]) continue;
            (_triangles[i], _triangles[first + lower]) = (_triangles[first + lower], _triangles[i]);
            lower++;
        }
        Bounds below = space, above = space;
        below.extents[axis] = above.extents[axis] = size[axis] / 2;
        below.center[axis] -= size[axis] / 2;
        above.center[axis] += size[axis] / 2;
        if (lower == 0) (lower, below) = (count / 2, above);
        else if (lower == count) (lower, above) = (count / 2, below);
        Add(first, lower, below);
        Add(first + lower, count - lower, above);
    }

    static Bounds BoxOf(ReadOnlySpan<MeshTriangle> triangles)
    {
        (Vector3 min, Vector3 max) = (triangles[0].Min, triangles[0].Max);
        foreach (MeshTriangle triangle in triangles) (min, max) = (Vector3.Min(min, triangle.Min), Vector3.Max(max, triangle.Max));
        return new Bounds((min + max) / 2, max - min);
    }
}

/// <summary>One triangle of a mesh, in the mesh's own space.</summary>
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
