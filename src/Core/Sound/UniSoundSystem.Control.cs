/*
 * Works on sounds that were asked for before, one by one through their id, by kind or all
 * together. A sound is either a waiting post in _posts or a running instance in _impl. Methods
 * that take an id try one place and then the other, so the id that PostSound gave stays good when
 * the sound begins. The calls for many sounds go to both places. The mute bits kept here are read
 * by Start, which turns away requests of a muted kind.
 */
using System;
using Engine;
using Morvek.Base;
using UniSound;

// Sounds by their id, whether they have begun or wait, by their kind, and all together.
partial class UniSoundSystem
{
    /// <summary>
    /// One bit for each muted kind. SetMute changes it, and IsMuted tests it before Start lets a
    /// sound begin.
    /// </summary>
    SoundTypeMask m_muteEnable;

    /// <summary>Plays a sound now or later, and gives the id that it will have; 0 when it never will.</summary>
    /// <param name="name">Of the sound.</param>
    /// <param name="vital">Waits for its clip; others begin without it and stay silent.</param>
    /// <param name="delay">Seconds.</param>
    /// <param name="settings">How it is played.</param>
    /// <param name="delaySpeed">How fast the delay passes.</param>
    public int PostSound(string? name, bool vital, float delay, PlaySettings? settings, float delaySpeed) => _posts.Post(name, vital, delay, settings, delaySpeed);

    public int PostVitalSound(string? name, SoundType type, UniSoundSystemCore.SoundFXListener? callback) =>
        _posts.Post(name, true, 0, new PlaySettings { type = type, callback = callback }, 1);

    public int PostSoundEase(
        string? name, bool vital, UniSoundSystemCore.SoundFXListener? callback, Vector3? pos, float delay, float delaySpeed, uint tag, SoundType type, float pitch) =>
        _posts.Post(name, vital, delay, new PlaySettings { type = type, position = pos, pitch = pitch, tag = tag, callback = callback }, delaySpeed);

    public bool IsPostSoundPending(int sfxInstID) => _posts.Find(sfxInstID) != null;

    /// <summary>Nobody is told.</summary>
    public bool RemovePostSound(int id)
    {
        // The post is just marked here, without a call to its listener. The result tells whether a
        // post was found.
        PostSFXNode? post = _posts.Find(id);
        post?.MarkToDelete();
        return post != null;
    }

    public void ClearPostPlayQueue() => _posts.StopAll(static _ => true);

    public SoundFXInstance? FindInstInfo(int id) => _impl.FindSFXInstance(id, SoundTypeMask.All);
    /// <summary>
    /// A sound that still waits counts as unfinished. An id that neither place knows counts as
    /// finished.
    /// </summary>
    public bool IsSoundFinished(int id) => _posts.Find(id) == null && !_impl.IsValid(id, SoundTypeMask.All);

    public void StopPostSound(int sfxInstID, bool notify) => StopSound(sfxInstID, notify);

    public void StopSound(int sfxInstID, bool notify)
    {
        // A sound that has not begun is stopped as a post; otherwise the id goes to the running
        // instances.
        if (_posts.Find(sfxInstID) is { } post) post.Stop(notify);
        else _impl.StopSFXInstance(sfxInstID, SoundTypeMask.All, notify);
    }

    public void Pause(int id, bool pause, bool notify)
    {
        if (_posts.Find(id) is { } post) post.Pause(pause, notify);
        else _impl.PauseSFXInstance(id, pause, SoundTypeMask.All, notify);
    }

    public bool SetVolume(int id, float volume)
    {
        if (FindInstInfo(id) is { } item)
        {
            // Missing channels are passed over, and the result is still true: it means that the
            // sound was found. If the sound is fading out, the fade sets the volume again from the
            // one noted at its start.
            for (int i = 0; i < item.m_channelNum; i++) item.ChannelAt(i)?.SetVolume(volume);
            return true;
        }
        if (_posts.Find(id) is not { } post) return false;
        // 0 in the settings stands for the volume of the definition.
        post.settings.volume = Math.Max(volume, float.Epsilon);
        return true;
    }

    public bool SetPitch(int id, float pitch)
    {
        if (FindInstInfo(id) is { } item)
        {
            for (int i = 0; i < item.m_channelNum; i++) item.ChannelAt(i)?.SetPitch(pitch);
            return true;
        }
        if (_posts.Find(id) is not { } post) return false;
        post.settings.pitch = pitch;
        return true;
    }

    /// <summary>
    /// Asks the first channel, then a waiting post, and gives 1 when neither has a pitch.
    /// </summary>
    public float GetPitch(int id) => FindInstInfo(id)?.ChannelAt(0)?.GetPitch() ?? _posts.Find(id)?.settings.pitch ?? 1;

    /// <summary>Lets a sound effect fade out and end; one that has not begun never does.</summary>
    public void FadeSFXToEnd(int id, float period)
    {
        // A waiting sound is dropped silently; music, ambience and speech that run are left alone.
        // The fade holds the period between 0.1 and 3 seconds and lowers the volume in the last
        // second: a period of 10 becomes 3, with about 2 seconds at the old volume first.
        if (FindInstInfo(id) is not { } item) RemovePostSound(id);
        else if (item.m_soundType == SoundType.Normal) _fades.Fade(item, period);
    }

    public AudioSource? GetCurrentAudioSource(int id) => GetCurrentAudioSource(id, out _);

    public AudioSource? GetCurrentAudioSource(int id, out DataAsset? lipSyncData)
    {
        lipSyncData = null;
        if (FindInstInfo(id) is not { } item) return null;
        for (int i = 0; i < item.m_channelNum; i++)
        {
            // The first valid channel decides both the source and the lip sync data, so the two
            // belong together.
            if (item.ChannelAt(i) is not { valid: true } channel) continue;
            lipSyncData = channel.lipSyncData;
            return channel.audioSource;
        }
        return null;
    }

    public void UpdateSFXInstancePos(int id, float x, float y, float z) => _impl.UpdateSoundInstancePosition(id, x, y, z);

    /// <summary>
    /// Gives false for a sound that still waits or is not 3D. The overload with a handle does not
    /// ask whether it is 3D.
    /// </summary>
    public bool UpdateFX3dPose(int id, Vector3 pos, Quaternion? rot, bool immediatelyUpdate) => FindInstInfo(id) is { m_is3D: true } item && Move(item, pos, rot, immediatelyUpdate);

    public bool UpdateFX3dPose(HandleRef<SoundFXInstance> inst, Vector3 pos, Quaternion? rot, bool immediatelyUpdate) =>
        inst.refvalue is { } item && Move(item, pos, rot, immediatelyUpdate);

    public string GetCurrentPlayingSFXName(int id) => _impl.GetFXInfo(GetCurrentPlayingSFXId(id))?.sfxName ?? "";
    public int GetCurrentPlayingSFXId(int id) => FindInstInfo(id)?.m_soundFXId ?? _posts.Find(id)?.soundId ?? 0;

    public void StopAll(bool notify, UniSoundSystemCore.SoundOperationFilter? filtered, uint tag)
    {
        // Read before the posts are stopped, because their listeners may begin new sounds at once.
        // The number thus marks the state before this call.
        int latest = _impl.latestPlacement;
        // The filter and the tag apply to running sounds; waiting ones go whatever their tag is.
        ClearPostPlayQueue();
        _impl.StopSFXInstance(SoundTypeMask.All, notify, filtered, tag, latest);
    }

    public void StopNormalSounds(uint tag)
    {
        int latest = _impl.latestPlacement;
        // Tag 0 fits every effect, while 7 fits just those posted with 7.
        _posts.StopAll(post => post.settings.type == SoundType.Normal && (tag == 0 || post.settings.tag == tag));
        _impl.StopSFXInstance(SoundTypeMask.Normal, true, null, tag, latest);
    }

    /// <summary>Ends what somebody listens to.</summary>
    public void TerminateCallbackSounds(bool clearCallback)
    {
        _posts.StopAll(static post => post.settings.callback != null);
        _impl.TerminateCallbackSFXInstance(clearCallback);
    }

    public void Stop(SoundType type)
    {
        switch (type)
        {
            case SoundType.Normal: StopNormalSounds(0); break;
            case SoundType.Music: StopMusic(true); break;
            case SoundType.Speech: StopSpeech(true); break;
            case SoundType.Ambient: StopAmbient(true); break;
        }
    }

    /// <summary>Ends all sounds of a kind, and lets none begin.</summary>
    public void SetMute(SoundType type, bool isMute)
    {
        SoundTypeMask bit = ConstDefine.SoundTypeToMask(type);
        if (!isMute)
        {
            m_muteEnable &= ~bit;
            return;
        }
        // The bit must be set before the stop: a listener that answers the stop with another sound
        // of this kind is then turned away by Start.
        m_muteEnable |= bit;
        Stop(type);
    }

    public bool IsMuted(SoundType type) => ConstDefine.SoundTypeMaskMatch(type, m_muteEnable);

    public void PauseAll(bool notify, SoundTypeMask typeMask, uint tag) => PauseAll(true, notify, typeMask, tag);
    public void UnPauseAll(bool notify, SoundTypeMask typeMask, uint tag) => PauseAll(false, notify, typeMask, tag);

    public bool SuspendSystem()
    {
        _posts.PauseAll(true, true, SoundTypeMask.All, 0);
        return _impl.Suspend() == HSndErr.OK;
    }

    public bool ResumeSystem()
    {
        _posts.PauseAll(false, true, SoundTypeMask.All, 0);
        return _impl.Resume() == HSndErr.OK;
    }

    void PauseAll(bool pause, bool notify, SoundTypeMask mask, uint tag)
    {
        if (mask == 0) return;
        _posts.PauseAll(pause, notify, mask, tag);
        _impl.PauseSFXInstance(mask, pause, notify, tag);
    }

    static bool Move(SoundFXInstance item, Vector3 place, Quaternion? rotation, bool immediately)
    {
        (item.m_x, item.m_y, item.m_z, item.m_hasSoundMoved) = (place.x, place.y, place.z, true);
        // Without an immediate update the place is noted and the sound marked as moved, but no
        // transform is touched and the rotation is not used.
        if (!immediately) return true;
        bool any = false;
        for (int i = 0; i < item.m_channelNum; i++)
        {
            if (item.ChannelAt(i)?.audioSource is not { } source) continue;
            source.transform.SetPositionAndRotation(place, rotation ?? source.transform.rotation);
            any = true;
        }
        // False when no channel had an audio source to move, though the new place is noted even
        // then.
        return any;
    }
}
