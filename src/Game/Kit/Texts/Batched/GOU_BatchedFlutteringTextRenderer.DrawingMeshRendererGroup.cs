using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace ZUVovadar;

partial class GOU_BatchedFlutteringTextRenderer
{
    /// <summary>The texts, or the meshes among them, of one material: as many large meshes as it takes, one filled after the other.</summary>
    sealed class DrawingMeshRendererGroup
    {
        readonly GOU_BatchedFlutteringTextRenderer owner;
        readonly Transform root;
        readonly List<MeshRendererRef> meshRenderers = [];
        readonly bool isForTexts;
        Material? material;
        /// <summary>The frame in which a mesh was last added.</summary>
        int frame = -1;
        /// <summary>Index of the mesh that is being filled.</summary>
        int curWorkingMeshIndex;

        DrawingMeshRendererGroup(GOU_BatchedFlutteringTextRenderer owner, Transform parent, Material material, bool isForTexts)
        {
            (this.owner, this.isForTexts) = (owner, isForTexts);
            root = new GameObject($"<Group[{owner._groups.Count}]-({material.name})>") { layer = owner.gameObject.layer }.transform;
            root.SetParent(parent, false);
        }

        /// <summary>The one of the material, else one that a reset left without; null without a material.</summary>
        internal static DrawingMeshRendererGroup? GetGroup(Transform? root, Material? material, GOU_BatchedFlutteringTextRenderer owner, bool isForTexts)
        {
            if (root == null || material == null) return null;
            DrawingMeshRendererGroup? found = null;
            foreach (DrawingMeshRendererGroup group in owner._groups)
            {
                if (group.isForTexts != isForTexts || group.material != null && group.material != material) continue;
                found = group;
                break;
            }
            if (found == null) owner._groups.Add(found = new DrawingMeshRendererGroup(owner, root, material, isForTexts));
            found.material = material;
            return found;
        }

        /// <summary>Forgets what was destroyed from outside.</summary>
        internal static void Tide(List<DrawingMeshRendererGroup> groups)
        {
            for (int i = groups.Count - 1; i >= 0; i--)
            {
                if (groups[i].root != null)
                {
                    groups[i].Tide();
                    continue;
                }
                groups[i].Destory();
                groups.RemoveAt(i);
            }
        }

        /// <summary>A mesh with room for so much, which is drawn from now on.</summary>
        internal MeshRendererRef RequireMeshToAppendTriangles(int triangles, int vertices)
        {
            if (triangles > MaxTrianglesPerMesh || vertices > MaxVerticesPerMesh)
            {
                throw new ArgumentOutOfRangeException(
                    nameof(triangles), $"{triangles} triangles with {vertices} vertices don't fit a mesh of {MaxTrianglesPerMesh} and {MaxVerticesPerMesh}");
            }
            if (curWorkingMeshIndex < meshRenderers.Count && !meshRenderers[curWorkingMeshIndex].HasRoom(triangles, vertices)) curWorkingMeshIndex++;
            if (curWorkingMeshIndex == meshRenderers.Count)
            {
                // Later ones lie above earlier ones.
                MeshRenderer? first = meshRenderers.Count > 0 ? meshRenderers[0].renderer : null;
                (int layer, int order) = first == null
                    ? (owner.m_SortingLayerID, owner.m_SortingOrder)
                    : (first.sortingLayerID, first.sortingOrder + meshRenderers.Count);
                meshRenderers.Add(new MeshRendererRef(root, meshRenderers.Count, layer, order));
            }
            MeshRendererRef found = meshRenderers[curWorkingMeshIndex];
            found.Enable(material!);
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
            foreach (MeshRendererRef written in meshRenderers) written.ShowContent();
        }

        /// <summary>Those of the last frame make room.</summary>
        internal void Add(ReadOnlySpan<MeshVertex> corners, Span<ushort> indices)
        {
            if (frame != Time.frameCount)
            {
                Material own = material!;
                Reset();
                (material, frame) = (own, Time.frameCount);
            }
            RequireMeshToAppendTriangles(indices.Length / 3, corners.Length).AddTriangles(corners, indices);
        }

        /// <summary>Meshes that were added in this frame are still to be drawn.</summary>
        internal void ResetForFrame()
        {
            if (isForTexts || frame != Time.frameCount) Reset();
        }

        /// <summary>Takes everything out of the meshes, which stay for the next frame.</summary>
        internal void Reset()
        {
            (material, curWorkingMeshIndex) = (null, 0);
            foreach (MeshRendererRef used in meshRenderers) used.Reset();
        }

        internal void Destory()
        {
            foreach (MeshRendererRef made in meshRenderers) made.Destory();
            meshRenderers.Clear();
            if (root != null) DestroyImmediate(root.gameObject);
        }

        void Tide()
        {
            for (int i = meshRenderers.Count - 1; i >= 0; i--)
            {
                if (meshRenderers[i].isValid) continue;
                meshRenderers[i].Destory();
                meshRenderers.RemoveAt(i);
            }
        }
    }

    /// <summary>A large mesh with the object that shows it. Its indices are those of quads, so that texts write corners only.</summary>
    sealed class MeshRendererRef
    {
        const float MeshBoundsSize = 20_000, BoundsSize = 2_000;
        /// <summary>Corners and indices, here and on the graphics card.</summary>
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

        /// <summary>Room for so many corners, which the caller fills at once. Seen after <see cref="ShowContent"/>.</summary>
        internal Span<MeshVertex> AddQuads(int count)
        {
            Span<MeshVertex> added = mesh.ChangeVertexBufferData<MeshVertex>(vertexCount, count);
            vertexCount += count;
            indexCount += count / QuadPattern.Corners * QuadPattern.Indices;
            return added;
        }

        /// <summary>The indices count from the first of these corners.</summary>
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
