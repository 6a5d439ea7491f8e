using System;
using System.Collections.Generic;
using System.Text;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Internal;

namespace Morvek.Pylonix;

// Finding and opening bundles, and who holds them.
partial class AssetBundleManager
{
    /// <summary>
    /// Takes references on a bundle and on what it needs. The answer has a bit for each bundle that was found: the first for the bundle itself.
    /// </summary>
    public int RefBundle(ulong guid, ulong[]? depGuids, int idFlags, byte[]? depFlags, object? cue) =>
        Visit(guid, depGuids, idFlags, depFlags, "inc_ref", cue, static (item, _) => item.inc_ref());

    /// <summary>Gives them back. False, and a word in the log, when other bundles are found than those that were taken.</summary>
    public bool UnrefBundle(ulong guid, ulong[]? depGuids, int idFlags, byte[]? depFlags, int checkhash, object? cue)
    {
        int found = Visit(guid, depGuids, idFlags, depFlags, "dec_ref", cue, static (item, cue) => item.dec_ref(cue));
        return found == checkhash || UDebug.Ensure(false, $"ABM: UnrefBundle checkhash error: {guid:x}, {found:x} VS. {checkhash:x}");
    }

    int Visit(ulong guid, ulong[]? depGuids, int idFlags, byte[]? depFlags, string operation, object? cue, Action<AssetBundleItem, object?> visit)
    {
        int mask = 0;
        int dependencies = depGuids != null && depFlags != null ? depGuids.Length : 0;
        for (int i = -1; i < dependencies; i++)
        {
            ulong wanted = i < 0 ? guid : depGuids![i];
            int flags = i < 0 ? idFlags : depFlags![i];
            if (wanted == 0 || (flags & (int)AssetBundleRef.Flags.Disable) != 0) continue;
            if (FindBundle(wanted) is { } item)
            {
                visit(item, cue);
                mask |= 1 << (i + 1 & 31);
            }
            else UDebug.Ensure(false, $"ABM: {operation}: {wanted:x}");
        }
        return mask;
    }

    /// <summary>A bundle that is loaded, failed or loading; this counts as a use.</summary>
    AssetBundleItem? FindBundle(ulong guid)
    {
        if (m_bundleCache.TryGetValue(guid, out AssetBundleItem? item, sweep: false)) return item;
        foreach (LinkedList<AssetBundleItem> slot in m_bundleQueue)
        {
            for (LinkedListNode<AssetBundleItem>? node = slot.First; node != null; node = node.Next)
            {
                if (node.Value.bundleInfo.guid == guid) return node.Value;
            }
        }
        return null;
    }

    /// <summary>
    /// Holds the asset's bundle and all that it needs, and begins to load those that are not there. False when one of them cannot be had.
    /// </summary>
    bool HoldBundles(BundleHold hold, AssetBundleManifest.BundleInfo entry, bool isStrong, EnginePriority priority)
    {
        ref AssetBundleRef record = ref hold.record;
        record.Reset();
        List<AssetBundleManifest.BundleInfo>? needed = entry.deps;
        for (int i = 0; i < needed?.Count; i++)
        {
            if (EnsureBundle(needed[i], hold.cue, priority) is not { } item) return false;
            hold.Add(item);
            AssetBundleRef.Flags kind = isStrong ? AssetBundleRef.FromBundleInfo(needed[i], entry) : AssetBundleRef.Flags.Disable;
            if ((kind & AssetBundleRef.Flags.Disable) != 0) item.inc_weakref();
            else (record.depFlags ??= TakeFlags(needed.Count))[i] = (byte)kind;
        }
        if (EnsureBundle(entry, hold.cue, priority) is not { } main) return false;
        hold.Add(main);
        if (!isStrong) main.inc_weakref();
        else HoldMain(ref record, entry, main);
        return true;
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
        AssetBundleItem? item = FindBundle(info.guid);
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
        if (item == null) item = new AssetBundleItem(info, entryAssetPath, priority);
        else if (m_bundleCache.Remove(info.guid, doRelease: false)) item.Release();
        item.loader = CreateBundleLoader(info, priority);
        if (item.loader == null) return null;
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
    ABLoader? CreateBundleLoader(AssetBundleManifest.BundleInfo info, EnginePriority priority)
    {
        if (info.id.AsSpan().IndexOfAny('/', '\\') >= 0)
        {
            ULogFile.Shared.instance.LogError("ABM: bundle id '{0}' is no file name.", info.id);
            return null;
        }
        var path = new StringBuilder(m_rootPath).Append('/').Append(info.id);
        if (info.withFileHash) path.Append('_').Append(info.fileHash.ToString());
        return m_abCache.LoadFromCacheOrDownload(path.Append(".ab").ToString(), info, priority);
    }

    /// <summary>Goes on with up to so many bundles that are not there yet.</summary>
    void HandleBundleLoadingQueue(int most)
    {
        int count = 0;
        for (int slot = SlotCount - 1; slot >= 0; slot--)
        {
            for (LinkedListNode<AssetBundleItem>? node = m_bundleQueue[slot].First, next; node != null; node = next)
            {
                next = node.Next;
                if (count++ > most || !ItsTimeToABMStepFoward()) return;
                AssetBundleItem item = node.Value;
                if (item.isLoading && item.loader!.isDone && !item.ItsTimeToAsyncLoad(item.bundleInfo.id, BaseLoadReq.LoadType.LoadAssetBundle)) continue;
                item.loader!.Step();
                if (!item.isLoading) Settle(item);
            }
        }
    }

    /// <summary>Loads the bundle now, whatever it takes.</summary>
    bool WaitForBundle(AssetBundleItem item)
    {
        if (item.isLoading && item.loader!.assetBundle == null && item.error.Length == 0) item.loader.Fail("it did not come in time");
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
        m_bundleCacheVersion++;
    }
}
