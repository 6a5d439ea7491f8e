using System;
using System.Collections.Generic;
using Engine;

namespace ZUVovadar;

partial class GOU_BatchedFlutteringTextRenderer
{
    /// <summary>
    /// Draws the texts of one material, or the meshes that were appended with it. It fills as many large meshes as it takes, one after the other.
    /// </summary>
    sealed class DrawingMeshRendererGroup
    {
        readonly GOU_BatchedFlutteringTextRenderer _owner;
        readonly Transform _root;
        readonly List<MeshRendererRef> _meshes = [];
        readonly bool _isForTexts;
        Material? _material;
        /// <summary>The frame in which a mesh was last added.</summary>
        int _frame = -1;
        /// <summary>Index of the mesh that is being filled.</summary>
        int _current;

        DrawingMeshRendererGroup(GOU_BatchedFlutteringTextRenderer owner, Transform parent, Material material, bool isForTexts)
        {
            (_owner, _isForTexts) = (owner, isForTexts);
            _root = new GameObject($"<Group[{owner._groups.Count}]-({material.name})>") { layer = owner.gameObject.layer }.transform;
            _root.SetParent(parent, false);
        }

        /// <summary>The group of the material, or a free group that takes the material; null without a material.</summary>
        internal static DrawingMeshRendererGroup? GetGroup(Transform? root, Material? material, GOU_BatchedFlutteringTextRenderer owner, bool isForTexts)
        {
            if (root == null || material == null) return null;
            DrawingMeshRendererGroup? found = null;
            foreach (DrawingMeshRendererGroup group in owner._groups)
            {
                if (group._isForTexts != isForTexts || group._material != null && group._material != material) continue;
                found = group;
                break;
            }
            if (found == null) owner._groups.Add(found = new DrawingMeshRendererGroup(owner, root, material, isForTexts));
            found._material = material;
            return found;
        }

        /// <summary>Removes groups and meshes that were destroyed from outside.</summary>
        internal static void Tide(List<DrawingMeshRendererGroup> groups)
        {
            for (int i = groups.Count - 1; i >= 0; i--)
            {
                if (groups[i]._root != null)
                {
                    groups[i].Tide();
                    continue;
                }
                groups[i].Destory();
                groups.RemoveAt(i);
            }
        }

        /// <summary>Gives a mesh with room for so many triangles and vertices, and has it drawn.</summary>
        internal MeshRendererRef RequireMeshToAppendTriangles(int triangles, int vertices)
        {
            if (triangles > MaxTrianglesPerMesh || vertices > MaxVerticesPerMesh)
            {
                throw new ArgumentOutOfRangeException(
                    nameof(triangles), $"{triangles} triangles with {vertices} vertices don't fit a mesh of {MaxTrianglesPerMesh} and {MaxVerticesPerMesh}");
            }
            if (_current < _meshes.Count && !_meshes[_current].HasRoom(triangles, vertices)) _current++;
            if (_current == _meshes.Count)
            {
                // Later ones lie above earlier ones.
                MeshRenderer? first = _meshes.Count > 0 ? _meshes[0].renderer : null;
                (int layer, int order) = first == null
                    ? (_owner.m_SortingLayerID, _owner.m_SortingOrder)
                    : (first.sortingLayerID, first.sortingOrder + _meshes.Count);
                _meshes.Add(new MeshRendererRef(_root, _meshes.Count, layer, order));
            }
            MeshRendererRef found = _meshes[_current];
            found.Enable(_material!);
            return found;
        }

        internal void Write(List<Entity> texts)
        {
            for (int next = 0; next < texts.Count;)
            {
                if (texts[next].VertexCount == 0)
                {
                    next++;
                    continue;
                }
                MeshRendererRef target = RequireMeshToAppendTriangles(texts[next].VertexCount / 2, texts[next].VertexCount);
                int first = next, corners = 0;
                for (; next < texts.Count; next++)
                {
                    int more = corners + texts[next].VertexCount;
                    if (!target.HasRoom(more / 2, more)) break;
                    corners = more;
                }
                Span<MeshVertex> room = target.AddQuads(corners);
                for (; first < next; first++) room = room[texts[first].Write(room)..];
            }
            foreach (MeshRendererRef written in _meshes) written.ShowContent();
        }

        /// <summary>Adds triangles for this frame; those of the last frame are removed first.</summary>
        internal void Add(ReadOnlySpan<MeshVertex> corners, Span<ushort> indices)
        {
            if (_frame != Time.frameCount)
            {
                Material own = _material!;
                Reset();
                (_material, _frame) = (own, Time.frameCount);
            }
            RequireMeshToAppendTriangles(indices.Length / 3, corners.Length).AddTriangles(corners, indices);
        }

        /// <summary>Empties the group, unless meshes were added in this frame, which are still to be drawn.</summary>
        internal void ResetForFrame()
        {
            if (_isForTexts || _frame != Time.frameCount) Reset();
        }

        /// <summary>Empties the meshes, and keeps them for the next frame.</summary>
        internal void Reset()
        {
            (_material, _current) = (null, 0);
            foreach (MeshRendererRef used in _meshes) used.Reset();
        }

        internal void Destory()
        {
            foreach (MeshRendererRef made in _meshes) made.Destory();
            _meshes.Clear();
            if (_root != null) DestroyImmediate(_root.gameObject);
        }

        void Tide()
        {
            for (int i = _meshes.Count - 1; i >= 0; i--)
            {
                if (_meshes[i].isValid) continue;
                _meshes[i].Destory();
                _meshes.RemoveAt(i);
            }
        }
    }
}
