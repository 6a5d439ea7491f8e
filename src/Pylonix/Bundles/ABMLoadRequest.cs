using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Internal;

namespace Morvek.Pylonix;

/// <summary>An asset that is being loaded out of its bundle, for all who asked for the same of it meanwhile. Pooled.</summary>
sealed class ABMLoadRequest : BaseLoadReq
{
    internal enum Status { None, WaitBundle, LoadAsset, PostLoadAsset, Failed, Canceled }

    internal readonly LinkedListNode<ABMLoadRequest> node;
    internal readonly LoadCallbacks callbacks = new();
    /// <summary>The bundles that the asset needs, held since their loads began.</summary>
    internal BundleHold? hold;
    /// <summary>The engine's load of the asset.</summary>
    internal AssetBundleRequest? req;
    internal long reqBeginTimeMS;
    internal int reqBeginFrame;
    /// <summary>The version of the bundle store when the bundles were checked last.</summary>
    internal int cacheVersionCheck;
    /// <summary>Another load of the same path, which brings something else.</summary>
    internal ABMLoadRequest? next;
    internal Status status;
    internal float progress;
    HandleRef<AssetObject> _loadedAsset;
    bool _hasAsset;

    static ABMLoadRequest()
    {
        SimplePool<ABMLoadRequest>.CreateInstance = static () => new ABMLoadRequest();
        SimplePool<ABMLoadRequest>.DtorFunc = static request => request.Retire();
    }

    ABMLoadRequest() => node = new LinkedListNode<ABMLoadRequest>(this);

    internal string assetPath { get; private set; } = "";
    internal Type? type { get; private set; }
    internal AssetLoadFlag flags { get; private set; }
    internal AssetBundleManifest.BundleInfo? bundleInfo { get; set; }
    internal bool assetIsLoaded { get; private set; }
    /// <summary>Whether a callback has got the record. What was loaded for nobody may be in use elsewhere, so its memory is not freed.</summary>
    internal bool isDelivered { get; set; }
    /// <summary>Whether a callback has taken over the asset's record, or deleted it.</summary>
    internal bool isRecordTaken => _hasAsset && _loadedAsset.refvalue?.IsOwnedBy(AssetObject.Owner.Scope_AssetBundleManager, this) != true;

    /// <summary>The asset's record, which the request owns until an owner of a higher level takes it over.</summary>
    internal HandleRef<AssetObject> loadedAsset
    {
        get => _loadedAsset;
        set
        {
            (_loadedAsset, assetIsLoaded, _hasAsset) = (value, true, !value.IsNull());
            value.refvalue?.SetOwner(AssetObject.Owner.Scope_AssetBundleManager, this);
        }
    }

    internal static ABMLoadRequest New(string assetPath, Type? type, AssetLoadFlag flags, AssetBundleManifest.BundleInfo info, EnginePriority priority)
    {
        ABMLoadRequest request = SimplePool<ABMLoadRequest>.sharedInstance.Allocate();
        request.Begin(priority);
        (request.assetPath, request.type, request.flags, request.bundleInfo) = (assetPath, type, flags, info);
        (request.status, request.progress, request.cacheVersionCheck) = (Status.None, 0, -1);
        return request;
    }

    /// <summary>Back to the first step, for those who still wait.</summary>
    internal void BeginAgain()
    {
        DeleteOwnRecord();
        (status, progress, cacheVersionCheck) = (callbacks.isEmpty ? Status.Canceled : Status.None, 0, -1);
    }

    void DeleteOwnRecord()
    {
        if (!isDelivered) _loadedAsset.refvalue?.Discard();
        if (_loadedAsset.refvalue?.IsOwnedBy(AssetObject.Owner.Scope_AssetBundleManager, this) == true) AssetObject.Delete(ref _loadedAsset);
        (_loadedAsset, assetIsLoaded, _hasAsset, isDelivered) = (default, false, false, false);
    }

    internal static void Delete(ABMLoadRequest? request) => SimplePool<ABMLoadRequest>.sharedInstance.Free(ref request);

    /// <summary>Whether the load's result is what somebody asks for: the picture, its sprites, with all parts, holding the bundles or not.</summary>
    internal bool Brings(Type? wanted, AssetLoadFlag wantedFlags) =>
        wanted == type && ((wantedFlags ^ flags) & (AssetLoadFlag.StrongReferences | AssetLoadFlag.LoadAssetWithSubAssets)) == 0;

    internal void CheckAsyncLatency()
    {
        if (req != null) WarnIfLate("LoadAssetAsync", reqBeginTimeMS, AssetBundleManager.ABMLoadAsync_LatencyMaxTimeMS, assetPath);
        WarnIfLate(nameof(ABMLoadRequest), AssetBundleManager.ABMLoadRequest_LatencyMaxTimeMS, assetPath);
    }

    void Retire()
    {
        DeleteOwnRecord();
        (req, next, assetPath, type, bundleInfo) = (null, null, "", null, null);
        End();
    }
}
