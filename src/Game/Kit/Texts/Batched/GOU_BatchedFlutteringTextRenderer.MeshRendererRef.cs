/*
 * Owns one dynamic mesh of fixed capacity together with the object that shows it. A group asks
 * HasRoom, calls Enable, and then adds either quads or free triangles; two counters mark how far
 * the buffers are filled. ShowContent turns the counters into the range that is drawn, so it has
 * to follow the last change. Reset empties the mesh but keeps its buffers for reuse, while Destory
 * gives everything up.
 */
using System;
using Engine;
using Morvek.Base;

namespace ZUVovadar;

partial class GOU_BatchedFlutteringTextRenderer
{
    /// <summary>A large mesh and the object that draws it. Its indices are those of quads, so that texts write vertices only.</summary>
    sealed class MeshRendererRef
    {
        const float MeshBoundsSize = 20_000, BoundsSize = 2_000;
        /// <summary>Bytes of the vertices and indices, in memory and on the graphics card.</summary>
        const int MemorySize = MaxTrianglesPerMesh * 108;

        /// <summary>
        /// Has to match the fields of MeshVertex in order and size, since vertices are written as
        /// raw structs.
        /// </summary>
        static readonly VertexAttributeDescriptor[] s_layout =
        [
            new(VertexAttribute.Position),
            new(VertexAttribute.Color, VertexAttributeFormat.UNorm8, 4),
            new(VertexAttribute.TexCoord0, VertexAttributeFormat.Float32, 2),
        ];
        static ushort[]? s_quads;

        internal readonly MeshRenderer renderer;
        readonly GameObject _gameObject;
        readonly MeshFilter _filter;
        readonly Mesh _mesh;
        int _vertexCount, _indexCount;
        bool _enabled;

        internal MeshRendererRef(Transform parent, int index, int sortingLayer, int sortingOrder)
        {
            _mesh = new Mesh { name = $"<FlutteringTextMesh>_{index}" };
            _mesh.MarkDynamic();
            _mesh.SetVertexBufferParams(MaxVerticesPerMesh, s_layout);
            _mesh.SetIndexBufferParams(MaxIndicesPerMesh, IndexFormat.UInt16);
            _mesh.bounds = new Bounds(Vector3.zero, Vector3.one * MeshBoundsSize);
            // Made once and shared by all meshes. Its 30,000 indices cover 5,000 quads, whose
            // highest vertex, 19,999, fits 16 bits.
            if (s_quads == null) QuadPattern.Fill<ushort>(s_quads = new ushort[MaxIndicesPerMesh]);
            _mesh.SetIndexBufferData<ushort>(s_quads, 0, 0, s_quads.Length, MeshUpdateFlags.All);
            UnsafeMemoryStat.Increment(MemorySize);

            _gameObject = new GameObject($"[FlutteringTextMeshRenderer]_{index}") { layer = parent.gameObject.layer };
            _gameObject.transform.SetParent(parent, false);
            _filter = _gameObject.AddComponent<MeshFilter>();
            renderer = _gameObject.AddComponent<MeshRenderer>();
            (renderer.sortingLayerID, renderer.sortingOrder) = (sortingLayer, sortingOrder);
            renderer.localBounds = new Bounds(Vector3.zero, Vector3.one * BoundsSize);
        }

        /// <summary>
        /// Turns false when the mesh or a component was destroyed from outside; the group's Tide
        /// then removes this entry.
        /// </summary>
        internal bool isValid => _mesh != null && _filter != null && renderer != null;

        internal bool HasRoom(int triangles, int vertices) =>
            _indexCount / 3 + triangles <= MaxTrianglesPerMesh && _vertexCount + vertices <= MaxVerticesPerMesh;

        internal void Enable(Material material)
        {
            // A mesh in use keeps its material until Reset.
            if (_enabled) return;
            (_enabled, renderer.enabled, renderer.sharedMaterial, _filter.sharedMesh) = (true, true, material, _mesh);
        }

        /// <summary>Gives room for so many vertices, which the caller fills at once. They are drawn after <see cref="ShowContent"/>.</summary>
        internal Span<MeshVertex> AddQuads(int count)
        {
            Span<MeshVertex> added = _mesh.ChangeVertexBufferData<MeshVertex>(_vertexCount, count);
            _vertexCount += count;
            // The indices are already in the buffer, so only the count grows: 24 vertices are 6
            // quads and add 36 indices.
            _indexCount += count / QuadPattern.Corners * QuadPattern.Indices;
            return added;
        }

        /// <summary>Adds triangles whose indices count from the first of these vertices.</summary>
        internal void AddTriangles(ReadOnlySpan<MeshVertex> corners, Span<ushort> indices)
        {
            // Changes the caller's array in place, and needs the count from before these vertices:
            // with 100 present, indices 0, 1, 2 become 100, 101, 102.
            foreach (ref ushort index in indices) index += (ushort)_vertexCount;
            _mesh.SetVertexBufferData<MeshVertex>(corners, 0, _vertexCount, corners.Length, 0, MeshUpdateFlags.All);
            _mesh.SetIndexBufferData<ushort>(indices, 0, _indexCount, indices.Length, MeshUpdateFlags.All);
            (_vertexCount, _indexCount) = (_vertexCount + corners.Length, _indexCount + indices.Length);
            ShowContent();
        }

        /// <summary>
        /// Whatever lies in the buffers beyond the counters stays there undrawn.
        /// </summary>
        internal void ShowContent() => _mesh.SetSubMesh(0, new SubMeshDescriptor(0, _indexCount) { vertexCount = _vertexCount }, MeshUpdateFlags.All);

        internal void Reset()
        {
            if (!_enabled) return;
            (_enabled, renderer.enabled, renderer.sharedMaterial, _filter.sharedMesh) = (false, false, null, null);
            (_vertexCount, _indexCount) = (0, 0);
            ShowContent();
        }

        internal void Destory()
        {
            // Balances the constructor's Increment even if the mesh is already gone, so this must
            // run once per instance.
            UnsafeMemoryStat.Decrement(MemorySize);
            if (_mesh != null) DestroyImmediate(_mesh);
            if (_gameObject != null) DestroyImmediate(_gameObject);
        }
    }
}
