/*
 * Gives direct access to the vertex and index buffers, and looks after sub-mesh ranges, index
 * checks and bone data. A caller declares sizes with SetVertexBufferParams and
 * SetIndexBufferParams, fills the buffers, and describes the ranges with SetSubMesh. SetIndices
 * does the index part in one call, letting ReplaceIndices move the ranges of the other sub-meshes.
 * Ranges and values are checked before anything is written, and RequireReadable guards the work on
 * the buffers.
 */
using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Engine;

public sealed partial class Mesh
{
    Matrix4x4[] _bindposes = [];
    Bounds?[] _boneBoxes = [];
    /// <summary>
    /// The Version at which _boneBoxes was measured. The bindposes setter puts 0 here to have them
    /// measured again, which works as long as Version is not 0 itself.
    /// </summary>
    int _boxesVersion;

    public int subMeshCount
    {
        get => _subMeshes.Count;
        set
        {
            if (value < 0) throw new ArgumentOutOfRangeException(nameof(value), $"Mesh '{name}' cannot have {value} sub-meshes");
            // Fewer sub-meshes drop descriptors from the end and leave the index buffer alone.
            // Added ones are empty and start where the buffer ends.
            if (value < _subMeshes.Count) _subMeshes.RemoveRange(value, _subMeshes.Count - value);
            while (_subMeshes.Count < value) _subMeshes.Add(new SubMeshDescriptor(_indices.Length / IndexSize, 0));
        }
    }

    /// <summary>
    /// The cast to uint covers both ends: -1 becomes 4294967295 and fails like an index that is too
    /// large.
    /// </summary>
    public SubMeshDescriptor GetSubMesh(int index) => (uint)index < (uint)_subMeshes.Count
        ? _subMeshes[index]
        : throw new ArgumentOutOfRangeException(nameof(index), $"Mesh '{name}' has {_subMeshes.Count} sub-meshes, no number {index}");

    public void SetSubMesh(int index, SubMeshDescriptor descriptor, MeshUpdateFlags flags = MeshUpdateFlags.Default)
    {
        // Called for its range check alone; the result is not needed.
        GetSubMesh(index);
        if (isReadable) CheckRange("sub-mesh", descriptor.indexStart, descriptor.indexCount, _indices.Length / IndexSize);
        // The given bounds stay when the flag asks for it, when the vertices are no longer
        // readable, or when the vertex range reaches past the mesh.
        if (isReadable && (flags & MeshUpdateFlags.DontRecalculateBounds) == 0 && descriptor.firstVertex + descriptor.vertexCount <= vertexCount)
        {
            descriptor.bounds = BoundsOf(descriptor.firstVertex, descriptor.vertexCount);
            RecalculateBounds();
        }
        // Stored last, so a refused range leaves the old descriptor in place.
        _subMeshes[index] = descriptor;
    }

    /// <summary>Declares the interleaved layout; the vertices start as zeros.</summary>
    public void SetVertexBufferParams(int vertexCount, params ReadOnlySpan<VertexAttributeDescriptor> attributes)
    {
        RequireReadable();
        // The same layout again keeps its buffers, and with them the device's inputs; another one
        // rebuilds both.
        if (!attributes.SequenceEqual(_layout)) SetLayout(attributes);
        // The parameter hides the property, hence this.
        this.vertexCount = vertexCount;
        foreach (var stream in _streams)
        {
            stream.Buffer.Resize(vertexCount * stream.Stride);
            // Clears kept buffers too, so a second call with the same layout also starts from
            // zeros.
            stream.Buffer.Change(0, stream.Buffer.Length).Clear();
        }
    }

    public void SetIndexBufferParams(int indexCount, IndexFormat format)
    {
        RequireReadable();
        // The format comes first because IndexSize depends on it: 6 indices take 12 bytes or 24.
        _indexFormat = format;
        _indices.Resize(indexCount * IndexSize);
        _indices.Change(0, _indices.Length).Clear();
        // A sub-mesh that reaches past the new end becomes empty. One that still fits keeps its
        // range, which now holds zeros until the indices are written.
        for (int i = 0; i < _subMeshes.Count; i++)
            if (_subMeshes[i].indexStart + _subMeshes[i].indexCount > indexCount) _subMeshes[i] = default;
    }

    /// <summary>
    /// Writes <paramref name="count"/> elements from <paramref name="dataStart"/> on to the vertices from
    /// <paramref name="meshStart"/> on; a write out of range throws and changes nothing.
    /// </summary>
    public void SetVertexBufferData<T>(
        ReadOnlySpan<T> data, int dataStart, int meshStart, int count, int stream = 0, MeshUpdateFlags flags = MeshUpdateFlags.Default) where T : unmanaged
    {
        // Both ranges are checked before the copy: the source here, the vertices inside
        // ChangeVertexBufferData.
        CheckRange("source", dataStart, count, data.Length);
        data.Slice(dataStart, count).CopyTo(ChangeVertexBufferData<T>(meshStart, count, stream));
        if ((flags & MeshUpdateFlags.DontRecalculateBounds) == 0) RecalculateBounds();
    }

    /// <summary>The vertices themselves, for a caller that writes all of these at once.</summary>
    public Span<T> ChangeVertexBufferData<T>(int meshStart, int count, int stream = 0) where T : unmanaged
    {
        RequireReadable();
        if ((uint)stream >= (uint)_streams.Length)
            throw new ArgumentOutOfRangeException(nameof(stream), $"Mesh '{name}' has {_streams.Length} vertex streams, no number {stream}");
        var buffer = _streams[stream].Buffer;
        // Positions count in elements of T, not bytes or vertices. With a stride of 32 and a T of
        // 32 bytes, element 2 is vertex 2; with float it is the third number of vertex 0.
        int size = Unsafe.SizeOf<T>();
        CheckRange("vertex", meshStart, count, buffer.Length / size);
        // The caller writes straight into the buffer, after this method has returned. Bounds are
        // therefore not measured here, and a caller that moves positions has to call
        // RecalculateBounds. The span is meant for use at once, not past a change of the vertex
        // count or layout.
        return MemoryMarshal.Cast<byte, T>(buffer.Change(meshStart * size, count * size));
    }

    public void SetIndexBufferData<T>(
        ReadOnlySpan<T> data, int dataStart, int meshStart, int count, MeshUpdateFlags flags = MeshUpdateFlags.Default) where T : unmanaged
    {
        RequireReadable();
        // Only the size has to match, so int serves as well as uint for 32-bit indices.
        if (Unsafe.SizeOf<T>() != IndexSize)
            throw new ArgumentException($"Mesh '{name}' has {_indexFormat} indices, not elements of {Unsafe.SizeOf<T>()} bytes");
        CheckRange("source", dataStart, count, data.Length);
        CheckRange("index", meshStart, count, _indices.Length / IndexSize);
        var bytes = MemoryMarshal.AsBytes(data.Slice(dataStart, count));
        // Runs on the source bytes before the copy, so a bad index leaves the buffer untouched. A
        // caller who knows the indices are good can skip the pass with the flag.
        if ((flags & MeshUpdateFlags.DontValidateIndices) == 0) Validate(bytes, vertexCount);
        bytes.CopyTo(_indices.Change(meshStart * IndexSize, count * IndexSize));
    }

    /// <summary>A view of the mesh for reading; dispose it when done.</summary>
    public MeshDataArray AcquireReadOnlyData()
    {
        RequireReadable();
        return new MeshDataArray(this);
    }

    void Validate(ReadOnlySpan<byte> bytes, int limit)
    {
        for (int at = 0; at < bytes.Length; at += IndexSize)
        {
            // Read without a sign, so a -1 in 32-bit data counts as 4294967295 and is refused;
            // comparing uint with int is done in long.
            uint index = IndexSize == 2 ? MemoryMarshal.Read<ushort>(bytes[at..]) : MemoryMarshal.Read<uint>(bytes[at..]);
            if (index >= limit) throw new ArgumentException($"Index {index} lies beyond the {vertexCount} vertices of mesh '{name}'");
        }
    }

    void CheckRange(string what, int start, int count, int length)
    {
        // Subtracts instead of adding, because start + count could overflow. A count larger than
        // the length makes the right side negative, which refuses even start 0. A count of 0 at
        // the very end is allowed.
        if (start < 0 || count < 0 || start > length - count)
            throw new ArgumentOutOfRangeException(nameof(start), $"Mesh '{name}': {count} elements from {start} on do not fit the {what} range of {length}");
    }

    /// <summary>
    /// Bytes per index; ranges are kept in indices and multiplied by this to address the buffer.
    /// </summary>
    int IndexSize => _indexFormat == IndexFormat.UInt16 ? 2 : 4;

    /// <summary>A change takes the indices away.</summary>
    public IndexFormat indexFormat
    {
        get => _indexFormat;
        // Setting the format it already has does nothing, so the indices survive.
        set { if (value != _indexFormat) SetIndexBufferParams(0, value); }
    }

    /// <summary>An index out of range throws and changes nothing.</summary>
    public void SetIndices(ReadOnlySpan<int> indices, MeshTopology topology, int subMesh, bool calculateBounds = true, int baseVertex = 0)
    {
        // Indices are relative to the base vertex: 24 vertices with a base of 20 allow 0 to 3. Max
        // keeps a negative difference from turning into a huge uint.
        uint limit = (uint)Math.Max(0, vertexCount - baseVertex);
        bool narrow = _indexFormat == IndexFormat.UInt16;
        // A pass of its own, before ReplaceIndices moves anything. Negative indices fail the first
        // test as huge uints; the second keeps the cast to ushort from dropping bits.
        foreach (int index in indices)
            if ((uint)index >= limit || (narrow && index > ushort.MaxValue)) throw RefuseIndex(index, subMesh);
        var target = ReplaceIndices(indices.Length, topology, subMesh, baseVertex);
        // Narrow indices are converted one by one; wide ones have the same 4 bytes as int and are
        // copied whole.
        if (narrow)
            for (int i = 0; i < indices.Length; i++) MemoryMarshal.Cast<byte, ushort>(target)[i] = (ushort)indices[i];
        else MemoryMarshal.AsBytes(indices).CopyTo(target);
        if (calculateBounds) RecalculateBounds();
    }

    public void SetIndices(ReadOnlySpan<ushort> indices, MeshTopology topology, int subMesh, bool calculateBounds = true, int baseVertex = 0)
    {
        // Needs no Max as in the int overload: the comparison is done in int, so a negative limit
        // refuses any index.
        int limit = vertexCount - baseVertex;
        foreach (ushort index in indices)
            if (index >= limit) throw RefuseIndex(index, subMesh);
        var target = ReplaceIndices(indices.Length, topology, subMesh, baseVertex);
        if (_indexFormat == IndexFormat.UInt16) MemoryMarshal.AsBytes(indices).CopyTo(target);
        else
            for (int i = 0; i < indices.Length; i++) MemoryMarshal.Cast<byte, int>(target)[i] = indices[i];
        if (calculateBounds) RecalculateBounds();
    }

    public int[] GetIndices(int subMesh)
    {
        RequireReadable();
        var range = GetSubMesh(subMesh);
        // Returns before the slice, so the start of an empty range does not matter.
        if (range.indexCount == 0) return [];
        var indices = new int[range.indexCount];
        var bytes = _indices.Data.Slice(range.indexStart * IndexSize, range.indexCount * IndexSize);
        bool narrow = _indexFormat == IndexFormat.UInt16;
        // Adds the base vertex, so the values count from the mesh's first vertex. Handing them
        // back to SetIndices calls for a base of 0, or it would be added twice.
        for (int i = 0; i < indices.Length; i++)
            indices[i] = range.baseVertex + (narrow ? MemoryMarshal.Cast<byte, ushort>(bytes)[i] : MemoryMarshal.Cast<byte, int>(bytes)[i]);
        return indices;
    }

    /// <summary>Room for the new indices of one sub-mesh; those of the others move along.</summary>
    Span<byte> ReplaceIndices(int count, MeshTopology topology, int subMesh, int baseVertex)
    {
        RequireReadable();
        var range = GetSubMesh(subMesh);
        // An empty range is placed at the end of the buffer, so filling it pushes no indices
        // aside.
        if (range.indexCount == 0) range.indexStart = _indices.Length / IndexSize;
        // oldEnd is in bytes, moved in indices, and moved is negative when the range shrinks.
        int size = IndexSize, oldEnd = (range.indexStart + range.indexCount) * size, moved = count - range.indexCount;
        if (moved != 0)
        {
            int tail = _indices.Length - oldEnd;
            // The buffer grows before the tail is moved and shrinks afterwards, so the tail has
            // room in both cases.
            if (moved > 0) _indices.Resize(_indices.Length + moved * size);
            var all = _indices.Change(range.indexStart * size, _indices.Length - range.indexStart * size);
            int from = range.indexCount * size;
            // Source and target may overlap, which CopyTo handles. With 16-bit indices and ranges
            // of 6 at 0, 6 and 12, cutting the middle one to 3 moves 12 bytes from byte 24 to 18;
            // the buffer then shrinks from 36 to 30 bytes.
            all.Slice(from, tail).CopyTo(all[(count * size)..]);
            if (moved < 0) _indices.Resize(_indices.Length + moved * size);
            // Ranges from the old end on follow the tail, empty ones included: in that example the
            // third start goes from 12 to 9. Ranges before it stay put.
            for (int i = 0; i < _subMeshes.Count; i++)
                if (i != subMesh && _subMeshes[i].indexStart * size >= oldEnd)
                    _subMeshes[i] = _subMeshes[i] with { indexStart = _subMeshes[i].indexStart + moved };
        }
        _subMeshes[subMesh] = new SubMeshDescriptor(range.indexStart, count, topology) { baseVertex = baseVertex, vertexCount = vertexCount, bounds = _bounds };
        // Taken after the last resize, and covers just this sub-mesh; the caller has to fill it
        // whole.
        return _indices.Change(range.indexStart * size, count * size);
    }

    ArgumentException RefuseIndex(int index, int subMesh) =>
        new($"Index {index} of sub-mesh {subMesh} does not fit the {vertexCount} vertices and {_indexFormat} indices of mesh '{name}'");

    /// <summary>From the mesh's space to each bone's, in the pose the mesh was made in.</summary>
    public Matrix4x4[] bindposes
    {
        get => (Matrix4x4[])_bindposes.Clone();
        // Boxes depend on the bind poses too, as their number sets the length of the array, so the
        // old measurement is marked as out of date.
        set => (_bindposes, _boxesVersion) = ((Matrix4x4[])value.Clone(), 0);
    }

    internal ReadOnlySpan<Matrix4x4> BindPoses => _bindposes;

    /// <summary>See <see cref="Engine.BoneBoxes"/>; measured at the first use after a change, and before the vertices are dropped.</summary>
    internal Bounds?[] BoneBoxes
    {
        get
        {
            // Once the mesh is no longer readable the last boxes are returned, since measuring
            // needs the vertices and weights. The class name is qualified because this property
            // hides it.
            if (isReadable && _boxesVersion != Version) (_boneBoxes, _boxesVersion) = (Engine.BoneBoxes.Measure(this), Version);
            return _boneBoxes;
        }
    }

    public BoneWeight[] boneWeights
    {
        get
        {
            RequireReadable();
            int bones = IndexOf(VertexAttribute.BlendIndices), weights = IndexOf(VertexAttribute.BlendWeight);
            // Both attributes are needed; with one missing the mesh counts as having no weights.
            if (bones < 0 || weights < 0) return [];
            var values = new BoneWeight[vertexCount];
            for (int i = 0; i < values.Length; i++)
            {
                // Bone numbers come back as floats, which hold 0 to 255 exactly, so the casts to
                // int lose nothing.
                var bone = VertexFormat.Read(_layout[bones], VertexBytes(bones, i));
                var weight = VertexFormat.Read(_layout[weights], VertexBytes(weights, i));
                values[i] = new BoneWeight
                {
                    boneIndex0 = (int)bone.x, boneIndex1 = (int)bone.y, boneIndex2 = (int)bone.z, boneIndex3 = (int)bone.w,
                    weight0 = weight.x, weight1 = weight.y, weight2 = weight.z, weight3 = weight.w,
                };
            }
            return values;
        }
        set
        {
            // Packs four bones into one uint, the first in the lowest byte: 2 and 5 give 2 + 5 *
            // 256 = 1282. The whole array is converted before SetArray runs, so a refused bone
            // changes nothing.
            SetArray<uint>(VertexAttribute.BlendIndices, VertexAttributeFormat.UInt8, 4, Array.ConvertAll(value, w =>
                ToByte(w.boneIndex0, w.weight0) | ToByte(w.boneIndex1, w.weight1) << 8
                | ToByte(w.boneIndex2, w.weight2) << 16 | ToByte(w.boneIndex3, w.weight3) << 24));
            // The weights are stored as given; they are not scaled to a sum of 1.
            SetArray<Vector4>(VertexAttribute.BlendWeight, VertexAttributeFormat.Float32, 4,
                Array.ConvertAll(value, w => new Vector4(w.weight0, w.weight1, w.weight2, w.weight3)));
        }
    }

    /// <summary>Any number may stand where the weight is 0.</summary>
    uint ToByte(int bone, float weight)
    {
        // An unused slot is stored as bone 0, so a leftover number such as -1 is not refused.
        if (weight == 0) return 0;
        // The cast turns negative bones into huge numbers. MostBones may not exceed 256, or a bone
        // would run into the next one's byte.
        if ((uint)bone < SkinnedMeshRenderer.MostBones) return (uint)bone;
        throw new ArgumentException($"Mesh '{name}' has vertices on bone {bone}; there is room for {SkinnedMeshRenderer.MostBones} bones");
    }
}
