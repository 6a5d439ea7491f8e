using System;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace UniSound;

public enum SoundSourceType { UnDefine = 0, MP3 = 1, Wave = 2 }

/// <summary>
/// One sound file: its clip, as long as somebody needs it. Until the clip is there, and when it can't be loaded, a silent one stands in for it.
/// </summary>
public sealed class UniSoundBuffer(SoundSourceType type)
{
    /// <param name="path">The asset.</param>
    /// <param name="type">Its format.</param>
    /// <param name="isPlaceholder">Asks to load in the background; false on return when the clip was loaded at once.</param>
    /// <param name="lipSyncData">The record of what moves a speaker's lips.</param>
    /// <param name="asyncCallback">Gets both records when a load in the background ends.</param>
    public delegate HandleRef<AssetObject> LoadFunc(
        string path, SoundSourceType type, ref bool isPlaceholder, out HandleRef<AssetObject> lipSyncData, Action<HandleRef<AssetObject>, HandleRef<AssetObject>> asyncCallback);

    public delegate bool UnloadFunc(ref HandleRef<AssetObject> clip, ref HandleRef<AssetObject> lipSyncData);

    /// <summary>Whether a sound that starts waits for its clip in the background.</summary>
    public static bool PrefetchWithLoadAsync = true;

    internal static LoadFunc? _loader;
    internal static UnloadFunc? _unloader;
    internal static DataCache<string, UniSoundBuffer>? _audioCache;

    SoundSourceType m_type = type;
    string m_dataPath = "";
    bool m_isPlaceholder, m_isLoading, m_errorFile;
    AudioClip? m_clip;
    HandleRef<AssetObject> m_asset, m_lipSyncAsset;
    uint m_refCount;

    internal bool HasClip => m_clip != null && !m_isPlaceholder;
    internal DataAsset? LipSyncData => m_asset.IsNull() ? null : m_lipSyncAsset.refvalue?.obj as DataAsset;

    public static SoundSourceType GetSourceTypeFromName(string fileName) =>
        fileName.EndsWith(".wav", StringComparison.OrdinalIgnoreCase) ? SoundSourceType.Wave
        : fileName.EndsWith(".mp3", StringComparison.OrdinalIgnoreCase) ? SoundSourceType.MP3 : SoundSourceType.UnDefine;

    public static void ClearCacheAll() => _audioCache?.Clear();
    public static void Sweep(bool force) => _audioCache?.Sweep(force ? DataCacheSweepLevel.ForceCollect : DataCacheSweepLevel.Default);
    public static bool IsExist(string name) => FindCached(name) is { m_isPlaceholder: false };
    internal static UniSoundBuffer? FindCached(string path) => _audioCache?.Get(path);

    public bool Loaded() => HasClip || m_errorFile;
    public bool IsLoading() => m_isLoading;
    public string GetDataPath() => m_dataPath;
    public SoundSourceType GetSourceType() => m_type;

    public void AddRef() => m_refCount++;
    public void DecRef() => m_refCount -= m_refCount > 0 ? 1u : 0;

    /// <summary>Keeps the clip in the cache until the opposite call.</summary>
    public bool IncreaseImmortalCount() => m_dataPath.Length > 0 && _audioCache?.IncreaseImmortalCount(m_dataPath) == true;
    public bool DecreaseImmortalCount() => m_dataPath.Length > 0 && _audioCache?.DecreaseImmortalCount(m_dataPath) == true;

    /// <param name="assetPath">The asset.</param>
    /// <param name="system">Not asked.</param>
    /// <param name="onlyInfo">Takes note of the file; the clip is loaded when it is first needed.</param>
    public HSndErr Load(string assetPath, UniSoundSystemCore? system, bool onlyInfo)
    {
        (m_dataPath, m_isPlaceholder) = (assetPath, true);
        if (onlyInfo || _loader == null || m_errorFile) m_clip = UniSoundSystem.emptyAudioClip;
        else Prefetch(true);
        return m_clip != null ? HSndErr.OK : HSndErr.FAIL;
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
        lipsync = m_lipSyncAsset;
        return m_asset;
    }

    /// <summary>The clip to play now: the silent one while the real one is on its way.</summary>
    public AudioClip? Prefetch(bool async)
    {
        if (m_dataPath.Length == 0)
        {
            Fail();
            return m_clip;
        }
        if (HasClip || m_isLoading)
        {
            if (FindCached(m_dataPath) != this) ULogFile.Shared.instance.LogError("Invalid AudioClip cache item : {0}", m_dataPath);
            if (m_isLoading && !async) ULogFile.Shared.instance.LogError("Use sync Prefetch when it's already loading in async way: {0}", m_dataPath);
        }
        else if (_loader != null && !m_errorFile)
        {
            LoadClip(async);
        }
        return m_clip;
    }

    /// <summary>Lets go of the clip, and of the entry in the cache if it is this one's.</summary>
    public HSndErr Unload()
    {
        if (m_dataPath.Length > 0 && _audioCache != null && _audioCache.TryGetValue(m_dataPath, out UniSoundBuffer? cached, false) && cached == this)
            _audioCache.Remove(m_dataPath);
        ForgetClip();
        (m_isLoading, m_errorFile, m_isPlaceholder) = (false, false, true);
        return HSndErr.OK;
    }

    public HSndErr Release()
    {
        Unload();
        m_type = SoundSourceType.UnDefine;
        return HSndErr.OK;
    }

    /// <summary>Gives the records back. The cache calls it for what it drops.</summary>
    internal void ForgetClip()
    {
        if (!m_asset.IsNull()) _unloader?.Invoke(ref m_asset, ref m_lipSyncAsset);
        m_clip = null;
    }

    internal DataCacheCollectableFlag IsCollectable() =>
        m_clip != null && (m_refCount > 0 || m_isLoading) ? DataCacheCollectableFlag.No | DataCacheCollectableFlag.Touching : DataCacheCollectableFlag.Yes;

    void LoadClip(bool async)
    {
        bool isPlaceholder = async;
        m_isLoading = true;
        HandleRef<AssetObject> asset, lipSync;
        try
        {
            asset = _loader!(m_dataPath, m_type, ref isPlaceholder, out lipSync, Finish);
        }
        catch
        {
            m_isLoading = false;
            throw;
        }
        // Some loaders call back before they return.
        if (!m_isLoading) return;
        Take(asset, lipSync);
        m_isPlaceholder = isPlaceholder || m_clip == null || m_clip == UniSoundSystem.emptyAudioClip;
        if (!isPlaceholder) (m_isLoading, m_errorFile) = (false, m_isPlaceholder);
        m_clip ??= UniSoundSystem.emptyAudioClip;
        _audioCache?.Set(m_dataPath, this);
    }

    void Finish(HandleRef<AssetObject> asset, HandleRef<AssetObject> lipSync)
    {
        bool isWanted = m_isLoading;
        if (isWanted && asset.refvalue?.obj is AudioClip { loadState: not AudioLoadState.Failed } clip && clip != UniSoundSystem.emptyAudioClip)
        {
            if (clip.loadState == AudioLoadState.Unloaded) clip.LoadData();
            Take(asset, lipSync);
            (m_isPlaceholder, m_isLoading) = (false, false);
            _audioCache?.Set(m_dataPath, this);
            return;
        }
        _unloader?.Invoke(ref asset, ref lipSync);
        if (isWanted) Fail();
    }

    void Take(HandleRef<AssetObject> asset, HandleRef<AssetObject> lipSync)
    {
        if (!m_asset.IsNull()) _unloader?.Invoke(ref m_asset, ref m_lipSyncAsset);
        (m_asset, m_lipSyncAsset) = (asset, lipSync);
        m_clip = asset.refvalue?.obj as AudioClip;
        m_asset.refvalue?.SetOwner(AssetObject.Owner.Scope_AudioManager, this);
        m_lipSyncAsset.refvalue?.SetOwner(AssetObject.Owner.Scope_AudioManager, this);
    }

    /// <summary>Silent from now on; no further load is tried until somebody unloads it.</summary>
    void Fail()
    {
        if (!m_asset.IsNull()) _unloader?.Invoke(ref m_asset, ref m_lipSyncAsset);
        (m_clip, m_isPlaceholder, m_errorFile, m_isLoading) = (UniSoundSystem.emptyAudioClip, true, true, false);
    }
}
