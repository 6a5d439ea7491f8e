using System;
using Engine;
using Morvek.Base;
using Morvek.Modules.AudioSystem;
using UniSound;

namespace PlumeGame;

/// <summary>A fire that crackles from its place. The louder it is, the more embers fly up.</summary>
sealed class Campfire : Behaviour
{
    const string Sound = "Fire";
    const float Loudest = 255;
    /// <summary>Embers in one second, by a quiet and by a loud fire.</summary>
    const float FewestEmbers = 3, MostEmbers = 40;

    ParticleSystem _embers = null!;
    SoundWaveformBank.Waveform? _waveform;
    int _sound;

    /// <summary>Lights the fire of a place; null for a place without one.</summary>
    internal static Campfire? Find(Transform place)
    {
        if (place.Find("FirePlace") is not { } hearth) return null;
        Campfire fire = EngineUtils.RequireComponent<Campfire>(hearth.gameObject)!;
        (fire._embers, fire._waveform) = (hearth.Find("Embers")!.GetComponent<ParticleSystem>()!, SoundWaveformBank.Find(Sound));
        fire._sound = UniSoundSystem.sharedInstance?.PostSound(Sound, vital: true, 0, new PlaySettings { position = hearth.position }, 1) ?? 0;
        return fire;
    }

    /// <summary>Stops its sound, which would go on in the next place.</summary>
    internal void End() => UniSoundSystem.sharedInstance?.StopSound(_sound, notify: false);

    void Update() => _embers.emission.rateOverTimeMultiplier = FewestEmbers + (MostEmbers - FewestEmbers) * Listen();

    /// <summary>How loud the fire is in this moment, from 0 to 1.</summary>
    float Listen()
    {
        if (_waveform is not { timings: { } times, amplitudes: { } amplitudes }
            || UniSoundSystem.sharedInstance?.GetCurrentAudioSource(_sound) is not { } source) return 0;
        int at = Array.BinarySearch(times, (long)(source.time * 1000));
        if (at < 0) at = Math.Max(0, ~at - 1);
        return at < amplitudes.Length ? amplitudes[at] / Loudest : 0;
    }
}
