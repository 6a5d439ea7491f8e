using System.Collections.Generic;
using System.Runtime.CompilerServices;
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Engine;

/// <summary>The triangles of one mesh, ordered by place. Made when first needed and shared by all colliders of the mesh.</summary>
sealed class MeshTree
{
    static readonly ConditionalWeakTable<Mesh, MeshTree> s_known = [];

    readonly DynamicTree _tree = new(static (_, _) => false);

    MeshTree(Mesh mesh)
    {
        Vector3[] vertices = mesh.vertices;
        for (int part = 0; part < mesh.subMeshCount; part++)
        {
            int[] indices = mesh.GetIndices(part);
            for (int i = 0; i + 2 < indices.Length; i += 3)
            {
                _tree.AddProxy(new MeshTriangle(vertices[indices[i]], vertices[indices[i + 1]], vertices[indices[i + 2]]), active: false);
            }
        }
    }

    /// <summary>Null without a mesh, and for one whose vertices can no longer be read.</summary>
    internal static MeshTree? Of(Mesh? mesh)
    {
        if (mesh == null) return null;
        if (s_known.TryGetValue(mesh, out MeshTree? known)) return known;
        if (!mesh.isReadable)
        {
            Debug.LogWarning($"Nothing can touch the mesh '{mesh.name}': it was made unreadable before a collider used it");
            return null;
        }
        return s_known.GetValue(mesh, static mesh => new MeshTree(mesh));
    }

    internal bool RayCast(Vector3 origin, Vector3 direction, out Vector3 normal, out float distance)
    {
        bool isHit = _tree.RayCast(origin.ToTree(), direction.ToTree(), null, null, out _, out JVector side, out distance);
        normal = side.ToEngine();
        return isHit;
    }

    internal void Query(Bounds bounds, List<IDynamicTreeProxy> hits) => _tree.Query(hits, bounds.ToTree());
}
