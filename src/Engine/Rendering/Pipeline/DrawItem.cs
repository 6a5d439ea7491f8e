namespace Engine;

/// <summary>One range of vertices to be drawn with one material.</summary>
struct DrawItem
{
    internal Renderer? Renderer;
    internal int Slot;
    internal Material Material;
    internal Shader Shader;
    /// <summary>Stands in for the material's main texture.</summary>
    internal Texture? MainTexture;
    internal Matrix4x4 Matrix;
    internal Vector4 LightmapScaleOffset;
    internal int VertexInput;
    internal DrawRange Range;
    internal short Lightmap, Lights;
    internal RendererFeatures Features;
    internal bool Mirrored;
    /// <summary>Indices are copied in draw order, so that neighbours can be drawn at once.</summary>
    internal bool IsWritten;
    internal int BoneOffset;
    /// <summary>-1 draws all passes.</summary>
    internal int OnlyPass;

    /// <summary>Whether both can share one draw call, apart from their ranges and places.</summary>
    internal readonly bool Matches(in DrawItem other) =>
        ReferenceEquals(Material, other.Material) && VertexInput == other.VertexInput && ReferenceEquals(MainTexture, other.MainTexture)
        && Lights == other.Lights && Lightmap == other.Lightmap && Mirrored == other.Mirrored
        && Range.Topology == other.Range.Topology && OnlyPass == other.OnlyPass && Features == other.Features && (Features & RendererFeatures.Skinned) == 0;
}
