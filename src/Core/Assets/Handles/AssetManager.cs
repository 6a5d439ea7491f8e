/*
 * Gives the game a single entry to its assets and leaves storing, ageing and loading to the
 * BaseAssetCache in m_cache. Initialization replaces the plain cache if the hook or the type
 * lookup yields another, then calls Initialize and SetLoader on the result. Most members only
 * forward, so what they do depends on that cache: the plain one counts nothing, removes nothing
 * and loads anew each time. Preload is the exception, with a callback that releases its own
 * handle.
 */
using System;
using System.Collections.Generic;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>The cache of assets that the game uses: that of the bundle library, or else one that keeps nothing.</summary>
public sealed class AssetManager : Singleton<AssetManager>
{
    /// <summary>Makes the cache.</summary>
    public static Func<BaseAssetCache?>? ImpCtorHookFunc;

    /// <summary>
    /// Never null, so calls before OnInitialize work: the plain cache without a loader returns
    /// empty handles.
    /// </summary>
    BaseAssetCache m_cache = new();

    public BaseAssetCache cache => m_cache;
    public int cacheSize => m_cache.Count;

    public HandleRef<IAssetHandle> Load(string assetPath, Type? type = null, AssetTag tag = AssetTag.None, AssetLoadFlag flags = AssetLoadFlag.None) => m_cache.Load(assetPath, type, tag, flags);

    public HandleRef<IAssetHandle> LoadAsync(
        string assetPath, Action<uint, HandleRef<AssetObject>, object?>? done, object? context = null, Type? type = null, AssetTag tag = AssetTag.None,
        AssetLoadFlag flags = AssetLoadFlag.None, EnginePriority? priority = null) => m_cache.LoadAsync(assetPath, done, context, type, tag, flags, priority);

    public bool Exists(string filePath, Type? type) => m_cache.Exists(filePath, type);
    public bool SetImmortal(string assetPath, bool enable) => m_cache.SetImmortal(assetPath, enable);
    public void Sweep(bool force) => m_cache.Sweep(force);
    /// <summary>Once a frame.</summary>
    public void Update() => m_cache.Sweep(false);
    public void Clear() => m_cache.Clear();
    public void Dump() => m_cache.Dump();
    /// <summary>
    /// The plain cache returns 0 and leaves the list as it was.
    /// </summary>
    public int GetAllCollectableAssets(List<DataCacheItem<string, HandleRef<AssetObject>>> list) => m_cache.GetAllCollectableAssets(list);
    public bool Remove(string key) => m_cache.Remove(key);
    public int DiscardAll() => m_cache.DiscardAll();

    /// <summary>Loads an asset ahead; true when that has begun.</summary>
    /// <param name="immortal">Keeps it in the cache; else it ages there like one that nobody uses.</param>
    public bool Preload(string assetPath, bool immortal, AssetTag tag = AssetTag.None, AssetLoadFlag flags = AssetLoadFlag.None)
    {
        // The callback needs this variable to exist before LoadAsync is called, and reads it only
        // when it runs, by which time it holds the returned handle.
        HandleRef<IAssetHandle> handle = default;
        handle = m_cache.LoadAsync(assetPath, (_, asset, _) =>
        {
            // Must precede Dispose, so that the asset passes from being held by the handle to
            // being immortal without a gap.
            if (immortal && !asset.IsNull()) m_cache.SetImmortal(assetPath, true);
            handle.refvalue?.Dispose();
        }, null, null, tag, flags);
        // Tells only that a request was made: an empty handle comes back, for example, when the
        // plain cache has no loader. A load that fails later still counts as true here.
        return !handle.IsNull();
    }

    protected override void OnInitialize()
    {
        try
        {
            ImpCtorHookFunc ??= Utils.FindType("Morvek.Pylonix.AssetCache", "Morvek_Pylonix") is { } type ? () => Activator.CreateInstance(type) as BaseAssetCache : null;
            // A hook that returns null keeps the present cache. So does one that throws, as the
            // assignment is then never reached; the failure is logged and start-up goes on.
            m_cache = ImpCtorHookFunc?.Invoke() ?? m_cache;
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
        ULogFile.Shared.instance.Log("AssetManager.Initialize: '{0}'.", m_cache.GetType().Name);
        m_cache.Initialize();
        m_cache.SetLoader(AssetLoader.Load, AssetLoader.LoadAsync, static (path, type) => AssetLoader.Exists(path, type));
    }

    protected override void OnUninitialize()
    {
        m_cache.Uninitialize();
        ULogFile.Shared.instance.Log("AssetManager.Uninitialize");
    }
}
