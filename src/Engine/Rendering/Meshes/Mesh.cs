using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Vertices, indices and the ranges drawn with one material each. Everything handed in is copied.</summary>
public sealed partial class Mesh : EngineObject
{
    readonly List<SubMeshDescriptor> _subMeshes = [default];
    readonly MeshBuffer _indices = new(BufferKind.Indices);
    VertexAttributeDescriptor[] _layout = [];
    int[] _offsets = [];
    MeshStream[] _streams = [];
    IndexFormat _indexFormat;
    Bounds _bounds;
    bool _dynamic;

    public int vertexCount { get; private set; }
    public bool isReadable { get; private set; } = true;

    /// <summary>Set by hand it stays until something recalculates it.</summary>
    public Bounds bounds
    {
        get => _bounds;
        set => _bounds = value;
    }

    /// <summary>Says that the mesh changes often.</summary>
    public void MarkDynamic() => _dynamic = true;

    /// <summary>Kept for callers that write with all notices off: renderers look at the mesh in every picture anyway.</summary>
    public void MarkModified() { }

    /// <summary>Takes vertices and indices away; the declared layout stays when asked for.</summary>
    public void Clear(bool keepVertexLayout = true)
    {
        isReadable = true;
        vertexCount = 0;
        if (!keepVertexLayout) SetLayout([]);
        foreach (var stream in _streams) stream.Buffer.Resize(0);
        _indices.Resize(0);
        _subMeshes.Clear();
        _subMeshes.Add(default);
        _bounds = default;
    }

    public void RecalculateBounds() => _bounds = BoundsOf(0, vertexCount);

    /// <summary>Sends changes to the device now, and drops the readable copy when asked to.</summary>
    public void UploadMeshData(bool markNoLongerReadable)
    {
        if (!isReadable) return;
        Upload();
        if (!markNoLongerReadable) return;
        isReadable = false;
        _indices.DropData();
        foreach (var stream in _streams) stream.Buffer.DropData();
    }

    Bounds BoundsOf(int firstVertex, int count)
    {
        int attribute = IndexOf(VertexAttribute.Position);
        if (attribute < 0 || count <= 0) return default;
        Vector3 min = new(float.MaxValue, float.MaxValue, float.MaxValue), max = new(float.MinValue, float.MinValue, float.MinValue);
        bool plain = _layout[attribute] is { Format: VertexAttributeFormat.Float32, Dimension: 3 };
        for (int i = firstVertex; i < firstVertex + count; i++)
        {
            var bytes = VertexBytes(attribute, i);
            var position = plain ? MemoryMarshal.Read<Vector3>(bytes) : (Vector3)VertexFormat.Read(_layout[attribute], bytes);
            min = Vector3.Min(min, position);
            max = Vector3.Max(max, position);
        }
        return new Bounds((min + max) / 2, max - min);
    }

    void RequireReadable()
    {
        if (!isReadable) throw new InvalidOperationException($"Mesh '{name}' is not readable");
    }

    /// <summary>The device's copy; the next picture sends it anew.</summary>
    internal override void FreeMemory()
    {
        if (!isReadable) return;
        ReleaseInputs();
        _indices.FreeMemory();
        foreach (var stream in _streams) stream.Buffer.FreeMemory();
    }

    internal override void FreeResources()
    {
        _indices.Dispose();
        SetLayout([]);
        ReleaseInputs();
    }
}
