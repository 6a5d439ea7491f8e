namespace Engine.Desktop;

/// <summary>What belongs to one target: with several samples it is drawn into buffers of its own and joined into the texture.</summary>
sealed record RenderTarget(TargetShape Shape, uint Framebuffer, uint Texture)
{
    /// <summary>The framebuffer with the texture; the same one without multisampling.</summary>
    internal uint Resolved { get; init; }
    internal uint ColorBuffer { get; init; }
    internal uint DepthBuffer { get; init; }
}
