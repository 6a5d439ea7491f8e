/*
 * Copies the triangles of a given mesh into one of the renderer's large meshes. The indices are
 * copied first, because their number helps to decide which large mesh has room; the vertices
 * follow, and both are handed over together. The copies are temporary native arrays, freed when
 * AppendMesh ends.
 */
using System;
using Engine;

namespace ZUVovadar;

partial class GOU_BatchedFlutteringTextRenderer
{
    /// <summary>
    /// Shows the triangles of a readable mesh among the texts, until those are written anew in the next frame. A mesh of several vertex streams or with
    /// large indices is left out.
    /// </summary>
    public void AppendMesh(Mesh? srcMesh, Material? material)
    {
        if (srcMesh == null || material == null || !srcMesh.isReadable) return;
        using MeshDataArray views = srcMesh.AcquireReadOnlyData();
        MeshData source = views[0];
        // CopyTriangles reads the index data as 16-bit numbers, so wider indices would come out
        // wrong.
        if (source.vertexStreamCount != 1 || source.indexFormat != IndexFormat.UInt16) return;
        using NativeArray<ushort> indices = CopyTriangles(source);
        DrawingMeshRendererGroup group = DrawingMeshRendererGroup.GetGroup(transform, material, this)!;
        // Throws above 10,000 triangles or 20,000 vertices, as one mesh is never split over
        // several.
        MeshRendererRef target = group.RequireMeshToAppendTriangles(indices.Length / 3, source.vertexCount);
        using NativeArray<MeshVertex> corners = CopyCorners(source);
        target.AddTriangles(corners.Span, indices.Span);
    }

    static NativeArray<ushort> CopyTriangles(in MeshData source)
    {
        int count = 0;
        for (int i = 0; i < source.subMeshCount; i++)
        {
            if (source.GetSubMesh(i) is { topology: MeshTopology.Triangles } part) count += part.indexCount;
        }
        var copy = new NativeArray<ushort>(count);
        ReadOnlySpan<ushort> all = source.GetIndexData<ushort>();
        // The first pass only sized the array; from here on this is the place to write to.
        count = 0;
        for (int i = 0; i < source.subMeshCount; i++)
        {
            if (source.GetSubMesh(i) is not { topology: MeshTopology.Triangles } part) continue;
            // Indices of a part count from its baseVertex, but the vertices are copied as one
            // block: index 2 with baseVertex 100 becomes 102.
            foreach (ushort index in all.Slice(part.indexStart, part.indexCount)) copy[count++] = (ushort)(index + part.baseVertex);
        }
        return copy;
    }

    /// <summary>White, where the mesh has no colours.</summary>
    static NativeArray<MeshVertex> CopyCorners(in MeshData source)
    {
        using var positions = new NativeArray<Vector3>(source.vertexCount);
        using var colors = new NativeArray<Color32>(source.vertexCount);
        using var uvs = new NativeArray<Vector2>(source.vertexCount);
        // Has to come before GetColors, or it would paint over the mesh's own colours.
        colors.Span.Fill(new Color32(255, 255, 255, 255));
        source.GetVertices(positions.Span);
        source.GetColors(colors.Span);
        source.GetUVs(0, uvs.Span);
        var copy = new NativeArray<MeshVertex>(source.vertexCount);
        for (int i = 0; i < copy.Length; i++) copy[i] = new MeshVertex(positions[i], colors[i], uvs[i]);
        return copy;
    }
}
