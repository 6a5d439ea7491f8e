using Engine;

namespace Morvek.Gfx;

/// <summary>How bright lights are to the eye, and how they weaken with distance.</summary>
static class LightColors
{
    internal static float Luminance(in Color color) => 0.299f * color.r + 0.587f * color.g + 0.114f * color.b;

    /// <summary>Intensity scales the colour; what scales alpha is up to the light.</summary>
    internal static Color Scale(in Color color, float intensity, float alpha) =>
        new(color.r * intensity, color.g * intensity, color.b * intensity, color.a * alpha);

    internal static float QuadraticFactor(float factor, float range) => factor / (range * range);
}
