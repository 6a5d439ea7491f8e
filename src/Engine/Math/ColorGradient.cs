/*
 * Gives the colour at a time from two separate lists of keys, one for red, green and blue and one
 * for alpha. The setters sort the keys by time, and the searches in ColorAt and AlphaAt depend on
 * that order. Evaluate asks both and puts the alpha into the colour; the mode applies to both
 * lists.
 */
using System;
using System.Linq;

namespace Engine;

/// <summary>Colours over 0 to 1. Alpha has keys of its own; the alpha of colour keys is not used.</summary>
public sealed class ColorGradient
{
    /// <summary>
    /// A new gradient is opaque white throughout.
    /// </summary>
    ColorKey[] _colorKeys = [new(Color.white, 0), new(Color.white, 1)];
    AlphaKey[] _alphaKeys = [new(1, 0), new(1, 1)];

    public GradientMode mode { get; set; }
    /// <summary>
    /// Reading gives a copy: a changed element has no effect until the array is set again.
    /// </summary>
    public ColorKey[] colorKeys { get => (ColorKey[])_colorKeys.Clone(); set => SetColorKeys(value); }
    public AlphaKey[] alphaKeys { get => (AlphaKey[])_alphaKeys.Clone(); set => SetAlphaKeys(value); }

    /// <summary>
    /// The sort is stable, so keys of the same time keep their given order, which makes a sudden
    /// change of colour possible.
    /// </summary>
    public void SetColorKeys(ReadOnlySpan<ColorKey> keys) => _colorKeys = [.. keys.ToArray().OrderBy(key => key.time)];
    public void SetAlphaKeys(ReadOnlySpan<AlphaKey> keys) => _alphaKeys = [.. keys.ToArray().OrderBy(key => key.time)];

    public Color Evaluate(float time)
    {
        Color color = ColorAt(time);
        color.a = AlphaAt(time);
        return color;
    }

    Color ColorAt(float time)
    {
        ColorKey[] keys = _colorKeys;
        if (keys.Length == 0) return Color.white;
        // Stops at the first key that is not before the time, or at the last key when all are
        // before it.
        int next = 0;
        while (next < keys.Length - 1 && keys[next].time < time) next++;
        // Up to the first key there is nothing to mix with, so its colour holds.
        if (next == 0 || mode == GradientMode.Fixed) return keys[next].color;
        return Color.Lerp(keys[next - 1].color, keys[next].color, Part(keys[next - 1].time, keys[next].time, time));
    }

    float AlphaAt(float time)
    {
        AlphaKey[] keys = _alphaKeys;
        if (keys.Length == 0) return 1;
        int next = 0;
        while (next < keys.Length - 1 && keys[next].time < time) next++;
        // The same search and the same rules as in ColorAt, so the two must change together.
        if (next == 0 || mode == GradientMode.Fixed) return keys[next].alpha;
        return float.Lerp(keys[next - 1].alpha, keys[next].alpha, Part(keys[next - 1].time, keys[next].time, time));
    }

    /// <summary>
    /// Time 0.3 between keys at 0.2 and 0.6 gives 0.25. Beyond the last key the clamp holds its
    /// value; two last keys of one time give 1 instead of a division by 0.
    /// </summary>
    static float Part(float from, float to, float time) => to > from ? Math.Clamp((time - from) / (to - from), 0, 1) : 1;
}

/// <summary>Blend mixes neighbouring keys; Fixed keeps the colour of the next key up to its time.</summary>
public enum GradientMode { Blend, Fixed }

public struct ColorKey(Color color, float time)
{
    public Color color = color;
    public float time = time;
}

public struct AlphaKey(float alpha, float time)
{
    public float alpha = alpha, time = time;
}
