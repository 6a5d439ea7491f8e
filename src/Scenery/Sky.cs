using Engine;

namespace Scenery;

/// <summary>Late afternoon: a warm sun, a sky from blue to gold, and haze.</summary>
static class Sky
{
    /// <summary>Degrees: above the horizon, and where the light goes.</summary>
    internal const float SunHeight = 38, SunDirection = -50;

    internal static void Raise()
    {
        var sun = new GameObject("Sun").AddComponent<Light>();
        (sun.type, sun.color, sun.intensity) = (LightType.Directional, new Color(1, 0.87f, 0.68f, 1), 1.15f);
        sun.transform.eulerAngles = new Vector3(SunHeight, SunDirection, 0);

        var sky = new Material(Shader.Find("Skybox/Gradient"));
        sky.SetColor("_Color1", new Color(0.28f, 0.48f, 0.78f, 1));
        sky.SetColor("_Color2", new Color(0.97f, 0.85f, 0.68f, 1));
        sky.SetFloat("_Exponent", 3);
        RenderSettings.skybox = sky;
        RenderSettings.ambientMode = AmbientMode.Trilight;
        RenderSettings.ambientSkyColor = new Color(0.42f, 0.5f, 0.64f, 1);
        RenderSettings.ambientEquatorColor = new Color(0.42f, 0.38f, 0.34f, 1);
        RenderSettings.ambientGroundColor = new Color(0.2f, 0.19f, 0.14f, 1);
        (RenderSettings.fog, RenderSettings.fogColor) = (true, new Color(0.9f, 0.82f, 0.7f, 1));
        (RenderSettings.fogMode, RenderSettings.fogStartDistance, RenderSettings.fogEndDistance) = (FogMode.Linear, 14, 60);
    }
}
