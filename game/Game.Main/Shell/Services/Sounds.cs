using Engine;
using Morvek.Base;
using Morvek.Modules.AudioSystem;
using UniSound;

namespace PlumeGame;

/// <summary>What the game lets the player hear. Each place has music and an ambience by its name.</summary>
static class Sounds
{
    const float FadeSeconds = 2;

    static string s_place = "";

    internal static void Start()
    {
        // The sound system has a listener of its own.
        if (Camera.main is { } camera && camera.TryGetComponent(out AudioListener? listener)) EngineObject.DestroyImmediate(listener);
        if (!UniSoundSetup.Ensure()) return;
        SoundSlots.Fill(UniSoundSystem.sharedInstance!);
        // If a file of these is damaged, the game has to notice while it starts, so that the next update replaces it.
        _ = SoundWaveformBank.sharedInstance;
        foreach (string file in GameRules.Own.SoundFiles) UniSoundSystem.sharedInstance!.LoadBank(file, enableOverwrite: true);
        foreach (string name in GameRules.Own.FrequentSounds)
        {
            if (!UniSoundSystem.sharedInstance!.PreloadSFX(name, async: true, out _)) ULogFile.Shared.instance.LogError("The game has no sound '{0}'", name);
            UniSoundSystem.sharedInstance.AddSoundFXStrongRef(name);
        }
    }

    /// <summary>Tells the mixer at once: usually it learns of changes at the end of a frame, and a hidden window has no frames.</summary>
    internal static void Hold(bool isHidden)
    {
        AudioSettings.paused = isHidden;
        AudioSettings.Commit();
    }

    /// <summary>While the window is hidden nothing is heard: what sounds then would all begin when it is seen again.</summary>
    internal static void Play(string name)
    {
        if (!AudioSettings.paused) UniSoundSystem.sharedInstance?.PostSound(name, vital: true, 0, null, 1);
    }

    /// <summary>What plays there already goes on without a break.</summary>
    internal static void Enter(string place)
    {
        if (UniSoundSystem.sharedInstance is not { } sounds || (place == s_place && !sounds.IsMusicFinished())) return;
        s_place = place;
        sounds.CrossFadeMusic(place + "Music", null, 0, FadeSeconds, notify: true);
        sounds.CrossFadeAmbient(place + "Ambient", 0, FadeSeconds, notify: true);
    }
}
