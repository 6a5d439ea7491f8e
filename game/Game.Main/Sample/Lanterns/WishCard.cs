using System;
using Engine;
using Game.UI;

namespace PlumeGame;

/// <summary>Shows the wish of the lantern that the hero stands at, above it, with a button to write another one.</summary>
sealed class WishCard : Behaviour
{
    const int None = -1;
    const float Seconds = 0.15f, Margin = 16, AroundText = 84;

    RectTransform _panel = null!;
    Text _text = null!, _from = null!, _write = null!;
    Transform? _at;
    int _lantern = None;
    float _size;

    internal static WishCard? Make(Transform parent)
    {
        if (Templates.Place("UI/WishCard.prefab", parent) is not { } made) return null;
        WishCard card = made.AddComponent<WishCard>();
        card._panel = (RectTransform)made.transform.Find("Panel")!;
        (card._text, card._from, card._write) = (card.Find("Text"), card.Find("From"), card.Find("Write/Label"));
        // Others have written it.
        card._text.supportRichText = card._from.supportRichText = false;
        card._panel.Find("Write")!.GetComponent<Button>()!.OnClickSet(() => GameWindows.Open<WishWindow>(card._lantern));
        card._panel.gameObject.SetActive(false);
        return card;
    }

    /// <param name="at">The lantern at which the hero stands; null when none is near.</param>
    /// <param name="head">The place of the hero's head, which the card must not hide.</param>
    internal void Show(int lantern, Transform? at, Vector3 head)
    {
        if (at != null && _size == 0) (_lantern, _at) = (lantern, at);
        float step = Math.Min(Time.unscaledDeltaTime, Seconds / 4) / Seconds;
        // One card goes before the next one comes.
        _size = Math.Clamp(_size + (at != null && _at == at ? step : -step), 0, 1);
        _panel.gameObject.SetActive(_size > 0);
        if (_size == 0 || _at == null) return;
        Fill();
        Camera viewer = Camera.main!;
        Place(viewer.WorldToScreenPoint(_at.position), viewer.WorldToScreenPoint(head).y);
    }

    void Fill()
    {
        Wish? wish = Wishes.Find(_lantern);
        _from.text = wish?.From ?? "";
        _write.text = Words.Choose("Write a wish", "写下心愿");
        string text = wish?.Text ?? Words.Choose("No wish hangs here yet.", "这里还没有心愿。");
        if (_text.text == text) return;
        _text.text = text;
        _panel.sizeDelta = new Vector2(_panel.sizeDelta.x, _text.preferredSize.y + AroundText);
    }

    void Place(Vector3 lantern, float headY)
    {
        float canvas = transform.localScale.x, margin = Margin * canvas;
        Vector2 area = _panel.rect.size * canvas;
        _panel.localScale = Vector3.one * (_size * (2 - _size));
        Rect safe = Screen.safeArea;
        float left = safe.xMin + area.x / 2 + margin, x = Math.Clamp(lantern.x, left, Math.Max(safe.xMax - area.x / 2 - margin, left));
        _panel.position = new Vector3(x, Math.Min(Math.Max(lantern.y + 2 * margin, headY), safe.yMax - area.y - margin), 0);
    }

    Text Find(string path) => _panel.Find(path)!.GetComponent<Text>()!;
}
