/*
 * Sets up the light, sky and haze of the scene. Raise creates the sun and returns it, but sky,
 * ambient light and fog go into the global RenderSettings. Shade reads the same two sun angles for
 * the length and direction of its shadows, so changing them here moves both. The fog is complete
 * at 72, just before the ground's rim at 75, which hides the edge.
 */
using Engine;

namespace Scenery;

/// <summary>Late afternoon: a warm sun, a blue sky with clouds, and haze.</summary>
static class Sky
{
    /// <summary>Degrees: above the horizon, and where the light goes.</summary>
    internal const float SunHeight = 38, SunDirection = -50;

    /// <param name="parent">The sun goes with it.</param>
    internal static Light Raise(Transform parent)
    {
        var sun = new GameObject("Sun").AddComponent<Light>();
        (sun.type, sun.color, sun.intensity) = (LightType.Directional, new Color(1, 0.87f, 0.68f, 1), 1.15f);
        sun.transform.SetParent(parent, false);
        // Set in world space after parenting, so the parent's turn does not part the light from
        // the shadows.
        sun.transform.eulerAngles = new Vector3(SunHeight, SunDirection, 0);

        Material sky = Paint.Unlit("Skybox/Clouds", Paint.Clouds());
        sky.SetColor("_Color1", new Color(0.1f, 0.45f, 0.95f, 1));
        sky.SetColor("_Color2", new Color(0.96f, 0.96f, 0.89f, 1));
        sky.SetFloat("_Exponent", 1.8f);
        sky.SetColor("_CloudColor", new Color(1, 0.98f, 0.94f, 0.9f));
        RenderSettings.skybox = sky;
        RenderSettings.ambientMode = AmbientMode.Trilight;
        RenderSettings.ambientSkyColor = new Color(0.42f, 0.5f, 0.64f, 1);
        RenderSettings.ambientEquatorColor = new Color(0.42f, 0.38f, 0.34f, 1);
        RenderSettings.ambientGroundColor = new Color(0.2f, 0.19f, 0.14f, 1);
        (RenderSettings.fog, RenderSettings.fogColor) = (true, new Color(0.78f, 0.83f, 0.83f, 1));
        (RenderSettings.fogMode, RenderSettings.fogStartDistance, RenderSettings.fogEndDistance) = (FogMode.Linear, 14, 72);
        return sun;
    }
}
