namespace Engine;

public sealed partial class MeshRenderer : Renderer
{
    /// <summary>A mesh whose vertex data replaces that of the drawn mesh where both have it.</summary>
    public Mesh? additionalVertexStreams { get; set; }
}
