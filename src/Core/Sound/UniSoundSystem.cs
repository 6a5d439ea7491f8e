using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using UniSound;

/// <summary>
/// The sound of the game, as everybody uses it: music, ambience and speech in tracks of their own with fades between them, sound effects by name,
/// and one listener. There is one, made when it is first asked for. <see cref="UniSoundSystemCore"/> plays it all.
/// </summary>
[ExecutionOrder(600)]
public sealed class UniSoundSystem : Behaviour
{
    public const float SFX_Default_DuckScale = 1.2f, SFX_Default_DuckEndTime = 0.2f;
    /// <summary>How far sound effects are turned down behind speech, and in how many seconds they return.</summary>
    public static float SFX_DuckScale = SFX_Default_DuckScale, SFX_DuckEndTime = SFX_Default_DuckEndTime;

    const string SoundRootName = "Sound", EmptyClipPath = "Default/Sound/empty_sound";
    const int SmoothedFrames = 15;

    static readonly (SoundType Type, float Volume)[] s_volumes =
        [(SoundType.Ambient, 0.5f), (SoundType.Music, 0.55f), (SoundType.Normal, 0.7f), (SoundType.Speech, 1)];

    static UniSoundSystem? s_instance;
    static bool s_isCreating, s_wasDestroyedWhilePlaying;
    static AudioClip? s_emptyClip;
    static BetterEvent<SoundTypeMask> s_volumeChanged;
    static Func<UniSoundBuffer, AudioClip?>? s_assignClip;

    readonly FrameTimeSmoother _smoother = new(SmoothedFrames);
    readonly RoutineRunner _routines = new();
    /// <summary>Names without a definition that have been reported.</summary>
    readonly HashSet<string> _unknownNames = [];
    readonly HeldSounds _held = new();
    /// <summary>The files of definitions, in the order in which they were read.</summary>
    readonly List<(string File, bool Overwrites)> _banks = [];
    UniSoundSystemCore _core = null!;
    SoundTracks _tracks = null!;
    PostQueue _posts = null!;
    SoundFades _fades = null!;
    SoundTypeMask _muted;
    AudioListener? _listener;
    Transform? _target;
    float _deltaTime;

    /// <summary>Called with the kinds of sound whose volume has changed.</summary>
    public static event Action<SoundTypeMask> onVolumeChanged
    {
        add => s_volumeChanged += value;
        remove => s_volumeChanged -= value;
    }

    /// <summary>Whether the game runs without sound. What plays ends.</summary>
    public static bool disableAudio
    {
        get;
        set
        {
            field = value;
            if (value && HasInitialized(out UniSoundSystem? instance)) instance!.StopAll(true, null, 0);
        }
    }

    public static bool engineAudioIsDisabled => false;

    /// <summary>None on other threads, without sound, and once the sound system was closed.</summary>
    public static UniSoundSystem? sharedInstance
    {
        get
        {
            if (disableAudio || !Utils.CheckForMainThread()) return null;
            if (s_instance != null || s_wasDestroyedWhilePlaying) return s_instance;
            return Make();
        }
    }

    public static UniSoundSystem? Initialize() => sharedInstance;
    public static bool HasInitialized() => HasInitialized(out _);

    public static bool HasInitialized(out UniSoundSystem? instance)
    {
        instance = Utils.CheckForMainThread() && s_instance != null ? s_instance : null;
        return instance != null;
    }

    public static bool InitializeAble() => !disableAudio && Utils.CheckForMainThread() && !s_wasDestroyedWhilePlaying && s_instance == null;

    /// <summary>For the rest of the run.</summary>
    public static void Close()
    {
        if (!HasInitialized(out UniSoundSystem? instance)) return;
        DestroyImmediate(instance!.gameObject);
        s_instance = null;
    }

    public static UniSoundSystemCore? imp => s_instance != null ? s_instance._core : null;
    public static string SoundListFilePath => ProjectPath.soundListFilePath;
    public static AudioClip? emptyClip => s_emptyClip != null ? s_emptyClip : s_emptyClip = Resources.Load<AudioClip>(EmptyClipPath);
    public static AudioClip? emptyAudioClip => emptyClip;

    /// <summary>Gives the clip of a sound file, in place of the clip that the file has loaded.</summary>
    public static Func<UniSoundBuffer, AudioClip?>? assignClipToAudioSource
    {
        get => s_assignClip;
        set
        {
            if (s_assignClip == value) return;
            s_assignClip = value;
            ULogFile.Shared.instance.Log("UniSoundSystem.assignClipToAudioSource = {0}", value != null);
        }
    }

    public UniSoundSystemCore core => _core;
    public AudioListener? audioListener => _listener;
    internal float deltaTime => _deltaTime;

    public static string GetTitleName() => GetTitleName(nameof(UniSoundSystem));
    public static string GetTitleName(string typeName) => $"[{typeName}]";
    public static bool SND_SUCCEEDED(HSndErr hr) => hr >= 0;
    public static bool SND_FAILED(HSndErr hr) => hr < 0;

    /// <summary>Sets the object from whose place sounds are heard; without one it is the main camera.</summary>
    public void SetTarget(Transform? transform) => _target = transform;

    // Playing at once.

    /// <summary>Gives the id of the sound, 0 when none began.</summary>
    public int Play(int sfxID, PlaySettings? settings)
    {
        SoundType type = settings is { type: not SoundType.UnDefine } told ? told.type : _core.GetFXInfo(sfxID)?.soundType ?? SoundType.UnDefine;
        return Play(type, sfxID, null, settings ?? new PlaySettings());
    }

    /// <summary>Plays a file that no definition names.</summary>
    public int PlayByFileName(string? filename, PlaySettings settings) => Play(settings.type, 0, filename, settings);

    public int PlayByName(string? sfxName, PlaySettings? settings)
    {
        if (string.IsNullOrEmpty(sfxName)) return 0;
        PrepareSoundFX(sfxName, false);
        return Play(IdToPlay(sfxName), settings);
    }

    /// <summary>For short sounds only: what loops, and music, gets 0.</summary>
    public int PlaySFX(string? sfxName, uint tag) => Play3DSFX(IdToPlay(sfxName), new PlaySettings { tag = tag });

    public int Play3DSFX(int id, PlaySettings settings) =>
        _core.GetFXInfo(id) is { soundType: SoundType.Normal or SoundType.Speech } effect && !effect.IsLoop() ? Play(id, settings) : 0;

    public int Play3DSFX(string? sfxName, float x, float y, float z, float minDist, float maxDist, uint tag) =>
        Play3DSFX(IdToPlay(sfxName), new PlaySettings
        {
            type = SoundType.Normal, position = new Vector3(x, y, z), range = new Vector2(minDist, maxDist), tag = tag,
        });

    // Music, ambience and speech.

    public bool PlayMusic(string? sfxName) => _PlayMusic(sfxName, null, 0, 0);
    public bool PlayAmbient(string? sfxName) => _PlayAmbient(sfxName, 0, 0);

    /// <param name="reUseInstID">The id that the sound gets; 0 for a new one.</param>
    public bool _PlayMusic(string? sfxName, bool? loop, float timeOffset, int reUseInstID) =>
        _tracks.PlayAndUnload(sfxName, new PlaySettings { type = SoundType.Music, loop = loop, time = timeOffset, reuseInstId = reUseInstID }) != 0;

    /// <inheritdoc cref="_PlayMusic"/>
    public bool _PlayAmbient(string? sfxName, float timeOffset, int reUseInstID) =>
        _tracks.PlayAndUnload(sfxName, new PlaySettings { type = SoundType.Ambient, time = timeOffset, reuseInstId = reUseInstID }) != 0;

    /// <summary>A listener that unloads the clips of music when it ends.</summary>
    public void OnSFXNotify(SoundFXInstance? sfxInstance, SFXCallbackMsgType type, SoundFXNotifyInfo extraInfo) =>
        _tracks.UnloadClips(sfxInstance, type, extraInfo);

    /// <summary>Changes the music when the old one has faded and the new one is there; gives the id that it will have.</summary>
    public int CrossFadeMusic(string name, bool? loop, float timeOffset, float fadeTime, bool notify) =>
        _tracks.ChangeMusic(name, loop, timeOffset, fadeTime, notify);
    public int CrossFadeAmbient(string name, float timeOffset, float fadeTime, bool notify) => _tracks.ChangeAmbient(name, timeOffset, fadeTime, notify);

    public int GetMusicHandle() => _tracks.Music;
    public int GetAmbientHandle() => _tracks.Ambient;
    /// <inheritdoc cref="SoundTracks.Speech"/>
    public int GetSpeechHandle() => _tracks.Speech;

    public bool IsMusicFinished() => _tracks.IsMusicFinished();
    public bool IsAmbientFinished() => _tracks.IsAmbientFinished();
    public bool IsSpeechFinished() => _tracks.Speech == 0;
    public bool IsPlayingSpeech() => !IsSpeechFinished();
    public void ResetAllSpeech() => _tracks.ForgetSpeech();

    public void StopMusic(bool notify) => _tracks.StopMusic(notify);
    public void StopAmbient(bool notify) => _tracks.StopAmbient(notify);
    public void StopSpeech(bool notify) => _tracks.StopSpeech(notify);
    public void PauseMusic(bool pause, bool notify) => _tracks.PauseMusic(pause, notify);
    public void PauseAmbient(bool pause, bool notify) => _tracks.PauseAmbient(pause, notify);
    public void PauseSpeech(bool pause, bool notify) => _tracks.PauseSpeech(pause, notify);

    /// <summary>Whether all other sounds are quieter during speech.</summary>
    public void EnableAutoFade(bool enable) => _tracks.IsDucking = enable;
    public bool IsAutoFadeEnable() => _tracks.IsDucking;

    /// <summary>How far sound effects are turned down behind speech, and how fast they return; negative values are the usual ones.</summary>
    public void SetSFXDuckScale(float fadeTime, float scale) =>
        (SFX_DuckScale, SFX_DuckEndTime) = (scale < 0 ? SFX_Default_DuckScale : scale, fadeTime < 0 ? SFX_Default_DuckEndTime : fadeTime);

    // Playing now or later.

    /// <summary>Plays a sound now or later, and gives the id that it will have; 0 when it never will.</summary>
    /// <param name="name">Of the sound.</param>
    /// <param name="vital">Waits for its clip; others begin without it, and stay silent unless they are music or loop.</param>
    /// <param name="delay">Seconds.</param>
    /// <param name="settings">How it is played.</param>
    /// <param name="delaySpeed">How fast the delay passes.</param>
    public int PostSound(string? name, bool vital, float delay, PlaySettings? settings, float delaySpeed) =>
        _posts.Post(name, vital, delay, settings, delaySpeed);

    public int PostVitalSound(string? name, SoundType type, UniSoundSystemCore.SoundFXListener? callback) =>
        _posts.Post(name, true, 0, new PlaySettings { type = type, callback = callback }, 1);

    public int PostSoundEase(
        string? name, bool vital, UniSoundSystemCore.SoundFXListener? callback, Vector3? pos, float delay, float delaySpeed, uint tag, SoundType type,
        float pitch) =>
        _posts.Post(name, vital, delay, new PlaySettings { type = type, position = pos, pitch = pitch, tag = tag, callback = callback }, delaySpeed);

    public bool IsPostSoundPending(int sfxInstID) => _posts.Find(sfxInstID) != null;

    /// <summary>Removes a waiting sound without a call to its listener.</summary>
    public bool RemovePostSound(int id)
    {
        PostSFXNode? post = _posts.Find(id);
        post?.MarkToDelete();
        return post != null;
    }

    public void ClearPostPlayQueue() => _posts.StopAll(static _ => true);

    // Single sounds, by the ids that they got, whether they have begun or wait.

    public SoundFXInstance? FindInstInfo(int id) => _core.FindSFXInstance(id, SoundTypeMask.All);
    public bool IsSoundFinished(int id) => _posts.Find(id) == null && !_core.IsValid(id, SoundTypeMask.All);

    /// <summary>Whether a sound goes on until somebody ends it, or will once it has begun.</summary>
    public bool IsLooping(int id) =>
        FindInstInfo(id)?.m_loop ?? (_posts.Find(id) is { } post && (post.settings.loop ?? _core.GetFXInfo(post.soundId)?.IsLoop() == true));

    public void StopPostSound(int sfxInstID, bool notify) => StopSound(sfxInstID, notify);

    public void StopSound(int sfxInstID, bool notify)
    {
        if (_posts.Find(sfxInstID) is { } post) post.Stop(notify);
        else if (!_tracks.GiveUpChange(sfxInstID)) _core.StopSFXInstance(sfxInstID, SoundTypeMask.All, notify);
    }

    public void Pause(int id, bool pause, bool notify)
    {
        if (_posts.Find(id) is { } post) post.Pause(pause, notify);
        else _core.PauseSFXInstance(id, pause, SoundTypeMask.All, notify);
    }

    /// <summary>A sound whose object is hidden rests until it is seen again, whatever else pauses or goes on meanwhile.</summary>
    public void Hide(int id, bool isHidden)
    {
        if (_posts.Find(id) is { } post) post.Hide(isHidden);
        else if (FindInstInfo(id) is { } item) UniSoundSystemCore.Hide(item, isHidden);
    }

    public bool SetVolume(int id, float volume)
    {
        if (FindInstInfo(id) is { } item)
        {
            item.SetVolume(volume);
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
            item.SetPitch(pitch);
            return true;
        }
        if (_posts.Find(id) is not { } post) return false;
        post.settings.pitch = pitch;
        return true;
    }

    public float GetPitch(int id) => FindInstInfo(id)?.ChannelAt(0)?.GetPitch() ?? _posts.Find(id)?.settings.pitch ?? 1;

    /// <summary>Fades out a sound effect and ends it. One that still waits is removed.</summary>
    public void FadeSFXToEnd(int id, float period)
    {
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
            if (item.ChannelAt(i) is not { valid: true } channel) continue;
            lipSyncData = channel.lipSyncData;
            return channel.audioSource;
        }
        return null;
    }

    public void UpdateSFXInstancePos(int id, float x, float y, float z) => _core.UpdateSoundInstancePosition(id, x, y, z);

    public bool UpdateFX3dPose(int id, Vector3 pos, Quaternion? rot, bool immediatelyUpdate) =>
        FindInstInfo(id) is { m_is3D: true } item && item.MoveTo(pos, rot, immediatelyUpdate);

    public bool UpdateFX3dPose(HandleRef<SoundFXInstance> inst, Vector3 pos, Quaternion? rot, bool immediatelyUpdate) =>
        inst.refvalue is { } item && item.MoveTo(pos, rot, immediatelyUpdate);

    public string GetCurrentPlayingSFXName(int id) => _core.GetFXInfo(GetCurrentPlayingSFXId(id))?.sfxName ?? "";
    public int GetCurrentPlayingSFXId(int id) => FindInstInfo(id)?.m_soundFXId ?? _posts.Find(id)?.soundId ?? 0;

    // All sounds, or all of a kind.

    public void StopAll(bool notify, UniSoundSystemCore.SoundOperationFilter? filtered, uint tag)
    {
        // A filter or a tag may be there to spare the music, and with it the music that follows.
        if (filtered == null && tag == 0) _tracks.GiveUpChanges();
        StopAllButChanges(notify, filtered, tag);
    }

    /// <summary>Music and ambience that are to follow still begin.</summary>
    void StopAllButChanges(bool notify, UniSoundSystemCore.SoundOperationFilter? filtered, uint tag)
    {
        int latest = _core.latestPlacement;
        ClearPostPlayQueue();
        _core.StopSFXInstance(SoundTypeMask.All, notify, filtered, tag, latest);
    }

    public void StopNormalSounds(uint tag)
    {
        int latest = _core.latestPlacement;
        _posts.StopAll(post => post.settings.type == SoundType.Normal && (tag == 0 || post.settings.tag == tag));
        _core.StopSFXInstance(SoundTypeMask.Normal, true, null, tag, latest);
    }

    /// <summary>Ends all sounds with a listener.</summary>
    public void TerminateCallbackSounds(bool clearCallback)
    {
        _posts.StopAll(static post => post.settings.callback != null);
        _core.TerminateCallbackSFXInstance(clearCallback);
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
            _muted &= ~bit;
            return;
        }
        _muted |= bit;
        Stop(type);
    }

    public bool IsMuted(SoundType type) => ConstDefine.SoundTypeMaskMatch(type, _muted);

    internal bool CanPlay(SoundType type) => !disableAudio && !IsMuted(type);

    public void PauseAll(bool notify, SoundTypeMask typeMask, uint tag) => PauseAll(true, notify, typeMask, tag);
    public void UnPauseAll(bool notify, SoundTypeMask typeMask, uint tag) => PauseAll(false, notify, typeMask, tag);

    public bool SuspendSystem()
    {
        _posts.SuspendAll(true);
        return _core.Suspend() == HSndErr.OK;
    }

    public bool ResumeSystem()
    {
        _posts.SuspendAll(false);
        return _core.Resume() == HSndErr.OK;
    }

    void PauseAll(bool pause, bool notify, SoundTypeMask mask, uint tag)
    {
        if (mask == 0) return;
        _posts.PauseAll(pause, notify, mask, tag);
        _core.PauseSFXInstance(mask, pause, notify, tag);
    }

    // Volumes.

    public float GetGlobalVolume(SoundType type) => _core.GetGlobalVolume(type);
    public void SetGlobalVolume(SoundType type, float volume) => _core.SetGlobalVolume(type, volume);
    public void FadeGlobalSoundVolume(SoundType type, float targetVolume, float timeToFade, bool? stop, bool notify) =>
        _core.FadeGlobalSoundVolume(type, targetVolume, timeToFade, stop, notify);
    public float SetMasterVolumeScale(float scale) => _core.SetMasterVolumeScale(scale);
    public float GetMasterVolumeScale() => _core.GetMasterVolumeScale();

    public float GetMusicVolume() => _core.GetGlobalVolume(SoundType.Music);
    public float GetAmbientVolume() => _core.GetGlobalVolume(SoundType.Ambient);
    public float GetSFXVolume() => _core.GetGlobalVolume(SoundType.Normal);
    public float GetSpeechVolume() => _core.GetGlobalVolume(SoundType.Speech);
    public float GetCurrentMusicVolume() => _core.GetCurrentMusicVolume();
    public float GetCurrentAmbientVolume() => _core.GetCurrentAmbientVolume();
    public float GetCurrentSFXVolume() => _core.GetCurrentSFXVolume();
    public float GetCurrentSpeechVolume() => _core.GetCurrentSpeechVolume();
    public bool IsMusicFading() => _core.IsFading(SoundType.Music);
    public bool IsAmbientFading() => _core.IsFading(SoundType.Ambient);
    public bool IsSFXFading() => _core.IsFading(SoundType.Normal);
    public bool IsSpeechFading() => _core.IsFading(SoundType.Speech);
    public bool IsMusicFadeOut() => _core.IsFadeOut(SoundType.Music);
    public bool IsAmbientFadeOut() => _core.IsFadeOut(SoundType.Ambient);
    public bool IsSFXFadeOut() => _core.IsFadeOut(SoundType.Normal);
    public bool IsSpeechFadeOut() => _core.IsFadeOut(SoundType.Speech);

    public void FadeMusicTo(float volume, float second, bool stop, bool notify) => FadeTo(SoundType.Music, volume, second, stop, notify);
    public void FadeAmbientTo(float volume, float second, bool stop, bool notify) => FadeTo(SoundType.Ambient, volume, second, stop, notify);
    public void FadeSFXTo(float volume, float second, bool stop, bool notify) => FadeTo(SoundType.Normal, volume, second, stop, notify);
    public void FadeSpeechTo(float volume, int second, bool stop, bool notify) => FadeTo(SoundType.Speech, volume, second, stop, notify);

    // The definitions of the sounds, and their clips.

    public bool LoadBank(string fileName, bool enableOverwrite)
    {
        if (_core.GetSFXBank() is not { } bank)
        {
            bank = new GESoundFXBank();
            _core.ManagerSoundBank(bank);
            bank.Initialize(_core);
        }
        _unknownNames.Clear();
        if (!_banks.Exists(known => known.File == fileName)) _banks.Add((fileName, enableOverwrite));
        return bank.LoadSoundFXFile(fileName, SoundRootName, enableOverwrite) == 0;
    }

    /// <summary>Reads the definitions and all clips anew; music and ambience go on.</summary>
    public bool Reload()
    {
        (string music, string ambient) = (_tracks.LastingName(SoundType.Music), _tracks.LastingName(SoundType.Ambient));
        StopAllButChanges(true, null, 0);
        UniSoundBuffer.ClearCacheAll();
        if (_core.GetSFXBank() is { } bank)
        {
            bank.Uninitialize();
            bank.Initialize(_core);
        }
        foreach ((string file, bool overwrites) in _banks) LoadBank(file, overwrites);
        _held.HoldAgain(Find, _core.GetSFXBank()!);
        if (music.Length > 0) CrossFadeMusic(music, null, 0, SoundTracks.MusicFadeInTime, true);
        if (ambient.Length > 0) CrossFadeAmbient(ambient, 0, SoundTracks.MusicFadeInTime, true);
        _fades.Clear();
        return true;
    }

    public List<string> GetAllHandleName() => _core.GetSFXBank()?.GetAllHandleName() ?? [];
    public List<UniSoundFX?>? GetSFXList() => _core.GetSFXBank()?.GetSFXList();
    public UniSoundFX? GetSFXInfo(int id) => _core.GetFXInfo(id);
    public int GetSFXID(string? name) => string.IsNullOrEmpty(name) ? 0 : _core.GetSFXID(name);

    public bool TryGetSFXID(string? name, out int id)
    {
        id = 0;
        return !string.IsNullOrEmpty(name) && _core.TryGetSFXID(name, out id);
    }

    public bool PrepareSoundFX(string? name, bool immediately) => PreloadSFX(name, !immediately, out _);

    /// <summary>False for a name without a definition.</summary>
    public bool PreloadSFX(string? name, bool async, out bool alreadyLoaded)
    {
        alreadyLoaded = false;
        if (Find(name) is not { } effect) return false;
        alreadyLoaded = _core.GetSFXBank()!.MakeSureSoundFXIsOK(effect, !async);
        return true;
    }

    /// <summary>Keeps the clips of a sound in memory until the opposite call.</summary>
    public bool AddSoundFXStrongRef(string? name) => Find(name) is { } effect && _held.Hold(name!, effect, _core.GetSFXBank()!);
    public bool ReleaseSoundFXStrongRef(string? name) =>
        !string.IsNullOrEmpty(name) && _core.GetSFXBank() is { } bank && _held.LetGo(name, Find(name), bank);
    public void ReleaseSoundFX(string? name) => _core.GetSFXBank()?.ReleaseMusicSoundFX(Find(name));

    /// <summary>Whether the clips are loaded; begins to load them if not. True for an unknown sound.</summary>
    public bool WaitUntilFullyLoaded(int sfxId)
    {
        if (_core.GetFXInfo(sfxId) is { } effect) return _core.GetSFXBank()!.WaitUntilFullyLoaded(effect);
        if (sfxId != 0) ULogFile.Shared.instance.LogError("sfxid {0} not found!", sfxId);
        return true;
    }

    public bool WaitUntilFullyLoaded(string? name)
    {
        if (Find(name) is { } effect) return _core.GetSFXBank()!.WaitUntilFullyLoaded(effect);
        IdToPlay(name);
        return true;
    }

    public void MarkCurrentSoundImmutable(bool flag) => _core.MarkPlaySoundImmutable(flag);
    public bool IsSFXPlaying(string? name) => _core.IsPlaying(name, SoundTypeMask.All);
    public uint GetTaggedItemCount(uint tag) => _core.GetTaggedItemCount(tag);

    // The state of everything that sounds.

    /// <summary>Captures all sounds that play, for <see cref="Apply"/>. Null when the state of a channel could not be read.</summary>
    public object? Capture(SystemStateType mask)
    {
        UniSoundSystemCore.SystemStateBlock state = UniSoundSystemCore.AllocStateBlock();
        return _core.Capture(state, mask, null) == HSndErr.OK ? state : null;
    }

    public void Apply(object? state)
    {
        if (state is not UniSoundSystemCore.SystemStateBlock block) return;
        // Sounds that begin again load their clips at once.
        using var _ = new Utils.ScopedRevert<bool>(false, static () => UniSoundBuffer.PrefetchWithLoadAsync,
            static value => UniSoundBuffer.PrefetchWithLoadAsync = value);
        Utils.PCall(() => _core.Apply(block, Play, PlayByFileName));
    }

    /// <summary>The step of a frame. While the engine's sound is paused nothing goes on, fades and delays included.</summary>
    public void ManualUpdate(float deltaTime)
    {
        if (AudioSettings.paused) return;
        _deltaTime = deltaTime;
        _routines.LateUpdate();
        _core.Update(deltaTime);
        _tracks.Step();
        _posts.Step(deltaTime);
        if (EngineUtils.mainCamera is { } camera && _listener != null)
            _listener.transform.SetPositionAndRotation((_target != null ? _target : camera.transform).position, camera.transform.rotation);
        UniSoundBuffer.Sweep(false);
    }

    internal static void BroadcastVolumeChanged(SoundTypeMask typeMask) => s_volumeChanged.Invoke(typeMask);

    internal void FadeTo(SoundType type, float volume, float seconds, bool stop, bool notify)
    {
        if (volume is >= 0 and <= 1 && seconds >= 0) _core.FadeGlobalSoundVolume(type, volume, seconds, stop, notify);
    }

    /// <summary>0, with one error for each such name, when there is no sound of that name.</summary>
    internal int IdToPlay(string? name)
    {
        int id = GetSFXID(name);
        if (id == 0 && !string.IsNullOrEmpty(name) && _unknownNames.Add(name)) ULogFile.Shared.instance.LogError("sfx {0} not found!", name);
        return id;
    }

    UniSoundFX? Find(string? name) => string.IsNullOrEmpty(name) ? null : _core.GetFXInfo(_core.GetSFXID(name));

    /// <summary>Plays a definition, or a file in place of it, and leaves the tracks of music, ambience and speech alone.</summary>
    internal int PlayOutsideTracks(int sfxID, string? file, in PlaySettings settings)
    {
        HSndErr result = file != null ? _core.PlaySourceFile(file, out int id, settings) : _core.Play(sfxID, out id, settings);
        return result >= 0 ? id : 0;
    }

    int Play(SoundType type, int sfxID, string? file, in PlaySettings settings)
    {
        if (type is < SoundType.Normal or >= SoundType.Num || !CanPlay(type)) return 0;
        return type == SoundType.Normal ? PlayOutsideTracks(sfxID, file, settings) : _tracks.Play(type, sfxID, file, settings);
    }

    void Awake()
    {
        if (disableAudio) enabled = false;
        gameObject.name = GetTitleName();
        if (s_isCreating || s_instance == null || s_instance == this) return;
        ULogFile.Shared.instance.LogError("Wild UniSoundSystem found: {0}, delete.", EngineUtils.GetHierarchyPath(transform));
        DestroyImmediate(gameObject);
    }

    void LateUpdate()
    {
        // One that a scene holds rests until somebody asks for sound.
        if (ReferenceEquals(s_instance, this)) ManualUpdate(_smoother.Add(Time.deltaTime).Get());
    }

    void OnDestroy()
    {
        if (!ReferenceEquals(s_instance, this)) return;
        _core.Uninitialize();
        _fades.Clear();
        (s_instance, s_wasDestroyedWhilePlaying) = (null, Application.isPlaying);
    }

    static UniSoundSystem? Make()
    {
        ULogFile.Shared.instance.Log("Initialize UniSoundSystem...");
        UniSoundSystem[] found = FindObjectsOfType<UniSoundSystem>();
        for (int i = 1; i < found.Length; i++) EngineUtils.DestroyObject(found[i].gameObject);
        GameObject owner = found.Length > 0 ? found[0].gameObject : new GameObject();
        owner.transform.SetParent(Root.root);
        s_isCreating = true;
        Utils.PCall(() => s_instance = EngineUtils.RequireComponent<UniSoundSystem>(owner));
        s_isCreating = false;
        if (s_instance != null) s_instance.SetUp();
        return s_instance;
    }

    void SetUp()
    {
        // It may have come while there was to be no sound.
        enabled = true;
        // Before the definitions: their files are looked up while they are read.
        if (UniSoundBufferEx.audioCache == null) UniSoundBufferEx.InitializeCache();
        RemoveOtherListeners();
        _listener = EngineUtils.RequireComponent<AudioListener>(gameObject);
        _core = new UniSoundSystemCore();
        (_tracks, _posts, _fades) = (new SoundTracks(this, _core, _routines), new PostQueue(this), new SoundFades(this, _routines));
        _core.Initialize(this);
        ULogFile.Shared.instance.Log("UniSoundSystem.Initialize");
        // Before the definitions, whose file may be damaged: the rest of the sound does not depend on them.
        foreach (var (type, volume) in s_volumes) _core.SetGlobalVolume(type, volume);
        Utils.PCall(() => LoadBank(SoundListFilePath, true));
    }

    static void RemoveOtherListeners()
    {
        using var cameras = GlobalBuffer<Camera>.Get();
        CameraTracker.GetAllCameras(cameras);
        foreach (Camera camera in cameras)
        {
            if (!camera.TryGetComponent(out AudioListener? listener)) continue;
            ULogFile.Shared.instance.LogWarning("Destory redundancy AudioListeners: {0}", EngineUtils.GetHierarchyPath(listener!.transform));
            EngineUtils.DestroyObject(listener);
        }
    }
}
