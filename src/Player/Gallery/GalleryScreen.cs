/*
 * Lays out a canvas in code, with a panel of texts and a bar at the top left and a button with its
 * counter at the bottom right. Build runs through it once and places each element with Add, texts
 * by way of Write. After that, only the click listener and Filling change what is shown.
 */
using Engine;

namespace Player;

/// <summary>What the gallery shows in front of its place: texts, a bar that fills, and a button.</summary>
static class GalleryScreen
{
    static readonly Color s_dark = new(0.1f, 0.12f, 0.18f, 0.72f), s_light = new(1, 0.96f, 0.86f, 1), s_warm = new(0.95f, 0.62f, 0.25f, 1);

    internal static void Build(Transform parent)
    {
        Canvas.smallestWindow = new Vector2(480, 300);
        var canvas = new GameObject("Canvas").AddComponent<Canvas>();
        canvas.transform.SetParent(parent, false);
        Sprite? round = Resources.Load<Sprite>("Default/UI/Panel");

        // The corner (0, 1) is the top left and y grows upwards, so a place of (24, -24) lies 24
        // to the right and 24 down.
        Image panel = Add<Image>(canvas.transform, new Vector2(0, 1), new Vector2(24, -24), new Vector2(430, 148));
        (panel.sprite, panel.color) = (round, s_dark);
        Write(panel.transform, new Vector2(0, 1), new Vector2(20, -14), new Vector2(370, 42), 30, "The <color=#F29E40>Clearing</color>");
        Write(panel.transform, new Vector2(0, 1), new Vector2(20, -58), new Vector2(400, 30), 17, "Everything the engine draws, <i>at once</i>  林间空地");
        Image back = Add<Image>(panel.transform, new Vector2(0, 0), new Vector2(20, 20), new Vector2(370, 22));
        (back.sprite, back.color) = (round, new Color(1, 1, 1, 0.16f));
        // Covers its background exactly; the part that is not filled lets the fainter one show.
        Image bar = Add<Image>(back.transform, new Vector2(0, 0), Vector2.zero, new Vector2(370, 22));
        (bar.sprite, bar.color) = (round, s_warm);
        bar.gameObject.AddComponent<Filling>();

        // The button below reaches from 24 to 76, so 84 leaves a gap of 8.
        Text clicks = Write(canvas.transform, new Vector2(1, 0), new Vector2(-24, 84), new Vector2(220, 26), 17, "Not clicked yet");
        clicks.alignment = TextAnchor.MiddleRight;
        Image button = Add<Image>(canvas.transform, new Vector2(1, 0), new Vector2(-24, 24), new Vector2(180, 52));
        (button.sprite, button.color) = (round, s_warm);
        Text label = Write(button.transform, new Vector2(0.5f, 0.5f), Vector2.zero, new Vector2(180, 52), 21, "<b>Click me</b>");
        (label.alignment, label.color) = (TextAnchor.MiddleCenter, new Color(0.16f, 0.1f, 0.05f, 1));
        // The listener captures this variable itself, not its value, so the count lasts from click
        // to click.
        int count = 0;
        button.gameObject.AddComponent<Button>().onClick.AddListener(() => clicks.text = $"Clicked {++count} times");
    }

    static Text Write(Transform parent, Vector2 corner, Vector2 place, Vector2 size, int letters, string text)
    {
        // Texts are no target for the pointer; otherwise the label, as large as its button, would
        // lie in the way of the clicks.
        Text written = Add<Text>(parent, corner, place, size);
        (written.text, written.fontSize, written.color, written.raycastTarget) = (text, letters, s_light, false);
        return written;
    }

    /// <summary>Keeps its own corner at a distance from the parent's.</summary>
    static T Add<T>(Transform parent, Vector2 corner, Vector2 place, Vector2 size) where T : Graphic
    {
        T added = new GameObject(typeof(T).Name).AddComponent<T>();
        // The place is set last because it is measured from the anchors and the pivot. With both
        // in the same corner, the place is simply the distance between the two corners.
        RectTransform rect = added.rectTransform;
        rect.SetParent(parent, false);
        (rect.anchorMin, rect.anchorMax, rect.pivot) = (corner, corner, corner);
        (rect.sizeDelta, rect.anchoredPosition) = (size, place);
        return added;
    }

    /// <summary>Fills its bar again and again.</summary>
    sealed class Filling : Behaviour
    {
        /// <summary>
        /// A round takes 5 seconds, then the bar starts again from empty: after 7 seconds, 1.4 % 1
        /// fills it to 0.4.
        /// </summary>
        void Update() => GetComponent<Image>()!.fillAmount = Time.time * 0.2f % 1;
    }
}
