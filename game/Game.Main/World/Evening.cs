/*
 * Dresses the place in evening light for as long as its object lives. Awake keeps the sun's
 * values, then changes sun, sky, ambient light, fog and camera; OnDestroy destroys the tinted sky
 * and gives the sun its values back. Awake needs a main camera to be there already.
 */
using Engine;
using Morvek.Gfx;

namespace PlumeGame;

/// <summary>The clearing in the last light, where the player arrives. When it ends, the place has its own light again.</summary>
sealed class Evening : Behaviour
{
    const float SunHeight = 11, SunDirection = -38;

    static readonly Vector3 s_view = new(0.4f, 1.9f, -9.4f), s_angles = new(-1.5f, -2, 0);

    [NotStored] Material? _sky;
    Quaternion _sunRotation;
    Color _sunColor;
    float _sunIntensity;

    void Awake()
    {
        // Rotation, colour and intensity are read before they are overwritten, since OnDestroy has
        // no other source for them.
        if (RenderSettings.sun is { } sun)
        {
            (_sunRotation, _sunColor, _sunIntensity) = (sun.transform.rotation, sun.color, sun.intensity);
            (sun.color, sun.intensity) = (new Color(1, 0.62f, 0.36f, 1), 0.95f);
            sun.transform.eulerAngles = new Vector3(SunHeight, SunDirection, 0);
        }
        if (RenderSettings.skybox is { } sky)
        {
            // A copy is tinted, so the place's own sky material keeps its colours. The copy
            // belongs to this component, which must destroy it.
            RenderSettings.skybox = _sky = new Material(sky);
            _sky.SetColor("_Color1", new Color(0.17f, 0.2f, 0.46f, 1));
            _sky.SetColor("_Color2", new Color(1, 0.66f, 0.45f, 1));
            _sky.SetColor("_CloudColor", new Color(1, 0.74f, 0.62f, 0.85f));
        }
        RenderSettings.ambientSkyColor = new Color(0.34f, 0.31f, 0.46f, 1);
        RenderSettings.ambientEquatorColor = new Color(0.42f, 0.29f, 0.26f, 1);
        RenderSettings.ambientGroundColor = new Color(0.14f, 0.11f, 0.13f, 1);
        RenderSettings.fogColor = new Color(0.85f, 0.6f, 0.5f, 1);
        Camera camera = Camera.main!;
        camera.fieldOfView = 42;
        (camera.transform.position, camera.transform.eulerAngles) = (s_view, s_angles);
    }

    void OnDestroy()
    {
        if (_sky != null) Destroy(_sky);
        // The pattern only catches a true null; the second test catches a sun that the engine has
        // already destroyed, as can happen when the place goes first.
        if (RenderSettings.sun is not { } sun || sun == null) return;
        (sun.transform.rotation, sun.color, sun.intensity) = (_sunRotation, _sunColor, _sunIntensity);
        sun.GetComponent<RenderSettingsSavedData>()?.Load();
    }
}
