using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Gfx;

/// <summary>A box of a scene's fixed part: a leaf with what lies in it, or two smaller boxes on both sides of a plane.</summary>
public struct ABTNode
{
    public Transform? target;
    public Bounds aabb;
    public Vector4 plane;
    /// <summary>Indices of nodes in the tree; -1 for none.</summary>
    public int front, back, parent;
    public int triangles;
}

/// <summary>The fixed part of a scene, sorted by place so that what is out of sight can be left out.</summary>
public sealed class ABTreeData : BaseBehaviourBinder
{
    public Transform? m_root;
    public bool m_isStaticRoot;
    public ABTNode[]? m_nodes;
    public float m_cullingDistance = 100, m_lazyCullingOffset = 5;
    public Vector2 m_collectBoundsSizeRange;
    public LayerMask m_collectLayerMask = -1;

    /// <summary>A box while the tree is being built.</summary>
    public sealed class ABTNodeData
    {
        public Bounds aabb;
        public Vector4 plane;
        public ABTNodeData? front, back, parent;
        public HashSet<CullingBounds> objs = [];
        public int index;
    }

    public override void SerializeToTable(ref Dataset table)
    {
        table.Set(0, m_nodes);
        table.Set(1, m_isStaticRoot);
        table.Set(2, m_cullingDistance);
        table.Set(3, m_lazyCullingOffset);
    }

    public int RecalculateTriangleCount() => m_nodes is { Length: > 0 } ? RecalculateTriangleCount(0) : 0;

    /// <summary>Stores the count in the node and in all below it.</summary>
    public int RecalculateTriangleCount(int nodeIndex)
    {
        ref ABTNode node = ref m_nodes![nodeIndex];
        node.triangles = 0;
        if (node.front == -1 && node.back == -1)
        {
            if (node.target == null) return 0;
            using var renderers = GlobalBuffer<Renderer>.Get();
            node.target.GetComponentsInChildren(true, renderers);
            foreach (Renderer renderer in renderers) node.triangles += ParseMeshTriangleCount(renderer);
            return node.triangles;
        }
        if (node.front != -1) node.triangles += RecalculateTriangleCount(node.front);
        if (node.back != -1) node.triangles += RecalculateTriangleCount(node.back);
        return node.triangles;
    }

    /// <summary>The name of a mesh that cannot be read holds its number of triangles: all digits in it count.</summary>
    public static int ParseMeshTriangleCount(Renderer renderer)
    {
        if (!renderer.TryGetComponent(out MeshFilter? filter) || filter.sharedMesh is not { } mesh || mesh == null) return 0;
        int count = 0;
        try
        {
            for (int i = 0; i < mesh.subMeshCount; i++) count += mesh.GetIndices(i).Length / 3;
        }
        catch (Exception)
        {
            // The digits that were read until then count.
        }
        int named = 0;
        foreach (char letter in mesh.name)
        {
            if (char.IsAsciiDigit(letter)) named = unchecked(named * 10 + letter - '0');
        }
        return count + named;
    }
}
