using System;

namespace Engine;

/// <summary>Takes the vertices of dynamic renderers; its buffers are shared and reused, so spans last only until the next call.</summary>
public sealed partial class GeometryWriter
{
    internal GeometryWriter() { }

    /// <summary>What follows is drawn with this material; a texture given here stands in for the material's main one.</summary>
    public void Begin(Material? material, Texture? mainTexture = null) => throw new NotImplementedException();

    /// <summary>Room for quads of four vertices each: bottom left, top left, top right, bottom right.</summary>
    public Span<GeometryVertex> AddQuads(int count) => throw new NotImplementedException();

    /// <summary>Room for a mesh; indices count from its own first vertex, front faces clockwise.</summary>
    public void AddMesh(int vertexCount, int indexCount, out Span<GeometryVertex> vertices, out Span<int> indices) => throw new NotImplementedException();
}
