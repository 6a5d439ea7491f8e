using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Internal;

namespace Morvek.Pylonix;

/// <summary>
/// Loads assets out of their bundles. A caller who waits gets the asset at once; a load in the background goes from its bundles over the asset to its
/// callbacks, in frames that have time.
/// </summary>
sealed class AssetLoads(BundleLoads _bundles, BundleStore _store, FrameBudget _budget)
{
    const int Default_AssetBundleRequestOverTimeMS = 30000, Default_AssetBundleRequestMaxFrame = 1800;

    static readonly byte s_asyncSubsystemID = AsyncID.AllocSubsystemID();

    readonly PriorityQueues<ABMLoadRequest> _requests = new();
    /// <summary>By path, as long as others can join. Those who want something else of the same file follow in a chain.</summary>
    readonly Dictionary<string, ABMLoadRequest> _requestsByPath = new(NTStringComparer.sharedInstance_ignoreCase);
    /// <summary>By the ids of those who wait.</summary>
    readonly Dictionary<ID64, ABMLoadRequest> _requestsById = [];

    /// <summary>Assets that the engine is loading.</summary>
    internal int runningCount { get; private set; }

    internal static bool IsOwnId(ID64 id) => id != ID64.Zero && AsyncID.GetSubsystemID(id) == s_asyncSubsystemID;

    // Synchronous loads.

    /// <summary>Loads an asset now; the empty handle when that fails. A load of the same path that is under way ends with it, when it went well.</summary>
    internal HandleRef<AssetObject> Load(string assetPath, AssetBundleManifest.BundleInfo entry, Type? type, AssetLoadFlag flags)
    {
        HandleRef<AssetObject> asset = LoadOwn(assetPath, entry, type, FixFlags(entry, flags));
        if (asset.IsNull()) return asset;
        // The bundles are open now, so asynchronous loads of the same asset can end too, with records of their own.
        for (ABMLoadRequest? pending = Find(assetPath); pending != null; pending = pending.next)
        {
            if (pending.assetIsLoaded) continue;
            HandleRef<AssetObject> theirs = LoadOwn(assetPath, entry, pending.type, pending.flags);
            // Looked up again, since hooks may have started or ended a load meanwhile.
            bool isPending = CanBeJoined(pending);
            if (!theirs.IsNull() && isPending && !pending.assetIsLoaded) pending.loadedAsset = theirs;
            else AssetObject.Delete(ref theirs);
            if (!isPending) break;
        }
        return asset;
    }

    /// <summary>Loads the asset with a new record.</summary>
    HandleRef<AssetObject> LoadOwn(string assetPath, AssetBundleManifest.BundleInfo entry, Type? type, AssetLoadFlag flags)
    {
        BundleHold? hold = BundleHold.New(assetPath);
        try
        {
            bool isStrong = (flags & AssetLoadFlag.StrongReferences) != 0;
            if (!_bundles.Hold(hold, entry, isStrong, EnginePriority.Default, !AssetBundleManager.EnhanceSyncLoadingSpeed)) return default;
            foreach (AssetBundleItem item in hold.items)
            {
                // The other bundles go on loading, since other loads may need them.
                if (!_bundles.WaitFor(item)) return default;
            }
            object? loaded = entry.assetType == AssetType.Level ? null : Mend(hold, LoadFromEngine(hold, type, flags), type, flags);
            return MakeRecord(hold, loaded, type, flags, null);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return default;
        }
        finally
        {
            BundleHold.Delete(ref hold);
        }
    }

    static object? LoadFromEngine(BundleHold hold, Type? type, AssetLoadFlag flags)
    {
        using var scope = new FunctionCallStackScope(hold.cue);
        bool withParts = (flags & AssetLoadFlag.LoadAssetWithSubAssets) != 0;
        return withParts ? hold.main.LoadAssetWithSubAssets(hold.cue, type) : hold.main.LoadAsset(hold.cue, type);
    }

    /// <summary>
    /// Where a copy on the device turns out damaged, the asset's bundles are opened anew and it is loaded once more: it may refer to what was missing.
    /// </summary>
    object? Mend(BundleHold hold, object? loaded, Type? type, AssetLoadFlag flags)
    {
        if (!hold.items.Exists(static item => item.canBeMended)) return loaded;
        foreach (AssetBundleItem item in hold.items) _bundles.Reopen(item);
        return hold.items.TrueForAll(_bundles.WaitFor) ? LoadFromEngine(hold, type, flags) : loaded;
    }

    /// <summary>
    /// The empty handle for an asset that the bundle lacks, or that has no such parts. A scene has no asset; its record only holds the bundles.
    /// </summary>
    HandleRef<AssetObject> MakeRecord(BundleHold hold, object? loaded, Type? type, AssetLoadFlag flags, string? callStack)
    {
        if (loaded is EngineObject[] { Length: > 0 } assets) return AssetObject.New(assets, hold.cue, type, flags, TakeReferences(hold, flags), callStack);
        var asset = loaded as EngineObject;
        if (asset == null && hold.main.bundleInfo.assetType != AssetType.Level) return default;
        return AssetObject.New(asset, hold.cue, type, flags, TakeReferences(hold, flags), callStack);
    }

    /// <summary>The references that keep the bundles open as long as the record exists; null for a record without.</summary>
    AssetBundleRef? TakeReferences(BundleHold hold, AssetLoadFlag flags)
    {
        if ((flags & AssetLoadFlag.StrongReferences) == 0) return null;
        AssetBundleRef references = hold.TakeRecord();
        if (AssetBundleManager.DebugTraceBundleDetails) _store.Snapshot(hold.main, references.details = Dataset.FromPool(Dataset.Type.HashTable));
        return references;
    }

    /// <summary>A video is read while it plays: its bundle has to stay open.</summary>
    static AssetLoadFlag FixFlags(AssetBundleManifest.BundleInfo entry, AssetLoadFlag flags)
    {
        if (entry.assetType != AssetType.Video) return AssetBundleManager.DisableStrongReferences ? flags & ~AssetLoadFlag.StrongReferences : flags;
        UDebug.Ensure((flags & AssetLoadFlag.StrongReferences) != 0, "ABM: not strong references for video!");
        return flags | AssetLoadFlag.StrongReferences;
    }

    // Asynchronous loads.

    internal ABMLoadRequest? Find(string assetPath) => _requestsByPath.GetValueOrDefault(assetPath);

    /// <summary>Joins a load that is under way, if it brings the same. Who is more urgent hurries it.</summary>
    internal ID64 LoadAsync(
        string assetPath, AssetBundleManifest.BundleInfo entry, Action<HandleRef<AssetObject>, object?>? done, object? context, Type? type, AssetLoadFlag flags,
        EnginePriority? priority)
    {
        (flags, EnginePriority wanted) = (FixFlags(entry, flags), EnginePriority.GetCurrent(priority));
        ABMLoadRequest? first = Find(assetPath), request = first;
        while (request != null && !request.Brings(type, flags)) request = request.next;
        if (request == null)
        {
            request = ABMLoadRequest.New(assetPath, type, flags, entry, wanted);
            _requests[wanted].AddLast(request.node);
            (request.next, _requestsByPath[assetPath]) = (first, request);
        }
        else if (request.priority.threadPriority < wanted.threadPriority) Hurry(request, wanted);
        ID64 id = AsyncID.GenID(s_asyncSubsystemID);
        request.callbacks.Add(id, done, context);
        _requestsById.Add(id, request);
        return id;
    }

    void Hurry(ABMLoadRequest request, EnginePriority priority)
    {
        request.node.List!.Remove(request.node);
        request.priority = priority;
        _requests[priority].AddLast(request.node);
        if (request.hold != null) _bundles.Hurry(request.hold, priority);
        if (request.req != null) AsyncOperationRecorder.Add(request.req, priority);
    }

    /// <summary>The callback will not be called. The load ends with the last one.</summary>
    internal bool Cancel(ID64 id)
    {
        if (!_requestsById.Remove(id, out ABMLoadRequest? request) || !request.callbacks.Remove(id)) return false;
        if (!request.callbacks.isEmpty) return true;
        ForgetPath(request);
        if (request.req == null) request.status = ABMLoadRequest.Status.Canceled;
        return true;
    }

    /// <summary>Also for a load that has failed and has not told so yet.</summary>
    internal bool IsWaiting(ID64 id) => _requestsById.ContainsKey(id);

    /// <summary>From 0 to 1; -1 when nothing is loaded for the id.</summary>
    internal float GetProgress(ID64 id) => _requestsById.GetValueOrDefault(id) is { status: not ABMLoadRequest.Status.Failed } request ? request.progress : -1;

    /// <summary>Once a frame: goes on with all loads, while the engine loads no more than so many assets at once.</summary>
    internal void Update(int most)
    {
        if (ABMApi.GetUnloadUnusedAssetsOP() is { isDone: false }) return;
        int count = 0;
        foreach (LinkedList<ABMLoadRequest> queue in _requests)
        {
            // Requests that callbacks add wait for the next frame.
            LinkedListNode<ABMLoadRequest>? last = queue.Last;
            for (LinkedListNode<ABMLoadRequest>? node = queue.First, next; node?.List == queue; node = next)
            {
                next = node == last ? null : node.Next;
                if (!_budget.HasTime() || !Step(node.Value, ref count, most)) return;
            }
        }
    }

    /// <summary>False ends the work on assets for this frame.</summary>
    bool Step(ABMLoadRequest request, ref int count, int most)
    {
        try
        {
            switch (request.status)
            {
                case ABMLoadRequest.Status.None: StartBundles(request); break;
                case ABMLoadRequest.Status.WaitBundle: LookForBundles(request); break;
                case ABMLoadRequest.Status.LoadAsset: return LoadAsset(request, ref count, most);
                case ABMLoadRequest.Status.PostLoadAsset when request.callbacks.isEmpty: Retire(request); break;
                case ABMLoadRequest.Status.PostLoadAsset:
                    if (request.ItsTimeToAsyncLoad(request.assetPath, BaseLoadReq.LoadType.PostLoadAsset)) Answer(request);
                    break;
                case ABMLoadRequest.Status.Failed: Refuse(request); break;
                case ABMLoadRequest.Status.Canceled: Retire(request); break;
            }
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            request.status = ABMLoadRequest.Status.Failed;
        }
        return true;
    }

    void StartBundles(ABMLoadRequest request)
    {
        request.hold = BundleHold.New(request.assetPath);
        bool isComplete = _bundles.Hold(request.hold, request.bundleInfo!, (request.flags & AssetLoadFlag.StrongReferences) != 0, request.priority);
        request.status = isComplete ? ABMLoadRequest.Status.WaitBundle : ABMLoadRequest.Status.Failed;
        if (isComplete) LookForBundles(request);
    }

    /// <summary>Checks whether the bundles are loaded, but only when the store has changed since the last check.</summary>
    void LookForBundles(ABMLoadRequest request)
    {
        if (request.cacheVersionCheck == _store.version) return;
        request.cacheVersionCheck = _store.version;
        List<AssetBundleItem> bundles = request.hold!.items;
        if (bundles.Exists(static bundle => bundle.error.Length > 0))
        {
            request.status = ABMLoadRequest.Status.Failed;
            return;
        }
        // The asset's own bundle is the last.
        int missing = bundles.FindIndex(static bundle => bundle.tryAssetBundle == null), own = bundles.Count - 1;
        if (missing < 0) (request.status, request.progress) = (ABMLoadRequest.Status.LoadAsset, 0.7f);
        else request.progress = missing == own ? 0.5f : 0.5f * missing / own;
    }

    bool LoadAsset(ABMLoadRequest request, ref int count, int most)
    {
        if (request.req is { isDone: false } running && !request.assetIsLoaded)
        {
            count++;
            request.progress = 0.7f + 0.2f * running.progress;
            if (!IsOverTime(request)) return true;
            ULogFile.Shared.instance.LogError("ABM: AssetBundleRequest over time! LoadAssetAsync: {0}, progress: {1}", request.assetPath, running.progress);
            EndEngineLoad(request);
            request.status = ABMLoadRequest.Status.Failed;
            return true;
        }
        if (request.req == null && !request.assetIsLoaded && request.bundleInfo!.assetType != AssetType.Level) return BeginEngineLoad(request, ref count, most);
        if (!request.assetIsLoaded) request.loadedAsset = Take(request);
        EndEngineLoad(request);
        request.CheckAsyncLatency();
        (request.progress, request.status) = (1, ABMLoadRequest.Status.PostLoadAsset);
        return true;
    }

    bool BeginEngineLoad(ABMLoadRequest request, ref int count, int most)
    {
        if (count > most || !request.ItsTimeToAsyncLoad(request.assetPath, BaseLoadReq.LoadType.LoadAsset)) return false;
        bool withParts = (request.flags & AssetLoadFlag.LoadAssetWithSubAssets) != 0;
        AssetBundleItem bundle = request.hold!.main;
        using var scope = new FunctionCallStackScope(request.assetPath);
        request.req = withParts ? bundle.LoadAssetWithSubAssetsAsync(request.assetPath, request.type) : bundle.LoadAssetAsync(request.assetPath, request.type);
        request.OnLoadRequestStepFinished();
        if (request.req == null)
        {
            request.status = ABMLoadRequest.Status.Failed;
            return true;
        }
        (request.reqBeginTimeMS, request.reqBeginFrame, request.progress) = (Utils.GetSystemTicksMS64(), Time.frameCount, 0.7f);
        runningCount++;
        count++;
        AsyncOperationRecorder.Add(request.req, request.priority);
        return true;
    }

    void EndEngineLoad(ABMLoadRequest request)
    {
        if (request.req != null) runningCount--;
        request.req = null;
    }

    static bool IsOverTime(ABMLoadRequest request) =>
        Utils.GetSystemTicksMS64() - request.reqBeginTimeMS >= Default_AssetBundleRequestOverTimeMS
        && Time.frameCount - request.reqBeginFrame >= Default_AssetBundleRequestMaxFrame;

    HandleRef<AssetObject> Take(ABMLoadRequest request)
    {
        bool withParts = (request.flags & AssetLoadFlag.LoadAssetWithSubAssets) != 0;
        object? loaded = withParts ? request.req?.allAssets : request.req?.asset;
        if (request.req != null) loaded = Mend(request.hold!, loaded, request.type, request.flags);
        return MakeRecord(request.hold!, loaded, request.type, request.flags, request.callStack);
    }

    /// <summary>
    /// Removes the request from the queue before the callbacks run: a callback that asks for the same path gets a new load, and one that closes
    /// everything does not end this one twice.
    /// </summary>
    void Answer(ABMLoadRequest request)
    {
        ForgetPath(request);
        request.node.List!.Remove(request.node);
        request.callbacks.Deliver(() => RecordOf(request), _requestsById, request.assetPath);
        request.OnLoadRequestStepFinished();
        Retire(request);
    }

    /// <summary>The record for the next callback. One that an earlier callback has kept or deleted is replaced by a new one.</summary>
    HandleRef<AssetObject> RecordOf(ABMLoadRequest request)
    {
        if (request.isRecordTaken) request.loadedAsset = LoadOwn(request.assetPath, request.bundleInfo!, request.type, request.flags);
        request.isDelivered = true;
        return request.loadedAsset;
    }

    void Refuse(ABMLoadRequest request)
    {
        ULogFile.Shared.instance.LogError(
            "Load {0} failed. assetType = {1}{2}{3}", request.assetPath, request.bundleInfo!.assetType, Environment.NewLine, request.callStack ?? "");
        Answer(request);
    }

    /// <summary>Ends the request. Its bundles stay open for a while, as the next asset may need them.</summary>
    void Retire(ABMLoadRequest request)
    {
        request.node.List?.Remove(request.node);
        EndEngineLoad(request);
        if (request.hold != null) _store.ReleaseLater(request.hold);
        request.hold = null;
        ABMLoadRequest.Delete(request);
    }

    bool CanBeJoined(ABMLoadRequest request)
    {
        ABMLoadRequest? known = Find(request.assetPath);
        while (known != null && known != request) known = known.next;
        return known != null;
    }

    void ForgetPath(ABMLoadRequest request)
    {
        if (!CanBeJoined(request)) return;
        ABMLoadRequest first = Find(request.assetPath)!;
        if (first != request)
        {
            while (first.next != request) first = first.next!;
            first.next = request.next;
        }
        else if (request.next != null) _requestsByPath[request.assetPath] = request.next;
        else _requestsByPath.Remove(request.assetPath);
        request.next = null;
    }

    /// <summary>Lets go of all bundles. The loads go back to their first step, and whoever waits goes on waiting.</summary>
    internal void BeginAgain()
    {
        foreach (LinkedList<ABMLoadRequest> queue in _requests)
        {
            foreach (ABMLoadRequest request in queue)
            {
                EndEngineLoad(request);
                if (request.hold != null) _store.ReleaseLater(request.hold);
                request.hold = null;
                request.BeginAgain();
            }
        }
    }

    /// <summary>Loads that have not begun look for their assets where the new manifest has them. One that it lacks will fail.</summary>
    internal void Use(AssetBundleManifest manifest)
    {
        foreach (LinkedList<ABMLoadRequest> queue in _requests)
        {
            foreach (ABMLoadRequest request in queue)
            {
                if (request.status == ABMLoadRequest.Status.None) request.bundleInfo = manifest.Find(request.assetPath) ?? request.bundleInfo;
            }
        }
    }

    /// <summary>Ends all loads without a callback.</summary>
    internal void CancelAll()
    {
        foreach (LinkedList<ABMLoadRequest> queue in _requests)
        {
            while (queue.First?.Value is { } request)
            {
                request.callbacks.Clear(_requestsById);
                Retire(request);
            }
        }
        _requestsByPath.Clear();
        _requestsById.Clear();
    }
}
