/*
 * Run empties one shared quad list, has the OnGUI callbacks fill it through GUI.Label and Add,
 * then hands Write to the overlay, which passes the quads on run by run. Positions stay in
 * interface units until Write multiplies them by Screen.scale. A label added before RunGui starts
 * is lost, because Run clears the list first.
 */
using System;

namespace Engine;

/// <summary>The pass of OnGUI after the cameras: what it draws lies over everything else.</summary>
static class ImmediateGui
{
    static readonly QuadList s_quads = new();
    static readonly Action<GeometryWriter> s_write = Write;

    internal static void Run()
    {
        s_quads.Clear();
        (GUI.color, GUI.enabled) = (Color.white, true);
        LifeCycle.RunGui();
        if (s_quads.RunCount == 0) return;
        FontAtlas.UploadAll();
        UiOverlay.Draw(s_write);
    }

    internal static void Add(Rect place, string text, GUIStyle style)
    {
        if (string.IsNullOrEmpty(text)) return;
        Font? font = style.font != null ? style.font : BuiltinFont.Get();
        if (font == null) return;
        Color color = style.textColor * GUI.color;
        if (!GUI.enabled) color.a /= 2;
        TextLayout.Shared.Arrange(text, font, new TextStyle(color, style.fontSize, false, false), place.width, hasMarks: true, density: Screen.scale);
        // GUI counts y down from the top, the layout up from the bottom: in a window 600 units
        // high, y 10 with height 20 becomes 570.
        place.y = Screen.height / Screen.scale - place.y - place.height;
        TextLayout.Shared.Write(s_quads, font, place, style.alignment, cut: false);
    }

    static void Write(GeometryWriter writer)
    {
        writer.Open(new VisibleRenderer { Matrix = Matrix4x4.identity });
        for (int run = 0; run < s_quads.RunCount; run++)
        {
            QuadRun next = s_quads.GetRun(run, out ReadOnlySpan<GeometryVertex> vertices);
            if (vertices.IsEmpty) continue;
            writer.Begin(next.Material, next.Texture);
            Span<GeometryVertex> target = writer.AddQuads(vertices.Length / 4);
            vertices.CopyTo(target);
            foreach (ref GeometryVertex vertex in target) vertex.position *= Screen.scale;
        }
        writer.Finish();
    }
}
