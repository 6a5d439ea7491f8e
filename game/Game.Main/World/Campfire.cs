using System;
using Engine;

namespace PlumeGame;

/// <summary>A fire that flickers, and crackles from its place.</summary>
sealed class Campfire : Behaviour
{
    [NotStored] Light _light = null!;
    float _intensity;

    /// <summary>Lights the one of a place, if it has one.</summary>
    internal static void Find(Transform place)
    {
        Light? light = Array.Find(place.GetComponentsInChildren<Light>(), static light => light.name == "Firelight");
        if (light == null || light.GetComponent<Campfire>() is not null) return;
        Campfire fire = light.gameObject.AddComponent<Campfire>();
        (fire._light, fire._intensity) = (light, light.intensity);
    }

    void Start() => gameObject.AddComponent<SFXPlayer>().Play("Fire", is3d: true);

    void Update() => _light.intensity = _intensity * (0.82f + 0.36f * Noise.Gradient(Time.time * 5, 0.5f));
}
