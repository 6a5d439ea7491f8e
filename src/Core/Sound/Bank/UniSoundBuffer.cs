using System;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace UniSound;

public enum SoundSourceType { UnDefine = 0, MP3 = 1, Wave = 2, Ogg = 3 }

/// <summary>
/// A sound file with its clip, which is loaded while it is needed. A silent clip replaces it until then, and when it can't be loaded.
/// </summary>
public sealed class UniSoundBuffer(SoundSourceType type)
{
    /// <param name="path">The asset.</param>
    /// <param name="type">Its format.</param>
    /// <param name="isPlaceholder">Asks to load in the background; false on return when the clip was loaded at once.</param>
    /// <param name="lipSyncData">The record of what moves a speaker's lips.</param>
    /// <param name="asyncCallback">Gets both records when a load in the background ends.</param>
    public delegate HandleRef<AssetObject> LoadFunc(
        string path, SoundSourceType type, ref bool isPlaceholder, out HandleRef<AssetObject> lipSyncData,
        Action<HandleRef<AssetObject>, HandleRef<AssetObject>> asyncCallback);

    public delegate bool UnloadFunc(ref HandleRef<AssetObject> clip, ref HandleRef<AssetObject> lipSyncData);

    /// <summary>How long a file that could not be loaded is left alone. Then its bundle may have come, or the disk may have room again.</summary>
    const float SecondsUntilNextTry = 10;

    /// <summary>Whether a sound that starts waits for its clip in the background.</summary>
    public static bool PrefetchWithLoadAsync = true;

    internal static LoadFunc? _loader;
    internal static UnloadFunc? _unloader;
    internal static DataCache<string, UniSoundBuffer>? _audioCache;

    SoundSourceType _type = type;
    string _dataPath = "";
    bool _isPlaceholder, _isLoading, _errorFile;
    AudioClip? _clip;
    float _nextTry;
    /// <summary>The asset variant of the clip: after a change of language the file stands for another one.</summary>
    string _variant = "";
    HandleRef<AssetObject> _asset, _lipSyncAsset;
    uint _refCount;
    /// <summary>Whether another buffer of the same file has taken its place in the cache.</summary>
    bool _isReplaced;

    internal bool HasClip => _clip != null && !_isPlaceholder;
    internal bool IsPlaying => _refCount > 0;
    /// <summary>Whether somebody wants the clip to stay in the cache.</summary>
    internal bool IsKept =>
        _audioCache != null && _audioCache.TryGetValueInfo(_dataPath, out DataCache<string, UniSoundBuffer>.DataCacheItem info) && info.immortalCount > 0;
    /// <summary>The buffer that the cache has for the same file, or else this one; after a change of language a new one.</summary>
    internal UniSoundBuffer Shared
    {
        get
        {
            UniSoundBuffer shared =
                _audioCache != null && _audioCache.TryGetValueInfo(_dataPath, out DataCache<string, UniSoundBuffer>.DataCacheItem info) ? info.value : this;
            bool isOutdated = (shared.HasClip || shared._isLoading) && shared._variant != UniSoundBufferEx.CurrentVariant;
            return isOutdated ? new UniSoundBuffer(_type) { _dataPath = _dataPath, _isPlaceholder = true } : shared;
        }
    }
    internal DataAsset? LipSyncData => _asset.IsNull() ? null : _lipSyncAsset.refvalue?.obj as DataAsset;

    public static SoundSourceType GetSourceTypeFromName(string fileName) =>
        fileName.EndsWith(".wav", StringComparison.OrdinalIgnoreCase) ? SoundSourceType.Wave
        : fileName.EndsWith(".mp3", StringComparison.OrdinalIgnoreCase) ? SoundSourceType.MP3
        : fileName.EndsWith(".ogg", StringComparison.OrdinalIgnoreCase) ? SoundSourceType.Ogg : SoundSourceType.UnDefine;

    public static void ClearCacheAll() => _audioCache?.Clear();

    /// <summary>
    /// After all bundles were replaced: begins those loads anew that were ended without an answer, and lets those that failed be tried again.
    /// </summary>
    public static void LoadAgain() => _audioCache?.ForEachValue(static buffer =>
    {
        buffer._nextTry = 0;
        if (buffer._isLoading) Utils.PCall(static buffer => buffer.LoadClip(true), buffer);
        return true;
    });

    public static void Sweep(bool force) => _audioCache?.Sweep(force ? DataCacheSweepLevel.ForceCollect : DataCacheSweepLevel.Default);
    public static bool IsExist(string name) => FindCached(name) is { _isPlaceholder: false };
    internal static UniSoundBuffer? FindCached(string path) => _audioCache?.Get(path);

    public bool Loaded() => HasClip || _errorFile;
    public bool IsLoading() => _isLoading;
    public string GetDataPath() => _dataPath;
    public SoundSourceType GetSourceType() => _type;

    public void AddRef() => _refCount++;
    public void DecRef()
    {
        if (_refCount > 0 && --_refCount == 0 && _isReplaced) ForgetClip();
    }

    /// <summary>Keeps the clip in the cache until the opposite call.</summary>
    public bool IncreaseImmortalCount() => _dataPath.Length > 0 && _audioCache?.IncreaseImmortalCount(_dataPath) == true;
    public bool DecreaseImmortalCount() => _dataPath.Length > 0 && _audioCache?.DecreaseImmortalCount(_dataPath) == true;

    /// <param name="assetPath">The asset.</param>
    /// <param name="system">Not asked.</param>
    /// <param name="onlyInfo">Takes note of the file; the clip is loaded when it is first needed.</param>
    public HSndErr Load(string assetPath, UniSoundSystemCore? system, bool onlyInfo)
    {
        (_dataPath, _isPlaceholder) = (assetPath, true);
        if (onlyInfo || _loader == null || _errorFile) _clip = UniSoundSystem.emptyAudioClip;
        else Prefetch(true);
        return _clip != null ? HSndErr.OK : HSndErr.FAIL;
    }

    public AudioClip? GetData() => Prefetch(PrefetchWithLoadAsync);

    public AudioClip? GetDataWithLipsync(out DataAsset? lipsyncData)
    {
        AudioClip? clip = Prefetch(true);
        lipsyncData = LipSyncData;
        return clip;
    }

    public HandleRef<AssetObject> GetAssetObjectWithLipsync(out HandleRef<AssetObject> lipsync)
    {
        Prefetch(true);
        lipsync = _lipSyncAsset;
        return _asset;
    }

    /// <summary>The clip to play now: the silent one while the real one is on its way.</summary>
    public AudioClip? Prefetch(bool async)
    {
        if (_dataPath.Length == 0)
        {
            Fail();
            return _clip;
        }
        if (HasClip || _isLoading)
        {
            if (FindCached(_dataPath) != this) ULogFile.Shared.instance.LogError("Invalid AudioClip cache item : {0}", _dataPath);
            if (_isLoading && !async) ULogFile.Shared.instance.LogError("Use sync Prefetch when it's already loading in async way: {0}", _dataPath);
        }
        else if (_loader != null && (!_errorFile || Time.unscaledTime >= _nextTry))
        {
            LoadClip(async);
        }
        // An audio source without a clip would count as free.
        return _clip != null ? _clip : UniSoundSystem.emptyAudioClip;
    }

    /// <summary>Unloads the clip, and removes the entry in the cache if it belongs to this buffer.</summary>
    public HSndErr Unload()
    {
        if (_dataPath.Length > 0 && _audioCache != null && _audioCache.TryGetValue(_dataPath, out UniSoundBuffer? cached, false) && cached == this)
            _audioCache.Remove(_dataPath);
        ForgetClip();
        (_isLoading, _errorFile, _isPlaceholder) = (false, false, true);
        return HSndErr.OK;
    }

    public HSndErr Release()
    {
        Unload();
        _type = SoundSourceType.UnDefine;
        return HSndErr.OK;
    }

    /// <summary>Releases the records. Called by the cache for entries that it removes.</summary>
    internal void ForgetClip()
    {
        if (!_asset.IsNull()) _unloader?.Invoke(ref _asset, ref _lipSyncAsset);
        _clip = null;
    }

    internal DataCacheCollectableFlag IsCollectable() =>
        _clip != null && (_refCount > 0 || _isLoading) ? DataCacheCollectableFlag.No | DataCacheCollectableFlag.Touching : DataCacheCollectableFlag.Yes;

    void LoadClip(bool async)
    {
        bool isPlaceholder = async;
        (_isLoading, _errorFile, _variant) = (true, false, UniSoundBufferEx.CurrentVariant);
        HandleRef<AssetObject> asset, lipSync;
        try
        {
            asset = _loader!(_dataPath, _type, ref isPlaceholder, out lipSync, Finish);
        }
        catch
        {
            Fail();
            throw;
        }
        // Some loaders call back before they return.
        if (!_isLoading) return;
        Take(asset, lipSync);
        _isPlaceholder = isPlaceholder || _clip == null || _clip == UniSoundSystem.emptyAudioClip;
        _clip ??= UniSoundSystem.emptyAudioClip;
        if (!isPlaceholder)
        {
            _isLoading = false;
            if (_isPlaceholder) Fail();
        }
        EnterCache();
    }

    void Finish(HandleRef<AssetObject> asset, HandleRef<AssetObject> lipSync)
    {
        bool isWanted = _isLoading;
        if (isWanted && asset.refvalue?.obj is AudioClip { loadState: not AudioLoadState.Failed } clip && clip != UniSoundSystem.emptyAudioClip)
        {
            if (clip.loadState == AudioLoadState.Unloaded) clip.LoadData();
            Take(asset, lipSync);
            (_isPlaceholder, _isLoading) = (false, false);
            EnterCache();
            return;
        }
        _unloader?.Invoke(ref asset, ref lipSync);
        if (isWanted) Fail();
    }

    /// <summary>The cache has one buffer for each file. Another one that it had unloads its clip when no sound plays it any more.</summary>
    void EnterCache()
    {
        if (_audioCache == null) return;
        if (_audioCache.TryGetValue(_dataPath, out UniSoundBuffer? former, false) && former != this)
        {
            former._isReplaced = true;
            if (former._refCount == 0) former.ForgetClip();
        }
        _isReplaced = false;
        _audioCache.Set(_dataPath, this);
    }

    void Take(HandleRef<AssetObject> asset, HandleRef<AssetObject> lipSync)
    {
        if (!_asset.IsNull()) _unloader?.Invoke(ref _asset, ref _lipSyncAsset);
        (_asset, _lipSyncAsset) = (asset, lipSync);
        _clip = asset.refvalue?.obj as AudioClip;
        _asset.refvalue?.SetOwner(AssetObject.Owner.Scope_AudioManager, this);
        _lipSyncAsset.refvalue?.SetOwner(AssetObject.Owner.Scope_AudioManager, this);
    }

    /// <summary>Keeps the silent clip for a while; then whoever asks for the real one begins another load.</summary>
    void Fail()
    {
        if (!_asset.IsNull()) _unloader?.Invoke(ref _asset, ref _lipSyncAsset);
        (_clip, _isPlaceholder, _errorFile, _isLoading) = (UniSoundSystem.emptyAudioClip, true, true, false);
        _nextTry = Time.unscaledTime + SecondsUntilNextTry;
    }
}
