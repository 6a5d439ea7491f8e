using System;
using Engine;

namespace UniSound;

/// <summary>
/// Plays music, ambience and speech on tracks: a sound on a track ends when the next one begins there. During speech, all other sounds are quieter.
/// </summary>
sealed class SoundTracks
{
    const int SpeechTracks = 3;
    internal const float MusicFadeInTime = 0.75f;
    const float AmbientFadeInTime = 0.5f, DefaultFadeOutTime = 0.5f;
    const float MusicDuckTime = 0.5f, EffectsDuckTime = 0.2f, MusicDuckScale = 2.5f, MusicDuckEndTime = 1;

    readonly UniSoundSystem _system;
    readonly UniSoundSystemCore _core;
    readonly CrossFade _musicChange, _ambientChange;
    readonly UniSoundSystemCore.SoundFXListener _unloadsClips;
    /// <summary>The ids of the sounds in the tracks, the latest first; 0 for an empty one.</summary>
    readonly int[] _speeches = new int[SpeechTracks];
    /// <summary>By kind of sound: a listener that plays into the track that is just being filled gets nothing.</summary>
    readonly bool[] _isFilling = new bool[(int)SoundType.Num];
    int _music, _ambient;
    /// <summary>The music that was stopped for the next one. That begins before its clips are unloaded, as it may need the same ones.</summary>
    UniSoundFX? _replaced;
    bool _isReplacing;

    internal SoundTracks(UniSoundSystem system, UniSoundSystemCore core, RoutineRunner routines)
    {
        (_system, _core, _unloadsClips) = (system, core, UnloadClips);
        _musicChange = new CrossFade(system, this, routines, SoundType.Music);
        _ambientChange = new CrossFade(system, this, routines, SoundType.Ambient);
    }

    /// <summary>Whether other sounds are quieter during speech.</summary>
    internal bool IsDucking
    {
        get;
        set
        {
            field = value;
            if (!value) EndDucking(DefaultFadeOutTime, DefaultFadeOutTime);
        }
    } = true;

    internal int Music => _music;
    internal int Ambient => _ambient;

    /// <summary>The id of a speech that still plays, the latest first; 0 without one.</summary>
    internal int Speech
    {
        get
        {
            foreach (int id in _speeches)
            {
                if (_core.IsValid(id, SoundTypeMask.All)) return id;
            }
            return 0;
        }
    }

    /// <summary>Plays a definition, or a file in place of it, into the track of its kind; gives the id of the sound, 0 when none began.</summary>
    internal int Play(SoundType type, int sfxID, string? file, in PlaySettings settings)
    {
        if (_isFilling[(int)type]) return 0;
        _isFilling[(int)type] = true;
        try
        {
            return type == SoundType.Speech ? PlaySpeech(sfxID, file, settings) : PlayFromSilence(type, sfxID, file, settings);
        }
        finally
        {
            _isFilling[(int)type] = false;
        }
    }

    /// <summary>Unloads the clips of the sound when it ends.</summary>
    internal int PlayAndUnload(string? name, PlaySettings settings)
    {
        settings.callback = _unloadsClips;
        return _system.PlayByName(name, settings);
    }

    internal int ChangeMusic(string name, bool? loop, float timeOffset, float fadeTime, bool notify) =>
        _musicChange.Start(name, loop, timeOffset, fadeTime, notify);

    internal int ChangeAmbient(string name, float timeOffset, float fadeTime, bool notify) => _ambientChange.Start(name, null, timeOffset, fadeTime, notify);

    internal bool IsMusicFinished() => IsFinished(ref _music);
    internal bool IsAmbientFinished() => IsFinished(ref _ambient);

    /// <summary>Music and ambience that were to follow do not begin.</summary>
    internal void GiveUpChanges()
    {
        _musicChange.GiveUp();
        _ambientChange.GiveUp();
    }

    /// <inheritdoc cref="CrossFade.GiveUp(int)"/>
    internal bool GiveUpChange(int id) => _musicChange.GiveUp(id) || _ambientChange.GiveUp(id);

    /// <summary>The name of a sound that plays on a track, and that nothing else is to follow; else an empty text.</summary>
    internal string LastingName(SoundType type)
    {
        (int id, CrossFade change) = type == SoundType.Music ? (_music, _musicChange) : (_ambient, _ambientChange);
        bool isLasting = _core.IsPlaying(id, ConstDefine.SoundTypeToMask(type)) && !_core.IsFadeOut(type) && change.Pending == null;
        return isLasting ? _system.GetCurrentPlayingSFXName(id) : "";
    }

    // What is to follow begins then.

    internal void StopMusic(bool notify) => Stop(ref _music, SoundTypeMask.Music, notify);
    internal void StopAmbient(bool notify) => Stop(ref _ambient, SoundTypeMask.Ambient, notify);

    internal void StopSpeech(bool notify)
    {
        // A listener may answer with the next speech, which comes into one of the tracks.
        foreach (int id in (ReadOnlySpan<int>)[_speeches[0], _speeches[1], _speeches[2]]) _core.StopSFXInstance(id, SoundTypeMask.Speech, notify);
        if (Speech != 0) return;
        ForgetSpeech();
        EndDucking(DefaultFadeOutTime, DefaultFadeOutTime);
    }

    internal void PauseMusic(bool pause, bool notify) => _core.PauseSFXInstance(_music, pause, SoundTypeMask.Music, notify);
    internal void PauseAmbient(bool pause, bool notify) => _core.PauseSFXInstance(_ambient, pause, SoundTypeMask.All, notify);

    internal void PauseSpeech(bool pause, bool notify)
    {
        foreach (int id in _speeches) _core.PauseSFXInstance(id, pause, SoundTypeMask.Speech, notify);
    }

    internal void ForgetSpeech() => Array.Clear(_speeches);

    /// <summary>Once a frame: after the last speech, all other sounds get their volume back.</summary>
    internal void Step()
    {
        if (Speech != 0) return;
        ForgetSpeech();
        EndDucking(MusicDuckEndTime, UniSoundSystem.SFX_DuckEndTime);
    }

    /// <summary>Music and ambience rise from silence.</summary>
    int PlayFromSilence(SoundType type, int sfxID, string? file, in PlaySettings settings)
    {
        ref int track = ref type == SoundType.Music ? ref _music : ref _ambient;
        _isReplacing = true;
        if (_core.StopSFXInstance(track, SoundTypeMask.All, true) >= 0) track = 0;
        _isReplacing = false;
        CrossFade change = type == SoundType.Music ? _musicChange : _ambientChange;
        object? former = change.Pending;

        SFXVolumeFader fader = _core.Volumes.Of(type);
        float before = fader.curVolume;
        fader.curVolume = 0;
        int id = _system.PlayOutsideTracks(sfxID, file, settings);
        _core.GetSFXBank()?.ReleaseMusicSoundFX(_replaced);
        _replaced = null;
        if (id == 0)
        {
            fader.curVolume = before;
            return 0;
        }
        track = id;
        // What was to follow the sound before does not begin, unless a listener has asked for it just now.
        if (former != null && change.Pending == former) change.GiveUp();
        float seconds = type == SoundType.Music ? MusicFadeInTime : AmbientFadeInTime;
        _core.FadeGlobalSoundVolume(type, _core.GetGlobalVolume(type), seconds, false, true);
        if (IsDucking && Speech != 0) Duck(type, MusicDuckScale, seconds);
        return id;
    }

    /// <summary>Three can speak at once; a fourth takes the place of the first that still does.</summary>
    int PlaySpeech(int sfxID, string? file, in PlaySettings settings)
    {
        int place = Array.FindLastIndex(_speeches, id => !_core.IsValid(id, SoundTypeMask.All));
        if (place < 0)
        {
            place = SpeechTracks - 1;
            if (_core.StopSFXInstance(_speeches[place], SoundTypeMask.All, true) < 0) return 0;
        }
        _speeches[place] = 0;
        int id = _system.PlayOutsideTracks(sfxID, file, settings);
        if (id == 0) return 0;
        Array.Copy(_speeches, 0, _speeches, 1, place);
        _speeches[0] = id;
        if (!IsDucking) return id;
        if (!IsMusicFinished()) Duck(SoundType.Music, MusicDuckScale, MusicDuckTime);
        if (!IsAmbientFinished()) Duck(SoundType.Ambient, MusicDuckScale, MusicDuckTime);
        Duck(SoundType.Normal, UniSoundSystem.SFX_DuckScale, EffectsDuckTime);
        return id;
    }

    void Duck(SoundType type, float scale, float seconds)
    {
        SFXVolumeFader fader = _core.Volumes.Of(type);
        float target = fader.baseVolume / scale;
        if (fader.curVolume <= target && fader.destination <= target) return;
        // What the game has turned down, or lets fade out, does not become louder.
        float? after = fader.isFadingOut ? null : fader.volumeAfterSpeech ?? fader.destination;
        _core.FadeGlobalSoundVolume(type, Math.Min(target, fader.destination), seconds, fader.stopWhenFinished, true);
        fader.volumeAfterSpeech = after;
    }

    /// <summary>The kinds of sound that speech has turned down get the volume that they had before. One that was set since stays.</summary>
    void EndDucking(float seconds, float secondsForEffects)
    {
        for (SoundType type = 0; type < SoundType.Num; type++)
        {
            if (_core.Volumes.Of(type).volumeAfterSpeech is { } volume)
                _system.FadeTo(type, volume, type == SoundType.Normal ? secondsForEffects : seconds, false, true);
        }
    }

    internal void UnloadClips(SoundFXInstance? sound, SFXCallbackMsgType type, SoundFXNotifyInfo extraInfo)
    {
        if (type != SFXCallbackMsgType.Stop || sound == null) return;
        UniSoundFX? ended = _core.GetFXInfo(sound.m_soundFXId);
        if (_isReplacing) _replaced = ended;
        else _core.GetSFXBank()?.ReleaseMusicSoundFX(ended);
    }

    bool IsFinished(ref int track)
    {
        if (_core.IsValid(track, SoundTypeMask.All)) return false;
        track = 0;
        return true;
    }

    bool Stop(ref int track, SoundTypeMask mask, bool notify)
    {
        int id = track;
        if (_core.StopSFXInstance(id, mask, notify) != HSndErr.OK) return false;
        // A listener may have filled it again.
        if (track == id) track = 0;
        return true;
    }
}
