using System;

namespace Engine;

/// <summary>Hands the vertices of a canvas to the renderer.</summary>
public sealed partial class CanvasRenderer : DynamicRenderer
{
    Canvas Canvas => GetComponent<Canvas>()!;

    private protected override Bounds OwnBounds
    {
        get
        {
            Rect rect = ((RectTransform)transform).rect;
            return new Bounds(new Vector3(rect.x + rect.width / 2, rect.y + rect.height / 2, 0), new Vector3(rect.width, rect.height, 0));
        }
    }

    internal override bool IsSeenBy(Camera camera)
    {
        Canvas root = Canvas.rootCanvas;
        return !root.isOverlay && (root.renderMode == CanvasRenderMode.World || ReferenceEquals(root.worldCamera, camera));
    }

    protected internal override void WriteGeometry(Camera camera, GeometryWriter writer)
    {
        var last = new QuadRun();
        foreach (Graphic graphic in GraphicRegistry.Find(Canvas)) Write(graphic, writer, ref last);
    }

    static void Write(Graphic graphic, GeometryWriter writer, ref QuadRun last)
    {
        QuadList quads = graphic.Quads;
        Matrix4x4 pose = graphic.transform.localToWorldMatrix;
        Rect? cut = graphic.Mask is { } mask ? mask.In(pose.inverse) : null;
        Vector3 normal = pose.MultiplyVector(Vector3.back).normalized;
        for (int run = 0; run < quads.RunCount; run++)
        {
            QuadRun next = quads.GetRun(run, out ReadOnlySpan<GeometryVertex> source);
            if (source.IsEmpty) continue;
            // What shares material and texture with its neighbour is drawn together with it.
            if (!ReferenceEquals(next.Material, last.Material) || !ReferenceEquals(next.Texture, last.Texture)) writer.Begin(next.Material, next.Texture);
            last = next;
            Span<GeometryVertex> target = writer.AddQuads(source.Length / 4);
            source.CopyTo(target);
            if (cut is { } box) QuadCut.Apply(target, box);
            foreach (ref GeometryVertex vertex in target) (vertex.position, vertex.normal) = (pose.MultiplyPoint3x4(vertex.position), normal);
        }
    }
}
