/*
 * Reduces the active scene's ambient settings to three colours: from above, from the side and from
 * below. Get picks the source by ambient mode, reading RenderSettings anew at each call and
 * keeping nothing but two property ids; Sample evaluates the probe for the Custom mode.
 */
using System;

namespace Engine;

/// <summary>The light from above, from the side and from below, whatever the scene's ambient mode is.</summary>
static class AmbientColors
{
    static readonly int s_top = Shader.PropertyToID("_Color1"), s_bottom = Shader.PropertyToID("_Color2");

    internal static void Get(out Color sky, out Color equator, out Color ground)
    {
        switch (RenderSettings.ambientMode)
        {
            case AmbientMode.Flat:
                sky = equator = ground = RenderSettings.ambientLight;
                break;
            case AmbientMode.Custom:
                var probe = RenderSettings.ambientProbe;
                (sky, equator, ground) = (Sample(probe, 1), Sample(probe, 0), Sample(probe, -1));
                break;
            // A missing skybox, or one lacking either colour, ends in the default branch with the
            // three set colours, as Trilight does. Only this branch applies ambientIntensity.
            case AmbientMode.Skybox when RenderSettings.skybox is { } skybox && skybox && skybox.HasProperty(s_top) && skybox.HasProperty(s_bottom):
                float intensity = RenderSettings.ambientIntensity;
                (sky, ground) = (skybox.GetColor(s_top) * intensity, skybox.GetColor(s_bottom) * intensity);
                equator = (sky + ground) * 0.5f;
                break;
            default:
                (sky, equator, ground) = (RenderSettings.ambientSkyColor, RenderSettings.ambientEquatorColor, RenderSettings.ambientGroundColor);
                break;
        }
    }

    /// <summary>The probe's light from straight up (1), straight down (-1) or, on average, from the side (0).</summary>
    static Color Sample(in AmbientProbe probe, float y)
    {
        Span<float> rgb = stackalloc float[3];
        for (int channel = 0; channel < 3; channel++)
        {
            int first = channel * 9;
            float band = probe[first + 6] + probe[first + 8];
            // Straight up or down x = z = 0, which leaves c0 ± c1 - (c6 + c8). Round the horizon
            // zz and xx average 0.5, which gives c0 + 0.5 (c6 + c8), and the other terms cancel.
            // With c0 = 1, c1 = 0.4 and band = 0.2: up 1.2, side 1.1, down 0.4. A negative sum
            // becomes 0.
            rgb[channel] = MathF.Max(0, probe[first] + probe[first + 1] * y + band * (y == 0 ? 0.5f : -1));
        }
        return new Color(rgb[0], rgb[1], rgb[2], 1);
    }
}
