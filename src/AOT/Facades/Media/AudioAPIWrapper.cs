/*
 * Relays sound calls to delegates that other code assigns to the public fields; nothing here looks
 * them up. Each call reads its slot at that moment, so a slot can be filled late, and until then
 * the call has no effect and gives a neutral answer. The ids from PlayNormal and PlaySpeech are
 * what StopSound and IsSoundFinish take.
 */
using System;

namespace PlumeGame.Plugins;

/// <summary>A little of the game's sound for code that does not know it. The game fills the slots.</summary>
public static class AudioAPIWrapper
{
    public static Func<bool>? s_hasInitialized;
    public static Func<string, float, bool>? s_playMusic;
    public static Action? s_stopMusic;
    public static Func<string, int>? s_playNormal, s_playSpeech;
    public static Action<int>? s_stopSound;
    public static Func<int, bool>? s_isSoundFinish;
    public static Func<string, float>? s_getSpeechLenght;
    public static Func<float>? s_getVolume;
    public static Action<float>? s_setVolume;

    public static bool HasInitialized() => s_hasInitialized?.Invoke() ?? false;
    public static bool PlayMusic(string music, float fadeTime) => s_playMusic?.Invoke(music, fadeTime) ?? false;
    public static void StopMusic() => s_stopMusic?.Invoke();
    public static int PlayNormal(string sound) => s_playNormal?.Invoke(sound) ?? 0;
    public static int PlaySpeech(string speech) => s_playSpeech?.Invoke(speech) ?? 0;
    /// <summary>
    /// Only the local copy is set to 0 here; the caller's variable keeps the old id.
    /// </summary>
    public static void StopSound(int soundID) => StopSound(ref soundID);
    /// <summary>
    /// True without a slot, so that code waiting for the end does not wait forever.
    /// </summary>
    public static bool IsSoundFinish(int soundID) => s_isSoundFinish?.Invoke(soundID) ?? true;
    public static float GetSpeechLength(string speech) => s_getSpeechLenght?.Invoke(speech) ?? 0;
    public static float GetVolume() => s_getVolume?.Invoke() ?? 0;
    public static void SetVolume(float volume) => s_setVolume?.Invoke(volume);

    /// <summary>Stops the sound and sets the caller's id to 0.</summary>
    public static void StopSound(ref int soundID)
    {
        s_stopSound?.Invoke(soundID);
        soundID = 0;
    }
}
