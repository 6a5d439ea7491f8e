using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Pylonix;

/// <summary>An asset of the cache: one record for all who hold it. Pooled.</summary>
sealed class AssetItem : IRefable
{
    static ID64Generator s_idGen = new();
    /// <summary>
    /// The number of items with records of one file. A picture and its sprites share their memory: it is freed with the last of these records.
    /// </summary>
    static readonly Dictionary<string, int> s_recordCounts = new(NTStringComparer.sharedInstance_ignoreCase);

    readonly List<CallbackInfo> _waiting = [];
    ID64 _id;
    HandleRef<AssetObject> _asset;
    string? _countedPath;
    /// <summary>The load that is under way.</summary>
    ID64 _load;

    readonly record struct CallbackInfo(uint id, Action<uint, HandleRef<AssetObject>, object?>? done, object? context);

    static AssetItem()
    {
        SimplePool<AssetItem>.CreateInstance = static () => new AssetItem();
        SimplePool<AssetItem>.DtorFunc = static item => item.Retire();
    }

    /// <summary>Under which the cache has the item.</summary>
    internal string key { get; private set; } = "";
    internal string assetPath { get; private set; } = "";
    internal Type? loadType { get; set; }
    internal ImageInfo? imageSize { get; private set; }
    /// <summary>Identifies the cache's generation of assets; invalid once all of them were discarded.</summary>
    internal HandleRef<Dataset.Value> owner { get; private set; }
    /// <summary>Those of all who have asked. A picture that was preloaded is known as one only later.</summary>
    internal AssetTag tag
    {
        get;
        set
        {
            if ((value & ~field & AssetTag.Image2d) != 0) imageSize = ImageInfo.GetImageInfo(assetPath);
            field = value;
        }
    }
    /// <summary>The number of handles and of pending callbacks.</summary>
    internal int users { get; private set; }
    /// <summary>Whether a load has ended, successfully or not.</summary>
    internal bool ready { get; private set; }
    /// <summary>False once all loading was stopped.</summary>
    internal bool isLoading => _load != ID64.Zero && !ready && !AssetLoader.IsAsyncLoadingFinish(_load);
    /// <summary>Whether the next request begins a new load: the last one has failed or was stopped.</summary>
    internal bool needsLoad => _asset.IsNull() && !isLoading;
    internal HandleRef<AssetObject> asset => _asset;

    public ID64 GetRefID() => _id;

    internal static AssetItem New(string key, string assetPath, Type? type, AssetTag tag, HandleRef<Dataset.Value> owner)
    {
        AssetItem item = SimplePool<AssetItem>.sharedInstance.Allocate();
        (item._id, item.key, item.assetPath, item.loadType, item.owner) = (s_idGen.GenerateUUID(), key, assetPath, type, owner);
        item.tag = tag;
        return item;
    }

    internal static void Delete(AssetItem? item) => SimplePool<AssetItem>.sharedInstance.Free(ref item);

    internal void AddRef() => users++;

    /// <summary>Cancels the load when nobody waits for it any more.</summary>
    internal void Release()
    {
        users = Math.Max(0, users - 1);
        if (users == 0) Cancel();
        Touch();
    }

    internal bool Touch() => owner.refvalue?.Get<DataCache<string, AssetItem>>() is { } cache && cache.Get(key, sweep: false) != null;

    internal void BeginLoad(ID64 load) => (_load, ready) = (load, false);

    internal void Wait(uint id, Action<uint, HandleRef<AssetObject>, object?>? done, object? context)
    {
        if (done != null) _waiting.Add(new CallbackInfo(id, done, context));
    }

    internal void StopWaiting(uint id)
    {
        for (int i = _waiting.Count - 1; i >= 0; i--)
        {
            if (_waiting[i].id == id) _waiting.RemoveAt(i);
        }
    }

    /// <summary>Also ends a load of the same asset that is under way: its callers get this record.</summary>
    internal void Finish(HandleRef<AssetObject> asset)
    {
        Cancel();
        (_asset, ready) = (asset, true);
        if (asset.refvalue is { } record)
        {
            record.managerKey = key;
            record.SetOwner(AssetObject.Owner.Scope_AssetCache, this);
            Count(record.loadPath);
        }
        Answer();
    }

    /// <summary>
    /// Calls the callbacks that wait now, until one of them frees the item, which can stand for another asset then, or asks again for what could not be
    /// loaded: the others wait for that load too.
    /// </summary>
    internal void Answer()
    {
        ID64 own = _id;
        uint end = AssetHandle.GenId();
        // What the others load then is no part of the synchronous load that has brought the asset.
        using var variant = new AssetLoader.VariantGuard("");
        while (_waiting.Count > 0 && _waiting[0].id < end && _id == own && ready)
        {
            CallbackInfo next = _waiting[0];
            _waiting.RemoveAt(0);
            try
            {
                next.done!(next.id, _asset, next.context);
            }
            catch (Exception failure)
            {
                ULogFile.Shared.instance.LogException(failure);
            }
        }
    }

    /// <summary>The asset's objects stay in memory when the record is deleted.</summary>
    internal void Discard() => _asset.refvalue?.Discard();

    /// <summary>A failed item can be removed although it has users, but not before all have heard of it.</summary>
    internal static DataCacheCollectableFlag Collectable(AssetItem item) =>
        item.users > 0 && (item.isLoading || !item._asset.IsNull() || item.ready && item._waiting.Count > 0)
            ? DataCacheCollectableFlag.No | DataCacheCollectableFlag.Touching
            : DataCacheCollectableFlag.Yes;

    void Cancel()
    {
        if (_load != ID64.Zero) AssetLoader.CancelAsyncLoading(ref _load);
        _load = default;
    }

    void Retire()
    {
        Cancel();
        if (tag == AssetTag.Image2dMaterial && _asset.refvalue?.obj is Material material) FreePictures(material);
        if (EndShare()) Discard();
        if (!_asset.IsNull()) AssetObject.Delete(ref _asset);
        _waiting.Clear();
        (_id, _asset, ready, users) = (default, default, false, 0);
        (key, assetPath, loadType, imageSize, owner, tag) = ("", "", null, null, default, AssetTag.None);
    }

    void Count(string path)
    {
        if (_countedPath != null) return;
        _countedPath = path;
        s_recordCounts[path] = s_recordCounts.GetValueOrDefault(path) + 1;
    }

    /// <summary>Ends the item's own share. True when others are left.</summary>
    bool EndShare()
    {
        if (_countedPath == null) return false;
        int left = s_recordCounts[_countedPath] - 1;
        if (left > 0) s_recordCounts[_countedPath] = left;
        else s_recordCounts.Remove(_countedPath);
        _countedPath = null;
        return left > 0;
    }

    /// <summary>Frees the textures that were loaded together with the material.</summary>
    static void FreePictures(Material material)
    {
        foreach (int property in (ReadOnlySpan<int>)[ShaderCache.PropId_MainTex, ShaderCache.PropId_MainAlphaTex])
        {
            if (material.HasProperty(property) && material.GetTexture(property) is { } picture) Resources.UnloadAsset(picture);
        }
    }
}
