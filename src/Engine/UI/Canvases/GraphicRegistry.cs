using System.Collections.Generic;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>The graphics of every canvas, in the order in which they are drawn. Those of a canvas inside another one are among that one's, too.</summary>
public static class GraphicRegistry
{
    static readonly Dictionary<Canvas, List<Graphic>> s_graphics = [];
    static int s_version, s_knownVersion = -1, s_knownOrder = -1;

    /// <summary>Canvases that are destroyed as a whole: their graphics need not be taken out of the lists one by one.</summary>
    public static HashSet<Canvas> canvasWillBeDestroyList { get; set; } = [];

    /// <summary>Valid until a graphic comes, goes or moves.</summary>
    public static IReadOnlyList<Graphic> GetGraphics(Canvas canvas) => Find(canvas);

    /// <summary>Forgets what the canvas draws, until one of its graphics is switched on again.</summary>
    public static void UnregisterAll(Canvas canvas)
    {
        Refresh();
        if (!s_graphics.TryGetValue(canvas, out var graphics) || graphics.Count == 0) return;
        // The lists of the canvases around this one have the same graphics.
        for (Canvas? above = canvas.Around; above is not null; above = above.Around)
        {
            List<Graphic> all = Find(above);
            int first = all.IndexOf(graphics[0]);
            if (first >= 0) all.RemoveRange(first, graphics.Count);
        }
        graphics.Clear();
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
        return ListOf(canvas);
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
            if (canvas.Around is null) Collect(canvas.transform, null, ListOf(canvas));
        }
    }

    /// <summary>Parents before children, so that children lie on top.</summary>
    static void Collect(Transform at, RectMask? mask, List<Graphic> graphics)
    {
        if (!at.gameObject.activeSelf) return;
        int first = graphics.Count;
        Canvas? inner = null;
        foreach (Component component in at.gameObject.Components)
        {
            if (!component.TakesPart) continue;
            if (component is Canvas canvas) inner = canvas;
            else if (component is RectMask own) (own.Outer, mask) = (mask, own);
            else if (component is Graphic graphic)
            {
                graphic.Mask = mask;
                graphics.Add(graphic);
            }
        }
        foreach (Transform child in at.Children) Collect(child, mask, graphics);
        if (inner is not null && ListOf(inner) is var among && !ReferenceEquals(among, graphics)) among.AddRange(CollectionsMarshal.AsSpan(graphics)[first..]);
    }

    static List<Graphic> ListOf(Canvas canvas) => s_graphics.TryGetValue(canvas, out var graphics) ? graphics : s_graphics[canvas] = [];
}
