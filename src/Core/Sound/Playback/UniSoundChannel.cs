/*
 * Runs one clip at a time on a borrowed audio source, from Start until the clip ends or is stopped
 * or released. Setters only store a value and mark its bit; Commit, which Update calls once a
 * frame, writes the marked values to the source. Update also swaps in a clip that was still
 * loading at the start, and notices the end when the source is silent without a pause. Each way
 * out goes through LetGo, which frees the source, and drops the reference to the buffer last.
 * GetState and SetState carry the properties, the time and the pause over to a later moment.
 */
using System;
using System.Collections.Generic;
using Engine;

namespace UniSound;

/// <summary>The properties of a channel that its audio source does not have yet.</summary>
[Flags]
public enum ChannelPropertyChangeFlag
{
    None = 0,
    VolumeChangedBit = 1,
    PriorityChangedBit = 2,
    PanChangedBit = 4,
    PlayTypeChangedBit = 8,
    /// <summary>
    /// Write treats this bit and VolumeChangedBit alike: either one renews the volume of the
    /// source.
    /// </summary>
    GlobalVolumeChangedBit = 16,
    PitchChangedBit = 32,
    AllChanged = 255,
}

public enum SEMsgType { Undefine = 0, Completed = 1, LoopEnd = 2, CuePoint = 3, Stop = 4, Pause = 5, Resume = 6 }

public readonly struct SoundEventMessage(SEMsgType type)
{
    public readonly SEMsgType type = type;
    public readonly byte[]? _msgBuffer = null;
}

/// <summary>One of the fixed places at which a clip can sound. While it is valid, an audio source is its own.</summary>
public sealed class UniSoundChannel
{
    internal const int DefaultPriority = 128;
    const float DefaultVolume = 0.5f, HighestPitch = 3;
    const int LowestPriority = 256;

    public delegate bool SoundEventNotify_Callback(UniSoundChannel channel, ref SoundEventMessage msg);

    readonly UniSoundSystemCore _system;
    readonly int _channelIndex;
    readonly SoundType _soundType;
    /// <summary>
    /// Only Start and SetChannelUsedGUID write this; LetGo leaves it. SoundFXInstance compares it
    /// with its own list to see whether the channel still has its clip.
    /// </summary>
    int _channelUsedGUID = -1;
    bool _valid, _playing;
    SoundEventNotify_Callback? _listener;
    SoundPlayType _playType;
    float _volume = DefaultVolume, _pan, _pitch = 1;
    /// <summary>The volume that was written last, before that over all sounds.</summary>
    float _writtenVolume;
    int _priority = DefaultPriority;
    /// <summary>
    /// Counts the full writes since Start or SetState. Write uses it to tell the first one, the
    /// only one that an immutable sound gets in full.
    /// </summary>
    int _commitCount;
    ChannelPropertyChangeFlag _commitFlag = ChannelPropertyChangeFlag.AllChanged;
    /// <summary>The time at which the clip was paused, or -1.</summary>
    float _pauseTime = -1;
    PlaySettings _playSettings;
    UniSoundBuffer? _soundBuffer;
    AudioSource? _audioSource;
    DataAsset? _lipSyncData;
    /// <summary>
    /// Whether silence plays until the clip has come. Music and what loops wait for it, the latter also when it could not be loaded yet; any other sound
    /// would come too late.
    /// </summary>
    bool _isWaiting;

    public UniSoundChannel(UniSoundSystemCore system, SoundType type, int index)
    {
        (_system, _soundType, _channelIndex) = (system, type, index);
        SetInitParams();
    }

    public AudioSource? audioSource => _audioSource;
    public DataAsset? lipSyncData => _lipSyncData;
    public int channelIndex => _channelIndex;
    public SoundEventNotify_Callback? listener { set => _listener = value; }
    public bool valid => _valid;
    /// <summary>
    /// A view of the channel's own field, not a copy: it shows other settings after the next Start
    /// or SetState.
    /// </summary>
    public ref readonly PlaySettings initParams => ref _playSettings;
    public bool isPlay { set => _playing = value; }
    /// <summary>
    /// Replaces the pending bits, whereas Dirty adds to them.
    /// </summary>
    public ChannelPropertyChangeFlag commitFlag { set => _commitFlag = value; }

    public UniSoundBuffer? soundBuffer
    {
        get => _soundBuffer;
        set
        {
            // The new buffer is referenced before the old one is let go, so setting the same
            // buffer again can't take its count to zero in between.
            value?.AddRef();
            _soundBuffer?.DecRef();
            _soundBuffer = value;
        }
    }

    public float GetVolume() => _volume;
    public int GetPriority() => _priority;
    public float GetPitch() => _pitch;
    public SoundType GetSoundType() => _soundType;
    public int GetUsedID() => _channelUsedGUID;
    public int GetChannelUsedGUID() => _channelUsedGUID;
    public bool IsValid() => _valid;
    /// <summary>
    /// False during a pause, but true while silence plays in place of a clip that is still to come.
    /// </summary>
    public bool IsPlaying() => _valid && _playing;
    public void SetChannelUsedGUID(int id) => _channelUsedGUID = id;

    public void SetPlayType(SoundPlayType type) => Change(ref _playType, type, ChannelPropertyChangeFlag.PlayTypeChangedBit);
    public void SetVolume(float volume) => Change(ref _volume, Math.Clamp(volume, 0, 1), ChannelPropertyChangeFlag.VolumeChangedBit);
    public void SetPriority(int priority) => Change(ref _priority, Math.Clamp(priority, 0, LowestPriority), ChannelPropertyChangeFlag.PriorityChangedBit);
    public void SetPan(float pan) => Change(ref _pan, Math.Clamp(pan, -1, 1), ChannelPropertyChangeFlag.PanChangedBit);
    /// <summary>
    /// The pitch is stored without a limit and limited only by Write: after SetPitch(5), GetPitch
    /// gives 5 while the source gets 3.
    /// </summary>
    public void SetPitch(float pitch) => Change(ref _pitch, pitch, ChannelPropertyChangeFlag.PitchChangedBit);
    public void Dirty(ChannelPropertyChangeFlag flag) => _commitFlag |= flag;

    public void SetInitParams()
    {
        SetPlayType(_playSettings.loop == true ? SoundPlayType.Loop : SoundPlayType.Once);
        SetVolume(_playSettings.volume ?? DefaultVolume);
        SetPan(_playSettings.pan ?? 0);
        SetPriority(_playSettings.priority ?? DefaultPriority);
        SetPitch(_playSettings.pitch ?? 1);
    }

    /// <summary>Takes the audio source, which has its clip already, and lets it sound.</summary>
    internal void Start(int useId, AudioSource source, UniSoundBuffer buffer, in PlaySettings settings, SoundEventNotify_Callback? eventListener)
    {
        (_channelUsedGUID, _listener, _audioSource, _valid, _pauseTime) = (useId, eventListener, source, true, -1);
        _lipSyncData = buffer.LipSyncData;
        soundBuffer = buffer;
        _playSettings = settings;
        _commitCount = 0;
        // Decided before the Commit below, because Write makes the source loop while the channel
        // waits, so that the silence can't run out.
        _isWaiting = source.clip == UniSoundSystem.emptyAudioClip && (settings.loop == true || settings.type == SoundType.Music);
        SetInitParams();
        _playing = true;
        // The setters mark only what differs from this channel's last values, but the source may
        // carry values from another use. So everything is marked and written before the first
        // sample sounds.
        _commitFlag = ChannelPropertyChangeFlag.AllChanged;
        Commit();
        source.Play();
    }

    /// <summary>Once a frame: writes what has changed, and notices the end.</summary>
    public HSndErr Update()
    {
        if (_audioSource == null) return HSndErr.OK;
        // A paused channel does not take its clip yet, since TakeClip would start the source. The
        // first Update after Resume does it.
        if (_isWaiting && _pauseTime < 0 && !_soundBuffer!.IsLoading()) TakeClip(_audioSource, _soundBuffer);
        // A paused source does not play either; the pause time tells it from one that has ended. A
        // pause at the very start has time 0, which is why -1 stands for no pause.
        if (_audioSource.isPlaying || _pauseTime >= 0)
        {
            Commit();
            return HSndErr.OK;
        }
        // The listener is told while the channel still has its source and is valid. In Stop it is
        // the other way round.
        Notify(SEMsgType.Stop);
        LetGo();
        soundBuffer = null;
        return HSndErr.OK;
    }

    public HSndErr Commit()
    {
        // Without marked bits this succeeds even if there is no source. With bits but no source it
        // fails, and the bits stay for later.
        if (_commitFlag == 0) return HSndErr.OK;
        if (_audioSource == null) return HSndErr.FAIL;
        Write(_audioSource);
        _commitFlag = 0;
        return HSndErr.OK;
    }

    public HSndErr Release()
    {
        if (_audioSource == null) return HSndErr.OK;
        // Only a source that plays gives the Stop message here; a paused one is let go silently,
        // unlike in Stop.
        if (_audioSource.isPlaying)
        {
            _audioSource.Stop();
            Notify(SEMsgType.Stop);
        }
        LetGo();
        soundBuffer = null;
        return HSndErr.OK;
    }

    public HSndErr Stop()
    {
        if (_audioSource == null) return HSndErr.FAIL;
        _audioSource.volume = 0;
        _audioSource.Pause();
        _audioSource.Stop();
        _audioSource.pitch = 1;
        _pauseTime = -1;
        // The listener finds the channel invalid and without a source, but its buffer still set,
        // as that is dropped only after the message.
        LetGo();
        Notify(SEMsgType.Stop);
        soundBuffer = null;
        return HSndErr.OK;
    }

    public HSndErr Pause()
    {
        if (_audioSource == null || _audioSource.clip == null) return HSndErr.FAIL;
        // Already paused or at its end: nothing changes and no message is sent, so a repeated
        // Pause keeps the first pause time.
        if (!_audioSource.isPlaying) return HSndErr.OK;
        _pauseTime = _audioSource.time;
        _audioSource.Pause();
        _playing = false;
        Notify(SEMsgType.Pause);
        return HSndErr.OK;
    }

    public HSndErr Resume()
    {
        if (_audioSource == null || _audioSource.clip == null) return HSndErr.FAIL;
        // A source that is silent while _playing is still set has ended, not paused. It is not
        // restarted, and Update deals with the end.
        if (_audioSource.isPlaying || _playing) return HSndErr.OK;
        _audioSource.time = _pauseTime;
        _audioSource.Play();
        (_pauseTime, _playing) = (-1, _audioSource.isPlaying);
        Notify(SEMsgType.Resume);
        return HSndErr.OK;
    }

    public HSndErr GetState(out ChannelState state)
    {
        state = new ChannelState();
        if (!_valid) return HSndErr.INVALID_CALL;
        (state.channelIndex, state.channelUsedGUID) = (_channelIndex, _channelUsedGUID);
        (state.playType, state.volume, state.priority, state.pan, state.pitch) = (_playType, _volume, _priority, _pan, _pitch);
        // Without a pause, and with a source that is silent or has no clip of some length, the
        // time keeps its initial value.
        if (_pauseTime >= 0) state.time = _pauseTime;
        else if (_audioSource != null && _audioSource.isPlaying && _audioSource.clip is { length: > 0 }) state.time = _audioSource.time;
        (state.isPause, state.commitFlag, state.playSettings) = (!_playing, _commitFlag, _playSettings);
        return HSndErr.OK;
    }

    public HSndErr SetState(ChannelState state)
    {
        (_commitFlag, _commitCount) = (0, 0);
        // The settings come before Commit, since Write reads the type and the immutable flag from
        // them.
        _playSettings = state.playSettings;
        SetPlayType(state.playType);
        SetVolume(state.volume);
        SetPriority(state.priority);
        SetPan(state.pan);
        SetPitch(state.pitch);
        Commit();
        if (_audioSource != null) _audioSource.time = state.time;
        // If the channel is paused, the pause time moves along, because Resume starts from it and
        // not from the time of the source.
        if (_pauseTime >= 0) _pauseTime = state.time;
        // Both sides say whether it is paused, so equal means done. A paused state on a playing
        // channel gives true against false and leads to Pause, which then stores the time just
        // set.
        if (state.isPause == !_playing) return HSndErr.OK;
        return state.isPause ? Pause() : Resume();
    }

    void Change<T>(ref T property, T value, ChannelPropertyChangeFlag bit) where T : unmanaged
    {
        if (EqualityComparer<T>.Default.Equals(property, value)) return;
        property = value;
        _commitFlag |= bit;
    }

    void Write(AudioSource source)
    {
        // After its first write an immutable sound keeps its values; only the master scale still
        // reaches it. Commit clears the other bits all the same, so later changes stay in the
        // fields and are not written.
        bool keepsAll = _playSettings.immutable && _commitCount > 0;
        if ((_commitFlag & (ChannelPropertyChangeFlag.VolumeChangedBit | ChannelPropertyChangeFlag.GlobalVolumeChangedBit)) != 0)
        {
            // With a factor of 0.8 and a volume of 0.5 this is 0.4, and a master scale of 0.5
            // makes 0.2 at the source. If the factor falls to 0.4, an ordinary sound goes to 0.1
            // while an immutable one stays at 0.2.
            if (!keepsAll) _writtenVolume = _system.Volumes.FactorOf(_playSettings.type, _playSettings.immutable) * _volume;
            // With this one the player turns off all sound.
            source.volume = _writtenVolume * _system.Volumes.MasterScale;
        }
        if (keepsAll) return;
        if ((_commitFlag & ChannelPropertyChangeFlag.PriorityChangedBit) != 0) source.priority = _priority;
        if ((_commitFlag & ChannelPropertyChangeFlag.PanChangedBit) != 0) source.pan = _pan;
        if ((_commitFlag & ChannelPropertyChangeFlag.PlayTypeChangedBit) != 0) source.loop = _isWaiting || _playType == SoundPlayType.Loop;
        if ((_commitFlag & ChannelPropertyChangeFlag.PitchChangedBit) != 0) source.pitch = Math.Clamp(_pitch, -HighestPitch, HighestPitch);
        _commitCount++;
    }

    /// <summary>Plays the clip that has come. Without one the silence stays, and ends unless the sound loops.</summary>
    void TakeClip(AudioSource source, UniSoundBuffer buffer)
    {
        AudioClip? clip = UniSoundSystemCore.ClipOf(buffer);
        // Somebody may have unloaded it meanwhile: then it comes again.
        if (buffer.IsLoading()) return;
        // Takes back the loop that Write forced for the silence, so that music that plays once can
        // end.
        source.loop = _playType == SoundPlayType.Loop;
        // A looping sound that still has only silence goes on waiting and asks again at the next
        // Update.
        _isWaiting = source.loop && clip == UniSoundSystem.emptyAudioClip;
        // Still the same silence: starting it again would gain nothing.
        if (clip == source.clip) return;
        (source.clip, _lipSyncData) = (clip, buffer.LipSyncData);
        // The start time was of no use to the silence, so it is applied now, held between 0 and
        // the length of the clip.
        source.time = Math.Clamp(_playSettings.time, 0, clip?.length ?? 0);
        source.Play();
    }

    /// <summary>Releases the audio source. One without a clip counts as free.</summary>
    void LetGo()
    {
        // The source must not be null here, which the callers check first. Clearing its clip lets
        // SoundSources hand it out again.
        _audioSource!.clip = null;
        (_audioSource, _valid, _playing) = (null, false, false);
    }

    void Notify(SEMsgType type)
    {
        if (_listener == null) return;
        var message = new SoundEventMessage(type);
        // What the listener returns, and what it does to the message, is ignored.
        _listener(this, ref message);
    }
}
