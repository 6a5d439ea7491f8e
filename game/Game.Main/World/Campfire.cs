using System;
using Engine;
using Morvek.Base;

namespace PlumeGame;

/// <summary>A fire that crackles from its place.</summary>
static class Campfire
{
    /// <summary>Lights the one of a place, if it has one. It crackles until its sounds are stopped, even when the place is gone.</summary>
    internal static SFXPlayer? Find(Transform place)
    {
        Light? light = Array.Find(place.GetComponentsInChildren<Light>(), static light => light.name == "Firelight");
        if (light == null) return null;
        SFXPlayer sounds = EngineUtils.RequireComponent<SFXPlayer>(light.gameObject)!;
        sounds.Play("Fire", is3d: true);
        return sounds;
    }
}
