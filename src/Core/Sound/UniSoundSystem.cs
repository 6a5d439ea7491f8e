using System;
using Engine;
using Morvek.Base;
using UniSound;

/// <summary>
/// The sound of the game, as everybody uses it: music, ambience and speech in slots of their own with fades between them, sound effects by name,
/// and one listener. There is one, made when it is first asked for.
/// </summary>
[ExecutionOrder(600)]
public sealed partial class UniSoundSystem : Behaviour
{
    const string SoundRootName = "Sound", EmptyClipPath = "Default/Sound/empty_sound";
    const int SmoothedFrames = 15;

    static UniSoundSystem? _sharedInstance;
    static bool _isCreating, _hasDestroiedWhilePlaying;
    static AudioClip? _emptyClip;
    static BetterEvent<SoundTypeMask> _volumeChanged;
    static Func<UniSoundBuffer, AudioClip?>? _assignClipToAudioSource;

    readonly FrameTimeSmoother _smoother = new(SmoothedFrames);
    readonly RoutineRunner _timing = new();
    UniSoundSystemCore _impl = null!;
    PostQueue _posts = null!;
    SoundFades _fades = null!;
    CrossFade _musicChange = null!, _ambientChange = null!;
    AudioListener? _listener;
    [NotStored] Transform? _target;
    float _deltaTime;

    /// <summary>Told which kinds of sound have another volume now.</summary>
    public static event Action<SoundTypeMask> onVolumeChanged
    {
        add => _volumeChanged += value;
        remove => _volumeChanged -= value;
    }

    /// <summary>Whether the game runs without sound.</summary>
    public static bool disableAudio { get; set; }

    public static bool engineAudioIsDisabled => false;

    /// <summary>None on other threads, without sound, and once the sound system was closed.</summary>
    public static UniSoundSystem? sharedInstance
    {
        get
        {
            if (disableAudio || !Utils.CheckForMainThread()) return null;
            if (_sharedInstance != null || _hasDestroiedWhilePlaying) return _sharedInstance;
            return Make();
        }
    }

    public static UniSoundSystem? Initialize() => sharedInstance;
    public static bool HasInitialized() => HasInitialized(out _);

    public static bool HasInitialized(out UniSoundSystem? instance)
    {
        instance = Utils.CheckForMainThread() && _sharedInstance != null ? _sharedInstance : null;
        return instance != null;
    }

    public static bool InitializeAble() => !disableAudio && Utils.CheckForMainThread() && !_hasDestroiedWhilePlaying && _sharedInstance == null;

    /// <summary>For the rest of the run.</summary>
    public static void Close()
    {
        if (!HasInitialized(out UniSoundSystem? instance)) return;
        DestroyImmediate(instance!.gameObject);
        _sharedInstance = null;
    }

    public static UniSoundSystemCore? imp => _sharedInstance != null ? _sharedInstance._impl : null;
    public static string SoundListFilePath => ProjectPath.soundListFilePath;
    public static AudioClip? emptyClip => _emptyClip != null ? _emptyClip : _emptyClip = Resources.Load<AudioClip>(EmptyClipPath);
    public static AudioClip? emptyAudioClip => emptyClip;

    /// <summary>Takes the place of the way from a sound file to its clip.</summary>
    public static Func<UniSoundBuffer, AudioClip?>? assignClipToAudioSource
    {
        get => _assignClipToAudioSource;
        set
        {
            if (_assignClipToAudioSource == value) return;
            _assignClipToAudioSource = value;
            ULogFile.Shared.instance.Log("UniSoundSystem.assignClipToAudioSource = {0}", value != null);
        }
    }

    public UniSoundSystemCore core => _impl;
    public AudioListener? audioListener => _listener;
    internal float deltaTime => _deltaTime;

    public static string GetTitleName() => GetTitleName(nameof(UniSoundSystem));
    public static string GetTitleName(string typeName) => $"[{typeName}]";

    internal static void BroadcastVolumeChanged(SoundTypeMask typeMask) => _volumeChanged.Invoke(typeMask);

    /// <summary>Who hears; without one the main camera does.</summary>
    public void SetTarget(Transform? transform) => _target = transform;

    /// <summary>The step of a frame. While the engine's sound is paused nothing goes on, fades and delays included.</summary>
    public void ManualUpdate(float deltaTime)
    {
        if (AudioSettings.paused) return;
        _deltaTime = deltaTime;
        _timing.LateUpdate();
        _impl.Update(deltaTime);
        RestoreAfterSpeech();
        _posts.Step(deltaTime);
        if (EngineUtils.mainCamera is { } camera && _listener != null)
            _listener.transform.SetPositionAndRotation((_target != null ? _target : camera.transform).position, camera.transform.rotation);
        UniSoundBuffer.Sweep(false);
    }

    void Awake()
    {
        if (disableAudio) enabled = false;
        gameObject.name = GetTitleName();
        if (_isCreating || _sharedInstance == null || _sharedInstance == this) return;
        ULogFile.Shared.instance.LogError("Wild UniSoundSystem found: {0}, delete.", EngineUtils.GetHierarchyPath(transform));
        DestroyImmediate(gameObject);
    }

    void LateUpdate() => ManualUpdate(_smoother.Add(Time.deltaTime).Get());

    void OnDestroy()
    {
        if (!ReferenceEquals(_sharedInstance, this)) return;
        _impl.Uninitialize();
        _fades.Clear();
        (_sharedInstance, _hasDestroiedWhilePlaying) = (null, Application.isPlaying);
    }

    static UniSoundSystem? Make()
    {
        ULogFile.Shared.instance.Log("Initialize UniSoundSystem...");
        UniSoundSystem[] found = FindObjectsOfType<UniSoundSystem>();
        for (int i = 1; i < found.Length; i++) EngineUtils.DestroyObject(found[i].gameObject);
        GameObject owner = found.Length > 0 ? found[0].gameObject : new GameObject();
        owner.transform.SetParent(Root.root);
        _isCreating = true;
        Utils.PCall(() => _sharedInstance = EngineUtils.RequireComponent<UniSoundSystem>(owner));
        _isCreating = false;
        if (_sharedInstance != null) _sharedInstance.SetUp();
        return _sharedInstance;
    }

    void SetUp()
    {
        RemoveOtherListeners();
        _listener = EngineUtils.RequireComponent<AudioListener>(gameObject);
        _impl = new UniSoundSystemCore();
        (_posts, _fades) = (new PostQueue(this), new SoundFades(this, _timing));
        (_musicChange, _ambientChange) = (new CrossFade(this, _timing, SoundType.Music), new CrossFade(this, _timing, SoundType.Ambient));
        _impl.Initialize(this);
        ULogFile.Shared.instance.Log("UniSoundSystem.Initialize");
        for (int i = 0; i < UniSoundSystemCore.ChannelCount; i++) _impl.GetAudioSourceContainer().Add(new UniSoundSystemCore.AudioSourceRef(MakeSource(i), -1, transform));
        // Before the file, which may be damaged: the rest of the sound does not depend on it.
        foreach (var (type, volume) in s_volumes) _impl.SetGlobalVolume(type, volume);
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

    AudioSource MakeSource(int number)
    {
        string name = $"{number}_[Channel]";
        Transform place = transform.Find(name) is { } known && known != null ? known : new GameObject(name).transform;
        place.SetParent(transform);
        AudioSource source = EngineUtils.RequireComponent<AudioSource>(place.gameObject)!;
        source.playOnAwake = false;
        source.rolloff = AudioRolloffMode.Logarithmic;
        source.spreadCurve = new AnimationCurve(new Keyframe(0.05f, 1), new Keyframe(0.2f, 0), new Keyframe(1, 0));
        source.rolloffCurve = new AnimationCurve(new Keyframe(0.4f, 1), new Keyframe(0.85f, 0.15f, -1, -1), new Keyframe(1, 0.1f));
        return source;
    }
}
