using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Pylonix;

/// <summary>
/// What the bundle library adds to <see cref="AssetLoader"/>: instances of templates are made in frames that have time, one load serves all who wait
/// for the same template, and every kind of request can be cancelled. Main thread.
/// </summary>
public static class AssetLoaderEx
{
    /// <summary>Milliseconds after which the wait for an instance is worth a warning.</summary>
    public static int AssetLoadReq_LatencyMaxTimeMS = 10000;

    /// <summary>In the order of creation. A queue that ends leaves null until the end of the current update.</summary>
    static readonly List<LoadReqQueue?> s_loadReqList = [];
    /// <summary>By the template's path and the language in whose folder it is looked for.</summary>
    static readonly Dictionary<(string path, string variant), LoadReqQueue> s_path2ReqsLut = [];
    static int s_lastTickFrame = -1, s_walks;

    public static void SetupHooks()
    {
        AssetManager.ImpCtorHookFunc = static () => new AssetCache();
        AssetLoader.LoadPrefabFromPoolHookFunc = LoadPrefabFromPool;
        AssetLoader.LoadPrefabFromPoolAsyncHookFunc = LoadPrefabFromPoolAsync;
        AssetLoader.TickAsyncLoadingHookFunc = TickAsyncLoading;
        AssetLoader.IsAsyncLoadingFinishHookFunc = IsAsyncLoadingFinish;
        AssetLoader.CancelAsyncLoadingHookFunc = CancelAsyncLoading;
        AssetLoader.StopAllLoadingHookFunc = StopAllLoading;
        AssetLoader.IsLoadingHookFunc = static () => s_path2ReqsLut.Count > 0;
        AssetLoader.DumpFunc = Dump;
    }

    static (string, string) KeyOf(string filePath) => (filePath, AssetLoader.currentVariant ?? "");

    /// <summary>Asynchronous requests for the same template get it too.</summary>
    static (bool, Transform?) LoadPrefabFromPool(
        string filePath, SpawnPool pool, AssetLoadOption options, AssetLoadFlag flags, int scopes, PrefabPoolOpArgs? args)
    {
        LoadReqQueue? queue = s_path2ReqsLut.GetValueOrDefault(KeyOf(filePath));
        HandleRef<AssetObject> template = AssetLoader.TryGetPrefab(filePath, pool, out PrefabsDictValue known) ? known.asset
            : queue is { isReady: true } ? queue.TakeTemplate() : AssetLoader.Load(filePath, typeof(GameObject), flags);
        if (template.refvalue is not { isGameObject: true })
        {
            AssetLoader.TellMissingTemplate(filePath, async: false);
            if (known.asset == null && queue is not { isReady: true }) AssetObject.Delete(ref template);
            return (false, null);
        }
        queue?.Complete(template);
        return (true, AssetLoader.PoolInstantiate(filePath, template, pool, options, scopes, args, AssetLoader.currentVariant));
    }

    static bool LoadPrefabFromPoolAsync(
        string filePath, Action<Transform?, object?>? done, object? context, SpawnPool pool, ref ID64 id, AssetLoadOption options, AssetLoadFlag flags,
        int scopes, PrefabPoolOpArgs? args, EnginePriority? priority)
    {
        LoadReq request = LoadReq.New(done, context, pool, options, flags, scopes, args, EnginePriority.GetCurrent(priority));
        id = request.reqGUID;
        if (s_path2ReqsLut.TryGetValue(KeyOf(filePath), out LoadReqQueue? queue))
        {
            queue.Add(request);
            return true;
        }
        queue = new LoadReqQueue(filePath, AssetLoader.currentVariant ?? "");
        queue.Add(request);
        s_path2ReqsLut.Add((filePath, queue.variant), queue);
        s_loadReqList.Add(queue);
        queue.Start(pool, flags, priority);
        return true;
    }

    /// <summary>Serves each queue in turn, as long as the frame has time.</summary>
    static void TickAsyncLoading()
    {
        bool isUpdate = GlobalStatus.curBehaviourCallType == BehaviourCallType.Update && Application.isPlaying;
        if (GlobalStatus.curBehaviourCallType == BehaviourCallType.LateUpdate && Application.isPlaying)
        {
            if (s_lastTickFrame == Time.frameCount) return;
            s_lastTickFrame = Time.frameCount;
        }
        bool isUrgent = EngineUtils.BackgroundLoadingPriority.current == ThreadPriority.High;
        long end = Utils.GetSystemTicksMS64() + (isUrgent ? 200 : 20);
        s_walks++;
        for (int pass = isUrgent ? 32 : 16; pass > 0 && Walk(isUpdate, end); pass--) { }
        if (--s_walks == 0) s_loadReqList.RemoveAll(static queue => queue == null);
    }

    /// <summary>
    /// True when there is more to do in this frame. When it has no time for a request, more urgent ones are still asked: they wait less long for it.
    /// Callbacks may add queues and end them.
    /// </summary>
    static bool Walk(bool isUpdate, long end)
    {
        bool isMore = false;
        ThreadPriority? refused = null;
        for (int i = 0; i < s_loadReqList.Count; i++)
        {
            if (s_loadReqList[i] is not { } queue) continue;
            if (queue.wantsUpdate != isUpdate || refused is { } least && queue.priority <= least) continue;
            if (!queue.Step())
            {
                refused = queue.priority;
                continue;
            }
            if (queue.isEmpty) End(queue);
            else isMore |= queue.isReady;
            if (Utils.GetSystemTicksMS64() > end) return false;
        }
        return isMore && refused == null;
    }

    static void End(LoadReqQueue queue)
    {
        int index = s_loadReqList.IndexOf(queue);
        if (index < 0) return;
        s_path2ReqsLut.Remove((queue.filePath, queue.variant));
        if (s_walks > 0) s_loadReqList[index] = null;
        else s_loadReqList.RemoveAt(index);
        queue.Unload();
    }

    /// <summary>False while somebody still waits for the request.</summary>
    static bool IsAsyncLoadingFinish(ID64 id) =>
        s_loadReqList.FindIndex(id, static (queue, id) => queue?.Contains(id) == true) < 0
            && !(AssetBundleManager.valid && AssetBundleManager.sharedInstance!.IsWaiting(id)) && DeferredActionQueue.IsAlive(id) != true;

    static bool CancelAsyncLoading(ref ID64 id)
    {
        ID64 request = id;
        if (request == ID64.Zero) return false;
        if (LoadReq.IsAsyncIDSubsystemMatch(request))
        {
            id = default;
            if (s_loadReqList.Find(queue => queue?.Cancel(request) == true) is not { } queue) return false;
            if (queue.isEmpty) End(queue);
            return true;
        }
        if (AssetBundleManager.IsAsyncIDSubsystemMatch(request))
        {
            id = default;
            return AssetBundleManager.valid && AssetBundleManager.sharedInstance!.CancelLoading(request);
        }
        return DeferredActionQueue.IsAsyncIDSubsystemMatch(request) && DeferredActionQueue.Cancel(ref id);
    }

    /// <summary>After the bundles were replaced: nobody gets an instance of an old template.</summary>
    public static void BeginAgain()
    {
        for (int i = 0; i < s_loadReqList.Count; i++) s_loadReqList[i]?.BeginAgain();
    }

    static void StopAllLoading()
    {
        for (int i = s_loadReqList.Count - 1; i >= 0; i--)
        {
            if (s_loadReqList[i] is { } queue) End(queue);
        }
    }

    static void Dump()
    {
        if (AssetManager.valid) Utils.PCall(AssetManager.sharedInstance!.Dump);
        if (AssetBundleManager.valid) Utils.PCall(AssetBundleManager.sharedInstance!.Dump);
    }
}
