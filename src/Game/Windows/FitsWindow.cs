using System;
using Engine;

namespace PlumeGame;

/// <summary>Shrinks a part of the UI that is too wide for the window.</summary>
public sealed class FitsWindow : Behaviour
{
    const float Margin = 24;

    void Update()
    {
        float scale = Math.Min(1, Screen.width / (((RectTransform)transform).rect.width + 2 * Margin));
        if (transform.localScale.x != scale) transform.localScale = Vector3.one * scale;
    }
}
