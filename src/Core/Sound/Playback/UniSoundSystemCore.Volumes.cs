using System;

namespace UniSound;

// One volume for each kind of sound, and one over all.
partial class UniSoundSystemCore
{
    readonly SFXVolumeFader[] m_volumeConfig = new SFXVolumeFader[(int)SoundType.Num];
    float m_masterVolumeScale = 1;

    public float GetGlobalVolume(SoundType type) => Fader(type).baseVolume;
    public float GetCurrentVolume(SoundType type) => Fader(type).curVolume;
    public float GetCurrentSFXVolume() => Fader(SoundType.Normal).curVolume;
    public float GetCurrentMusicVolume() => Fader(SoundType.Music).curVolume;
    public float GetCurrentSpeechVolume() => Fader(SoundType.Speech).curVolume;
    public float GetCurrentAmbientVolume() => Fader(SoundType.Ambient).curVolume;
    public void SetCurrentSFXVolume(float volume) => Fader(SoundType.Normal).curVolume = volume;
    public void SetCurrentMusicVolume(float volume) => Fader(SoundType.Music).curVolume = volume;
    public void SetCurrentSpeechVolume(float volume) => Fader(SoundType.Speech).curVolume = volume;
    public void SetCurrentAmbientVolume(float volume) => Fader(SoundType.Ambient).curVolume = volume;
    public float GetDestSFXVolume() => Destination(SoundType.Normal);
    public float GetDestMusicVolume() => Destination(SoundType.Music);
    public float GetDestSpeechVolume() => Destination(SoundType.Speech);
    public float GetDestAmbientVolume() => Destination(SoundType.Ambient);
    public bool IsFading(SoundType type) => Fader(type).isFadingVolume;
    public bool IsFadeOut(SoundType type) => Fader(type) is { isFadingVolume: true, stopWhenFinished: true };
    public bool IsGlobalVolumeFaderWillFinish(SoundType type) => Fader(type).stopWhenFinished;
    public float GetMasterVolumeScale() => m_masterVolumeScale;

    /// <summary>
    /// Ends a fade of that kind, but for one at whose end music or ambience stop: the next waits for that, and rises from silence by itself.
    /// </summary>
    public void SetGlobalVolume(SoundType type, float volume)
    {
        volume = Math.Clamp(volume, 0, 1);
        SFXVolumeFader fader = Fader(type);
        if (fader.baseVolume == volume && fader.curVolume == volume && !fader.isFadingVolume) return;
        fader.baseVolume = volume;
        if (type is not (SoundType.Music or SoundType.Ambient) || !IsFadeOut(type))
        {
            fader.isFadingVolume = fader.stopWhenFinished = false;
            fader.curVolume = fader.targetVolumeToFade = volume;
        }
        Dirty(ChannelPropertyChangeFlag.GlobalVolumeChangedBit);
        UniSoundSystem.BroadcastVolumeChanged(ConstDefine.SoundTypeToMask(type));
    }

    /// <summary>Gives the scale before.</summary>
    public float SetMasterVolumeScale(float scale)
    {
        scale = Math.Clamp(scale, 0, 1);
        if (scale == m_masterVolumeScale) return scale;
        (float before, m_masterVolumeScale) = (m_masterVolumeScale, scale);
        Dirty(ChannelPropertyChangeFlag.VolumeChangedBit);
        UniSoundSystem.BroadcastVolumeChanged(SoundTypeMask.All);
        return before;
    }

    /// <param name="type">The kind of sound.</param>
    /// <param name="targetVolume">Where it goes; the volume that was set for good stays.</param>
    /// <param name="timeToFade">Seconds; 0 takes one.</param>
    /// <param name="stop">Whether the sounds end with the fade; null leaves that as it was.</param>
    /// <param name="notify">Whether their listeners hear of it.</param>
    public void FadeGlobalSoundVolume(SoundType type, float targetVolume, float timeToFade, bool? stop, bool notify)
    {
        SFXVolumeFader fader = Fader(type);
        fader.Begin(targetVolume, timeToFade);
        (fader.stopWhenFinished, fader.notify) = (stop ?? fader.stopWhenFinished, notify);
    }

    /// <summary>What a channel of that kind multiplies its own volume by.</summary>
    internal float VolumeOf(SoundType type, bool isImmutable)
    {
        SFXVolumeFader fader = Fader(type is SoundType.Music or SoundType.Speech or SoundType.Ambient ? type : SoundType.Normal);
        return (isImmutable ? fader.baseVolume : fader.curVolume) * m_masterVolumeScale;
    }

    internal SFXVolumeFader Fader(SoundType type) => m_volumeConfig[(int)type];

    internal void Dirty(ChannelPropertyChangeFlag flag)
    {
        foreach (UniSoundChannel channel in m_channels)
        {
            if (channel.IsValid()) channel.Dirty(flag);
        }
    }

    float Destination(SoundType type) => Fader(type) is { isFadingVolume: true } fading ? fading.targetVolumeToFade : Fader(type).curVolume;

    void StepFaders(float seconds)
    {
        bool anyFades = false;
        for (SoundType type = 0; type < SoundType.Num; type++)
        {
            SFXVolumeFader fader = Fader(type);
            if (!fader.isFadingVolume) continue;
            anyFades = true;
            if (fader.Step(seconds) && fader.stopWhenFinished)
            {
                // Before the listeners run: the next music may begin there, with a fade of its own.
                fader.stopWhenFinished = false;
                StopSFXInstance(ConstDefine.SoundTypeToMask(type), fader.notify, null, 0);
            }
            UniSoundSystem.BroadcastVolumeChanged(ConstDefine.SoundTypeToMask(type));
        }
        if (anyFades) Dirty(ChannelPropertyChangeFlag.VolumeChangedBit);
    }
}
