/*
 * Connects the delegates of AudioAPIWrapper to the sound system, so that its callers need no
 * reference to it. Nearly all of them hold the instance given to Fill, so another instance would
 * need another call.
 */
using PlumeGame.Plugins;
using UniSound;

namespace PlumeGame;

/// <summary>The game's sound for code that does not know the game.</summary>
static class SoundSlots
{
    internal static void Fill(UniSoundSystem sounds)
    {
        AudioAPIWrapper.s_hasInitialized = static () => UniSoundSystem.HasInitialized();
        // The system's answer is a number here, and 0 counts as not played.
        AudioAPIWrapper.s_playMusic = (music, fadeTime) => sounds.CrossFadeMusic(music, null, 0, fadeTime, notify: true) != 0;
        AudioAPIWrapper.s_stopMusic = () =>
        {
            // Silence takes the place of music that was to follow.
            sounds.CrossFadeMusic("", null, 0, 0, notify: true);
            // Comes after the cross-fade to silence, which has already displaced any music in
            // waiting.
            sounds.StopMusic(notify: true);
        };
        AudioAPIWrapper.s_playNormal = sound => sounds.PostVitalSound(sound, SoundType.Normal, null);
        AudioAPIWrapper.s_playSpeech = speech => sounds.PostVitalSound(speech, SoundType.Speech, null);
        AudioAPIWrapper.s_stopSound = id => sounds.StopSound(id, notify: true);
        AudioAPIWrapper.s_isSoundFinish = sounds.IsSoundFinished;
        // A speech without sound info has length 0.
        AudioAPIWrapper.s_getSpeechLenght = speech => sounds.GetSFXInfo(sounds.GetSFXID(speech))?.GetLength() ?? 0;
        AudioAPIWrapper.s_getVolume = sounds.GetMasterVolumeScale;
        AudioAPIWrapper.s_setVolume = volume => sounds.SetMasterVolumeScale(volume);
    }
}
