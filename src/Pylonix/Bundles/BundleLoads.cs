using System;
using System.Collections.Generic;
using System.Text;
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Internal;

namespace Morvek.Pylonix;

/// <summary>
/// Opens bundles: all that an asset needs first, its own bundle last. One that is open, or has failed, moves to the <see cref="BundleStore"/>, where the
/// loads that wait for it find it.
/// </summary>
sealed class BundleLoads(BundleStore _store, AssetBundleCache _files, FrameBudget _budget)
{
    readonly PriorityQueues<AssetBundleItem> _loading = new();
    /// <summary>The same bundles by their numbers.</summary>
    readonly Dictionary<ulong, AssetBundleItem> _loadingByGuid = [];

    /// <summary>The folder of the bundle files, or their folder in the data package.</summary>
    internal string rootPath { get; set; } = "";

    /// <summary>A bundle that is loaded, failed or loading; this counts as a use.</summary>
    internal AssetBundleItem? Find(ulong guid) => _store.TryGet(guid, out AssetBundleItem? item) ? item : FindLoading(guid);

    internal AssetBundleItem? FindLoading(ulong guid) => _loadingByGuid.GetValueOrDefault(guid);

    /// <summary>All that are loaded, failed or loading.</summary>
    internal List<AssetBundleItem> GetAll()
    {
        List<AssetBundleItem> items = [];
        _store.AddTo(items);
        foreach (LinkedList<AssetBundleItem> queue in _loading) items.AddRange(queue);
        return items;
    }

    /// <summary>
    /// Holds the asset's bundle and all that it needs, and begins to load those that are not there. False when one of them cannot be had.
    /// </summary>
    /// <param name="isStrong">The asset's record will keep the bundles open.</param>
    /// <param name="oneByOne">Waits for each bundle before the next one begins.</param>
    internal bool Hold(BundleHold hold, AssetBundleManifest.BundleInfo entry, bool isStrong, EnginePriority priority, bool oneByOne = false)
    {
        ref AssetBundleRef record = ref hold.record;
        record.Reset();
        List<AssetBundleManifest.BundleInfo>? needed = entry.deps;
        for (int i = 0; i < needed?.Count; i++)
        {
            if (HoldOne(hold, needed[i], priority, oneByOne) is not { } item) return false;
            AssetBundleRef.Flags kind = isStrong ? AssetBundleRef.FromBundleInfo(needed[i], entry) : AssetBundleRef.Flags.Disable;
            if ((kind & AssetBundleRef.Flags.Disable) != 0) item.inc_weakref();
            else (record.depFlags ??= TakeFlags(needed.Count))[i] = (byte)kind;
        }
        if (HoldOne(hold, entry, priority, oneByOne) is not { } main)
        {
            ULogFile.Shared.instance.LogError("ABM: Load( {0} ): LoadBundleFromCache( {1:x} ) failed\n{2}", hold.cue, entry.guid, entry.path);
            return false;
        }
        if (!isStrong) main.inc_weakref();
        else HoldMain(ref record, entry, main);
        return true;
    }

    AssetBundleItem? HoldOne(BundleHold hold, AssetBundleManifest.BundleInfo info, EnginePriority priority, bool isAwaited)
    {
        if (Begin(info, hold.cue, priority) is not { } item) return null;
        hold.Add(item);
        return isAwaited && !WaitFor(item) ? null : item;
    }

    void HoldMain(ref AssetBundleRef record, AssetBundleManifest.BundleInfo entry, AssetBundleItem main)
    {
        AssetBundleRef.Flags kind = AssetBundleRef.FromBundleInfo(entry, null);
        // The record always holds its own bundle, but weakly: closing it then leaves the assets loaded.
        if ((kind & AssetBundleRef.Flags.Disable) != 0) main.inc_weakref();
        record.flags = (kind & AssetBundleRef.Flags.Disable) != 0 ? AssetBundleRef.Flags.None : kind;
        (record.guid, record.depGuids, record.owner, record.vtable) = (entry.guid, entry.depGuids, _store.reference, AssetBundleManager._BundleRefVTable);
    }

    static byte[] TakeFlags(int count)
    {
        byte[] flags = BlockPool<byte>.sharedInstance.Allocate(count);
        Array.Clear(flags);
        return flags;
    }

    /// <summary>The bundle, loading from now on if it was not there. One that failed is tried anew: its references stay with it.</summary>
    AssetBundleItem? Begin(AssetBundleManifest.BundleInfo info, string entryAssetPath, EnginePriority priority)
    {
        AssetBundleItem? item = Find(info.guid);
        if (item is { isLoading: true })
        {
            Hurry(item, priority);
            return item;
        }
        // A scene is only read after its load: then the next one hears that the copy is damaged.
        bool isDamaged = item is { canBeMended: true };
        if (item?.tryAssetBundle != null && !isDamaged) return item;
        if (_store.isLocked)
        {
            ULogFile.Shared.instance.LogError("ABM: BundleCache is locked!");
            return null;
        }
        if (isDamaged)
        {
            item!.isMended = true;
            item.Release();
        }
        if (CreateLoader(info, priority) is not { } loader) return null;
        if (item == null) item = new AssetBundleItem(info, entryAssetPath, priority);
        else if (_store.Remove(info.guid)) item.Release();
        (item.loader, item.isReopened) = (loader, false);
        Enqueue(item, priority);
        return item;
    }

    /// <summary>Somebody more urgent may wait for the same bundles.</summary>
    internal void Hurry(BundleHold hold, EnginePriority priority)
    {
        foreach (AssetBundleItem item in hold.items) Hurry(item, priority);
    }

    void Hurry(AssetBundleItem item, EnginePriority priority)
    {
        if (item.isLoading && item.priority.threadPriority < priority.threadPriority) Enqueue(item, priority);
    }

    void Enqueue(AssetBundleItem item, EnginePriority priority)
    {
        item.node.List?.Remove(item.node);
        item.priority = priority;
        _loading[priority].AddLast(item.node);
        _loadingByGuid[item.bundleInfo.guid] = item;
    }

    /// <summary>The manifest may come from a server: its ids name files, and must not lead elsewhere.</summary>
    AssetBundleCache.ABLoader? CreateLoader(AssetBundleManifest.BundleInfo info, EnginePriority priority)
    {
        if (info.id.AsSpan().IndexOfAny('/', '\\') >= 0)
        {
            ULogFile.Shared.instance.LogError("ABM: bundle id '{0}' is no file name.", info.id);
            return null;
        }
        var path = new StringBuilder(rootPath).Append('/').Append(info.id);
        if (info.withFileHash) path.Append('_').Append(info.fileHash.ToString());
        return _files.LoadFromCacheOrDownload(path.Append(".ab").ToString(), info, AssetBundleCache.ABLoader.FileLocation.Writeable, priority);
    }

    /// <summary>Once a frame: goes on with up to so many bundles. Those whose files a worker still makes ready hold nobody up.</summary>
    internal void Update(int most)
    {
        int count = 0;
        foreach (LinkedList<AssetBundleItem> queue in _loading)
        {
            for (LinkedListNode<AssetBundleItem>? node = queue.First, next; node != null; node = next)
            {
                next = node.Next;
                if (node.Value.loader!.isPreparing) continue;
                if (count++ > most || !_budget.HasTime()) return;
                Step(node.Value);
            }
        }
    }

    void Step(AssetBundleItem item)
    {
        AssetBundleCache.ABLoader loader = item.loader!;
        if (item.isLoading && loader.isDone && !item.ItsTimeToAsyncLoad(item.bundleInfo.id, BaseLoadReq.LoadType.LoadAssetBundle)) return;
        loader.CheckEngineABLoadAsyncRequest();
        if (AssetBundleManager.PreferAsyncLoadBundle) loader.EnsureBundleLoadRequest();
        else if (loader.isDone) _ = loader.assetBundle;
        if (item.canBeReopened) Reopen(item);
        if (!item.isLoading) Settle(item);
    }

    /// <summary>Opens a bundle again, from a new copy if the last one was damaged. Loaded objects stay.</summary>
    internal void Reopen(AssetBundleItem item)
    {
        item.isMended |= item.canBeMended;
        item.Release();
        (item.loader, item.isReopened) = (CreateLoader(item.bundleInfo, item.priority), true);
    }

    /// <summary>Loads the bundle now. One whose file is still on its way goes on loading for those who can wait.</summary>
    internal bool WaitFor(AssetBundleItem item)
    {
        if (!IsOpenNow(item) && item.canBeReopened)
        {
            Reopen(item);
            IsOpenNow(item);
        }
        if (item.isLoading && item.loader!.isPreparing)
        {
            ULogFile.Shared.instance.LogError(
                "ABM: '{0}' is needed at once, but its file is still on its way: {1}", item.bundleInfo.nameId, item.loader.srcFilePath);
            return false;
        }
        if (item.isLoading) item.loader!.error = "it did not come in time";
        if (item.node.List != null) Settle(item);
        return item.tryAssetBundle != null;
    }

    static bool IsOpenNow(AssetBundleItem item) => (item.isLoading ? item.loader!.assetBundle : item.tryAssetBundle) != null;

    void Settle(AssetBundleItem item)
    {
        if (_store.isLocked) return;
        item.OnLoadRequestStepFinished();
        if (item.error.Length > 0) ULogFile.Shared.instance.LogError("ABM: {0}{1}{2}", item.error, Environment.NewLine, item.callStack ?? "");
        item.node.List?.Remove(item.node);
        _loadingByGuid.Remove(item.bundleInfo.guid);
        _store.Add(item);
    }

    /// <summary>Ends all loads.</summary>
    internal void Clear()
    {
        foreach (LinkedList<AssetBundleItem> queue in _loading)
        {
            foreach (AssetBundleItem item in queue) item.Retire();
            queue.Clear();
        }
        _loadingByGuid.Clear();
    }
}
