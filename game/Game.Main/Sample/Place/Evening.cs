/*
 * Recolours the sun, sky, ambient light and haze of a place for as long as an Evening component
 * lives. Fall adds the component and paints at once; Paint first keeps the sun's rotation, colour
 * and intensity, and OnDestroy puts them back. Greet is a separate step for the login picture and
 * has to come after Fall, so that the rotation kept is the one from before it turns the sun.
 */
using Engine;
using Morvek.Gfx;

namespace PlumeGame;

/// <summary>The colours of an hour. Ambient light comes from above, from the sides and from below.</summary>
sealed record Dusk(Color Sun, float SunIntensity, Color Zenith, Color Horizon, Color Clouds, Color Above, Color Aside, Color Below, Color Haze)
{
    internal static readonly Dusk Sunset = new(
        new Color(1, 0.62f, 0.36f, 1), 0.95f, new Color(0.17f, 0.2f, 0.46f, 1), new Color(1, 0.66f, 0.45f, 1), new Color(1, 0.74f, 0.62f, 0.85f),
        new Color(0.34f, 0.31f, 0.46f, 1), new Color(0.42f, 0.29f, 0.26f, 1), new Color(0.14f, 0.11f, 0.13f, 1), new Color(0.85f, 0.6f, 0.5f, 1));

    /// <summary>When lanterns are lit.</summary>
    internal static readonly Dusk BlueHour = new(
        new Color(0.66f, 0.72f, 1, 1), 0.78f, new Color(0.07f, 0.1f, 0.34f, 1), new Color(0.66f, 0.52f, 0.72f, 1), new Color(0.95f, 0.62f, 0.62f, 0.5f),
        new Color(0.3f, 0.36f, 0.58f, 1), new Color(0.27f, 0.29f, 0.44f, 1), new Color(0.1f, 0.1f, 0.17f, 1), new Color(0.42f, 0.4f, 0.6f, 1));
}

/// <summary>Another hour over a place. When it ends, the place has its own light again.</summary>
sealed class Evening : Behaviour
{
    const float SunHeight = 11, SunDirection = -38;

    static readonly Vector3 s_view = new(0.4f, 1.9f, -9.4f), s_angles = new(-1.5f, -2, 0);

    Material? _sky;
    Quaternion _sunRotation;
    Color _sunColor;
    float _sunIntensity;

    internal static Evening Fall(GameObject over, Dusk hour)
    {
        Evening evening = over.AddComponent<Evening>();
        evening.Paint(hour);
        return evening;
    }

    /// <summary>The picture that greets the player: low over the grass, towards the sun.</summary>
    internal void Greet()
    {
        if (RenderSettings.sun is { } sun) sun.transform.eulerAngles = new Vector3(SunHeight, SunDirection, 0);
        // OnDestroy does not put the camera back; Follower.Watch sets it anew when a world begins.
        Camera camera = Camera.main!;
        camera.fieldOfView = 42;
        (camera.transform.position, camera.transform.eulerAngles) = (s_view, s_angles);
    }

    void Paint(Dusk hour)
    {
        if (RenderSettings.sun is { } sun)
        {
            (_sunRotation, _sunColor, _sunIntensity) = (sun.transform.rotation, sun.color, sun.intensity);
            (sun.color, sun.intensity) = (hour.Sun, hour.SunIntensity);
        }
        if (RenderSettings.skybox is { } sky)
        {
            // The colours go into a copy: set on the scene's own material, they would outlast the
            // evening. The copy belongs to this component, which destroys it in OnDestroy.
            RenderSettings.skybox = _sky = new Material(sky);
            _sky.SetColor("_Color1", hour.Zenith);
            _sky.SetColor("_Color2", hour.Horizon);
            _sky.SetColor("_CloudColor", hour.Clouds);
        }
        (RenderSettings.ambientSkyColor, RenderSettings.ambientEquatorColor, RenderSettings.ambientGroundColor) = (hour.Above, hour.Aside, hour.Below);
        RenderSettings.fogColor = hour.Haze;
    }

    void OnDestroy()
    {
        if (_sky != null) Destroy(_sky);
        // The pattern tests only the reference; the comparison also catches a sun that the engine
        // has already destroyed, and then there is nothing to put back.
        if (RenderSettings.sun is not { } sun || sun == null) return;
        (sun.transform.rotation, sun.color, sun.intensity) = (_sunRotation, _sunColor, _sunIntensity);
        sun.GetComponent<RenderSettingsSavedData>()?.Load();
    }
}
