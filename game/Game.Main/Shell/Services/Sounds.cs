using Engine;
using Morvek.Base;
using Morvek.Modules.AudioSystem;
using UniSound;

namespace PlumeGame;

/// <summary>What the game lets the player hear. Each place has music and an ambience by its name.</summary>
static class Sounds
{
    const float FadeSeconds = 2;

    internal static void Start()
    {
        // The sound system has a listener of its own.
        if (Camera.main is { } camera && camera.TryGetComponent(out AudioListener? listener)) EngineObject.DestroyImmediate(listener);
        if (!UniSoundSetup.Ensure()) return;
        SoundSlots.Fill(UniSoundSystem.sharedInstance!);
        // Read now: damage that shows while the game starts is mended by the next update.
        _ = SoundWaveformBank.sharedInstance;
        foreach (string name in GameRules.Own.FrequentSounds)
        {
            if (!UniSoundSystem.sharedInstance!.PreloadSFX(name, async: true, out _)) ULogFile.Shared.instance.LogError("The game has no sound '{0}'", name);
            UniSoundSystem.sharedInstance.AddSoundFXStrongRef(name);
        }
    }

    /// <summary>While the window is hidden no frame ends that would tell the mixer.</summary>
    internal static void Hold(bool isHidden)
    {
        AudioSettings.paused = isHidden;
        AudioSettings.Commit();
    }

    internal static void Play(string name) => UniSoundSystem.sharedInstance?.PostSound(name, vital: true, 0, null, 1);

    internal static void Enter(string place)
    {
        if (UniSoundSystem.sharedInstance is not { } sounds) return;
        sounds.CrossFadeMusic(place + "Music", null, 0, FadeSeconds, notify: true);
        sounds.CrossFadeAmbient(place + "Ambient", 0, FadeSeconds, notify: true);
    }
}
