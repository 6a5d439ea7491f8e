/*
 * Takes requests to play and passes them through Start, which turns away muted kinds and kinds out
 * of range. Effects go straight to Begin, where the core makes the sound; music, ambience and
 * speech first clear a slot, and the slot then keeps the new id. Speech also turns the other kinds
 * down through their volume faders. StopSpeech or RestoreAfterSpeech brings them back once no
 * speech is left. Stopping a sound can call listeners that play again, so the order of steps and
 * the flags here matter.
 */
using System;
using Engine;
using UniSound;

// Requests to play. Music, ambience and speech have slots: what plays there makes room for the next, and music steps back behind speech.
partial class UniSoundSystem
{
    /// <summary>
    /// Must agree with the three nodes in m_sfxSpeechAry and the three ids that StopSpeech copies.
    /// </summary>
    const int SpeechSlots = 3;
    const float Music_FadeInTime = 0.75f, Ambient_FadeInTime = 0.5f, Default_FadeOutTime = 0.5f;
    /// <summary>
    /// Times are in seconds. The scale is a divisor: a volume of 1 becomes 0.4 at 2.5.
    /// </summary>
    const float Music_DuckTime = 0.5f, SFX_DuckTime = 0.2f, Music_DuckScale = 2.5f, Music_DuckEndTime = 1;

    static float SFX_DuckScale = SFX_Default_DuckScale, SFX_DuckEndTime = SFX_Default_DuckEndTime;

    readonly SFXInstIDNode m_sfxMusic = new(), m_sfxAmbient = new();
    readonly SFXInstIDNode[] m_sfxSpeechAry = [new(), new(), new()];
    /// <summary>By kind: a listener that plays into the slot that is just being filled gets nothing.</summary>
    readonly bool[] _isFilling = new bool[(int)SoundType.Num];
    /// <summary>
    /// The slot that StartSpeech took last. It moves on by one and wraps, so requests use slots 1,
    /// 2, 0 and then 1 again.
    /// </summary>
    int m_sfxSpeechIndex;
    /// <summary>
    /// Governs both directions: when false, StartSpeech turns nothing down and the end of speech
    /// brings nothing back.
    /// </summary>
    bool m_autoFadeInMusicAfterSpeech = true;
    /// <summary>False while music makes room for itself.</summary>
    bool _isUnloading = true;
    UniSoundSystemCore.SoundFXListener? _unloadsMusic;

    /// <summary>Gives the id of the sound, 0 when none began.</summary>
    public int Play(int sfxID, PlaySettings? settings)
    {
        // A kind given in the settings wins over that of the definition. Without either it stays
        // UnDefine.
        SoundType type = settings is { type: not SoundType.UnDefine } told ? told.type : _impl.GetFXInfo(sfxID)?.soundType ?? SoundType.UnDefine;
        return Start(type, sfxID, null, settings ?? new PlaySettings());
    }

    /// <summary>Plays a file that no definition names.</summary>
    public int PlayByFileName(string? filename, PlaySettings settings) => Start(settings.type, 0, filename, settings);

    public int PlayByName(string? sfxName, PlaySettings? settings)
    {
        if (string.IsNullOrEmpty(sfxName)) return 0;
        PrepareSoundFX(sfxName, false);
        return Play(IdToPlay(sfxName), settings);
    }

    public bool PlayMusic(string? sfxName) => PlayIntoSlot(sfxName, new PlaySettings { type = SoundType.Music }) != 0;
    public bool PlayAmbient(string? sfxName) => PlayIntoSlot(sfxName, new PlaySettings { type = SoundType.Ambient }) != 0;

    /// <summary>Its clips go when it ends.</summary>
    internal int PlayIntoSlot(string? name, PlaySettings settings)
    {
        // Takes the place of a callback that the caller has set. The delegate is made on first use
        // and then kept.
        settings.callback = _unloadsMusic ??= OnSFXNotify;
        return PlayByName(name, settings);
    }

    /// <summary>For short sounds only: what loops, and music, gets 0.</summary>
    public int PlaySFX(string? sfxName, uint tag) => Play3DSFX(IdToPlay(sfxName), new PlaySettings { tag = tag });

    /// <summary>
    /// An unknown id has no definition, which IsShort refuses, so it gives 0 as well.
    /// </summary>
    public int Play3DSFX(int id, PlaySettings settings) => IsShort(_impl.GetFXInfo(id)) ? Play(id, settings) : 0;

    /// <summary>
    /// A speech definition passes the test for short sounds too, but the kind set here makes it
    /// play as an effect, outside the speech slots.
    /// </summary>
    public int Play3DSFX(string? sfxName, float x, float y, float z, float minDist, float maxDist, uint tag) =>
        Play3DSFX(IdToPlay(sfxName), new PlaySettings
        {
            type = SoundType.Normal, position = new Vector3(x, y, z), range = new Vector2(minDist, maxDist), tag = tag,
        });

    /// <summary>Changes the music when the old one has faded and the new one is there; gives the id that it will have.</summary>
    public int CrossFadeMusic(string name, bool? loop, float timeOffset, float fadeTime, bool notify) => _musicChange.Start(name, loop, timeOffset, fadeTime, notify);
    public int CrossFadeAmbient(string name, float timeOffset, float fadeTime, bool notify) => _ambientChange.Start(name, null, timeOffset, fadeTime, notify);

    /// <summary>
    /// May belong to music that has already ended; IsMusicFinished tests the id and empties the
    /// slot.
    /// </summary>
    public int GetMusicHandle() => m_sfxMusic.instID;
    public int GetAmbientHandle() => m_sfxAmbient.instID;

    /// <summary>The latest that still sounds.</summary>
    public int GetSpeechHandle()
    {
        for (int i = 0; i < SpeechSlots; i++)
        {
            int id = m_sfxSpeechAry[(m_sfxSpeechIndex + i) % SpeechSlots].instID;
            if (_impl.IsValid(id, SoundTypeMask.All)) return id;
        }
        return 0;
    }

    public bool IsMusicFinished() => IsFinished(m_sfxMusic);
    public bool IsAmbientFinished() => IsFinished(m_sfxAmbient);
    public bool IsSpeechFinished() => GetSpeechHandle() == 0;
    public bool IsPlayingSpeech() => !IsSpeechFinished();

    /// <summary>
    /// Forgets the ids without stopping a sound. RestoreAfterSpeech then finds no speech to follow
    /// up.
    /// </summary>
    public void ResetAllSpeech()
    {
        foreach (SFXInstIDNode slot in m_sfxSpeechAry) slot.Reset();
    }

    public void StopMusic(bool notify) => Stop(m_sfxMusic, SoundTypeMask.Music, notify);
    public void StopAmbient(bool notify) => Stop(m_sfxAmbient, SoundTypeMask.Ambient, notify);

    public void StopSpeech(bool notify)
    {
        bool any = false;
        // A listener may answer with the next speech, which comes into one of the slots.
        ReadOnlySpan<int> spoken = [m_sfxSpeechAry[0].instID, m_sfxSpeechAry[1].instID, m_sfxSpeechAry[2].instID];
        // A slot whose id has changed since the copy was filled by a listener during this loop,
        // and that new speech plays on.
        for (int i = 0; i < SpeechSlots; i++) any |= m_sfxSpeechAry[i].instID == spoken[i] && Stop(m_sfxSpeechAry[i], SoundTypeMask.Speech, notify);
        // If a listener has answered with new speech, the other kinds stay turned down.
        if (any && m_autoFadeInMusicAfterSpeech && IsSpeechFinished()) Return(Default_FadeOutTime, Default_FadeOutTime);
    }

    public void PauseMusic(bool pause, bool notify) => _impl.PauseSFXInstance(m_sfxMusic.instID, pause, SoundTypeMask.Music, notify);
    public void PauseAmbient(bool pause, bool notify) => _impl.PauseSFXInstance(m_sfxAmbient.instID, pause, SoundTypeMask.All, notify);

    public void PauseSpeech(bool pause, bool notify)
    {
        foreach (SFXInstIDNode slot in m_sfxSpeechAry) _impl.PauseSFXInstance(slot.instID, pause, SoundTypeMask.Speech, notify);
    }

    int Start(SoundType type, int sfxID, string? file, in PlaySettings settings)
    {
        // The kind is used as an index into _isFilling below, so one from Num upwards must not get
        // through.
        if (type is < SoundType.Normal or >= SoundType.Num || IsMuted(type)) return 0;
        // Effects have no slot, so they can overlap, and a listener may start one while a slot is
        // being filled.
        if (type == SoundType.Normal) return Begin(sfxID, file, settings);
        if (_isFilling[(int)type]) return 0;
        _isFilling[(int)type] = true;
        try
        {
            return type == SoundType.Speech ? StartSpeech(sfxID, file, settings) : StartLoud(type, sfxID, file, settings);
        }
        finally
        {
            // Reset even after an exception; otherwise this kind could not be started again.
            _isFilling[(int)type] = false;
        }
    }

    /// <summary>Music and ambience rise from silence.</summary>
    int StartLoud(SoundType type, int sfxID, string? file, in PlaySettings settings)
    {
        (SFXInstIDNode slot, float fadeIn) = type == SoundType.Music ? (m_sfxMusic, Music_FadeInTime) : (m_sfxAmbient, Ambient_FadeInTime);
        // What starts again keeps its clips.
        _isUnloading = _impl.FindSFXInstance(slot.instID, SoundTypeMask.All)?.m_soundFXId != sfxID;
        // The old sound ends before the new one begins, and its listener runs within this call,
        // while _isUnloading tells OnSFXNotify whether to release the clips.
        if (_impl.StopSFXInstance(slot.instID, SoundTypeMask.All, true) >= 0) slot.Reset();
        _isUnloading = true;

        SFXVolumeFader fader = _impl.Fader(type);
        float before = fader.curVolume;
        // Set to silence before the sound begins, so that it does not start at the old volume. The
        // fade below then raises it, for music within 0.75 seconds.
        fader.curVolume = 0;
        int id = Begin(sfxID, file, settings);
        if (id == 0)
        {
            // Nothing began, so the kind must not be left silent.
            fader.curVolume = before;
            return 0;
        }
        (slot.instID, slot.listener) = (id, settings.callback);
        _impl.FadeGlobalSoundVolume(type, _impl.GetGlobalVolume(type), fadeIn, false, true);
        return id;
    }

    /// <summary>Three can speak at once; a fourth takes the place of the first.</summary>
    int StartSpeech(int sfxID, string? file, in PlaySettings settings)
    {
        m_sfxSpeechIndex = (m_sfxSpeechIndex + 1) % SpeechSlots;
        SFXInstIDNode slot = m_sfxSpeechAry[m_sfxSpeechIndex];
        // If the old speech cannot be stopped, it keeps its slot and the new one does not begin.
        if (_impl.IsValid(slot.instID, SoundTypeMask.All) && _impl.StopSFXInstance(slot.instID, SoundTypeMask.All, true) < 0) return 0;
        slot.Reset();
        int id = Begin(sfxID, file, settings);
        if (id == 0) return 0;
        (slot.instID, slot.listener) = (id, settings.callback);
        if (!m_autoFadeInMusicAfterSpeech) return id;
        if (!IsMusicFinished()) Duck(SoundType.Music, Music_DuckScale, Music_DuckTime);
        if (!IsAmbientFinished()) Duck(SoundType.Ambient, Music_DuckScale, Music_DuckTime);
        // Effects are turned down without asking whether one plays, since the volume belongs to
        // the kind and not to a single sound.
        Duck(SoundType.Normal, SFX_DuckScale, SFX_DuckTime);
        return id;
    }

    int Begin(int sfxID, string? file, in PlaySettings settings)
    {
        // A file takes precedence over the id of a definition. Error codes are negative and become
        // 0 for the callers.
        HSndErr result = file != null ? _impl.PlaySourceFile(file, out int id, settings) : _impl.Play(sfxID, out id, settings);
        return result >= 0 ? id : 0;
    }

    void Duck(SoundType type, float scale, float seconds)
    {
        float target = _impl.GetGlobalVolume(type) / scale;
        SFXVolumeFader fader = _impl.Fader(type);
        // The second test catches a kind that is quiet now but rising, such as music fading in
        // from 0 to 1 with a target of 0.4. One that is below the target and stays there is not
        // made louder. Passing on stopWhenFinished lets a fade that was to end the sound still do
        // so.
        if (fader.curVolume > target || (fader.isFadingVolume && fader.targetVolumeToFade > target))
            _impl.FadeGlobalSoundVolume(type, target, seconds, fader.stopWhenFinished, true);
    }

    void RestoreAfterSpeech()
    {
        // An id other than 0 shows that there was speech since the slots were last emptied.
        // Without this test, silence would also count as finished speech and start the fades on
        // each call.
        if (!m_autoFadeInMusicAfterSpeech || !Array.Exists(m_sfxSpeechAry, static slot => slot.instID != 0) || !IsSpeechFinished()) return;
        ResetAllSpeech();
        Return(Music_DuckEndTime, SFX_DuckEndTime);
    }

    /// <summary>Everybody as loud as before the speech, but for who is on his way out.</summary>
    void Return(float seconds, float secondsForEffects)
    {
        foreach (SoundType type in (ReadOnlySpan<SoundType>)[SoundType.Music, SoundType.Ambient, SoundType.Normal])
        {
            // A new fade would call back a kind that is fading out, so that one is left alone.
            if (!_impl.IsFadeOut(type)) FadeTo(type, _impl.GetGlobalVolume(type), type == SoundType.Normal ? secondsForEffects : seconds, false, true);
        }
    }

    void OnSFXNotify(SoundFXInstance? sfxInstance, SFXCallbackMsgType type, SoundFXNotifyInfo extraInfo)
    {
        // Releases the clips of the definition that has ended. While StartLoud replaces a sound by
        // the same definition, they are kept for the new one.
        if (type == SFXCallbackMsgType.Stop && _isUnloading && sfxInstance != null) _impl.GetSFXBank()?.ReleaseMusicSoundFX(_impl.GetFXInfo(sfxInstance.m_soundFXId));
    }

    bool IsFinished(SFXInstIDNode slot)
    {
        // Asking also tidies up: a slot whose sound has ended is emptied here.
        if (_impl.IsValid(slot.instID, SoundTypeMask.All)) return false;
        slot.Reset();
        return true;
    }

    bool Stop(SFXInstIDNode slot, SoundTypeMask mask, bool notify)
    {
        // Noted before the stop, because a listener may put another id into the slot meanwhile.
        int id = slot.instID;
        if (_impl.StopSFXInstance(id, mask, notify) != HSndErr.OK) return false;
        // A listener may have filled it again.
        if (slot.instID == id) slot.Reset();
        return true;
    }

    /// <summary>
    /// Speech counts as short as well; a missing definition does not.
    /// </summary>
    static bool IsShort(UniSoundFX? effect) => effect is { soundType: SoundType.Normal or SoundType.Speech } && !effect.IsLoop();

    /// <summary>What plays in a slot.</summary>
    public sealed class SFXInstIDNode
    {
        /// <summary>
        /// 0 while the slot is empty.
        /// </summary>
        public int instID;
        public UniSoundSystemCore.SoundFXListener? listener;

        public void Reset() => (instID, listener) = (0, null);
    }
}
