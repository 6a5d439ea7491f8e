using System;

namespace Engine;

/// <summary>
/// A renderer without a mesh of its own: it writes its vertices for each camera that sees its <see cref="Renderer.bounds"/>.
/// </summary>
public abstract class DynamicRenderer : Renderer
{
    /// <summary>Called once per picture on the main thread; positions and normals are in the world.</summary>
    protected internal abstract void WriteGeometry(Camera camera, GeometryWriter writer);

    private protected override Bounds OwnBounds => default;

    internal override void Collect(Picture picture, in VisibleRenderer place)
    {
        var writer = picture.Writer;
        writer.Open(place);
        try
        {
            WriteGeometry(picture.Camera!, writer);
        }
        catch (Exception failure)
        {
            writer.Abandon();
            Failures.ReportOnce(failure, this, nameof(WriteGeometry));
        }
        writer.Finish();
    }
}
