/*
 * Passes the game's asset requests on to one BaseAssetCache. OnInitialize picks that cache, from
 * ImpCtorHookFunc or by looking up a type by name, and then connects it to AssetLoader. Until then
 * the plain cache answers, which has no loader yet and gives empty handles. Callers own the
 * handles they get and dispose them; only PreloadEx does so itself.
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

    BaseAssetCache _cache = new();

    /// <summary>
    /// OnInitialize may put another object here, so a reference taken before it can be out of date.
    /// </summary>
    public BaseAssetCache cache => _cache;
    public int cacheSize => _cache.Count;

    public HandleRef<IAssetHandle> Load(string assetPath, Type? type = null, AssetTag tag = AssetTag.None, AssetLoadFlag flags = AssetLoadFlag.None) =>
        _cache.Load(assetPath, type, tag, flags);

    public HandleRef<IAssetHandle> LoadAsync(
        string assetPath, Action<uint, HandleRef<AssetObject>, object?>? done, object? context = null, Type? type = null, AssetTag tag = AssetTag.None,
        AssetLoadFlag flags = AssetLoadFlag.None, EnginePriority? priority = null) => _cache.LoadAsync(assetPath, done, context, type, tag, flags, priority);

    /// <summary>
    /// Asks the loader's function whichever cache is in use, since BaseAssetCache does not let this
    /// be overridden. False while no loader is set.
    /// </summary>
    public bool Exists(string filePath, Type? type) => _cache.Exists(filePath, type);
    public bool SetImmortal(string assetPath, bool enable) => _cache.SetImmortal(assetPath, enable);
    public void Sweep(bool force) => _cache.Sweep(force);
    /// <summary>Once a frame.</summary>
    public void Update() => _cache.Sweep(false);
    public void Clear() => _cache.Clear();
    public void Dump() => _cache.Dump();
    public int GetAllCollectableAssets(List<DataCacheItem<string, HandleRef<AssetObject>>> list) => _cache.GetAllCollectableAssets(list);
    public bool Remove(string key) => _cache.Remove(key);
    public int DiscardAll() => _cache.DiscardAll();

    /// <summary>Loads an asset ahead; true when that has begun.</summary>
    /// <param name="immortal">Keeps the asset in the cache; otherwise it is removed after a while, like any unused asset.</param>
    public bool Preload(string assetPath, bool immortal) => PreloadEx(assetPath, immortal, AssetTag.None, AssetLoadFlag.None);

    public bool PreloadEx(string assetPath, bool immortal, AssetTag tag, AssetLoadFlag flags)
    {
        // Declared ahead of the call because the callback captures the variable, not its value,
        // and so sees the handle that LoadAsync returns.
        HandleRef<IAssetHandle> handle = default;
        handle = _cache.LoadAsync(assetPath, (_, asset, _) =>
        {
            // Marked while the handle still holds the asset; after Dispose the cache could count
            // it as unused. A failed load arrives as an empty asset and is not marked.
            if (immortal && !asset.IsNull()) _cache.SetImmortal(assetPath, true);
            handle.refvalue?.Dispose();
        }, null, null, tag, flags);
        return !handle.IsNull();
    }

    protected override void OnInitialize()
    {
        try
        {
            // A hook that was set beforehand wins, and the type is then not looked up. If there is
            // neither, the hook stays null and the present cache is kept.
            ImpCtorHookFunc ??=
                Utils.FindType("Morvek.Pylonix.AssetCache", "Morvek_Pylonix") is { } type ? () => Activator.CreateInstance(type) as BaseAssetCache : null;
            _cache = ImpCtorHookFunc?.Invoke() ?? _cache;
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
        ULogFile.Shared.instance.Log("AssetManager.Initialize: '{0}'.", _cache.GetType().Name);
        _cache.Initialize();
        // Comes after the choice, because each cache object stores its own loader functions.
        _cache.SetLoader(AssetLoader.Load, AssetLoader.LoadAsync, static (path, type) => AssetLoader.Exists(path, type));
    }

    protected override void OnUninitialize()
    {
        _cache.Uninitialize();
        ULogFile.Shared.instance.Log("AssetManager.Uninitialize");
    }
}
