using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;
using Engine;
using Morvek.Base;
using Morvek.Core;
using ZUVovadar;

namespace PlumeGame;

/// <summary>
/// Loads what a place needs while its loading screen is up, a little in each frame, and holds it until the place is left. It works only while there is
/// something to do.
/// </summary>
public sealed class LevelAssetsLoader : BehaviourSingleton<LevelAssetsLoader>
{
    public const int DefaultAsyncTimeoutInSec = 15;
    const float LongestSecondsPerFrame = 2;
    const string CommonList = "Assets/Resources/ScriptableObjects/Preload/LevelCommonPreloadList.prefab";

    /// <summary>In the order in which they are loaded.</summary>
    public enum PreloadType { VFX = 0, SFX = 1, Sprite = 2, Prefab = 3, Generic = 4, WwiseBank = 5, VFXPoolSetup = 6 }

    /// <summary>Sorted so that the next item to load stands last.</summary>
    readonly List<PreloadItem> _loadQueue = [];
    /// <summary>All items that were accepted since the last <see cref="Unload"/>.</summary>
    readonly HashSet<PreloadItem> _loadItems = [];
    readonly List<(HandleRef<AssetReference> asset, int since)> _asyncLoadingQueue = [];
    readonly HeldAssets _held = new();
    readonly Action _tick;
    bool _loadQueueDirty;
    int _totalAsyncCount;

    public LevelAssetsLoader() => _tick = Tick;

    public int totalCount => _loadItems.Count;
    public bool isLoading => _loadQueue.Count > 0 || _asyncLoadingQueue.Count > 0;

    public float progress
    {
        get
        {
            float taken = totalCount < 1 ? 1 : 1 - (float)_loadQueue.Count / totalCount;
            return _asyncLoadingQueue.Count > 0 && _totalAsyncCount > 0 ? (taken + 1 - (float)_asyncLoadingQueue.Count / _totalAsyncCount) / 2 : taken;
        }
    }

    /// <summary>False for an item that was already asked for.</summary>
    /// <param name="extra">The loader's, once the answer is true.</param>
    public bool PushLoadItem(string name, PreloadType type, int instance, Dataset? extra) =>
        !string.IsNullOrEmpty(name) && Push(new PreloadItem(type, name, SpriteManager.SpriteKey.Empty, instance, extra));

    /// <summary>False for an unknown sprite.</summary>
    public bool PushLoadItem_Sprite(string atlas, string name) =>
        SpriteManager.sharedInstance?.GetSprite(name, atlas, -1) is { } key && !string.IsNullOrEmpty(key.assetPath)
            && Push(new PreloadItem(PreloadType.Sprite, name, key, 0, null));

    /// <summary>Makes the progress wait for this load, too.</summary>
    public void PushAsyncHandle(HandleRef<AssetReference> handle)
    {
        if (handle.refvalue is not { isLoading: true }) return;
        _asyncLoadingQueue.Add((handle, Now));
        _totalAsyncCount++;
        enabled = true;
    }

    /// <summary>Adds the assets that every place needs.</summary>
    public void BuildLoadingItems_Common()
    {
        HandleRef<IAssetHandle> list = AssetManager.sharedInstance!.Load(CommonList, typeof(EngineObject), AssetTag.None, AssetLoadFlag.StrongReferences);
        try
        {
            if ((list.refvalue?.asset.refvalue?.obj as GameObject)?.GetComponent<GOU_AssetPathList>() is not { Count: > 0 } paths) return;
            foreach (AssetReferencePath asset in paths.GetPathList()!)
            {
                if (asset.loaderType == LoaderType.Prefab) PushLoadItem(asset.path!, PreloadType.Prefab, 0, null);
                else if (asset.loaderType == LoaderType.VFX) PushLoadItem(asset.path!, PreloadType.VFX, 0, null);
            }
        }
        finally
        {
            list.refvalue?.Dispose();
        }
    }

    /// <summary>Releases all assets that were loaded.</summary>
    public void Unload()
    {
        enabled = false;
        _loadQueueDirty = false;
        foreach (PreloadItem item in _loadQueue) item.Free();
        _loadQueue.Clear();
        _loadItems.Clear();
        _asyncLoadingQueue.Clear();
        _totalAsyncCount = 0;
        _held.ReleaseAll();
    }

    static int Now => (int)(Utils.GetSystemTicksMS64() / 1000);

    protected override void OnInitialize() => enabled = false;

    void OnEnable() => EngineUtils.RegisterGlobalLateUpdate(_tick, 0);
    void OnDisable() => EngineUtils.UnregisterGlobalLateUpdate(_tick, 0);

    bool Push(PreloadItem item)
    {
        if (!_loadItems.Add(item)) return false;
        _loadQueue.Add(item);
        _loadQueueDirty = enabled = true;
        return true;
    }

    void Tick()
    {
        if (_loadQueueDirty) _loadQueue.Sort();
        _loadQueueDirty = false;
        LoadNext();
        ForgetFinished();
        if (isLoading) return;
        enabled = false;
        _totalAsyncCount = 0;
        if (VFXParticleSystemPool.valid) VFXParticleSystemPool.sharedInstance!.ResetStatus(WantedParticleSystems);
    }

    /// <summary>How many particle systems are to be free for the effects of a place.</summary>
    static int WantedParticleSystems => (VFXManager.valid ? VFXManager.sharedInstance!.qualityLevel : VFXQualityLevel.Low) switch
    {
        VFXQualityLevel.High => 800,
        VFXQualityLevel.Middle => 600,
        _ => 400,
    };

    /// <summary>One in each frame. Behind a loading screen, as many as a frame may take at the longest.</summary>
    void LoadNext()
    {
        float start = Time.realtimeSinceStartup;
        while (_loadQueue.Count > 0)
        {
            PreloadItem item = _loadQueue[^1];
            _loadQueue.RemoveAt(_loadQueue.Count - 1);
            try
            {
                PushAsyncHandle(_held.Load(item));
            }
            catch (Exception failure)
            {
                ULogFile.Shared.instance.LogError("[LevelAssetsLoader] '{0}' did not load: {1}", item, failure);
            }
            item.Free();
            if (!IsUrgent || Time.realtimeSinceStartup - start >= LongestSecondsPerFrame) return;
        }
    }

    static bool IsUrgent => EngineUtils.BackgroundLoadingPriority.current == ThreadPriority.High;

    void ForgetFinished()
    {
        int now = Now, timeout = IsUrgent ? 2 * DefaultAsyncTimeoutInSec : DefaultAsyncTimeoutInSec;
        for (int i = _asyncLoadingQueue.Count - 1; i >= 0; i--)
        {
            (HandleRef<AssetReference> asset, int since) = _asyncLoadingQueue[i];
            bool isLate = now - since > timeout;
            if (isLate) ULogFile.Shared.instance.Log("[LevelAssetsLoader] Async loading timeout. '{0}'", asset.refvalue?.path ?? "??");
            if (isLate || asset.refvalue is not { isLoading: true }) _asyncLoadingQueue.RemoveAtUnordered(i);
        }
    }

    /// <summary>One thing that is to be loaded.</summary>
    /// <param name="instance">A number of the caller's; 0 without one.</param>
    public readonly record struct PreloadItem(PreloadType type, string name, SpriteManager.SpriteKey sprite, int instance, Dataset? extra)
        : IComparable<PreloadItem>
    {
        public bool Equals(PreloadItem other) =>
            type == other.type && name == other.name && sprite == other.sprite && instance == other.instance && ReferenceEquals(extra, other.extra);

        public override int GetHashCode() => HashCode.Combine(type, name, instance, RuntimeHelpers.GetHashCode(extra));

        /// <summary>Sorts in reverse, as the queue is worked off from its end.</summary>
        public int CompareTo(PreloadItem other)
        {
            int order = other.type.CompareTo(type);
            if (order == 0) order = string.CompareOrdinal(name, other.name);
            if (order == 0) order = sprite.CompareTo(other.sprite);
            return order != 0 ? order : instance.CompareTo(other.instance);
        }

        public override string ToString() => $"type: {type}, name: {name}";

        internal void Free() => extra?.Dispose();
    }
}
