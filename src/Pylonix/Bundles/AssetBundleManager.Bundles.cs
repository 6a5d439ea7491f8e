using System;
using System.Collections.Generic;
using System.Text;
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Internal;

namespace Morvek.Pylonix;

// Opening bundles: all that an asset needs first, its own bundle last.
partial class AssetBundleManager
{
    /// <summary>
    /// Holds the asset's bundle and all that it needs, and begins to load those that are not there. False when one of them cannot be had.
    /// </summary>
    /// <param name="oneByOne">Waits for each bundle before the next one begins.</param>
    bool HoldBundles(BundleHold hold, AssetBundleManifest.BundleInfo entry, bool isStrong, EnginePriority priority, bool oneByOne = false)
    {
        ref AssetBundleRef record = ref hold.record;
        record.Reset();
        List<AssetBundleManifest.BundleInfo>? needed = entry.deps;
        for (int i = 0; i < needed?.Count; i++)
        {
            if (Hold(hold, needed[i], priority, oneByOne) is not { } item) return false;
            AssetBundleRef.Flags kind = isStrong ? AssetBundleRef.FromBundleInfo(needed[i], entry) : AssetBundleRef.Flags.Disable;
            if ((kind & AssetBundleRef.Flags.Disable) != 0) item.inc_weakref();
            else (record.depFlags ??= TakeFlags(needed.Count))[i] = (byte)kind;
        }
        if (Hold(hold, entry, priority, oneByOne) is not { } main)
        {
            ULogFile.Shared.instance.LogError("ABM: Load( {0} ): LoadBundleFromCache( {1:x} ) failed\n{2}", hold.cue, entry.guid, entry.path);
            return false;
        }
        if (!isStrong) main.inc_weakref();
        else HoldMain(ref record, entry, main);
        return true;
    }

    AssetBundleItem? Hold(BundleHold hold, AssetBundleManifest.BundleInfo info, EnginePriority priority, bool isAwaited)
    {
        if (EnsureBundle(info, hold.cue, priority) is not { } item) return null;
        hold.Add(item);
        return isAwaited && !WaitForBundle(item) ? null : item;
    }

    void HoldMain(ref AssetBundleRef record, AssetBundleManifest.BundleInfo entry, AssetBundleItem main)
    {
        AssetBundleRef.Flags kind = AssetBundleRef.FromBundleInfo(entry, null);
        // The record holds its own bundle in any case, but leaves the assets to whoever else shows them.
        if ((kind & AssetBundleRef.Flags.Disable) != 0) main.inc_weakref();
        record.flags = (kind & AssetBundleRef.Flags.Disable) != 0 ? AssetBundleRef.Flags.None : kind;
        (record.guid, record.depGuids, record.owner, record.vtable) = (entry.guid, entry.depGuids, m_bundleCacheRef, _BundleRefVTable);
    }

    static byte[] TakeFlags(int count)
    {
        byte[] flags = BlockPool<byte>.sharedInstance.Allocate(count);
        Array.Clear(flags);
        return flags;
    }

    /// <summary>The bundle, loading from now on if it was not there. One that failed is tried anew: its references stay with it.</summary>
    AssetBundleItem? EnsureBundle(AssetBundleManifest.BundleInfo info, string entryAssetPath, EnginePriority priority)
    {
        AssetBundleItem? item = TryGetBundleFromCache(info.guid);
        if (item is { isLoading: true })
        {
            if (item.priority.threadPriority < priority.threadPriority) Enqueue(item, priority);
            return item;
        }
        if (item?.tryAssetBundle != null) return item;
        if (m_bundleCacheLocked)
        {
            ULogFile.Shared.instance.LogError("ABM: BundleCache is locked!");
            return null;
        }
        if (CreateBundleLoader(info, priority) is not { } loader) return null;
        if (item == null) item = new AssetBundleItem(info, entryAssetPath, priority);
        else if (m_bundleCache.Remove(info.guid, doRelease: false)) item.Release();
        item.loader = loader;
        Enqueue(item, priority);
        return item;
    }

    void Enqueue(AssetBundleItem item, EnginePriority priority)
    {
        item.node.List?.Remove(item.node);
        item.priority = priority;
        m_bundleQueue[(int)priority.threadPriority].AddLast(item.node);
    }

    /// <summary>The manifest may come from a server: its ids name files, and must not lead elsewhere.</summary>
    AssetBundleCache.ABLoader? CreateBundleLoader(AssetBundleManifest.BundleInfo info, EnginePriority priority)
    {
        if (info.id.AsSpan().IndexOfAny('/', '\\') >= 0)
        {
            ULogFile.Shared.instance.LogError("ABM: bundle id '{0}' is no file name.", info.id);
            return null;
        }
        var path = new StringBuilder(m_rootPath).Append('/').Append(info.id);
        if (info.withFileHash) path.Append('_').Append(info.fileHash.ToString());
        return m_abCache.LoadFromCacheOrDownload(path.Append(".ab").ToString(), info, AssetBundleCache.ABLoader.FileLocation.Writeable, priority);
    }

    /// <summary>Goes on with up to so many bundles that are not there yet; those whose files a worker still makes ready hold nobody up.</summary>
    void HandleBundleLoadingQueue(int most)
    {
        int count = 0;
        for (int slot = SlotCount - 1; slot >= 0; slot--)
        {
            for (LinkedListNode<AssetBundleItem>? node = m_bundleQueue[slot].First, next; node != null; node = next)
            {
                next = node.Next;
                if (node.Value.loader!.isPreparing) continue;
                if (count++ > most || !ItsTimeToABMStepFoward()) return;
                Step(node.Value);
            }
        }
    }

    void Step(AssetBundleItem item)
    {
        AssetBundleCache.ABLoader loader = item.loader!;
        if (item.isLoading && loader.isDone && !item.ItsTimeToAsyncLoad(item.bundleInfo.id, BaseLoadReq.LoadType.LoadAssetBundle)) return;
        loader.CheckEngineABLoadAsyncRequest();
        if (PreferAsyncLoadBundle) loader.EnsureBundleLoadRequest();
        else if (loader.isDone) _ = loader.assetBundle;
        if (item.canBeMended) Reopen(item);
        if (!item.isLoading) Settle(item);
    }

    /// <summary>With another file, if the last one was damaged. What was loaded stays.</summary>
    void Reopen(AssetBundleItem item)
    {
        item.isMended |= item.canBeMended;
        item.Release();
        item.loader = CreateBundleLoader(item.bundleInfo, item.priority);
    }

    /// <summary>Loads the bundle now, whatever it takes.</summary>
    bool WaitForBundle(AssetBundleItem item)
    {
        if (item.isLoading && item.loader!.assetBundle == null && item.canBeMended) Reopen(item);
        if (item.isLoading && item.loader!.assetBundle == null && item.error.Length == 0) item.loader.error = "it did not come in time";
        if (item.node.List != null) Settle(item);
        return item.tryAssetBundle != null;
    }

    /// <summary>A bundle that is there, or failed, is one of the cache: there the waiting loads find it.</summary>
    void Settle(AssetBundleItem item)
    {
        if (m_bundleCacheLocked) return;
        item.OnLoadRequestStepFinished();
        if (item.error.Length > 0) ULogFile.Shared.instance.LogError("ABM: {0}{1}{2}", item.error, Environment.NewLine, item.callStack ?? "");
        item.node.List?.Remove(item.node);
        m_bundleCache.Add(item.bundleInfo.guid, item, item.bundleInfo.initGCGen);
        if (item.bundleInfo.immortal && item.tryAssetBundle != null) m_bundleCache.IncreaseImmortalCount(item.bundleInfo.guid);
        m_bundleCacheVersion++;
    }
}
