using System.Collections.Generic;
using System.Linq;
using System.Text;

namespace Engine;

/// <summary>Tells as text what a player can read and click at this moment, for programs that play the game.</summary>
public static class ScreenReader
{
    /// <summary>Each line has a place in pixels from the window's top left, a name with a star when a click gets there, and a text.</summary>
    [ConsoleMethod("screen", "Lists the texts and buttons on the screen, with their places")]
    public static string Read()
    {
        var text = new StringBuilder();
        foreach (Canvas canvas in Canvas.Enabled.Where(static canvas => canvas.isOverlay && canvas.Around is null))
        {
            foreach (Graphic graphic in GraphicRegistry.GetGraphics(canvas)) Read(graphic, text);
        }
        return text.ToString();
    }

    static void Read(Graphic graphic, StringBuilder text)
    {
        string words = graphic is Text { color.a: > 0.05f } written ? written.text : "";
        bool isButton = EventSystem.FindClickHandler(graphic.gameObject) == graphic.gameObject;
        if (words.Length == 0 && !isButton) return;
        Rect area = graphic.rectTransform.rect;
        Vector3 middle = graphic.rectTransform.TransformPoint(new Vector3(area.x + area.width / 2, area.y + area.height / 2, 0));
        bool takesClicks = isButton && GetsClicks(graphic.gameObject, new Vector2(middle.x, middle.y));
        text.Append($"{middle.x:0} {Screen.height - middle.y:0} {graphic.name}{(takesClicks ? "*" : "")}: ").AppendLine(words.ReplaceLineEndings(" "));
    }

    static bool GetsClicks(GameObject button, Vector2 point)
    {
        var hits = new List<GameObject>();
        PointerHits.Find(point, hits);
        return hits.Count > 0 && EventSystem.FindClickHandler(hits[0]) == button;
    }
}
