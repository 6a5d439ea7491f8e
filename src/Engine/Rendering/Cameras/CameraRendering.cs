namespace Engine;

/// <summary>Draws the enabled cameras, then the UI overlay.</summary>
static partial class CameraRendering
{
    internal static void RenderAll() { }
}
