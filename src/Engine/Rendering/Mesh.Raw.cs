using System;

namespace Engine;

public sealed partial class Mesh
{
    public int subMeshCount { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }

    public SubMeshDescriptor GetSubMesh(int index) => throw new NotImplementedException();
    public void SetSubMesh(int index, SubMeshDescriptor descriptor, MeshUpdateFlags flags = MeshUpdateFlags.Default) => throw new NotImplementedException();

    /// <summary>Declares the interleaved layout; the vertices start as zeros.</summary>
    public void SetVertexBufferParams(int vertexCount, params ReadOnlySpan<VertexAttributeDescriptor> attributes) => throw new NotImplementedException();
    public void SetIndexBufferParams(int indexCount, IndexFormat format) => throw new NotImplementedException();

    /// <summary>Writes <paramref name="count"/> elements from <paramref name="dataStart"/> on to the vertices from <paramref name="meshStart"/> on; a write out of range throws and changes nothing.</summary>
    public void SetVertexBufferData<T>(ReadOnlySpan<T> data, int dataStart, int meshStart, int count, int stream = 0, MeshUpdateFlags flags = MeshUpdateFlags.Default) where T : unmanaged => throw new NotImplementedException();
    public void SetIndexBufferData<T>(ReadOnlySpan<T> data, int dataStart, int meshStart, int count, MeshUpdateFlags flags = MeshUpdateFlags.Default) where T : unmanaged => throw new NotImplementedException();

    /// <summary>A view of the mesh as it is now; dispose it when done.</summary>
    public MeshDataArray AcquireReadOnlyData() => throw new NotImplementedException();
}
