using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Core.Internal;

namespace Morvek.Pylonix;

/// <summary>A bundle that is loading or loaded, and who needs it.</summary>
public sealed class AssetBundleItem : BaseLoadReq, IPropertyTable
{
    public enum Status { Invalid, Loading, Ready, Loaded, Error }

    /// <summary>
    /// What <see cref="AssetBundleManager._ExtraCheckBundleIsCollectable"/> can answer, as a negative number; 0 keeps the bundle, a number above closes it.
    /// </summary>
    [Flags]
    public enum CollectOP { None = 0, KeepAlive = 1, Touch = 2, Weak = 4, Skip = 8 }

    /// <summary>Why the game is asked: a sweep has found the bundle, or others need its room.</summary>
    const int Sweeping = 1, MakingRoom = 0;

    /// <summary>The node in the queue of loading bundles.</summary>
    internal readonly LinkedListNode<AssetBundleItem> node;
    /// <summary>The number of references by holder, for reports; only kept while the console log is on.</summary>
    Dictionary<object, int>? _refCues;
    int _pinned;
    /// <summary>How many sweeps have spared the bundle since its last reference was taken.</summary>
    int _gcSkip;

    internal AssetBundleItem(AssetBundleManifest.BundleInfo bundleInfo, string entryAssetPath, EnginePriority priority)
    {
        (node, this.bundleInfo, this.entryAssetPath) = (new LinkedListNode<AssetBundleItem>(this), bundleInfo, entryAssetPath);
        Begin(priority);
    }

    public AssetBundleManifest.BundleInfo bundleInfo { get; }
    /// <summary>The asset that first needed the bundle.</summary>
    public string entryAssetPath { get; }
    internal AssetBundleCache.ABLoader? loader { get; set; }
    public int refCount { get; private set; }
    /// <summary>Loads that left no reference behind: closing the bundle must not take their assets.</summary>
    public int weakRefCount { get; private set; }
    public bool isPinned => _pinned > 0;
    /// <summary>Whether the copy on the device was damaged and has been made again.</summary>
    internal bool isMended { get; set; }
    /// <summary>Only once: a copy that is damaged again comes from a damaged file.</summary>
    internal bool canBeMended => !isMended && loader is { hasDamagedCopy: true };
    /// <summary>Whether the current opening is a second attempt.</summary>
    internal bool isReopened { get; set; }
    /// <summary>Whether to open the bundle once more: its copy was damaged, or its file has come while the opening failed for want of it.</summary>
    internal bool canBeReopened => canBeMended || !isReopened && loader is { hasMissedFile: true } missed && Glue.IsFile(missed.srcFilePath);

    public AssetBundle? tryAssetBundle => loader?.tryAssetBundle;
    /// <summary>The bundle, opened at once if need be.</summary>
    public AssetBundle? assetBundle => loader?.assetBundle;
    public string error => loader?.error ?? "";
    public bool isDone => loader?.isDone ?? false;
    public bool isLoading => loader == null || tryAssetBundle == null && error.Length == 0;

    public Status status =>
        loader == null ? Status.Loading : tryAssetBundle != null ? Status.Loaded : error.Length > 0 ? Status.Error
        : loader.isDone ? Status.Ready : Status.Loading;

    /// <summary>No sweep closes a bundle with references. Gives the number before.</summary>
    /// <param name="cue">Who takes the reference: the path of an asset.</param>
    public int inc_ref(object? cue)
    {
        _gcSkip = 0;
        if (cue == null || !UDebug.enabled) return refCount++;
        _refCues ??= [];
        _refCues[cue] = _refCues.GetValueOrDefault(cue) + 1;
        return refCount++;
    }

    /// <summary>A reference that was never taken is refused, since another holder would lose its own.</summary>
    public int dec_ref(object? cue)
    {
        int before = refCount;
        if (refCount > 0) refCount--;
        else UDebug.Ensure(false, $"ABM: dec_ref: __ref > 0, hint: '{cue ?? bundleInfo.id}'");
        if (cue == null || _refCues == null || !_refCues.TryGetValue(cue, out int count)) return before;
        if (count > 1) _refCues[cue] = count - 1;
        else _refCues.Remove(cue);
        return before;
    }

    public int inc_weakref() => weakRefCount++;
    /// <summary>No sweep closes a pinned bundle. Gives the number of pins before.</summary>
    public int pin() => _pinned++;
    public int unpin() => _pinned > 0 ? _pinned-- : 0;
    internal void unpinAll() => _pinned = 0;

    /// <summary>Closes the bundle; the item can get another loader. Objects in use stay loaded.</summary>
    internal void Release()
    {
        if (loader == null) return;
        loader.MarkWeakRef(weakRefCount > 0 || refCount > 0);
        loader = AssetBundleCache.ABLoader.Free(loader);
    }

    /// <summary>Ends the item for good: handles to it become invalid.</summary>
    internal void Retire()
    {
        Release();
        End();
    }

    public EngineObject? LoadAsset(string name, Type? type) =>
        AssetBundleManager._LoadAssetProxy is { } proxy ? proxy(tryAssetBundle, name, type) : tryAssetBundle!.LoadAsset(name, type);

    public AssetBundleRequest? LoadAssetAsync(string name, Type? type) =>
        AssetBundleManager._LoadAssetAsyncProxy is { } proxy ? proxy(tryAssetBundle, name, type) : tryAssetBundle!.LoadAssetAsync(name, type);

    public EngineObject[]? LoadAssetWithSubAssets(string name, Type? type) =>
        AssetBundleManager._LoadAssetWithSubAssetsProxy is { } proxy ? proxy(tryAssetBundle, name, type) : tryAssetBundle!.LoadAssetWithSubAssets(name, type);

    public AssetBundleRequest? LoadAssetWithSubAssetsAsync(string name, Type? type) =>
        AssetBundleManager._LoadAssetWithSubAssetsAsyncProxy is { } proxy
            ? proxy(tryAssetBundle, name, type)
            : tryAssetBundle!.LoadAssetWithSubAssetsAsync(name, type);

    public SValue GetProperty(string name) => name switch
    {
        "ref" => SValue.Ctor(refCount),
        "weakref" => SValue.Ctor(weakRefCount),
        "error" => SValue.Ctor(error),
        "isDone" => SValue.Ctor(isDone),
        "isPinned" => SValue.Ctor(isPinned),
        "assetBundle" or "tryAssetBundle" => SValue.Ctor(tryAssetBundle != null),
        _ => default,
    };

    /// <param name="item">Null for a bundle that nobody loaded.</param>
    internal static JsonNode ToJSON(AssetBundleItem? item, AssetBundleManifest.BundleInfo info)
    {
        JsonNode json = JsonNode.NewObject();
        json.Add("info", info.ToJSON());
        if (item == null) return json;
        json.Add("isDone", item.isDone);
        json.Add("loader", item.loader?.ToJSON());
        json.Add("ref", item.refCount);
        if (item._gcSkip > 0) json.Add("extraCollectable", item._gcSkip);
        json.Add("weakref", item.weakRefCount);
        if (item.isPinned) json.Add("pinned", item._pinned);
        if (item.error.Length > 0) json.Add("error", item.error);
        return json;
    }

    /// <summary>Writes the state of the bundle into a dataset, for records that keep it.</summary>
    public void Snapshot(Dataset values)
    {
        if (tryAssetBundle is { } bundle) values.Set("assetBundle", bundle.instanceId);
        values.Set("ref", refCount);
        values.Set("weakref", weakRefCount);
        if (isPinned) values.Set("isPinned", true);
        if (!isDone) values.Set("isDone", false);
        if (error.Length > 0) values.Set("error", error);
        loader?.Snapshot(values);
    }

    /// <summary>A line for people: the bundle, its state, and who holds it.</summary>
    public override string ToString()
    {
        string holders = string.Join(", ", (_refCues ?? []).Select(static cue => cue.Value > 1 ? $"{cue.Key} ({cue.Value})" : $"{cue.Key}"));
        string text = $"{bundleInfo.nameId}: {status}, ref = {refCount}, weakref = {weakRefCount}{(isPinned ? ", pinned" : "")}";
        return holders.Length > 0 ? $"{text}, held for {holders}" : text;
    }

    // Whether a bundle that nobody holds can be closed. The game may know more of it, and is asked.

    /// <summary>Whether a sweep has to leave the bundle. A failed one stays too while somebody holds it: its references must find it.</summary>
    internal static bool CheckAlive(DataCache<ulong, AssetBundleItem>.DataCacheItem record, out bool isTouched)
    {
        AssetBundleItem item = record.value;
        isTouched = false;
        if (item.refCount > 0 || item.isPinned) return true;
        if (item.tryAssetBundle == null) return false;
        if (item.bundleInfo.immortal) return true;
        int verdict = item.Ask(record, -item._gcSkip, Sweeping);
        if (verdict > 0) item._gcSkip = 0;
        if (verdict >= 0) return verdict == 0;
        var operations = (CollectOP)(-verdict);
        isTouched = (operations & CollectOP.Touch) != 0;
        if ((operations & CollectOP.Weak) != 0) item.weakRefCount++;
        if ((operations & CollectOP.Skip) != 0) item._gcSkip++;
        return (operations & CollectOP.KeepAlive) != 0;
    }

    /// <summary>Whether the bundle can go when the cache is made smaller.</summary>
    internal static bool CheckRemoveable(DataCache<ulong, AssetBundleItem>.DataCacheItem record)
    {
        AssetBundleItem item = record.value;
        if (item.refCount > 0 || item.isPinned) return false;
        return item.tryAssetBundle == null || !item.bundleInfo.immortal && item.Ask(record, 0, MakingRoom) > 0;
    }

    int Ask(DataCache<ulong, AssetBundleItem>.DataCacheItem record, int weight, int mode)
    {
        const int CanGo = 1;
        if (AssetBundleManager._ExtraCheckBundleIsCollectable is not { } check) return CanGo;
        try
        {
            return check(new DataCacheItem<AssetBundleManifest.BundleInfo, IPropertyTable>
            {
                key = bundleInfo, value = this, lastTouchedTime = record.lastTouchedTime, livedTime = record.livedTime, generation = record.generation,
                immortalCount = record.immortalCount, discarded = record.discarded, refCount = weakRefCount, collectableWeight = weight,
            }, mode);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return CanGo;
        }
    }
}
