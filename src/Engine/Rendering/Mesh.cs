/*
 * Declares the surface by which callers fill and read a mesh: whole arrays as properties, spans
 * through the Set methods, and upkeep such as bounds and upload. The setters for vertices,
 * normals, tangents, colours and UVs hold no logic of their own; each hands its array to the
 * matching Set method, so a rule about lengths or formats belongs there. The other bodies throw
 * NotImplementedException, so they fix signatures and default arguments rather than behaviour.
 */
using System;

namespace Engine;

/// <summary>Vertices, indices and the ranges drawn with one material each. Everything handed in is copied.</summary>
public sealed partial class Mesh : EngineObject
{
    public int vertexCount => throw new NotImplementedException();
    public IndexFormat indexFormat { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public bool isReadable => throw new NotImplementedException();
    public Bounds bounds { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public Matrix4x4[] bindposes { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public BoneWeight[] boneWeights { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }

    /// <summary>
    /// The array turns into a ReadOnlySpan by itself here, and a null array becomes an empty span,
    /// so SetVertices cannot tell null from an empty array.
    /// </summary>
    public Vector3[] vertices { get => throw new NotImplementedException(); set => SetVertices(value); }
    public Vector3[] normals { get => throw new NotImplementedException(); set => SetNormals(value); }
    public Vector4[] tangents { get => throw new NotImplementedException(); set => SetTangents(value); }
    public Color[] colors { get => throw new NotImplementedException(); set => SetColors(value); }
    /// <summary>
    /// The element type picks the overload: these values reach the SetColors that takes Color32,
    /// those of colors the one that takes Color.
    /// </summary>
    public Color32[] colors32 { get => throw new NotImplementedException(); set => SetColors(value); }
    public Vector2[] uv { get => throw new NotImplementedException(); set => SetUVs(0, value); }
    /// <summary>
    /// The channel is one less than the number in the name: uv2 is channel 1, and plain uv is
    /// channel 0.
    /// </summary>
    public Vector2[] uv2 { get => throw new NotImplementedException(); set => SetUVs(1, value); }
    /// <summary>All triangles of all sub-meshes; writing them leaves one sub-mesh.</summary>
    public int[] triangles { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }

    /// <summary>
    /// The flags come last and have a default, which lets the property setters pass the values
    /// alone.
    /// </summary>
    public void SetVertices(ReadOnlySpan<Vector3> values, MeshUpdateFlags flags = MeshUpdateFlags.Default) => throw new NotImplementedException();
    public void SetNormals(ReadOnlySpan<Vector3> values, MeshUpdateFlags flags = MeshUpdateFlags.Default) => throw new NotImplementedException();
    public void SetTangents(ReadOnlySpan<Vector4> values, MeshUpdateFlags flags = MeshUpdateFlags.Default) => throw new NotImplementedException();
    public void SetColors(ReadOnlySpan<Color> values, MeshUpdateFlags flags = MeshUpdateFlags.Default) => throw new NotImplementedException();
    public void SetColors(ReadOnlySpan<Color32> values, MeshUpdateFlags flags = MeshUpdateFlags.Default) => throw new NotImplementedException();
    public void SetUVs(int channel, ReadOnlySpan<Vector2> values, MeshUpdateFlags flags = MeshUpdateFlags.Default) => throw new NotImplementedException();

    public void SetIndices(ReadOnlySpan<int> indices, MeshTopology topology, int subMesh, bool calculateBounds = true, int baseVertex = 0) => throw new NotImplementedException();
    /// <summary>
    /// Callers that hold 16-bit indices need not widen them first. Both overloads leave
    /// calculateBounds on and baseVertex at 0, so a call with three arguments means the same for
    /// either element type.
    /// </summary>
    public void SetIndices(ReadOnlySpan<ushort> indices, MeshTopology topology, int subMesh, bool calculateBounds = true, int baseVertex = 0) => throw new NotImplementedException();
    public int[] GetIndices(int subMesh) => throw new NotImplementedException();

    public void RecalculateBounds() => throw new NotImplementedException();
    public void RecalculateNormals() => throw new NotImplementedException();
    /// <summary>Says that the mesh changes often.</summary>
    public void MarkDynamic() => throw new NotImplementedException();
    public void MarkModified() => throw new NotImplementedException();
    /// <summary>Takes vertices and indices away; the declared layout stays when asked for.</summary>
    public void Clear(bool keepVertexLayout = true) => throw new NotImplementedException();
    /// <summary>Sends changes to the device now, and drops the readable copy when asked to.</summary>
    public void UploadMeshData(bool markNoLongerReadable) => throw new NotImplementedException();
}
