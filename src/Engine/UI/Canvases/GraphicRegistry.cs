using System.Collections.Generic;

namespace Engine;

/// <summary>The graphics of every canvas, in the order in which they are drawn.</summary>
public static class GraphicRegistry
{
    static readonly Dictionary<Canvas, List<Graphic>> s_graphics = [];
    static int s_version, s_knownVersion = -1, s_knownOrder = -1;

    /// <summary>Canvases that go as a whole: the end of each of their graphics costs nothing.</summary>
    public static HashSet<Canvas> canvasWillBeDestroyList { get; set; } = [];

    /// <summary>Valid until a graphic comes, goes or moves.</summary>
    public static IReadOnlyList<Graphic> GetGraphics(Canvas canvas) => Find(canvas);

    /// <summary>Forgets what the canvas draws, until one of its graphics is switched on again.</summary>
    public static void UnregisterAll(Canvas canvas)
    {
        Refresh();
        if (s_graphics.TryGetValue(canvas, out var graphics)) graphics.Clear();
    }

    internal static void MarkChanged() => s_version++;

    internal static void MarkChanged(Graphic graphic)
    {
        if (canvasWillBeDestroyList.Count > 0 && graphic.canvas is { } canvas && canvasWillBeDestroyList.Contains(canvas)) return;
        s_version++;
    }

    internal static List<Graphic> Find(Canvas canvas)
    {
        Refresh();
        return s_graphics.TryGetValue(canvas, out var graphics) ? graphics : s_graphics[canvas] = [];
    }

    static void Refresh()
    {
        if (s_knownVersion == s_version && s_knownOrder == Transform.OrderVersion) return;
        (s_knownVersion, s_knownOrder) = (s_version, Transform.OrderVersion);
        foreach (var (canvas, graphics) in s_graphics)
        {
            graphics.Clear();
            if (canvas.IsDestroyed) s_graphics.Remove(canvas);
        }
        foreach (Canvas canvas in Canvas.Enabled)
        {
            if (!s_graphics.TryGetValue(canvas, out var graphics)) s_graphics.Add(canvas, graphics = []);
            Collect(canvas.transform, canvas, null, graphics);
        }
    }

    /// <summary>Parents before children, so that children lie on top.</summary>
    static void Collect(Transform at, Canvas canvas, RectMask? mask, List<Graphic> graphics)
    {
        if (!at.gameObject.activeSelf) return;
        foreach (Component component in at.gameObject.Components)
        {
            if (component is Canvas inner && inner.TakesPart && !ReferenceEquals(inner, canvas)) return;
            if (component is RectMask { TakesPart: true } own) mask = own;
            if (component is not Graphic { TakesPart: true } graphic) continue;
            (graphic.Mask, graphic.Owner) = (mask, canvas);
            graphics.Add(graphic);
        }
        foreach (Transform child in at.Children) Collect(child, canvas, mask, graphics);
    }
}
