using System;
using System.Collections.Generic;
using Engine;

namespace UniSound;

public enum SoundPlayType { Once = 0, Loop = 1 }

/// <summary>What the audio source of a channel has yet to be told.</summary>
[Flags]
public enum ChannelPropertyChangeFlag
{
    None = 0,
    VolumeChangedBit = 1,
    PriorityChangedBit = 2,
    PanChangedBit = 4,
    PlayTypeChangedBit = 8,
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
    const float DefaultVolume = 0.5f, HighestPitch = 3;
    const int DefaultPriority = 128, LowestPriority = 256;

    public delegate bool SoundEventNotify_Callback(UniSoundChannel channel, ref SoundEventMessage msg);

    readonly UniSoundSystemCore m_system;
    readonly int m_channelIndex;
    readonly SoundType m_soundType;
    int m_channelUsedGUID = -1;
    bool m_valid, m_playing;
    SoundEventNotify_Callback? m_listener;
    SoundPlayType m_playType;
    float m_volume = DefaultVolume, m_pan, m_pitch = 1;
    int m_priority = DefaultPriority;
    int m_commitCount;
    ChannelPropertyChangeFlag m_commitFlag = ChannelPropertyChangeFlag.AllChanged;
    /// <summary>Where a pause came; -1 without one.</summary>
    float m_pauseTime = -1;
    PlaySettings m_playSettings;
    UniSoundBuffer? m_soundBuffer;
    AudioSource? m_audioSource;
    DataAsset? m_lipSyncData;

    public UniSoundChannel(UniSoundSystemCore system, SoundType type, int index)
    {
        (m_system, m_soundType, m_channelIndex) = (system, type, index);
        SetInitParams();
    }

    public AudioSource? audioSource => m_audioSource;
    public DataAsset? lipSyncData => m_lipSyncData;
    public int channelIndex => m_channelIndex;
    public SoundEventNotify_Callback? listener { set => m_listener = value; }
    public bool valid => m_valid;
    public ref readonly PlaySettings initParams => ref m_playSettings;
    public bool isPlay { set => m_playing = value; }
    public ChannelPropertyChangeFlag commitFlag { set => m_commitFlag = value; }

    public UniSoundBuffer? soundBuffer
    {
        get => m_soundBuffer;
        set
        {
            value?.AddRef();
            m_soundBuffer?.DecRef();
            m_soundBuffer = value;
        }
    }

    public float GetVolume() => m_volume;
    public int GetPriority() => m_priority;
    public float GetPitch() => m_pitch;
    public SoundType GetSoundType() => m_soundType;
    public int GetUsedID() => m_channelUsedGUID;
    public int GetChannelUsedGUID() => m_channelUsedGUID;
    public bool IsValid() => m_valid;
    public bool IsPlaying() => m_valid && m_playing;
    public void SetChannelUsedGUID(int id) => m_channelUsedGUID = id;

    public void SetPlayType(SoundPlayType type) => Change(ref m_playType, type, ChannelPropertyChangeFlag.PlayTypeChangedBit);
    public void SetVolume(float volume) => Change(ref m_volume, Math.Clamp(volume, 0, 1), ChannelPropertyChangeFlag.VolumeChangedBit);
    public void SetPriority(int priority) => Change(ref m_priority, Math.Clamp(priority, 0, LowestPriority), ChannelPropertyChangeFlag.PriorityChangedBit);
    public void SetPan(float pan) => Change(ref m_pan, Math.Clamp(pan, -1, 1), ChannelPropertyChangeFlag.PanChangedBit);
    public void SetPitch(float pitch) => Change(ref m_pitch, pitch, ChannelPropertyChangeFlag.PitchChangedBit);
    public void Dirty(ChannelPropertyChangeFlag flag) => m_commitFlag |= flag;

    public void SetInitParams()
    {
        SetPlayType(m_playSettings.loop == true ? SoundPlayType.Loop : SoundPlayType.Once);
        SetVolume(m_playSettings.volume ?? DefaultVolume);
        SetPan(m_playSettings.pan ?? 0);
        SetPriority(m_playSettings.priority ?? DefaultPriority);
        SetPitch(m_playSettings.pitch ?? 1);
    }

    /// <summary>Takes the audio source, which has its clip already, and lets it sound.</summary>
    internal void Start(int useId, AudioSource source, UniSoundBuffer buffer, in PlaySettings settings, SoundEventNotify_Callback? eventListener)
    {
        (m_channelUsedGUID, m_listener, m_audioSource, m_valid, m_pauseTime) = (useId, eventListener, source, true, -1);
        m_lipSyncData = buffer.LipSyncData;
        soundBuffer = buffer;
        m_playSettings = settings;
        m_commitCount = 0;
        SetInitParams();
        m_playing = true;
        m_commitFlag = ChannelPropertyChangeFlag.AllChanged;
        Commit();
        source.Play();
    }

    /// <summary>Once a frame: writes what has changed, and notices the end.</summary>
    public HSndErr Update()
    {
        if (m_audioSource == null) return HSndErr.OK;
        if (m_audioSource.isPlaying || m_pauseTime >= 0)
        {
            Commit();
            return HSndErr.OK;
        }
        Notify(SEMsgType.Stop);
        LetGo();
        soundBuffer = null;
        return HSndErr.OK;
    }

    public HSndErr Commit()
    {
        if (m_commitFlag == 0) return HSndErr.OK;
        if (m_audioSource == null) return HSndErr.FAIL;
        if (!m_playSettings.immutable || m_commitCount == 0) Write(m_audioSource);
        m_commitFlag = 0;
        return HSndErr.OK;
    }

    public HSndErr Release()
    {
        if (m_audioSource == null) return HSndErr.OK;
        if (m_audioSource.isPlaying)
        {
            m_audioSource.Stop();
            Notify(SEMsgType.Stop);
        }
        LetGo();
        soundBuffer = null;
        return HSndErr.OK;
    }

    public HSndErr Stop()
    {
        if (m_audioSource == null) return HSndErr.FAIL;
        m_audioSource.volume = 0;
        m_audioSource.Pause();
        m_audioSource.Stop();
        m_audioSource.pitch = 1;
        m_pauseTime = -1;
        LetGo();
        Notify(SEMsgType.Stop);
        soundBuffer = null;
        return HSndErr.OK;
    }

    public HSndErr Pause()
    {
        if (m_audioSource == null || m_audioSource.clip == null) return HSndErr.FAIL;
        if (!m_audioSource.isPlaying) return HSndErr.OK;
        m_pauseTime = m_audioSource.time;
        m_audioSource.Pause();
        m_playing = false;
        Notify(SEMsgType.Pause);
        return HSndErr.OK;
    }

    public HSndErr Resume()
    {
        if (m_audioSource == null || m_audioSource.clip == null) return HSndErr.FAIL;
        if (m_audioSource.isPlaying || m_playing) return HSndErr.OK;
        m_audioSource.time = m_pauseTime;
        m_audioSource.Play();
        (m_pauseTime, m_playing) = (-1, m_audioSource.isPlaying);
        Notify(SEMsgType.Resume);
        return HSndErr.OK;
    }

    public HSndErr GetState(out ChannelState state)
    {
        state = new ChannelState();
        if (!m_valid) return HSndErr.INVALID_CALL;
        (state.channelIndex, state.channelUsedGUID) = (m_channelIndex, m_channelUsedGUID);
        (state.playType, state.volume, state.priority, state.pan, state.pitch) = (m_playType, m_volume, m_priority, m_pan, m_pitch);
        if (m_audioSource != null && m_audioSource.isPlaying && m_audioSource.clip is { length: > 0 }) state.time = m_audioSource.time;
        (state.isPause, state.commitFlag, state.playSettings) = (!m_playing, m_commitFlag, m_playSettings);
        return HSndErr.OK;
    }

    public HSndErr SetState(ChannelState state)
    {
        m_commitFlag = 0;
        m_playSettings = state.playSettings;
        SetPlayType(state.playType);
        SetVolume(state.volume);
        SetPriority(state.priority);
        SetPan(state.pan);
        SetPitch(state.pitch);
        Commit();
        if (m_audioSource != null) m_audioSource.time = state.time;
        if (state.isPause == !m_playing) return HSndErr.OK;
        return state.isPause ? Pause() : Resume();
    }

    void Change<T>(ref T property, T value, ChannelPropertyChangeFlag bit) where T : unmanaged
    {
        if (EqualityComparer<T>.Default.Equals(property, value)) return;
        property = value;
        m_commitFlag |= bit;
    }

    void Write(AudioSource source)
    {
        if ((m_commitFlag & (ChannelPropertyChangeFlag.VolumeChangedBit | ChannelPropertyChangeFlag.GlobalVolumeChangedBit)) != 0)
            source.volume = m_system.Volumes.FactorOf(m_playSettings.type, m_playSettings.immutable) * m_volume;
        if ((m_commitFlag & ChannelPropertyChangeFlag.PriorityChangedBit) != 0) source.priority = m_priority;
        if ((m_commitFlag & ChannelPropertyChangeFlag.PanChangedBit) != 0) source.pan = m_pan;
        if ((m_commitFlag & ChannelPropertyChangeFlag.PlayTypeChangedBit) != 0) source.loop = m_playType == SoundPlayType.Loop;
        if ((m_commitFlag & ChannelPropertyChangeFlag.PitchChangedBit) != 0) source.pitch = Math.Clamp(m_pitch, -HighestPitch, HighestPitch);
        m_commitCount++;
    }

    /// <summary>The source is free again from the moment on at which it has no clip.</summary>
    void LetGo()
    {
        m_audioSource!.clip = null;
        (m_audioSource, m_valid, m_playing) = (null, false, false);
    }

    void Notify(SEMsgType type)
    {
        if (m_listener == null) return;
        var message = new SoundEventMessage(type);
        m_listener(this, ref message);
    }
}
