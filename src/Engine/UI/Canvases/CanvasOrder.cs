using System.Collections.Generic;

namespace Engine;

/// <summary>Which canvas lies above which. Whoever draws them asks here, and whoever looks for what the pointer meets.</summary>
static class CanvasOrder
{
    static readonly List<(SortKey Key, Canvas Canvas)> s_seen = [];

    /// <summary>Those over the finished picture, the lowest first: by layer, by order in it, then by the time at which they were switched on.</summary>
    internal static void FindOverlays(List<Canvas> found)
    {
        found.Clear();
        foreach (Canvas canvas in Canvas.Enabled)
        {
            if (!canvas.isOverlay || canvas.Around is not null) continue;
            int place = found.Count;
            while (place > 0 && IsAbove(found[place - 1], canvas)) place--;
            found.Insert(place, canvas);
        }
    }

    /// <summary>Those that the camera draws, the lowest first: by the key with which its picture sorts them.</summary>
    internal static void Find(Camera camera, List<Canvas> found)
    {
        found.Clear();
        Picture picture = Picture.Take();
        picture.SetView(camera.worldToCameraMatrix, camera.projectionMatrix, camera.transform.position, null);
        foreach (Canvas canvas in Canvas.Enabled)
        {
            CanvasRenderer renderer = canvas.Renderer;
            if (!renderer.TakesPart || (camera.cullingMask >> canvas.gameObject.layer & 1) == 0 || !renderer.IsSeenBy(camera)) continue;
            s_seen.Add((renderer.KeyOf(0, picture.DistanceTo(renderer.bounds.center)), canvas));
        }
        picture.Return();
        // No two keys are equal: each ends with the number of its renderer.
        s_seen.Sort(static (a, b) => a.Key.CompareTo(b.Key));
        foreach ((_, Canvas canvas) in s_seen) found.Add(canvas);
        s_seen.Clear();
    }

    static bool IsAbove(Canvas canvas, Canvas other)
    {
        int layer = SortingLayer.ValueOf(canvas.sortingLayerID), otherLayer = SortingLayer.ValueOf(other.sortingLayerID);
        return layer != otherLayer ? layer > otherLayer : canvas.sortingOrder > other.sortingOrder;
    }
}
