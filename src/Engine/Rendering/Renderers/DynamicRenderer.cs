namespace Engine;

/// <summary>A renderer without a mesh of its own: it writes its vertices for each camera that sees its bounds.</summary>
public abstract partial class DynamicRenderer : Renderer
{
    /// <summary>
    /// Called once per picture on the main thread. Vertices are in the world unless the writer is given a matrix.
    /// </summary>
    protected internal abstract void WriteGeometry(Camera camera, GeometryWriter writer);
}
