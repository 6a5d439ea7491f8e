using System;

namespace Engine;

/// <summary>Hands the vertices of a canvas, and of those inside it, to the renderer.</summary>
[Requires(typeof(RectTransform))]
public sealed class CanvasRenderer : DynamicRenderer
{
    /// <summary>The render queue of transparent things.</summary>
    const int Queue = 3000;

    static readonly MaskCut s_mask = new();

    /// <summary>Null when it was destroyed: then nothing is drawn.</summary>
    Canvas? Canvas => GetComponent<Canvas>();

    private protected override Bounds OwnBounds
    {
        get
        {
            Rect rect = ((RectTransform)transform).rect;
            return new Bounds(rect.center, rect.size);
        }
    }

    /// <summary>The box holds also what lies beside the canvas, but keeps its middle: from there the distance counts.</summary>
    private protected override void FindPlace(out Matrix4x4 matrix, out Bounds world)
    {
        base.FindPlace(out matrix, out world);
        if (Canvas is not { isOverlay: false } canvas) return;
        foreach (Graphic graphic in GraphicRegistry.Find(canvas))
        {
            Rect area = graphic.Quads.Area;
            Bounds box = Place(graphic.transform.localToWorldMatrix, new Bounds(area.center, area.size));
            Vector3 away = box.center - world.center;
            world.extents = Vector3.Max(world.extents, new Vector3(MathF.Abs(away.x), MathF.Abs(away.y), MathF.Abs(away.z)) + box.extents);
        }
    }

    internal override bool IsSeenBy(Camera camera)
    {
        if (Canvas is not { Around: null } canvas) return false;
        Canvas root = canvas.rootCanvas;
        return !root.isOverlay && (root.renderMode == CanvasRenderMode.World || ReferenceEquals(root.worldCamera, camera));
    }

    /// <summary>The place among all that a camera draws: one for the whole canvas, on which things keep their order whatever they are drawn with.</summary>
    internal SortKey KeyOf(int item, float distance) => SortKey.Of(item, Queue, SortingLayer.ValueOf(sortingLayerID), sortingOrder, distance, instanceId, 0, 0);

    /// <param name="camera">Null for an overlay.</param>
    protected internal override void WriteGeometry(Camera? camera, GeometryWriter writer)
    {
        var last = new QuadRun();
        RectMask? mask = null;
        foreach (Graphic graphic in GraphicRegistry.Find(Canvas!))
        {
            if (graphic.Mask is not null && !ReferenceEquals(graphic.Mask, mask)) s_mask.Take(mask = graphic.Mask);
            Write(graphic, camera is null ? graphic.FindPoseInWindow() : graphic.transform.localToWorldMatrix, writer, ref last);
        }
    }

    static void Write(Graphic graphic, in Matrix4x4 pose, GeometryWriter writer, ref QuadRun last)
    {
        QuadList quads = graphic.Quads;
        Vector3 normal = graphic.transform.rotation * Vector3.back;
        for (int run = 0; run < quads.RunCount; run++)
        {
            QuadRun next = quads.GetRun(run, out ReadOnlySpan<GeometryVertex> source);
            if (source.IsEmpty) continue;
            // What shares material and texture with its neighbour is drawn together with it.
            if (!ReferenceEquals(next.Material, last.Material) || !ReferenceEquals(next.Texture, last.Texture)) writer.Begin(next.Material, next.Texture);
            last = next;
            if (graphic.Mask is not null)
            {
                s_mask.Write(source, pose, normal, writer);
                continue;
            }
            Span<GeometryVertex> target = writer.AddQuads(source.Length / 4);
            source.CopyTo(target);
            MoveIntoWorld(target, pose, normal);
        }
    }

    internal static void MoveIntoWorld(Span<GeometryVertex> vertices, in Matrix4x4 pose, Vector3 normal)
    {
        foreach (ref GeometryVertex vertex in vertices) (vertex.position, vertex.normal) = (pose.MultiplyPoint3x4(vertex.position), normal);
    }
}
