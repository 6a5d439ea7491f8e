using System.Collections.Generic;

namespace Engine;

/// <summary>Brings canvases to the size of what they fill, and everything on them to its place, once per frame.</summary>
static class UiLayout
{
    static int s_order = -1;

    internal static void Update()
    {
        bool isReordered = s_order != Transform.OrderVersion;
        s_order = Transform.OrderVersion;
        foreach (Canvas canvas in Canvas.Enabled) canvas.Fit(isReordered);
        // Graphics are the program's own, too: one may switch others, or whole canvases, while it is written.
        List<Graphic> graphics = Scratch<Graphic>.Rent();
        foreach (Canvas canvas in Canvas.Enabled)
        {
            if (canvas.Around is not null) continue;
            float density = canvas.Density;
            foreach (Graphic graphic in GraphicRegistry.Find(canvas))
            {
                graphic.Density = density;
                graphics.Add(graphic);
            }
        }
        foreach (Graphic graphic in graphics)
        {
            if (graphic.TakesPart) graphic.Rebuild();
        }
        Scratch<Graphic>.Return(graphics);
        FontAtlas.UploadAll();
    }
}
