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
        foreach (Canvas canvas in Canvas.Enabled)
        {
            if (canvas.Around is not null) continue;
            foreach (Graphic graphic in GraphicRegistry.Find(canvas)) graphic.Rebuild();
        }
        FontAtlas.UploadAll();
    }
}
