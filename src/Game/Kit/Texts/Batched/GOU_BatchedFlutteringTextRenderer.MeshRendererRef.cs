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

        static readonly VertexAttributeDescriptor[] s_layout =
        [
            new(VertexAttribute.Position),
            new(VertexAttribute.Color, VertexAttributeFormat.UNorm8, 4),
            new(VertexAttribute.TexCoord0, VertexAttributeFormat.Float32, 2),
        ];
        static ushort[]? s_quads;

        internal readonly MeshRenderer renderer;
        readonly GameObject gameObject;
        readonly MeshFilter filter;
        readonly Mesh mesh;
        int vertexCount, indexCount;
        bool enabled;

        internal MeshRendererRef(Transform parent, int index, int sortingLayer, int sortingOrder)
        {
            mesh = new Mesh { name = $"<FlutteringTextMesh>_{index}" };
            mesh.MarkDynamic();
            mesh.SetVertexBufferParams(MaxVerticesPerMesh, s_layout);
            mesh.SetIndexBufferParams(MaxIndicesPerMesh, IndexFormat.UInt16);
            mesh.bounds = new Bounds(Vector3.zero, Vector3.one * MeshBoundsSize);
            if (s_quads == null) QuadPattern.Fill<ushort>(s_quads = new ushort[MaxIndicesPerMesh]);
            mesh.SetIndexBufferData<ushort>(s_quads, 0, 0, s_quads.Length, MeshUpdateFlags.All);
            UnsafeMemoryStat.Increment(MemorySize);

            gameObject = new GameObject($"[FlutteringTextMeshRenderer]_{index}") { layer = parent.gameObject.layer };
            gameObject.transform.SetParent(parent, false);
            filter = gameObject.AddComponent<MeshFilter>();
            renderer = gameObject.AddComponent<MeshRenderer>();
            (renderer.sortingLayerID, renderer.sortingOrder) = (sortingLayer, sortingOrder);
            renderer.localBounds = new Bounds(Vector3.zero, Vector3.one * BoundsSize);
        }

        internal bool isValid => mesh != null && filter != null && renderer != null;

        internal bool HasRoom(int triangles, int vertices) => indexCount / 3 + triangles <= MaxTrianglesPerMesh && vertexCount + vertices <= MaxVerticesPerMesh;

        internal void Enable(Material material)
        {
            if (enabled) return;
            (enabled, renderer.enabled, renderer.sharedMaterial, filter.sharedMesh) = (true, true, material, mesh);
        }

        /// <summary>Gives room for so many vertices, which the caller fills at once. They are drawn after <see cref="ShowContent"/>.</summary>
        internal Span<MeshVertex> AddQuads(int count)
        {
            Span<MeshVertex> added = mesh.ChangeVertexBufferData<MeshVertex>(vertexCount, count);
            vertexCount += count;
            indexCount += count / QuadPattern.Corners * QuadPattern.Indices;
            return added;
        }

        /// <summary>Adds triangles whose indices count from the first of these vertices.</summary>
        internal void AddTriangles(ReadOnlySpan<MeshVertex> corners, Span<ushort> indices)
        {
            foreach (ref ushort index in indices) index += (ushort)vertexCount;
            mesh.SetVertexBufferData<MeshVertex>(corners, 0, vertexCount, corners.Length, 0, MeshUpdateFlags.All);
            mesh.SetIndexBufferData<ushort>(indices, 0, indexCount, indices.Length, MeshUpdateFlags.All);
            (vertexCount, indexCount) = (vertexCount + corners.Length, indexCount + indices.Length);
            ShowContent();
        }

        internal void ShowContent() => mesh.SetSubMesh(0, new SubMeshDescriptor(0, indexCount) { vertexCount = vertexCount }, MeshUpdateFlags.All);

        internal void Reset()
        {
            if (!enabled) return;
            (enabled, renderer.enabled, renderer.sharedMaterial, filter.sharedMesh) = (false, false, null, null);
            (vertexCount, indexCount) = (0, 0);
            ShowContent();
        }

        internal void Destory()
        {
            UnsafeMemoryStat.Decrement(MemorySize);
            if (mesh != null) DestroyImmediate(mesh);
            if (gameObject != null) DestroyImmediate(gameObject);
        }
    }
}
