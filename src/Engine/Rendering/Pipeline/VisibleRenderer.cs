namespace Engine;

/// <summary>A renderer in view with its place at the moment of culling.</summary>
struct VisibleRenderer
{
    internal Renderer Renderer;
    internal Matrix4x4 Matrix;
    internal Bounds Bounds;
    internal int Layer;
}
