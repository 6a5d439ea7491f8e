using System;
using Engine;
using Morvek.Base;

namespace PlumeGame;

/// <summary>A dark veil over the picture, with a title. It closes and opens softly.</summary>
sealed class Veil : Behaviour
{
    const float Seconds = 0.4f;

    Image _cloth = null!;
    Text _title = null!;
    float _share, _wanted;

    internal bool IsClosed => _wanted == 1 && _share == 1;

    /// <summary>Null when its template did not load: the change is seen then.</summary>
    internal static Veil? Make()
    {
        if (Templates.Place("UI/Veil.prefab", Root.root!) is not { } made) return null;
        Veil veil = made.AddComponent<Veil>();
        (veil._cloth, veil._title) = (made.GetComponentInChildren<Image>(true)!, made.GetComponentInChildren<Text>(true)!);
        return veil;
    }

    internal void Close(string title)
    {
        _title.text = title;
        _wanted = 1;
        gameObject.SetActive(true);
        Show();
    }

    internal void Open() => _wanted = 0;

    void Update()
    {
        // A frame that took long was seen as one.
        float step = Math.Min(Time.unscaledDeltaTime, Seconds / 8) / Seconds;
        _share = _wanted > _share ? Math.Min(_wanted, _share + step) : Math.Max(_wanted, _share - step);
        Show();
        if (_share == 0 && _wanted == 0) gameObject.SetActive(false);
    }

    void Show()
    {
        float alpha = _share * _share * (3 - 2 * _share);
        _cloth.color = _cloth.color with { a = alpha };
        _title.color = _title.color with { a = alpha };
    }
}
