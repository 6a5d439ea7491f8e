/*
 * Runs asset loads over many frames. LoadAsync queues a request by priority, or joins one for the
 * same path, and HandleAssetLoadingQueue moves the queued requests on through Step. The status
 * leads from None over WaitBundle and LoadAsset to PostLoadAsset, where Answer calls those who
 * wait and Retire gives the bundles back; Failed and Canceled are the side exits. The queues, the
 * table of paths and the table of ids describe the same requests, so whoever ends one must keep
 * the three in step.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Pylonix;

// Loads in the background: each goes from its bundles over the asset to its callbacks, in frames that have time.
partial class AssetBundleManager
{
    const int Default_AssetBundleRequestOverTimeMS = 30000, Default_AssetBundleRequestMaxFrame = 1800;

    /// <summary>
    /// Goes into every id made here, so that IsAsyncIDSubsystemMatch can tell these ids from those
    /// of other subsystems.
    /// </summary>
    static readonly byte _AsyncSubsystemID = AsyncID.AllocSubsystemID(nameof(_AsyncSubsystemID));

    /// <summary>
    /// One queue for each thread priority, whose number is the index.
    /// </summary>
    readonly LinkedList<ABMLoadRequest>[] m_requestQueue = NewSlots<ABMLoadRequest>();
    /// <summary>By path, as long as others can join.</summary>
    readonly Dictionary<string, ABMLoadRequest> m_abRequestLut = new(NTStringComparer.sharedInstance_ignoreCase);
    /// <summary>By the ids of those who wait.</summary>
    readonly Dictionary<ID64, BaseLoadReq> m_asyncLoadReqLut = [];

    /// <summary>Assets that the engine is loading.</summary>
    public int curAssetLoadAsyncReqCount { get; private set; }

    public static bool IsAsyncIDSubsystemMatch(ID64 id) => id != ID64.Zero && AsyncID.GetSubsystemID(id) == _AsyncSubsystemID;

    /// <summary>Zero, and no callback, when the manifest does not know the path. Whoever joins a load gets its type and flags.</summary>
    public ID64 LoadAsync(string assetPath, Action<HandleRef<AssetObject>, object?>? asyncCallback, object? asyncContext, Type? type, AssetLoadFlag flags, EnginePriority? priority)
    {
        if (!m_abRequestLut.TryGetValue(assetPath, out ABMLoadRequest? request))
        {
            // Looked up before anything is queued: a path that is not known leaves no trace in the
            // tables.
            if (FindEntry(assetPath, type, "LoadAsync") is not { } entry) return default;
            request = ABMLoadRequest.New(assetPath, type, FixFlags(entry, flags), entry, EnginePriority.GetCurrent(priority));
            m_requestQueue[(int)request.priority.threadPriority].AddLast(request.node);
            m_abRequestLut.Add(assetPath, request);
        }
        // Each caller has an id of his own, also when he joins: two calls for one path make one
        // request with two ids, and either can be cancelled alone.
        ID64 id = AsyncID.GenID(_AsyncSubsystemID);
        request.callbacks.Add(id, asyncCallback, asyncContext);
        m_asyncLoadReqLut.Add(id, request);
        return id;
    }

    /// <summary>The callback will not be called. The load ends with the last one.</summary>
    public bool CancelLoading(ID64 id)
    {
        // The id leaves the table first, so a second cancel of the same id gives false.
        if (!m_asyncLoadReqLut.Remove(id, out BaseLoadReq? found) || found is not ABMLoadRequest request || !request.callbacks.Remove(id)) return false;
        if (!request.callbacks.isEmpty) return true;
        // From here on a new LoadAsync for the path starts afresh and does not join a request that
        // is ending.
        ForgetPath(request);
        // With an engine load under way the status stays: LoadAsset sees it to its end, and
        // PostLoadAsset then finds no callbacks and retires the request.
        if (request.req == null) request.status = ABMLoadRequest.Status.Canceled;
        return true;
    }

    /// <summary>From 0 to 1; -1 when nothing is loaded for the id.</summary>
    public float GetLoadingProgress(ID64 id) => m_asyncLoadReqLut.GetValueOrDefault(id) is ABMLoadRequest { status: not ABMLoadRequest.Status.Failed } request ? request.progress : -1;

    public bool IsLoading(string assetPath) => FindLoad(assetPath) != null;

    /// <summary>
    /// Null also for a request that is still queued but was cancelled by its last caller: it cannot
    /// be joined any more.
    /// </summary>
    ABMLoadRequest? FindLoad(string assetPath) => m_abRequestLut.GetValueOrDefault(assetPath);

    void HandleAssetLoadingQueue(int most)
    {
        // No request moves while the engine is still unloading unused assets.
        if (ABMApi.GetUnloadUnusedAssetsOP() is { isDone: false }) return;
        int count = 0;
        // From the highest priority down; when time runs out, the lower ones wait.
        for (int slot = SlotCount - 1; slot >= 0; slot--)
        {
            LinkedList<ABMLoadRequest> queue = m_requestQueue[slot];
            // What callbacks add waits for the next frame.
            LinkedListNode<ABMLoadRequest>? last = queue.Last;
            // A callback can empty the queue through CancelAll. A removed node has no list, so the
            // test ends the walk instead of following it.
            for (LinkedListNode<ABMLoadRequest>? node = queue.First, next; node?.List == queue; node = next)
            {
                // Read before the step, because a node that the step removes loses its Next.
                next = node == last ? null : node.Next;
                if (!ItsTimeToABMStepFoward() || !Step(node.Value, ref count, most)) return;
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
                // Comes before the case that asks for time: with nobody to call, the request can
                // go at once.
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
            // One bad request does not stop the others; if it is still queued, its next step
            // refuses it.
            request.status = ABMLoadRequest.Status.Failed;
        }
        return true;
    }

    void StartBundles(ABMLoadRequest request)
    {
        // Stored in the request before bundles are taken, so that Retire finds the hold even when
        // taking them fails halfway.
        request.hold = BundleHold.New(request.assetPath);
        bool isComplete = HoldBundles(request.hold, request.bundleInfo!, (request.flags & AssetLoadFlag.StrongReferences) != 0, request.priority);
        request.status = isComplete ? ABMLoadRequest.Status.WaitBundle : ABMLoadRequest.Status.Failed;
        if (isComplete) LookForBundles(request);
    }

    /// <summary>Only when a bundle came or went since the last look.</summary>
    void LookForBundles(ABMLoadRequest request)
    {
        // Whatever changes a bundle's state must change m_bundleCacheVersion too, or waiting
        // requests will not look again.
        if (request.cacheVersionCheck == m_bundleCacheVersion) return;
        request.cacheVersionCheck = m_bundleCacheVersion;
        int ready = 0, all = request.hold!.items.Count;
        for (int i = 0; i < all; i++)
        {
            AssetBundleItem item = request.hold.items[i];
            if (item.error.Length > 0)
            {
                // One failed bundle is enough; the rest are not waited for.
                request.status = ABMLoadRequest.Status.Failed;
                return;
            }
            if (item.tryAssetBundle != null) ready++;
        }
        // Bundles make up the first 0.7 of the progress: 2 of 4 ready give 0.35. The engine's load
        // adds up to 0.2, and the finished asset makes it 1.
        request.progress = 0.7f * ready / all;
        if (ready == all) request.status = ABMLoadRequest.Status.LoadAsset;
    }

    /// <summary>
    /// Visited several times: the first visit starts the engine, later ones watch it, the last
    /// takes the result. Only a start that must wait gives false.
    /// </summary>
    bool LoadAsset(ABMLoadRequest request, ref int count, int most)
    {
        // A Load of the same path can fill in the asset meanwhile; then the engine's operation is
        // not waited for.
        if (request.req is { isDone: false } running && !request.assetIsLoaded)
        {
            count++;
            request.progress = 0.7f + 0.2f * running.progress;
            if (!IsOverTime(request)) return true;
            ULogFile.Shared.instance.LogError("ABM: AssetBundleRequest over time! LoadAssetAsync: {0}, progress: {1}", request.assetPath, running.progress);
            // Drops the operation and corrects the count; it does not stop the engine.
            EndEngineLoad(request);
            request.status = ABMLoadRequest.Status.Failed;
            return true;
        }
        // A level has no asset to fetch, so it goes straight on to Take with no operation.
        if (request.req == null && !request.assetIsLoaded && request.bundleInfo!.assetType != AssetType.Level) return BeginEngineLoad(request, ref count, most);
        if (!request.assetIsLoaded) request.loadedAsset = Take(request);
        // Must follow Take, which reads the result from the operation.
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
        // Leaves before the counts go up, since nothing is running that EndEngineLoad could count
        // down.
        if (request.req == null)
        {
            request.status = ABMLoadRequest.Status.Failed;
            return true;
        }
        (request.reqBeginTimeMS, request.reqBeginFrame, request.progress) = (Utils.GetSystemTicksMS64(), Time.frameCount, 0.7f);
        curAssetLoadAsyncReqCount++;
        count++;
        AsyncOperationRecorder.Add(request.req, request.priority);
        return true;
    }

    void EndEngineLoad(ABMLoadRequest request)
    {
        // Counts down only for a request with an operation, so calling it again in Retire does no
        // harm.
        if (request.req != null) curAssetLoadAsyncReqCount--;
        request.req = null;
    }

    HandleRef<AssetObject> Take(ABMLoadRequest request)
    {
        bool withParts = (request.flags & AssetLoadFlag.LoadAssetWithSubAssets) != 0;
        object? loaded = withParts ? request.req?.allAssets : request.req?.asset;
        // Without an operation, as for a level, there is nothing to mend, and MakeRecord gets
        // null.
        if (request.req != null) loaded = Mend(request.hold!, loaded, request.type, request.flags);
        return MakeRecord(request.hold!, loaded, request.type, request.flags, request.callStack);
    }

    /// <summary>
    /// The request is none of the queue any more before anybody is called: who asks for the path in his callback gets a load of his own, and who closes
    /// everything does not end this one twice.
    /// </summary>
    void Answer(ABMLoadRequest request)
    {
        ForgetPath(request);
        request.node.List!.Remove(request.node);
        // Deliver gets a function, not a record, because RecordOf may have to make a new one
        // between two callers.
        request.callbacks.Deliver(() => RecordOf(request), m_asyncLoadReqLut, request.assetPath);
        request.OnLoadRequestStepFinished();
        Retire(request);
    }

    /// <summary>For the next who waits: a record that one before him keeps, or has ended, is that one's alone.</summary>
    HandleRef<AssetObject> RecordOf(ABMLoadRequest request)
    {
        // The request keeps its bundles until Retire, which Answer calls after the delivery, so
        // this load finds them held. If three wait and each keeps his record, the first gets the
        // one already loaded and two more are made here.
        if (request.isRecordTaken) request.loadedAsset = LoadNow(request.assetPath, request.bundleInfo!, request.type, request.flags);
        return request.loadedAsset;
    }

    void Refuse(ABMLoadRequest request)
    {
        ULogFile.Shared.instance.LogError("Load {0} failed. assetType = {1}{2}{3}", request.assetPath, request.bundleInfo!.assetType, Environment.NewLine, request.callStack ?? "");
        // A failure is answered too: those who wait get their callbacks and do not wait for ever.
        Answer(request);
    }

    void Retire(ABMLoadRequest request)
    {
        // Answer has already taken the node out; then List is null and nothing is removed.
        request.node.List?.Remove(request.node);
        EndEngineLoad(request);
        if (request.hold != null) PushDeferredUnlockBundles(request.hold);
        request.hold = null;
        ABMLoadRequest.Delete(request);
    }

    void ForgetPath(ABMLoadRequest request)
    {
        // After a cancel the path may belong to a newer request, whose entry must stay.
        if (FindLoad(request.assetPath) == request) m_abRequestLut.Remove(request.assetPath);
    }

    void CancelAll()
    {
        foreach (LinkedList<ABMLoadRequest> queue in m_requestQueue)
        {
            // Ends because Retire removes the first node each time. The callbacks are cleared
            // before that, so nobody is called.
            while (queue.First?.Value is { } request)
            {
                request.callbacks.Clear(m_asyncLoadReqLut);
                Retire(request);
            }
        }
        m_abRequestLut.Clear();
        m_asyncLoadReqLut.Clear();
        // After the queues, since Retire has just put off the release of their holds.
        foreach (BundleHold hold in m_deferReleaseQueue)
        {
            // A loop variable cannot be passed by reference, hence the copy.
            BundleHold? ended = hold;
            BundleHold.Delete(ref ended);
        }
        m_deferReleaseQueue.Clear();
    }

    /// <summary>
    /// Both limits must be reached. At 20 frames a second 1800 frames take 90 seconds, so the
    /// frames decide; at 120 they take 15, and the 30 seconds decide. One long pause alone does not
    /// fail a load.
    /// </summary>
    static bool IsOverTime(ABMLoadRequest request) =>
        Utils.GetSystemTicksMS64() - request.reqBeginTimeMS >= Default_AssetBundleRequestOverTimeMS && Time.frameCount - request.reqBeginFrame >= Default_AssetBundleRequestMaxFrame;
}
