namespace Engine;

/// <summary>A colour that may change over time and differ between particles. A single colour or gradient is the max one.</summary>
public struct ParticleColor
{
    public ParticleColorMode mode;
    public Color colorMin, colorMax;
    public ColorGradient? gradientMin, gradientMax;

    public ParticleColor(Color color) => colorMax = color;
    public ParticleColor(Color min, Color max) => (mode, colorMin, colorMax) = (ParticleColorMode.TwoColors, min, max);
    public ParticleColor(ColorGradient gradient) => (mode, gradientMax) = (ParticleColorMode.Gradient, gradient);

    public static implicit operator ParticleColor(Color color) => new(color);

    /// <param name="time">0 to 1.</param>
    /// <param name="random">0 to 1, the same for one particle's whole life.</param>
    public readonly Color Evaluate(float time, float random = 1) => mode switch
    {
        ParticleColorMode.Color => colorMax,
        ParticleColorMode.TwoColors => Color.Lerp(colorMin, colorMax, random),
        ParticleColorMode.Gradient => At(gradientMax, time),
        ParticleColorMode.RandomColor => At(gradientMax, random),
        _ => Color.Lerp(At(gradientMin, time), At(gradientMax, time), random),
    };

    static Color At(ColorGradient? gradient, float time) => gradient == null ? Color.white : gradient.Evaluate(time);
}
