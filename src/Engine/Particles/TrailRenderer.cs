namespace Engine;

/// <summary>A band of world-space points left behind while the object moves.</summary>
public sealed partial class TrailRenderer : DynamicRenderer
{
    protected internal override void WriteGeometry(Camera camera, GeometryWriter writer) { }
}
