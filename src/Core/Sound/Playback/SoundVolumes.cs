using System;

namespace UniSound;

/// <summary>One volume for each kind of sound, which may be on its way to another, and one over all.</summary>
sealed class SoundVolumes(UniSoundSystemCore core)
{
    readonly SFXVolumeFader[] _faders = Array.ConvertAll(new int[(int)SoundType.Num], static _ => new SFXVolumeFader());

    internal float MasterScale { get; private set; } = 1;

    internal SFXVolumeFader Of(SoundType type) => _faders[(int)type];

    /// <summary>Where a kind of sound is once its fade has ended.</summary>
    internal float Destination(SoundType type) => Of(type).destination;

    /// <summary>The factor for the volumes of channels of that kind, before <see cref="MasterScale"/>.</summary>
    internal float FactorOf(SoundType type, bool isImmutable)
    {
        SFXVolumeFader fader = Of(type is SoundType.Music or SoundType.Speech or SoundType.Ambient ? type : SoundType.Normal);
        return isImmutable ? fader.baseVolume : fader.curVolume;
    }

    /// <summary>
    /// Ends a fade of that kind, but for one at whose end music or ambience stop: the next sound waits for that, and rises from silence by itself.
    /// </summary>
    internal void Set(SoundType type, float volume)
    {
        volume = Math.Clamp(volume, 0, 1);
        SFXVolumeFader fader = Of(type);
        if (fader.baseVolume == volume && fader.curVolume == volume && !fader.isFadingVolume) return;
        (fader.baseVolume, fader.volumeAfterSpeech) = (volume, null);
        if (type is not (SoundType.Music or SoundType.Ambient) || !fader.isFadingOut)
        {
            fader.isFadingVolume = fader.stopWhenFinished = false;
            fader.curVolume = fader.targetVolumeToFade = volume;
        }
        core.Dirty(ChannelPropertyChangeFlag.GlobalVolumeChangedBit);
        UniSoundSystem.BroadcastVolumeChanged(ConstDefine.SoundTypeToMask(type));
    }

    /// <summary>Gives the scale before.</summary>
    internal float SetMasterScale(float scale)
    {
        scale = Math.Clamp(scale, 0, 1);
        if (scale == MasterScale) return scale;
        (float before, MasterScale) = (MasterScale, scale);
        core.Dirty(ChannelPropertyChangeFlag.VolumeChangedBit);
        UniSoundSystem.BroadcastVolumeChanged(SoundTypeMask.All);
        return before;
    }

    internal void Step(float seconds)
    {
        bool anyFades = false;
        for (SoundType type = 0; type < SoundType.Num; type++)
        {
            SFXVolumeFader fader = Of(type);
            if (!fader.isFadingVolume) continue;
            anyFades = true;
            if (fader.Step(seconds) && fader.stopWhenFinished)
            {
                // Before the listeners run: the next sound may begin there, and music with a fade of its own.
                (fader.stopWhenFinished, fader.curVolume) = (false, fader.baseVolume);
                core.StopSFXInstance(ConstDefine.SoundTypeToMask(type), fader.notify, null, 0);
            }
            UniSoundSystem.BroadcastVolumeChanged(ConstDefine.SoundTypeToMask(type));
        }
        if (anyFades) core.Dirty(ChannelPropertyChangeFlag.VolumeChangedBit);
    }

    /// <summary>Copies the volumes of the kinds of sound that a captured state holds.</summary>
    internal void Capture(UniSoundSystemCore.SystemStateBlock state)
    {
        for (SoundType type = 0; type < SoundType.Num; type++)
        {
            if (state.Holds(type)) state.volumeConfig[(int)type] = Of(type).Clone();
        }
    }

    internal void Apply(UniSoundSystemCore.SystemStateBlock state)
    {
        for (SoundType type = 0; type < SoundType.Num; type++)
        {
            // A copy: the state may be applied again.
            if (state.Holds(type) && state.volumeConfig[(int)type] is { } fader) _faders[(int)type] = fader.Clone();
        }
        core.Dirty(ChannelPropertyChangeFlag.VolumeChangedBit);
    }
}
