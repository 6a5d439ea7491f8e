using System;
using Engine;

namespace PlumeGame;

/// <summary>A fire that crackles from its place.</summary>
static class Campfire
{
    /// <summary>Lights the one of a place, if it has one.</summary>
    internal static void Find(Transform place)
    {
        Light? light = Array.Find(place.GetComponentsInChildren<Light>(), static light => light.name == "Firelight");
        if (light == null || light.TryGetComponent(out SFXPlayer? _)) return;
        light.gameObject.AddComponent<SFXPlayer>().Play("Fire", is3d: true);
    }
}
