using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Internal;

namespace Morvek.Pylonix;

/// <summary>A bundle that is loading or loaded, and who needs it.</summary>
public sealed class AssetBundleItem : BaseLoadReq, IPropertyTable
{
    public enum Status { Invalid, Loading, Ready, Loaded, Error }

    [Flags]
    public enum CollectOP { None = 0, KeepAlive = 1, Touch = 2, Weak = 4, Skip = 8 }

    /// <summary>Its place among the bundles that are loading.</summary>
    internal readonly LinkedListNode<AssetBundleItem> node;
    int _pinned;
    /// <summary>Sweeps that left the bundle for its dependents, since somebody last took it.</summary>
    int _gcSkip;

    internal AssetBundleItem(AssetBundleManifest.BundleInfo bundleInfo, string entryAssetPath, EnginePriority priority)
    {
        (node, this.bundleInfo, this.entryAssetPath) = (new LinkedListNode<AssetBundleItem>(this), bundleInfo, entryAssetPath);
        Begin(priority);
    }

    public AssetBundleManifest.BundleInfo bundleInfo { get; }
    /// <summary>The asset that first needed the bundle.</summary>
    public string entryAssetPath { get; }
    internal ABLoader? loader { get; set; }
    public int refCount { get; private set; }
    /// <summary>Loads that left no reference behind: closing the bundle must not take their assets.</summary>
    public int weakRefCount { get; private set; }
    public bool isPinned => _pinned > 0;

    public AssetBundle? tryAssetBundle => loader?.tryAssetBundle;
    public string error => loader?.error ?? "";
    public bool isLoading => loader == null || tryAssetBundle == null && error.Length == 0;

    public Status status => loader == null ? Status.Loading : tryAssetBundle != null ? Status.Loaded : error.Length > 0 ? Status.Error : loader.isDone ? Status.Ready : Status.Loading;

    internal void inc_ref()
    {
        _gcSkip = 0;
        refCount++;
    }

    internal void dec_ref(object? cue)
    {
        if (refCount > 0) refCount--;
        else UDebug.Ensure(false, $"ABM: dec_ref: __ref > 0, hint: '{cue ?? bundleInfo.id}'");
    }

    internal void inc_weakref() => weakRefCount++;
    internal void pin() => _pinned++;
    internal void unpin() => _pinned = Math.Max(0, _pinned - 1);
    internal void unpinAll() => _pinned = 0;

    /// <summary>Closes the bundle; the item can get another loader.</summary>
    internal void Release()
    {
        if (loader == null) return;
        loader.keepsAssets = weakRefCount > 0;
        loader.Dispose();
        loader = null;
    }

    /// <summary>Whether a sweep has to leave the bundle. A failed one stays too while somebody holds it: its references must find it.</summary>
    internal static bool CheckAlive(DataCache<ulong, AssetBundleItem>.DataCacheItem record, out bool isTouched)
    {
        AssetBundleItem item = record.value;
        isTouched = false;
        if (item.refCount > 0 || item.isPinned) return true;
        if (item.tryAssetBundle == null) return false;
        if (item.bundleInfo.immortal) return true;
        int verdict = item.AskHook(record, -item._gcSkip, 1);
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
        return item.tryAssetBundle == null || !item.bundleInfo.immortal && item.AskHook(record, 0, 0) > 0;
    }

    int AskHook(DataCache<ulong, AssetBundleItem>.DataCacheItem record, int weight, int mode)
    {
        if (AssetBundleManager._ExtraCheckBundleIsCollectable is not { } hook) return 1;
        try
        {
            return hook(new DataCacheItem<AssetBundleManifest.BundleInfo, IPropertyTable>
            {
                key = bundleInfo, value = this, lastTouchedTime = record.lastTouchedTime, livedTime = record.livedTime, generation = record.generation,
                immortalCount = record.immortalCount, discarded = record.discarded, refCount = weakRefCount, collectableWeight = weight,
            }, mode);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return 1;
        }
    }

    public SValue GetProperty(string name) => name switch
    {
        "ref" => SValue.Ctor(refCount),
        "weakref" => SValue.Ctor(weakRefCount),
        "error" => SValue.Ctor(error),
        "isDone" => SValue.Ctor(loader?.isDone ?? false),
        "isPinned" => SValue.Ctor(isPinned),
        "assetBundle" or "tryAssetBundle" => SValue.Ctor(tryAssetBundle != null),
        _ => default,
    };

    public JsonNode ToJSON()
    {
        JsonNode json = JsonNode.NewObject();
        json.Add("info", bundleInfo.ToJSON());
        json.Add("status", status.ToString());
        json.Add("ref", refCount);
        json.Add("weakref", weakRefCount);
        if (isPinned) json.Add("pinned", _pinned);
        if (loader != null) json.Add("loader", loader.ToJSON());
        return json;
    }
}
