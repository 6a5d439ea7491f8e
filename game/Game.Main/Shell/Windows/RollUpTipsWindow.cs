using System;
using Engine;
using Morvek.Base;

namespace PlumeGame;

/// <summary>A line that rolls up above all windows and is gone.</summary>
sealed class RollUpTipsWindow : UiWindow
{
    const float Seconds = 2.4f, Fading = 0.4f, Way = 28;

    RectTransform _panel = null!;
    Text _text = null!;
    Vector2 _place;
    float _age;

    /// <summary>The text is the first value of the dataset.</summary>
    public override void SetProperties(object? properties)
    {
        if (_text is null) FindParts();
        if (properties is HandleRef<Dataset> handle && handle.refvalue is { } values) _text!.text = values.Get<string>(0) ?? "";
        _age = 0;
        Move();
    }

    void FindParts()
    {
        _panel = (RectTransform)transform.Find("Panel")!;
        _text = _panel.GetComponentInChildren<Text>(true)!;
        _place = _panel.anchoredPosition;
    }

    void Update()
    {
        _age += Time.unscaledDeltaTime;
        if (_age < Seconds) Move();
        else GameWindows.Close<RollUpTipsWindow>();
    }

    /// <summary>Quick at first, then slower and slower.</summary>
    void Move()
    {
        float rest = 1 - _age / Seconds, size = MathF.Min(1, MathF.Min(_age + 0.1f, Seconds - _age) / Fading);
        _panel.anchoredPosition = _place + new Vector2(0, Way * (1 - rest * rest));
        _panel.localScale = Vector3.one * MathF.Max(0, size);
    }
}
