using System;
using System.Collections.Generic;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Pylonix;

// Who holds which bundle.
partial class AssetBundleManager
{
    /// <summary>
    /// Takes references on a bundle and on what it needs. The answer has a bit for each bundle that was found: the first for the bundle itself.
    /// </summary>
    public int RefBundle(ulong guid, ulong[]? depGuids, int idFlags, byte[]? depFlags, object? cue) =>
        Visit(guid, depGuids, idFlags, depFlags, "inc_ref", cue, static (item, cue) => item.inc_ref(cue));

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
            if (TryGetBundleFromCache(wanted) is { } item)
            {
                visit(item, cue);
                mask |= 1 << (i + 1 & 31);
            }
            else UDebug.Ensure(false, $"ABM: {operation}: {wanted:x}");
        }
        return mask;
    }

    /// <summary>A bundle that is loaded, failed or loading; this counts as a use.</summary>
    public AssetBundleItem? TryGetBundleFromCache(ulong guid)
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
}
