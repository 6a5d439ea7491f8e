using System;
using System.Collections.Generic;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Pylonix;

/// <summary>
/// Loads each asset once for all who want the same of it, and unloads those that were not used for a while. Main thread.
/// </summary>
public sealed class AssetCache : BaseAssetCache
{
    const int SweepIntervalFrames = 60;

    DataCache<string, AssetItem>? _gcCache;
    HandleRef<Dataset.Value> _gcCacheRef;

    public override int Count => _gcCache?.Count ?? 0;

    public override void Initialize()
    {
        if (_gcCache != null) return;
        _gcCache = new DataCache<string, AssetItem>(
            sweeper: new GcFramebasedSweepingStrategy(SweepIntervalFrames), gen: new GcFramebasedGenerationStrategy(), valueReleaser: AssetItem.Delete,
            collectableFunc: AssetItem.Collectable);
        _gcCacheRef = Veakref.Alloc(_gcCache);
    }

    public override void Uninitialize()
    {
        Clear();
        Veakref.Delete(ref _gcCacheRef);
        _gcCache = null;
    }

    public override void Clear() => _gcCache?.Clear();
    public override void Sweep(bool force) => _gcCache?.Sweep(force ? DataCacheSweepLevel.ForceCollect : DataCacheSweepLevel.Default);
    /// <param name="assetPath">Or the <see cref="IAssetHandle.managerKey"/> of what one user holds.</param>
    public override bool SetImmortal(string assetPath, bool enable) =>
        _gcCache != null && (enable ? _gcCache.IncreaseImmortalCount(AnyKeyOf(assetPath)) : _gcCache.DecreaseImmortalCount(AnyKeyOf(assetPath)));

    public override HandleRef<IAssetHandle> Load(string assetPath, Type? type, AssetTag tag, AssetLoadFlag flags)
    {
        string key = KeyOf(assetPath, type, flags);
        AssetItem? item = Find(key);
        if (item != null && !Suits(item, type, "Load")) return default;
        if (item != null && !item.asset.IsNull()) return AssetHandle.New(item, AssetHandle.GenId(), tag);
        HandleRef<AssetObject> asset = m_loadFunc!(assetPath, type, flags);
        item = Find(key) ?? Add(key, assetPath, type, tag);
        // The handle is made first, so that the asset is in use while the callbacks of other users run.
        HandleRef<IAssetHandle> handle = AssetHandle.New(item, AssetHandle.GenId(), tag);
        // What cannot be had at once may still come for those who wait; then this handle has it too.
        if (!asset.IsNull() || !item.isLoading) item.Finish(asset);
        return handle;
    }

    /// <param name="done">Comes in a later frame, also for an asset that is there already.</param>
    public override HandleRef<IAssetHandle> LoadAsync(
        string assetPath, Action<uint, HandleRef<AssetObject>, object?>? done, object? context, Type? type, AssetTag tag, AssetLoadFlag flags,
        EnginePriority? priority = null)
    {
        uint id = AssetHandle.GenId();
        string key = KeyOf(assetPath, type, flags);
        AssetItem? item = Find(key);
        if (item != null && !Suits(item, type, "LoadAsync")) return default;
        if (item is null or { needsLoad: true } && (item = Begin(item, key, assetPath, context, type, tag, flags, priority)) == null) return default;
        item.Wait(id, done, context);
        HandleRef<IAssetHandle> handle = AssetHandle.New(item, id, tag);
        if (item.ready) AnswerLater(item);
        return handle;
    }

    public override int GetAllCollectableAssets(List<DataCacheItem<string, HandleRef<AssetObject>>> list)
    {
        if (_gcCache == null) return 0;
        int before = list.Count;
        _gcCache.ForEachItem((list, strategy: _gcCache.GetGCGenerationStrategy()), static (call, item) =>
        {
            if ((AssetItem.Collectable(item.value) & DataCacheCollectableFlag.Yes) == 0 || item.value.asset.IsNull()) return true;
            call.list.Add(new DataCacheItem<string, HandleRef<AssetObject>>
            {
                key = item.value.key, value = item.value.asset, lastTouchedTime = item.lastTouchedTime, livedTime = item.livedTime,
                generation = item.generation, immortalCount = item.immortalCount,
                collectableWeight = call.strategy.CollectableWeight(item.generation, item.livedTime),
            });
            return true;
        });
        return list.Count - before;
    }

    public override bool Remove(string key) =>
        _gcCache != null && _gcCache.TryGetValue(key, out AssetItem? item, sweep: false) && (AssetItem.Collectable(item) & DataCacheCollectableFlag.Yes) != 0
            && _gcCache.Remove(key);

    public override int DiscardAll()
    {
        if (_gcCache == null) return 0;
        List<DataCache<string, AssetItem>.Item> current = [];
        _gcCache.ForEachItem(current, static (current, item) =>
        {
            if (!item.value.owner.IsNull()) current.Add(item);
            return true;
        });
        foreach (DataCache<string, AssetItem>.Item item in current)
        {
            item.value.Discard();
            _gcCache.Remove(item.key, doRelease: false);
            item.Discard();
            // The key is unique, since the path can be loaded and discarded again while this asset is still in use.
            _gcCache.Add($"[discarded] {item.value.GetRefID().Value} {item.value.key}", item);
        }
        if (current.Count > 0) _gcCacheRef = Veakref.Realloc(ref _gcCacheRef);
        return current.Count;
    }

    /// <summary>
    /// What a request gets does not depend on the path alone: a picture holds sprites too, with their names or without, and the language of the moment
    /// has files of its own. The path itself stands for the asset as a whole.
    /// </summary>
    static string KeyOf(string assetPath, Type? type, AssetLoadFlag flags)
    {
        string? variant = assetPath.StartsWith(AssetLoader.AssetsRoot, StringComparison.Ordinal) ? null : AssetLoader.currentVariant;
        string? part = AssetPaths.IsUsualType(assetPath, type) ? null : type!.FullName;
        bool withParts = (flags & AssetLoadFlag.LoadAssetWithSubAssets) != 0;
        return string.IsNullOrEmpty(variant) && part == null && !withParts ? assetPath : $"{assetPath} [{variant}:{part}{(withParts ? ":all" : "")}]";
    }

    /// <summary>Who has loaded only a part of an asset may name it by its path too.</summary>
    string AnyKeyOf(string assetPath)
    {
        if (_gcCache!.TryGetValueInfo(assetPath, out _)) return assetPath;
        string key = assetPath;
        _gcCache.ForEachValue(item =>
        {
            if (item.assetPath == assetPath && !item.owner.IsNull()) key = item.key;
            return true;
        });
        return key;
    }

    AssetItem? Find(string key) => _gcCache!.Get(key, sweep: false);

    AssetItem Add(string key, string assetPath, Type? type, AssetTag tag)
    {
        AssetItem item = AssetItem.New(key, assetPath, type, tag, _gcCacheRef);
        _gcCache!.Add(key, item);
        return item;
    }

    /// <summary>Null when no load could begin.</summary>
    AssetItem? Begin(
        AssetItem? item, string key, string assetPath, object? context, Type? type, AssetTag tag, AssetLoadFlag flags, EnginePriority? priority)
    {
        bool isNew = item == null;
        item ??= Add(key, assetPath, type, tag);
        item.BeginLoad(default);
        HandleRef<AssetItem> target = item;
        ID64 load = default;
        load = m_loadAsyncFunc!(assetPath, (asset, _) => target.refvalue?.Finish(asset), context, type, flags, EnginePriority.GetCurrent(priority));
        if (load != ID64.Zero || item.ready)
        {
            if (!item.ready) item.BeginLoad(load);
            return item;
        }
        if (isNew) _gcCache!.Remove(key);
        return null;
    }

    /// <summary>Calls the callback in a later frame, and keeps the item until then.</summary>
    static void AnswerLater(AssetItem item)
    {
        item.AddRef();
        DeferredActionQueue.PostSmoothAction(static item =>
        {
            item.refvalue?.Answer();
            item.refvalue?.Release();
        }, (HandleRef<AssetItem>)item, 0, DeferredActionQueue.DefaultSmoothTime, DeferredActionQueue.UpdateType.LateUpdate);
    }

    /// <summary>False when the item has an asset of another type, or waits for one. After a load without a result the next one decides on the type.</summary>
    static bool Suits(AssetItem item, Type? type, string operation)
    {
        if (item.needsLoad) item.loadType = type;
        if (type == null || item.loadType == null || item.loadType.IsAssignableFrom(type)) return true;
        if (item.asset.refvalue is { } known ? type.IsInstanceOfType(known.obj) : type.IsAssignableFrom(item.loadType)) return true;
        ULogFile.Shared.instance.LogError("{0} asset with error type: {1}, asset type : {2}", operation, type.Name, item.asset.refvalue?.type?.Name ?? "");
        return false;
    }
}
