using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>Vertices, indices and the ranges drawn with one material each. Everything handed in is copied.</summary>
public sealed class Mesh : EngineObject
{
    readonly MeshVertices _vertices;
    readonly MeshIndices _indices;
    Bounds _bounds;
    bool _dynamic;

    Matrix4x4[] _bindposes = [];
    Bounds?[] _boneBoxes = [];
    int _boxesVersion;

    /// <summary>The device's vertex inputs by the mesh whose attributes stand in for this one's, as of its generation; null for its own.</summary>
    readonly List<(Mesh? Extra, int Generation, DeviceMemory Input)> _inputs = [];
    /// <summary>Another number when the device's buffers are replaced: inputs of other meshes may still read the old ones.</summary>
    int _generation;

    public Mesh() => (_vertices, _indices) = (new MeshVertices(this), new MeshIndices(this));

    public int vertexCount => _vertices.Count;
    public bool isReadable { get; private set; } = true;

    internal MeshVertices Vertices => _vertices;
    internal MeshIndices Indices => _indices;

    /// <summary>For those who keep a copy of what they have read: another number whenever vertices or indices have changed.</summary>
    internal int Version => Math.Max(_indices.Buffer.Version, _vertices.Version);

    /// <summary>Set by hand it stays until something recalculates it.</summary>
    public Bounds bounds
    {
        get => _bounds;
        set => _bounds = value;
    }

    public void RecalculateBounds() => _bounds = _vertices.BoundsOf(0, vertexCount);

    /// <summary>Says that the mesh changes often.</summary>
    public void MarkDynamic() => _dynamic = true;

    /// <summary>Kept for callers that write with all notices off: renderers look at the mesh in every picture anyway.</summary>
    public void MarkModified() { }

    /// <summary>Takes vertices and indices away; the declared layout stays when asked for.</summary>
    public void Clear(bool keepVertexLayout = true)
    {
        isReadable = true;
        if (!keepVertexLayout) _vertices.SetLayout([]);
        _vertices.Resize(0);
        _indices.Clear();
        _bounds = default;
    }

    internal override EngineObject? Duplicate() => isReadable ? PackedMesh.Copy(this) : null;

    public Vector3[] vertices { get => GetArray(VertexAttribute.Position, v => (Vector3)v); set => SetVertices(value); }
    public Vector3[] normals { get => GetArray(VertexAttribute.Normal, v => (Vector3)v); set => SetNormals(value); }
    public Color[] colors { get => GetArray(VertexAttribute.Color, v => new Color(v.x, v.y, v.z, v.w)); set => SetColors(value); }
    public Vector2[] uv { get => GetArray(VertexAttribute.TexCoord0, v => new Vector2(v.x, v.y)); set => SetUVs(0, value); }
    public Vector2[] uv2 { get => GetArray(VertexAttribute.TexCoord1, v => new Vector2(v.x, v.y)); set => SetUVs(1, value); }

    /// <summary>Another number of vertices than before resizes all attributes.</summary>
    public void SetVertices(ReadOnlySpan<Vector3> values, MeshUpdateFlags flags = MeshUpdateFlags.Default)
    {
        RequireReadable();
        if (values.Length != vertexCount) _vertices.Resize(values.Length);
        _vertices.Set(VertexAttribute.Position, VertexAttributeFormat.Float32, 3, values);
        if ((flags & MeshUpdateFlags.DontRecalculateBounds) == 0) RecalculateBounds();
    }

    public void SetNormals(ReadOnlySpan<Vector3> values, MeshUpdateFlags flags = MeshUpdateFlags.Default) =>
        SetArray(VertexAttribute.Normal, VertexAttributeFormat.Float32, 3, values);

    public void SetColors(ReadOnlySpan<Color> values, MeshUpdateFlags flags = MeshUpdateFlags.Default) =>
        SetArray(VertexAttribute.Color, VertexAttributeFormat.Float32, 4, values);

    public void SetColors(ReadOnlySpan<Color32> values, MeshUpdateFlags flags = MeshUpdateFlags.Default) =>
        SetArray(VertexAttribute.Color, VertexAttributeFormat.UNorm8, 4, values);

    public void SetUVs(int channel, ReadOnlySpan<Vector2> values, MeshUpdateFlags flags = MeshUpdateFlags.Default) =>
        SetArray(VertexAttribute.TexCoord0 + channel, VertexAttributeFormat.Float32, 2, values);

    /// <summary>Declares the interleaved layout; the vertices start as zeros.</summary>
    public void SetVertexBufferParams(int vertexCount, params ReadOnlySpan<VertexAttributeDescriptor> attributes)
    {
        RequireReadable();
        if (!attributes.SequenceEqual(_vertices.Layout)) _vertices.SetLayout(attributes);
        _vertices.Clear(vertexCount);
    }

    /// <summary>
    /// Writes <paramref name="count"/> elements from <paramref name="dataStart"/> on to the vertices from
    /// <paramref name="meshStart"/> on; a write out of range throws and changes nothing.
    /// </summary>
    public void SetVertexBufferData<T>(
        ReadOnlySpan<T> data, int dataStart, int meshStart, int count, int stream = 0, MeshUpdateFlags flags = MeshUpdateFlags.Default) where T : unmanaged
    {
        CheckRange("source", dataStart, count, data.Length);
        data.Slice(dataStart, count).CopyTo(ChangeVertexBufferData<T>(meshStart, count, stream));
        if ((flags & MeshUpdateFlags.DontRecalculateBounds) == 0) RecalculateBounds();
    }

    /// <summary>The vertices themselves, for a caller that writes all of these at once.</summary>
    public Span<T> ChangeVertexBufferData<T>(int meshStart, int count, int stream = 0) where T : unmanaged
    {
        RequireReadable();
        return _vertices.Change<T>(meshStart, count, stream);
    }

    /// <summary>A change takes the indices away.</summary>
    public IndexFormat indexFormat
    {
        get => _indices.Format;
        set { if (value != _indices.Format) SetIndexBufferParams(0, value); }
    }

    public int subMeshCount { get => _indices.SubMeshes.Count; set => _indices.SetSubMeshCount(value); }

    public SubMeshDescriptor GetSubMesh(int index) => _indices.GetSubMesh(index);

    public void SetSubMesh(int index, SubMeshDescriptor descriptor, MeshUpdateFlags flags = MeshUpdateFlags.Default)
    {
        GetSubMesh(index);
        if (isReadable) CheckRange("sub-mesh", descriptor.indexStart, descriptor.indexCount, _indices.Count);
        if (isReadable && (flags & MeshUpdateFlags.DontRecalculateBounds) == 0 && descriptor.firstVertex + descriptor.vertexCount <= vertexCount)
        {
            descriptor.bounds = _vertices.BoundsOf(descriptor.firstVertex, descriptor.vertexCount);
            RecalculateBounds();
        }
        _indices.SubMeshes[index] = descriptor;
    }

    /// <summary>An index out of range throws and changes nothing.</summary>
    public void SetIndices(ReadOnlySpan<int> indices, MeshTopology topology, int subMesh, bool calculateBounds = true, int baseVertex = 0)
    {
        RequireReadable();
        _indices.Set(indices, topology, subMesh, baseVertex);
        if (calculateBounds) RecalculateBounds();
    }

    public void SetIndices(ReadOnlySpan<ushort> indices, MeshTopology topology, int subMesh, bool calculateBounds = true, int baseVertex = 0)
    {
        RequireReadable();
        _indices.Set(indices, topology, subMesh, baseVertex);
        if (calculateBounds) RecalculateBounds();
    }

    public int[] GetIndices(int subMesh)
    {
        RequireReadable();
        return _indices.Get(subMesh);
    }

    public void SetIndexBufferParams(int indexCount, IndexFormat format)
    {
        RequireReadable();
        _indices.Clear(indexCount, format);
    }

    public void SetIndexBufferData<T>(
        ReadOnlySpan<T> data, int dataStart, int meshStart, int count, MeshUpdateFlags flags = MeshUpdateFlags.Default) where T : unmanaged
    {
        RequireReadable();
        CheckRange("source", dataStart, count, data.Length);
        _indices.Write(data.Slice(dataStart, count), meshStart, validate: (flags & MeshUpdateFlags.DontValidateIndices) == 0);
    }

    /// <summary>A view of the mesh for reading; dispose it when done.</summary>
    public MeshDataArray AcquireReadOnlyData()
    {
        RequireReadable();
        return new MeshDataArray(this);
    }

    /// <summary>From the mesh's space to each bone's, in the pose the mesh was made in.</summary>
    public Matrix4x4[] bindposes
    {
        get => (Matrix4x4[])_bindposes.Clone();
        set => BindPoses = (Matrix4x4[])value.Clone();
    }

    public BoneWeight[] boneWeights
    {
        get
        {
            RequireReadable();
            if (!_vertices.Has(VertexAttribute.BlendIndices) || !_vertices.Has(VertexAttribute.BlendWeight)) return [];
            var values = new BoneWeight[vertexCount];
            for (int i = 0; i < values.Length; i++)
            {
                Vector4 bone = _vertices.Read(VertexAttribute.BlendIndices, i), weight = _vertices.Read(VertexAttribute.BlendWeight, i);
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
            SetArray<uint>(VertexAttribute.BlendIndices, VertexAttributeFormat.UInt8, 4, Array.ConvertAll(value, w =>
                ToByte(w.boneIndex0, w.weight0) | ToByte(w.boneIndex1, w.weight1) << 8
                | ToByte(w.boneIndex2, w.weight2) << 16 | ToByte(w.boneIndex3, w.weight3) << 24));
            SetArray<Vector4>(VertexAttribute.BlendWeight, VertexAttributeFormat.Float32, 4,
                Array.ConvertAll(value, w => new Vector4(w.weight0, w.weight1, w.weight2, w.weight3)));
        }
    }

    /// <summary>The mesh's own array, for the engine, which does not change it.</summary>
    internal Matrix4x4[] BindPoses
    {
        get => _bindposes;
        set => (_bindposes, _boxesVersion) = (value, 0);
    }

    /// <summary>See <see cref="Engine.BoneBoxes"/>; measured at the first use after a change, and before the vertices are dropped.</summary>
    internal Bounds?[] BoneBoxes
    {
        get
        {
            if (isReadable && _boxesVersion != Version) (_boneBoxes, _boxesVersion) = (Engine.BoneBoxes.Measure(this), Version);
            return _boneBoxes;
        }
    }

    /// <summary>Sends changes to the device now, and drops the readable copy when asked to.</summary>
    public void UploadMeshData(bool markNoLongerReadable)
    {
        if (!isReadable) return;
        Upload();
        if (!markNoLongerReadable) return;
        _ = BoneBoxes;
        isReadable = false;
        _indices.Buffer.DropData();
        _vertices.DropData();
    }

    /// <summary>The device's vertex input with all changes so far; 0 when there is nothing to draw.</summary>
    /// <param name="extra">A mesh whose attributes stand in for those of this one.</param>
    internal int RequireInput(Mesh? extra)
    {
        if (IsDestroyed || vertexCount == 0) return 0;
        if (isReadable) Upload();
        if (extra == null || extra.vertexCount != vertexCount) extra = null;
        else if (extra.isReadable) extra.Upload();
        for (int i = _inputs.Count - 1; i >= 0; i--)
        {
            var (other, generation, present) = _inputs[i];
            if (other is not null && other._generation != generation)
            {
                present.Dispose();
                _inputs.RemoveAt(i);
            }
            else if (ReferenceEquals(other, extra)) return present.Id;
        }

        VertexElement[] elements = extra == null ? _vertices.Elements : Combine(_vertices, extra._vertices);
        var input = new DeviceMemory(DeviceObject.VertexInput, Graphics.Device.CreateVertexInput(elements, _indices.Buffer.DeviceId));
        _inputs.Add((extra, extra?._generation ?? 0, input));
        return input.Id;
    }

    static VertexElement[] Combine(MeshVertices own, MeshVertices extra) =>
        [.. Array.FindAll(own.Elements, element => !extra.Has(element.Attribute)), .. extra.Elements];

    internal void ReleaseInputs()
    {
        _generation++;
        foreach (var entry in _inputs) entry.Input.Dispose();
        _inputs.Clear();
    }

    /// <summary>The device's copy; the next picture sends it anew.</summary>
    internal override void FreeMemory()
    {
        if (!isReadable) return;
        ReleaseInputs();
        _indices.Buffer.FreeMemory();
        _vertices.FreeMemory();
    }

    internal override void FreeResources()
    {
        _indices.Buffer.Dispose();
        _vertices.SetLayout([]);
    }

    internal void RequireReadable()
    {
        if (!isReadable) throw new InvalidOperationException($"Mesh '{name}' is not readable");
    }

    internal void CheckRange(string what, int start, int count, int length)
    {
        if (start < 0 || count < 0 || start > length - count)
            throw new ArgumentOutOfRangeException(nameof(start), $"Mesh '{name}': {count} elements from {start} on do not fit the {what} range of {length}");
    }

    void Upload()
    {
        _indices.Buffer.Upload(_dynamic);
        _vertices.Upload(_dynamic);
    }

    void SetArray<T>(VertexAttribute attribute, VertexAttributeFormat format, int dimension, ReadOnlySpan<T> values) where T : unmanaged
    {
        RequireReadable();
        _vertices.Set(attribute, format, dimension, values);
    }

    T[] GetArray<T>(VertexAttribute attribute, Func<Vector4, T> convert)
    {
        RequireReadable();
        if (!_vertices.Has(attribute)) return [];
        var values = new T[vertexCount];
        _vertices.Copy(attribute, values, convert);
        return values;
    }

    /// <summary>Any number may stand where the weight is 0.</summary>
    uint ToByte(int bone, float weight)
    {
        if (weight == 0) return 0;
        if ((uint)bone < SkinnedMeshRenderer.MostBones) return (uint)bone;
        throw new ArgumentException($"Mesh '{name}' has vertices on bone {bone}; there is room for {SkinnedMeshRenderer.MostBones} bones");
    }
}
