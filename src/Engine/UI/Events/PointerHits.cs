using System.Collections.Generic;

namespace Engine;

/// <summary>Looks up which graphics lie under a point of the window.</summary>
static class PointerHits
{
    internal static void Find(Vector2 point, List<GameObject> hits)
    {
        // Overlays lie over everything else, and of two the one with the higher order.
        List<Canvas> canvases = Scratch<Canvas>.Rent();
        canvases.AddRange(Canvas.Enabled);
        canvases.Reverse();
        canvases.Sort(static (a, b) => a.isOverlay != b.isOverlay ? b.isOverlay.CompareTo(a.isOverlay) : b.sortingOrder.CompareTo(a.sortingOrder));
        foreach (Canvas canvas in canvases)
        {
            List<Graphic> graphics = GraphicRegistry.Find(canvas);
            for (int i = graphics.Count - 1; i >= 0; i--)
            {
                if (graphics[i].raycastTarget && IsHit(graphics[i], canvas, point)) hits.Add(graphics[i].gameObject);
            }
        }
        Scratch<Canvas>.Return(canvases);
    }

    static bool IsHit(Graphic graphic, Canvas canvas, Vector2 point)
    {
        if (!TryFindPoint(graphic.rectTransform, canvas, point, out Vector2 local) || !graphic.rectTransform.rect.Contains(local)) return false;
        return graphic.Mask is not { } mask || mask.In(graphic.transform.worldToLocalMatrix).Contains(local);
    }

    /// <summary>The point in the graphic's own plane; false when the camera does not see it there.</summary>
    static bool TryFindPoint(RectTransform place, Canvas canvas, Vector2 point, out Vector2 local)
    {
        Vector3 world = new(point.x, point.y, 0);
        if (!canvas.isOverlay)
        {
            Camera? camera = canvas.rootCanvas.worldCamera != null ? canvas.rootCanvas.worldCamera : Camera.main;
            local = default;
            if (camera == null) return false;
            Vector3 near = camera.ScreenToWorldPoint(new Vector3(point.x, point.y, 1)), far = camera.ScreenToWorldPoint(new Vector3(point.x, point.y, 2));
            Vector3 way = far - near, facing = place.forward;
            float along = Vector3.Dot(way, facing);
            if (along == 0) return false;
            world = near + way * (Vector3.Dot(place.position - near, facing) / along);
            if (Vector3.Dot(world - camera.transform.position, camera.transform.forward) <= 0) return false;
        }
        Vector3 inside = place.InverseTransformPoint(world);
        local = new Vector2(inside.x, inside.y);
        return true;
    }
}
