using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace UniSound;

/// <summary>
/// The sound engine: a fixed number of channels over the engine's audio sources, and the sounds that play on them. <see cref="UniSoundSystem"/> owns it,
/// steps it, and adds delays, fades between music, and speech in front of other sounds.
/// </summary>
public sealed partial class UniSoundSystemCore
{
    public const int ChannelCount = 132, InstanceCount = 198;
    const int SpeechChannels = 3;

    static int s_nextId = 10;

    readonly UniSoundChannel[] _channels = new UniSoundChannel[ChannelCount];
    readonly SoundInstances _sounds = new();
    readonly SoundSources _sources = new();
    readonly SoundStates _states;
    readonly TaggedCounter _tags = new();
    GESoundFXBank? _bank;
    bool _isInitialized, _playsImmutable;

    public delegate void SoundFXListener(SoundFXInstance? sfxInstance, SFXCallbackMsgType type, SoundFXNotifyInfo extraInfo);

    /// <summary>True spares the sound.</summary>
    public delegate bool SoundOperationFilter(SoundFXInstance inst);

    /// <param name="source">The source.</param>
    /// <param name="used">Its own index in the list while it is reserved, otherwise -1.</param>
    /// <param name="parent">Its parent while it is free.</param>
    public readonly record struct AudioSourceRef(AudioSource source, int used, Transform parent);

    /// <summary>Called for every start, pause and end of a pause.</summary>
    public static BetterEvent<SoundFXInstance, SFXCallbackMsgType> defaultSoundFXListener;

    public UniSoundSystemCore()
    {
        for (int i = 0; i < ChannelCount; i++) _channels[i] = new UniSoundChannel(this, TypeOfChannel(i), i);
        Volumes = new SoundVolumes(this);
        _states = new SoundStates(this, _sounds, _channels);
    }

    internal SoundVolumes Volumes { get; }

    /// <summary>Clips get rising numbers as they are placed on channels.</summary>
    internal int latestPlacement { get; private set; }

    /// <param name="owner">Gets the audio sources; without one they are added to <see cref="GetAudioSourceContainer"/> by hand.</param>
    public HSndErr Initialize(UniSoundSystem? owner)
    {
        _isInitialized = true;
        _sources.FindGroups();
        if (owner != null) _sources.Make(owner.transform, ChannelCount);
        return HSndErr.OK;
    }

    public void Uninitialize()
    {
        _bank?.Uninitialize();
        _bank = null;
    }

    /// <summary>Once a frame.</summary>
    public HSndErr Update(float elapsedTime)
    {
        Volumes.Step(elapsedTime);
        foreach (SoundFXInstance item in _sounds.All)
        {
            if (item.m_instId != 0 && !item.m_destroied) Step(item);
        }
        return HSndErr.OK;
    }

    public static int GenSFXInstID() => s_nextId++;
    public static int GenSFXInstID(int useInstID) => useInstID != 0 ? useInstID : GenSFXInstID();

    public bool IsValid() => _isInitialized;
    public UniSoundChannel? GetChannel(int id) => id is > 0 and < ChannelCount ? _channels[id] : null;
    public UniSoundChannel? FindChannelByUsedID(int usedID) => usedID == -1 ? null : Array.Find(_channels, channel => channel.GetUsedID() == usedID);
    public uint GetTaggedItemCount(uint tag) => _tags.Get(tag);

    // The definitions of the sounds.

    public GESoundFXBank? GetSFXBank() => _bank;
    public void ManageSFXBank(GESoundFXBank? bank) => ManagerSoundBank(bank);

    public void ManagerSoundBank(GESoundFXBank? bank)
    {
        _bank = bank;
        bank?.PostInit();
    }

    public int GetSFXID(string? name) => _bank?.GetSoundFXID(name) ?? 0;
    public UniSoundFX? GetFXInfo(int id) => _bank?.GetSoundFX(id);

    public bool TryGetSFXID(string? name, out int id)
    {
        id = 0;
        return _bank != null && _bank.TryGetSoundFXID(name, out id);
    }

    // The audio sources.

    public List<AudioSourceRef> GetAudioSourceContainer() => _sources.Slots;
    public AudioSource? GetFreeAudioSource() => _sources.FindFree();
    public AudioSource? AllocAudioSource(SoundType soundType) => _sources.Reserve(soundType);
    public bool FreeAudioSource(ref AudioSource? source) => _sources.GiveBack(ref source);
    public void BindMixer(AudioSource source, SoundType type) => _sources.Bind(source, type);
    public AudioMixerGroup? GetMixerGroup(MixerType type) => _sources.GroupOf(type);

    // The sounds that play.

    public SoundFXInstance? FindSFXInstance(int id, SoundTypeMask type) => _sounds.Find(id, type);
    public SoundFXInstance? FindSFXInstanceItem(int id, SoundTypeMask typeMask) => _sounds.Find(id, typeMask);
    public SoundFXInstance? FindEmptySFXInstance() => _sounds.FindEmpty();
    public List<SoundFXInstance>? GetAllSFXInstances(List<SoundFXInstance>? outList) => _sounds.ListPlaying(outList);

    public bool IsValid(int sfxInstID, SoundTypeMask typeMask) => _sounds.Find(sfxInstID, typeMask)?.AnyChannel(static channel => channel.IsValid()) == true;
    public bool IsPlaying(int sfxInstID, SoundTypeMask typeMask) => IsPlaying(_sounds.Find(sfxInstID, typeMask));
    public bool IsPause(int sfxInstID, SoundTypeMask typeMask) => IsPause(_sounds.Find(sfxInstID, typeMask));
    public bool IsPlaying(SoundFXInstance? item) => item?.AnyChannel(static channel => channel.IsPlaying()) == true;
    public bool IsPause(SoundFXInstance? item) => item?.AnyChannel(static channel => channel.IsValid() && !channel.IsPlaying()) == true;
    public bool IsPlaying(string? name, SoundTypeMask typeMask) => GetSFXID(name) is not 0 and var id && _sounds.AnyOf(id, typeMask);

    /// <summary>A sound that has a place in the world moves there with the next step.</summary>
    public void UpdateSoundInstancePosition(int id, float x, float y, float z)
    {
        if (_sounds.Find(id, SoundTypeMask.All) is not { m_is3D: true, m_soundType: not SoundType.Music } item) return;
        if (item.m_x == x && item.m_y == y && item.m_z == z) return;
        (item.m_x, item.m_y, item.m_z, item.m_hasSoundMoved) = (x, y, z, true);
    }

    // Volumes, one for each kind of sound.

    public float GetGlobalVolume(SoundType type) => Volumes.Of(type).baseVolume;
    public float GetCurrentVolume(SoundType type) => Volumes.Of(type).curVolume;
    public float GetCurrentSFXVolume() => Volumes.Of(SoundType.Normal).curVolume;
    public float GetCurrentMusicVolume() => Volumes.Of(SoundType.Music).curVolume;
    public float GetCurrentSpeechVolume() => Volumes.Of(SoundType.Speech).curVolume;
    public float GetCurrentAmbientVolume() => Volumes.Of(SoundType.Ambient).curVolume;
    public void SetCurrentSFXVolume(float volume) => Volumes.Of(SoundType.Normal).curVolume = volume;
    public void SetCurrentMusicVolume(float volume) => Volumes.Of(SoundType.Music).curVolume = volume;
    public void SetCurrentSpeechVolume(float volume) => Volumes.Of(SoundType.Speech).curVolume = volume;
    public void SetCurrentAmbientVolume(float volume) => Volumes.Of(SoundType.Ambient).curVolume = volume;
    public float GetDestSFXVolume() => Volumes.Destination(SoundType.Normal);
    public float GetDestMusicVolume() => Volumes.Destination(SoundType.Music);
    public float GetDestSpeechVolume() => Volumes.Destination(SoundType.Speech);
    public float GetDestAmbientVolume() => Volumes.Destination(SoundType.Ambient);
    public bool IsFading(SoundType type) => Volumes.Of(type).isFadingVolume;
    public bool IsFadeOut(SoundType type) => Volumes.Of(type).isFadingOut;
    public bool IsGlobalVolumeFaderWillFinish(SoundType type) => Volumes.Of(type).stopWhenFinished;
    public float GetMasterVolumeScale() => Volumes.MasterScale;

    /// <inheritdoc cref="SoundVolumes.Set"/>
    public void SetGlobalVolume(SoundType type, float volume) => Volumes.Set(type, volume);

    /// <inheritdoc cref="SoundVolumes.SetMasterScale"/>
    public float SetMasterVolumeScale(float scale) => Volumes.SetMasterScale(scale);

    /// <param name="type">The kind of sound.</param>
    /// <param name="targetVolume">Where it goes; the volume that was set for good stays.</param>
    /// <param name="timeToFade">Seconds; 0 takes one.</param>
    /// <param name="stop">Whether the sounds end with the fade; null leaves that as it was.</param>
    /// <param name="notify">Whether their listeners hear of it.</param>
    public void FadeGlobalSoundVolume(SoundType type, float targetVolume, float timeToFade, bool? stop, bool notify)
    {
        SFXVolumeFader fader = Volumes.Of(type);
        fader.Begin(targetVolume, timeToFade);
        (fader.stopWhenFinished, fader.notify) = (stop ?? fader.stopWhenFinished, notify);
    }

    // The state of everything that sounds.

    public static SystemStateBlock AllocStateBlock() => new();

    /// <inheritdoc cref="SoundStates.Capture"/>
    public HSndErr Capture(SystemStateBlock state, SystemStateType mask, UserCaptureSndStateBlockProcFunc? userCaptureFunc) => _states.Capture(state, mask);

    /// <inheritdoc cref="SoundStates.Apply"/>
    public HSndErr Apply(SystemStateBlock stateBlock, SndPlayFunc? userPlayFunc, UserApplySndStateBlockProcFunc? userApplyFunc)
    {
        userApplyFunc?.Invoke(stateBlock.userBuffer, stateBlock.userBufferSizeInByte);
        return _states.Apply(stateBlock, userPlayFunc, null);
    }

    /// <inheritdoc cref="SoundStates.Apply"/>
    internal HSndErr Apply(SystemStateBlock state, SndPlayFunc play, Func<string, PlaySettings, int> playFile) => _states.Apply(state, play, playFile);

    // Playing: from a request to clips on channels.

    /// <summary>Clips that begin from now on keep the volume and pitch with which they begin.</summary>
    public void MarkPlaySoundImmutable(bool flag) => _playsImmutable = flag;
    public bool IsPlayCurrentSoundImmutable() => _playsImmutable;

    /// <summary>Plays a definition of the bank.</summary>
    public HSndErr Play(int fxid, out int sfxInstID, PlaySettings? settings)
    {
        sfxInstID = 0;
        if (_bank?.GetSoundFX(fxid) is not { } effect) return HSndErr.EPOINTER;
        if (TakeInstance() is not { } item) return HSndErr.FAIL;

        item.Clear();
        item.m_is3D = effect.is3D;
        (item.m_maxDist, item.m_minDist) = effect.is3D ? (effect.maxDist, effect.minDist) : (0, 0);
        item.m_loop = settings?.loop ?? effect.IsLoop();
        SoundType type = effect.soundType;
        if (settings is { } told)
        {
            sfxInstID = told.reuseInstId;
            if (told.type != SoundType.UnDefine) type = told.type;
            item.m_pitch = told.pitch ?? 1;
            if (told.range is { } range && PlaySettings.IsRange(range)) (item.m_minDist, item.m_maxDist) = (range.x, range.y);
        }
        Place(item, settings?.position);

        HSndErr result = effect.mixType == SoundMixType.Blend ? StartAll(item, effect, type, settings) : StartOne(item, effect, type, settings);
        if (item.m_channelNum == 0) return result;
        item.m_soundFXId = fxid;
        Fill(item, sfxInstID, type, settings);
        sfxInstID = item.m_instId;
        NotifyStart(item);
        return result;
    }

    /// <summary>Plays a file without a definition.</summary>
    public HSndErr PlaySourceFile(string? fileName, out int sfxInstID, PlaySettings settings)
    {
        sfxInstID = 0;
        if (string.IsNullOrEmpty(fileName) || TakeInstance() is not { } item) return HSndErr.FAIL;
        if (_bank?.LoadSound(fileName, false) is not { } buffer) return HSndErr.FAIL;
        item.Clear();
        item.m_is3D = settings.IsPlaced;
        if (item.m_is3D && settings.position is { } place) (item.m_x, item.m_y, item.m_z) = (place.x, place.y, place.z);
        if (Play(buffer, settings, out UniSoundChannel? channel, null) != HSndErr.OK) return HSndErr.FAIL;

        item.List(channel!);
        (item.m_soundFXId, item.m_loop) = (0, settings.loop ?? false);
        (item.m_dynamicSfx, item.m_dynamicSfxFileName, item.m_dynamicSfxParams) = (buffer, fileName, settings);
        Fill(item, settings.reuseInstId, settings.type, settings);
        sfxInstID = item.m_instId;
        NotifyStart(item);
        return HSndErr.OK;
    }

    /// <summary>Places one clip on a free channel of its kind, or on that of a clip that matters less.</summary>
    public HSndErr Play(UniSoundBuffer? buffer, PlaySettings settings, out UniSoundChannel? channel, UniSoundChannel.SoundEventNotify_Callback? eventListener)
    {
        channel = null;
        if (buffer == null) return HSndErr.EPOINTER;
        // Before a channel is taken: another sound may end for it.
        if (ClipOf(buffer) is not { } clip) return HSndErr.FAIL;
        if (TakeChannel(settings) is not { } free || _sources.FindFree() is not { } source) return HSndErr.NO_FREE_CHANNEL;
        source.clip = clip;
        source.time = Math.Clamp(settings.time, 0, clip.length);
        (source.loop, source.volume, source.pan, source.priority, source.pitch) = (settings.loop ?? false, 0, 0, 128, 1);
        Place(source, settings);
        _sources.Bind(source, settings.type);
        free.Start(++latestPlacement, source, buffer, settings, eventListener);
        channel = free;
        return HSndErr.OK;
    }

    /// <summary>The clip to play now: the silent one while that of the file is on its way.</summary>
    internal static AudioClip? ClipOf(UniSoundBuffer buffer) => UniSoundSystem.assignClipToAudioSource is { } assign ? assign(buffer) : buffer.GetData();

    /// <summary>All samples of a blended effect sound at once.</summary>
    HSndErr StartAll(SoundFXInstance item, UniSoundFX effect, SoundType type, in PlaySettings? settings)
    {
        for (int i = 0; i < effect.sampleNum; i++) Start(item, effect.samples[i], type, settings, effect.samples[i].pan);
        if (item.m_channelNum == effect.sampleNum) return HSndErr.OK;
        return item.m_channelNum == 0 ? HSndErr.FAIL : HSndErr.PART_OK;
    }

    /// <summary>One sample, another than last time.</summary>
    HSndErr StartOne(SoundFXInstance item, UniSoundFX effect, SoundType type, in PlaySettings? settings)
    {
        UniSoundFX.SampleInfo sample = effect.samples[effect.nextChoose];
        effect.GenNextSampleRandom();
        return Start(item, sample, type, settings, settings is { } told ? told.pan : sample.pan) ? HSndErr.OK : HSndErr.FAIL;
    }

    bool Start(SoundFXInstance item, UniSoundFX.SampleInfo sample, SoundType type, in PlaySettings? settings, float? pan)
    {
        var own = new PlaySettings
        {
            type = type,
            position = item.m_is3D ? new Vector3(item.m_x, item.m_y, item.m_z) : null,
            range = item.m_is3D ? new Vector2(item.m_minDist, item.m_maxDist) : null,
            volume = settings?.volume is > 0 and var volume ? volume : sample.volume,
            loop = item.m_loop,
            time = settings?.time ?? 0,
            pitch = item.m_pitch,
            pan = pan,
            priority = settings?.priority ?? sample.priority,
            immutable = _playsImmutable,
        };
        if (Play(sample.ShareBuffer(), own, out UniSoundChannel? channel, null) != HSndErr.OK) return false;
        item.List(channel!);
        return true;
    }

    /// <summary>With a place and two distances that make sense, the sound is heard from there.</summary>
    static void Place(SoundFXInstance item, Vector3? position)
    {
        if (position is not { } place)
        {
            item.m_is3D = false;
            return;
        }
        (item.m_x, item.m_y, item.m_z) = (place.x, place.y, place.z);
        item.m_is3D = item.m_maxDist > item.m_minDist && item.m_minDist >= 0;
        if (!item.m_is3D) ULogFile.Shared.instance.Log("3D sound parameters are invalid! maxDist == minDist");
    }

    static void Place(AudioSource source, in PlaySettings settings)
    {
        bool isPlaced = settings.IsPlaced;
        source.transform.SetPositionAndRotation(isPlaced ? settings.position!.Value : Vector3.zero, Quaternion.identity);
        (source.spatialBlend, source.postEffects, source.spatialize) = (isPlaced ? 1 : 0, isPlaced, isPlaced);
        if (!isPlaced) return;
        (source.minDistance, source.maxDistance) = (settings.range!.Value.x, settings.range.Value.y);
        source.doppler = 0;
    }

    void Fill(SoundFXInstance item, int id, SoundType type, in PlaySettings? settings)
    {
        // One that is just ending may hand its id on.
        item.m_instId = _sounds.Find(id, SoundTypeMask.All) is { m_destroied: false } ? GenSFXInstID() : GenSFXInstID(id);
        (item.m_activeFrame, item.m_newFlag, item.m_soundType) = (Time.frameCount, true, type);
        (item.m_userData, item.m_callback, item.m_tag, item.m_timeOffset) =
            settings is { } told ? (told.userdata, told.callback, told.tag, told.time) : default;
        if (item.m_tag != 0) _tags.Add(item.m_tag);
    }

    /// <summary>
    /// A free channel. Without one, that of the clip that matters least, the oldest first, if it matters less than the new one. Its sound ends with the
    /// next step: a listener that ran here could take the channel.
    /// </summary>
    UniSoundChannel? TakeChannel(in PlaySettings settings)
    {
        UniSoundChannel? least = null;
        // A higher number matters less.
        int leastPriority = settings.priority ?? UniSoundChannel.DefaultPriority;
        foreach (UniSoundChannel channel in _channels)
        {
            if (channel.GetSoundType() != settings.type) continue;
            if (!channel.IsValid()) return channel;
            int priority = channel.GetPriority();
            if (priority > leastPriority || least != null && priority == leastPriority && channel.GetUsedID() < least.GetUsedID())
                (least, leastPriority) = (channel, priority);
        }
        least?.Stop();
        return least;
    }

    SoundFXInstance? TakeInstance()
    {
        SoundFXInstance? place = _sounds.FindPlace();
        if (place != null && place.m_instId != 0) StopSFXInstance(place, true);
        return place;
    }

    static void NotifyStart(SoundFXInstance item)
    {
        Notify(item.m_callback, item, SFXCallbackMsgType.Start, true);
        defaultSoundFXListener.Invoke(item, SFXCallbackMsgType.Start);
    }

    /// <summary>A listener that fails stops neither the sound nor what comes after it.</summary>
    internal static void Notify(SoundFXListener? listener, SoundFXInstance? item, SFXCallbackMsgType type, bool isManual)
    {
        try
        {
            listener?.Invoke(item, type, new SoundFXNotifyInfo(isManual));
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
    }

    // Ends and pauses. A listener may start the next sound: a call for all sounds means those that played when it began.

    public HSndErr StopSFXInstance(int sfxInstID, SoundTypeMask typeMask, bool notify) =>
        _isInitialized ? StopSFXInstance(_sounds.Find(sfxInstID, typeMask), notify) : HSndErr.FAIL;

    public HSndErr StopSFXInstance(SoundFXInstance? item, bool notify)
    {
        if (item == null) return HSndErr.EPOINTER;
        if (item.m_instId == 0) return HSndErr.FAIL;
        if (item.m_destroied) return HSndErr.OK;
        HSndErr result = item.ForEachChannel(static channel => channel.Stop());
        End(item, notify, true);
        return result;
    }

    /// <param name="filtered">Spares sounds.</param>
    /// <param name="tag">0 stops all.</param>
    /// <param name="typeMask">The kinds to stop.</param>
    /// <param name="notify">Whether their listeners hear of it.</param>
    public HSndErr StopSFXInstance(SoundTypeMask typeMask, bool notify, SoundOperationFilter? filtered, uint tag) =>
        StopSFXInstance(typeMask, notify, filtered, tag, latestPlacement);

    /// <summary>Spares what began after the placement of that number.</summary>
    internal HSndErr StopSFXInstance(SoundTypeMask typeMask, bool notify, SoundOperationFilter? filtered, uint tag, int latest)
    {
        if (!_isInitialized) return HSndErr.FAIL;
        foreach (SoundFXInstance item in _sounds.All)
        {
            if (IsMeant(item, typeMask, tag, latest) && filtered?.Invoke(item) != true) StopSFXInstance(item, notify);
        }
        return HSndErr.OK;
    }

    public HSndErr PauseSFXInstance(int sfxInstID, bool pause, SoundTypeMask typeMask, bool notify)
    {
        if (!_isInitialized) return HSndErr.FAIL;
        SoundFXInstance? item = _sounds.Find(sfxInstID, typeMask);
        return pause ? PauseSFXInstance(item, notify) : ResumeSFXInstance(item, notify);
    }

    public HSndErr PauseSFXInstance(SoundTypeMask typeMask, bool pause, bool notify, uint tag)
    {
        if (!_isInitialized) return HSndErr.FAIL;
        int latest = latestPlacement;
        foreach (SoundFXInstance item in _sounds.All)
        {
            if (!IsMeant(item, typeMask, tag, latest)) continue;
            if (pause) PauseSFXInstance(item, notify);
            else ResumeSFXInstance(item, notify);
        }
        return HSndErr.OK;
    }

    public HSndErr PauseSFXInstance(SoundFXInstance? inst, bool notify) => Pause(inst, true, notify);
    public HSndErr ResumeSFXInstance(SoundFXInstance? inst, bool notify) => Pause(inst, false, notify);

    /// <summary>Pauses all sounds, until <see cref="Resume"/>.</summary>
    public HSndErr Suspend()
    {
        if (!_isInitialized) return HSndErr.FAIL;
        foreach (SoundFXInstance item in _sounds.All)
        {
            if (item.m_instId != 0 && (item.m_pauses == PauseReasons.Hidden || IsPlaying(item))) Change(item, item.m_pauses | PauseReasons.Suspended);
        }
        return HSndErr.OK;
    }

    /// <summary>Lets those sounds go on that somebody has not paused by themselves, before or since.</summary>
    public HSndErr Resume()
    {
        if (!_isInitialized) return HSndErr.FAIL;
        foreach (SoundFXInstance item in _sounds.All)
        {
            if (item.m_instId != 0 && (item.m_pauses & PauseReasons.Suspended) != 0) Change(item, item.m_pauses & ~PauseReasons.Suspended);
        }
        return HSndErr.OK;
    }

    /// <summary>A sound rests while its object is hidden, whatever else pauses or goes on meanwhile.</summary>
    internal static void Hide(SoundFXInstance item, bool isHidden) =>
        Change(item, isHidden ? item.m_pauses | PauseReasons.Hidden : item.m_pauses & ~PauseReasons.Hidden);

    /// <summary>Ends every sound with a listener, except paused ones.</summary>
    public HSndErr TerminateCallbackSFXInstance(bool clearCallback)
    {
        int latest = latestPlacement;
        foreach (SoundFXInstance item in _sounds.All)
        {
            if (item.m_callback == null || !IsMeant(item, SoundTypeMask.All, 0, latest) || IsPause(item)) continue;
            if (clearCallback) item.m_callback = null;
            StopSFXInstance(item, true);
        }
        return HSndErr.OK;
    }

    /// <param name="channels">Their numbers; null means all.</param>
    /// <param name="pause">False lets them go on.</param>
    public HSndErr PauseChannel(int[]? channels, bool pause)
    {
        if (!_isInitialized) return HSndErr.FAIL;
        int tried = 0, done = 0;
        for (int i = 0; i < (channels?.Length ?? ChannelCount); i++)
        {
            int number = channels?[i] ?? i;
            if (number is < 0 or >= ChannelCount || !_channels[number].IsValid()) continue;
            tried++;
            if ((pause ? _channels[number].Pause() : _channels[number].Resume()) == HSndErr.OK) done++;
        }
        return SoundFXInstance.ResultOf(tried, done);
    }

    static HSndErr Change(SoundFXInstance item, PauseReasons reasons)
    {
        item.m_pauses = reasons;
        return item.ForEachChannel(reasons == PauseReasons.None ? static channel => channel.Resume() : static channel => channel.Pause());
    }

    static HSndErr Pause(SoundFXInstance? item, bool pause, bool notify)
    {
        if (item == null) return HSndErr.EPOINTER;
        if (item.m_instId == 0) return HSndErr.FAIL;
        HSndErr result = Change(item, item.m_pauses & PauseReasons.Hidden | (pause ? PauseReasons.Asked : PauseReasons.None));
        SFXCallbackMsgType message = pause ? SFXCallbackMsgType.Pause : SFXCallbackMsgType.Resume;
        int news = 1 << (int)message;
        // A listener that pauses all sounds when it hears of a pause would hear of it without end.
        if (!notify || result < 0 || item.m_channelNum == 0 || (item.m_toldNow & news) != 0) return result;
        item.m_toldNow |= news;
        Notify(item.m_callback, item, message, true);
        defaultSoundFXListener.Invoke(item, message);
        item.m_toldNow &= ~news;
        return result;
    }

    /// <summary>The sound takes its new place; channels that have ended leave it, and with the last one it ends.</summary>
    void Step(SoundFXInstance item)
    {
        bool moves = item.m_is3D && (item.m_hasSoundMoved || item.m_newFlag);
        for (int i = 0; i < item.m_channelNum;)
        {
            UniSoundChannel? channel = item.ChannelAt(i);
            if (moves && channel?.audioSource is { } source) source.transform.position = new Vector3(item.m_x, item.m_y, item.m_z);
            channel?.Update();
            if (channel is { valid: true }) i++;
            else item.Unlist(i);
        }
        item.m_hasSoundMoved = item.m_newFlag = false;
        if (item.m_channelNum < 1) End(item, true, false);
    }

    internal void Dirty(ChannelPropertyChangeFlag flag)
    {
        foreach (UniSoundChannel channel in _channels)
        {
            if (channel.IsValid()) channel.Dirty(flag);
        }
    }

    /// <summary>
    /// Frees the sound. Its listener runs while it is being ended, so that it can do anything but end it again.
    /// </summary>
    void End(SoundFXInstance item, bool notify, bool isManual)
    {
        item.m_destroied = true;
        if (item.m_tag != 0) _tags.Remove(item.m_tag);
        SoundFXListener? listener = item.m_callback;
        (item.m_callback, item.m_tag) = (null, 0);
        if (notify) Notify(listener, item, SFXCallbackMsgType.Stop, isManual);
        // The clip of a file stays in the cache until a sweep finds it unused.
        (item.m_dynamicSfx, item.m_dynamicSfxFileName, item.m_dynamicSfxParams, item.m_userData) = (null, "", null, null);
        (item.m_instId, item.m_activeFrame, item.m_pitch, item.m_destroied) = (0, -1, 1, false);
    }

    static SoundType TypeOfChannel(int index) => index switch
    {
        0 => SoundType.Music,
        <= SpeechChannels => SoundType.Speech,
        SpeechChannels + 1 => SoundType.Ambient,
        _ => SoundType.Normal,
    };

    static bool IsMeant(SoundFXInstance item, SoundTypeMask mask, uint tag, int latest) => item.m_instId != 0 && item.m_channelUsedGUID[0] <= latest
        && (tag == 0 || item.m_tag == tag) && ConstDefine.SoundTypeMaskMatch(item.m_soundType, mask);
}
