using Engine;
using Morvek.Localization;
using Scenery;

namespace PlumeGame;

/// <summary>The line of text below the picture.</summary>
static class Titles
{
    internal static void Build(Transform parent)
    {
        var canvas = new GameObject("Titles").AddComponent<Canvas>();
        canvas.transform.SetParent(parent, false);
        Image panel = new GameObject("Hint").AddComponent<Image>();
        Place(panel.rectTransform, canvas.transform, new Vector2(0, 28), new Vector2(560, 52));
        (panel.sprite, panel.color) = (Paint.Panel(), new Color(0.1f, 0.12f, 0.18f, 0.66f));
        Text text = new GameObject("Text").AddComponent<Text>();
        Place(text.rectTransform, panel.transform, Vector2.zero, new Vector2(540, 52));
        (text.alignment, text.fontSize, text.color) = (TextAnchor.MiddleCenter, 20, new Color(1, 0.96f, 0.86f, 1));
        text.text = Locale.curLanguage == Language.en ? "Walk with the arrow keys or W A S D" : "用方向键或 W A S D 在林间空地漫步";
    }

    static void Place(RectTransform rect, Transform parent, Vector2 place, Vector2 size)
    {
        rect.SetParent(parent, false);
        rect.anchorMin = rect.anchorMax = rect.pivot = new Vector2(0.5f, 0);
        (rect.sizeDelta, rect.anchoredPosition) = (size, place);
    }
}
