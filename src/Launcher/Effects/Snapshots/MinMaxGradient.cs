/*
 * Stores a colour setting of the engine, which may be one colour, two, or gradients, in fields
 * that depend on its mode. MinMaxGradient converts in both directions, and leaves gradients to
 * Gradient, which copies the keys on the way in and builds an engine gradient on the way out. That
 * one is built once and kept, so the keys must be complete before the first conversion.
 */
using System;
using Engine;

namespace Morvek.Core.Gfx;

/// <summary>A colour of a particle system's module, which may change over time and differ between particles.</summary>
public struct MinMaxGradient
{
    public ParticleColorMode mode;
    public Gradient? gradientMin, gradientMax;
    public Color colorMin, colorMax;

    /// <summary>Keeps what the mode uses; the rest is zero or none.</summary>
    public MinMaxGradient(in ParticleColor color)
    {
        mode = color.mode;
        switch (mode)
        {
            case ParticleColorMode.Color: colorMax = color.colorMax; break;
            case ParticleColorMode.TwoColors: (colorMin, colorMax) = (color.colorMin, color.colorMax); break;
            case ParticleColorMode.TwoGradients: (gradientMin, gradientMax) = (Gradient.Of(color.gradientMin), Gradient.Of(color.gradientMax)); break;
            // Both modes use a single gradient, kept in the max field.
            case ParticleColorMode.Gradient or ParticleColorMode.RandomColor: gradientMax = Gradient.Of(color.gradientMax); break;
        }
    }

    public static implicit operator MinMaxGradient(in ParticleColor color) => new(color);

    /// <summary>
    /// Needs no switch on the mode: fields that the mode doesn't use are passed on as zero or null.
    /// </summary>
    public static implicit operator ParticleColor(in MinMaxGradient color) => new()
    {
        mode = color.mode, colorMin = color.colorMin, colorMax = color.colorMax, gradientMin = color.gradientMin?.ToEngine(),
        gradientMax = color.gradientMax?.ToEngine(),
    };
}

public struct GradientColorKey
{
    public Color color;
    public float time;
}

public struct GradientAlphaKey
{
    public float alpha, time;
}

/// <summary>Colours over time. It never changes, so all systems that are made from it share one gradient of the engine.</summary>
public sealed class Gradient
{
    public GradientMode mode;
    public GradientColorKey[]? colorKeys;
    public GradientAlphaKey[]? alphaKeys;
    /// <summary>
    /// Made by the first ToEngine and returned by each later one, so changes to the keys after that
    /// have no effect.
    /// </summary>
    ColorGradient? _made;

    /// <summary>
    /// Leaves both key arrays null until they are set.
    /// </summary>
    public Gradient() { }

    public Gradient(ColorGradient gradient)
    {
        mode = gradient.mode;
        colorKeys = Array.ConvertAll(gradient.colorKeys, static key => new GradientColorKey { color = key.color, time = key.time });
        alphaKeys = Array.ConvertAll(gradient.alphaKeys, static key => new GradientAlphaKey { alpha = key.alpha, time = key.time });
    }

    internal static Gradient? Of(ColorGradient? gradient) => gradient == null ? null : new Gradient(gradient);

    /// <summary>
    /// Callers must not change the result, as others are given the same object.
    /// </summary>
    internal ColorGradient ToEngine()
    {
        if (_made != null) return _made;
        _made = new ColorGradient { mode = mode };
        // Without stored keys the new gradient keeps those it was created with.
        if (colorKeys != null) _made.colorKeys = Array.ConvertAll(colorKeys, static key => new ColorKey(key.color, key.time));
        if (alphaKeys != null) _made.alphaKeys = Array.ConvertAll(alphaKeys, static key => new AlphaKey(key.alpha, key.time));
        return _made;
    }
}
