using System.IO;

namespace Engine.Tests;

/// <summary>A canvas over the window of 1280 x 720, and a font.</summary>
static class UiStage
{
    static Font? s_font;

    internal static Font Font => s_font ??= MakeFont();

    internal static Font MakeFont() => new(new FontOutline(File.ReadAllBytes("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf")));

    internal static T Add<T>(Transform parent, string name, Vector2 size, Vector2 position = default) where T : Graphic
    {
        var added = new GameObject(name).AddComponent<T>();
        added.rectTransform.SetParent(parent, false);
        (added.rectTransform.sizeDelta, added.rectTransform.anchoredPosition) = (size, position);
        return added;
    }

    /// <summary>What the canvas gives to the card now, in pixels of the window.</summary>
    internal static GeometryVertex[] Draw(Canvas canvas)
    {
        UiLayout.Update();
        GeometryVertex[] drawn = [];
        UiOverlay.Draw(writer =>
        {
            canvas.Renderer.WriteGeometry(null, writer);
            drawn = writer.Vertices.ToArray();
        });
        return drawn;
    }
}
