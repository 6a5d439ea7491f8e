/*
 * Passes most calls on to the object in _impl, which holds the bank of definitions, the volumes
 * and the playing sounds. What is added here is mainly guarding: empty names are caught, fades out
 * of range are dropped, and negative duck values become defaults. LoadBank has to run before names
 * can be resolved, since it creates the bank on first use and fills it. Methods that take a name
 * go through Find or GetSFXID to the core, then hand the definition to the bank. Reload, Capture
 * and Apply work on the state as a whole.
 */
using System.Collections.Generic;
using Morvek.Base;
using UniSound;

// The bank and its clips, the volumes of the kinds of sound, and the state of everything that sounds.
partial class UniSoundSystem
{
    /// <summary>
    /// Used by SetSFXDuckScale in place of a negative argument.
    /// </summary>
    public const float SFX_Default_DuckScale = 1.2f, SFX_Default_DuckEndTime = 0.2f;

    static readonly (SoundType Type, float Volume)[] s_volumes =
        [(SoundType.Ambient, 0.5f), (SoundType.Music, 0.55f), (SoundType.Normal, 0.7f), (SoundType.Speech, 1)];

    /// <summary>
    /// Names already reported by IdToPlay. LoadBank empties it, because newly read definitions may
    /// contain them.
    /// </summary>
    readonly HashSet<string> _unknownNames = [];

    /// <summary>
    /// Positive codes count as success too, whereas Capture accepts only HSndErr.OK.
    /// </summary>
    public static bool SND_SUCCEEDED(HSndErr hr) => hr >= 0;
    public static bool SND_FAILED(HSndErr hr) => hr < 0;

    public bool LoadBank(string fileName, bool enableOverwrite)
    {
        // The first call registers a bank with the core and then initializes it; later calls read
        // further files into that same bank.
        if (_impl.GetSFXBank() is not { } bank)
        {
            bank = new GESoundFXBank();
            _impl.ManagerSoundBank(bank);
            bank.Initialize(_impl);
        }
        _unknownNames.Clear();
        return bank.LoadSoundFXFile(fileName, SoundRootName, enableOverwrite) == 0;
    }

    /// <summary>Reads the definitions and all clips anew; the music goes on.</summary>
    public bool Reload()
    {
        // The name has to be taken before StopAll ends the instance it is read from. Music that is
        // already fading out gives "", so it is not brought back.
        string music = _impl.IsPlaying(m_sfxMusic.instID, SoundTypeMask.Music) && !IsMusicFadeOut() ? GetCurrentPlayingSFXName(m_sfxMusic.instID) : "";
        StopAll(true, null, 0);
        UniSoundBuffer.ClearCacheAll();
        // The same bank object stays registered, so LoadBank below finds it and does not create a
        // second one.
        if (_impl.GetSFXBank() is { } bank)
        {
            bank.Uninitialize();
            bank.Initialize(_impl);
        }
        LoadBank(SoundListFilePath, true);
        // The music is found again by name in the definitions just read, and starts at offset 0,
        // not where it was stopped.
        if (music.Length > 0) CrossFadeMusic(music, null, 0, Music_FadeInTime, true);
        _fades.Clear();
        return true;
    }

    public List<string> GetAllHandleName() => _impl.GetSFXBank()?.GetAllHandleName() ?? [];
    /// <summary>
    /// Null without a bank, unlike GetAllHandleName, which then gives an empty list.
    /// </summary>
    public List<UniSoundFX?>? GetSFXList() => _impl.GetSFXBank()?.GetSFXList();
    public UniSoundFX? GetSFXInfo(int id) => _impl.GetFXInfo(id);
    public int GetSFXID(string? name) => string.IsNullOrEmpty(name) ? 0 : _impl.GetSFXID(name);

    public bool TryGetSFXID(string? name, out int id)
    {
        // The && below skips the core for an empty name, so id needs its value here.
        id = 0;
        return !string.IsNullOrEmpty(name) && _impl.TryGetSFXID(name, out id);
    }

    /// <summary>
    /// The flag is inverted here and again in PreloadSFX, so the bank receives it unchanged. The
    /// result tells only that a definition exists; whether the clips were already loaded is
    /// discarded.
    /// </summary>
    public bool PrepareSoundFX(string? name, bool immediately) => PreloadSFX(name, !immediately, out _);

    /// <summary>False for a name without a definition.</summary>
    public bool PreloadSFX(string? name, bool async, out bool alreadyLoaded)
    {
        alreadyLoaded = false;
        if (Find(name) is not { } effect) return false;
        alreadyLoaded = _impl.GetSFXBank()!.MakeSureSoundFXIsOK(effect, !async);
        return true;
    }

    /// <summary>Keeps the clips of a sound in memory until the opposite call.</summary>
    public bool AddSoundFXStrongRef(string? name) => Find(name) is { } effect && _impl.GetSFXBank()!.IncreaseFXDataImmortalCount(effect);
    public bool ReleaseSoundFXStrongRef(string? name) => Find(name) is { } effect && _impl.GetSFXBank()!.DecreaseFXDataImmortalCount(effect);
    public void ReleaseSoundFX(string? name) => _impl.GetSFXBank()?.ReleaseMusicSoundFX(Find(name));

    /// <summary>Also begins to load. True for what there is nothing to wait for.</summary>
    public bool WaitUntilFullyLoaded(int sfxId)
    {
        if (_impl.GetFXInfo(sfxId) is { } effect) return _impl.GetSFXBank()!.WaitUntilFullyLoaded(effect);
        // Id 0 means "no sound" and stays quiet. Other unknown ids are logged at each call, not
        // once as names are.
        if (sfxId != 0) ULogFile.Shared.instance.LogError("sfxid {0} not found!", sfxId);
        return true;
    }

    public bool WaitUntilFullyLoaded(string? name)
    {
        if (Find(name) is { } effect) return _impl.GetSFXBank()!.WaitUntilFullyLoaded(effect);
        // Called only for its error message; the id is not needed.
        IdToPlay(name);
        return true;
    }

    public void MarkCurrentSoundImmutable(bool flag) => _impl.MarkPlaySoundImmutable(flag);
    public bool IsSFXPlaying(string? name) => _impl.IsPlaying(name, SoundTypeMask.All);
    public uint GetTaggedItemCount(uint tag) => _impl.GetTaggedItemCount(tag);

    public float GetGlobalVolume(SoundType type) => _impl.GetGlobalVolume(type);
    public void SetGlobalVolume(SoundType type, float volume) => _impl.SetGlobalVolume(type, volume);
    /// <summary>
    /// Hands its values on unchecked; the Fade...To methods below go through FadeTo, which checks
    /// the range.
    /// </summary>
    public void FadeGlobalSoundVolume(SoundType type, float targetVolume, float timeToFade, bool? stop, bool notify) => _impl.FadeGlobalSoundVolume(type, targetVolume, timeToFade, stop, notify);
    public float SetMasterVolumeScale(float scale) => _impl.SetMasterVolumeScale(scale);
    public float GetMasterVolumeScale() => _impl.GetMasterVolumeScale();

    public float GetMusicVolume() => _impl.GetGlobalVolume(SoundType.Music);
    public float GetAmbientVolume() => _impl.GetGlobalVolume(SoundType.Ambient);
    /// <summary>
    /// "SFX" in these names is SoundType.Normal.
    /// </summary>
    public float GetSFXVolume() => _impl.GetGlobalVolume(SoundType.Normal);
    public float GetSpeechVolume() => _impl.GetGlobalVolume(SoundType.Speech);
    public float GetCurrentMusicVolume() => _impl.GetCurrentMusicVolume();
    public float GetCurrentAmbientVolume() => _impl.GetCurrentAmbientVolume();
    public float GetCurrentSFXVolume() => _impl.GetCurrentSFXVolume();
    public float GetCurrentSpeechVolume() => _impl.GetCurrentSpeechVolume();
    public bool IsMusicFading() => _impl.IsFading(SoundType.Music);
    public bool IsAmbientFading() => _impl.IsFading(SoundType.Ambient);
    public bool IsSFXFading() => _impl.IsFading(SoundType.Normal);
    public bool IsSpeechFading() => _impl.IsFading(SoundType.Speech);
    public bool IsMusicFadeOut() => _impl.IsFadeOut(SoundType.Music);
    public bool IsAmbientFadeOut() => _impl.IsFadeOut(SoundType.Ambient);
    public bool IsSFXFadeOut() => _impl.IsFadeOut(SoundType.Normal);
    public bool IsSpeechFadeOut() => _impl.IsFadeOut(SoundType.Speech);

    public void FadeMusicTo(float volume, float second, bool stop, bool notify) => FadeTo(SoundType.Music, volume, second, stop, notify);
    public void FadeAmbientTo(float volume, float second, bool stop, bool notify) => FadeTo(SoundType.Ambient, volume, second, stop, notify);
    public void FadeSFXTo(float volume, float second, bool stop, bool notify) => FadeTo(SoundType.Normal, volume, second, stop, notify);
    /// <summary>
    /// Takes whole seconds only, unlike its three siblings.
    /// </summary>
    public void FadeSpeechTo(float volume, int second, bool stop, bool notify) => FadeTo(SoundType.Speech, volume, second, stop, notify);

    /// <summary>How far sound effects step back behind speech, and how fast they return; negative values are the usual ones.</summary>
    public void SetSFXDuckScale(float fadeTime, float scale)
    {
        // Only negative values select a default; 0 is kept. For example, fadeTime -1 with scale
        // 0.5 sets the scale to 0.5 and the time to 0.2.
        SFX_DuckScale = scale < 0 ? SFX_Default_DuckScale : scale;
        SFX_DuckEndTime = fadeTime < 0 ? SFX_Default_DuckEndTime : fadeTime;
    }

    public void EnableAutoFade(bool enable) => m_autoFadeInMusicAfterSpeech = enable;
    public bool IsAutoFadeEnable() => m_autoFadeInMusicAfterSpeech;

    /// <summary>What sounds now, to be handed to <see cref="Apply"/> later; null when some of it would not tell its state.</summary>
    public object? Capture(SystemStateType mask)
    {
        UniSoundSystemCore.SystemStateBlock state = UniSoundSystemCore.AllocStateBlock();
        return _impl.Capture(state, mask, null) == HSndErr.OK ? state : null;
    }

    /// <summary>
    /// Anything but a state block is ignored, so a null from Capture can be passed in directly.
    /// </summary>
    public void Apply(object? state)
    {
        if (state is not UniSoundSystemCore.SystemStateBlock block) return;
        // What begins again begins at once, with its clip.
        using var _ = new Utils.ScopedRevert<bool>(false, static () => UniSoundBuffer.PrefetchWithLoadAsync, static value => UniSoundBuffer.PrefetchWithLoadAsync = value);
        // Has to finish inside this method, because the prefetch flag gets its old value back when
        // the method ends.
        Utils.PCall(() => _impl.Apply(block, Play, null));
    }

    internal void FadeTo(SoundType type, float volume, float seconds, bool stop, bool notify)
    {
        // Values out of range are dropped, not clamped: volume 1.2 starts no fade and leaves the
        // current one alone. NaN fails the test as well, while 0 seconds passes.
        if (volume is >= 0 and <= 1 && seconds >= 0) _impl.FadeGlobalSoundVolume(type, volume, seconds, stop, notify);
    }

    /// <summary>0, with one error for each such name, when there is no sound of that name.</summary>
    internal int IdToPlay(string? name)
    {
        int id = GetSFXID(name);
        // Add comes last, so only non-empty unknown names enter the set, and it returns true just
        // the first time. Asking twice for the same missing name logs one error, until LoadBank
        // clears the set.
        if (id == 0 && !string.IsNullOrEmpty(name) && _unknownNames.Add(name)) ULogFile.Shared.instance.LogError("sfx {0} not found!", name);
        return id;
    }

    /// <summary>
    /// Reports nothing when a name is unknown; callers that want the error use IdToPlay.
    /// </summary>
    UniSoundFX? Find(string? name) => string.IsNullOrEmpty(name) ? null : _impl.GetFXInfo(_impl.GetSFXID(name));
}
