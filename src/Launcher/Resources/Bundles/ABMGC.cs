using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Core.Internal;
using Morvek.Pylonix;

namespace Morvek.Core;

/// <summary>
/// Keeps unused bundles open while bundles that were loaded with them are in use, which would soon open them again. After some sweeps such a bundle
/// is closed, but the objects from it stay. Main thread.
/// </summary>
public static class ABMGC
{
    const int FontBit = 1 << (int)AssetType.Font, BinBit = 1 << (int)AssetType.Bin, PrefabBit = 1 << (int)AssetType.Prefab;
    const int LevelBit = 1 << (int)AssetType.Level, GenericBit = 1 << (int)AssetType.Generic;
    const int PictureBits = 1 << (int)AssetType.Unknown | 1 << (int)AssetType.Mix | 1 << (int)AssetType.Texture;

    static readonly Dictionary<ulong, Node> s_nodes = [];
    static Stat s_stat;

    /// <summary>Bundles that were opened and closed; counted while the console log is on.</summary>
    public struct Stat
    {
        /// <summary>Whether the graph is in use.</summary>
        public bool enabled;
        public int open, openImmortal, openFromMemory, openFromRequest, close;
        /// <summary>Bundles that were closed together with all objects loaded from them.</summary>
        public int closeWithDestroy;
    }

    /// <summary>An open bundle, with links to the bundles that need it and those that it needs.</summary>
    sealed class Node
    {
        internal readonly HashSet<Node> broughtBy = [], brings = [];
    }

    public static Stat stat => s_stat;

    /// <summary>Connects the graph with the bundle manager, which must exist.</summary>
    public static void Setup()
    {
        if (!ABMApi.valid || !Application.isPlaying) return;
        AssetBundleRef.ABRefFlagsConverter = ABRefFlagsConverter;
        ABMApi.SetBundleRefVTable(new BundleRefVTable(IncRef, ABMApi.UnrefBundle));
        ABMApi.SetExtraCheckBundleIsCollectableHandler(CheckIsCollectable);
        s_stat.enabled = true;
        AssetBundleManager._OnBundleLoaded -= OnLoaded;
        AssetBundleManager._OnBundleLoaded += OnLoaded;
        AssetBundleManager._OnBundleUnload -= OnUnload;
        AssetBundleManager._OnBundleUnload += OnUnload;
        AssetBundleManager._OnBundleUnloadPreCheck = static (_, isEnough) => isEnough ? DataCacheCollectableFlag.No : DataCacheCollectableFlag.Yes;
        ULogFile.Shared.instance.Log("ABMGC: Set an extra bundle collectable checker.");
    }

    /// <summary>Forgets the graph, as all bundles were closed.</summary>
    public static void Reset()
    {
        if (!s_stat.enabled) return;
        s_nodes.Clear();
        s_stat = new Stat { enabled = true };
        ULogFile.Shared.instance.Log("ABMGC: Reset");
    }

    /// <summary>Bundles that are only parts of others need no references of their own.</summary>
    internal static AssetBundleRef.Flags ABRefFlagsConverter(AssetBundleManifest.BundleInfo info, AssetBundleManifest.BundleInfo? parent)
    {
        AssetBundleRef.Flags flags = info.immortal ? AssetBundleRef.Flags.Immortal : AssetBundleRef.Flags.None;
        if ((info.flags & AssetBundleManifest.Flags.Ref_0) != 0)
        {
            flags |= AssetBundleRef.Flags.Ref_0;
            if ((info.assetTypeMask & ~(FontBit | BinBit | PrefabBit | LevelBit | GenericBit)) == 0) flags |= AssetBundleRef.Flags.Disable;
        }
        if ((info.flags & AssetBundleManifest.Flags.Ref_1) != 0)
        {
            flags |= AssetBundleRef.Flags.Ref_1;
            if (parent != null && (info.assetTypeMask & ~(BinBit | PrefabBit | GenericBit)) == 0) flags |= AssetBundleRef.Flags.Disable;
        }
        return flags;
    }

    static int IncRef(ulong guid, ulong[]? depGuids, int flags, byte[]? depFlags, object? cue)
    {
        try
        {
            return ABMApi.RefBundle(guid, depGuids, flags, depFlags, cue);
        }
        finally
        {
            if (depGuids != null || (flags & (int)AssetBundleRef.Flags.Ref_0) == 0) Remember(guid, depGuids);
        }
    }

    static void Remember(ulong entry, ulong[]? needed)
    {
        Connect(entry, null);
        foreach (ulong guid in needed ?? [])
        {
            if (guid != 0) Connect(guid, needed);
        }
    }

    /// <summary>Links the bundle with those that it needs.</summary>
    /// <param name="among">The bundles that count; null for all that the bundle needs.</param>
    static void Connect(ulong guid, ulong[]? among)
    {
        if (ABMApi.GetAssetBundleCacheInfo(guid).Item1 is not { depGuids: { } needed } root) return;
        for (int i = 0; i < needed.Length; i++)
        {
            if (needed[i] == guid || root.deps![i].immortal || among != null && !among.Contains(needed[i])) continue;
            (AssetBundleManifest.BundleInfo? info, DataCacheItem<ulong, HandleRef<IRefable>> item) = ABMApi.GetAssetBundleCacheInfo(needed[i]);
            if (info == null || item.value.refvalue is not AssetBundleItem { weakRefCount: 0 }) continue;
            Node user = NodeOf(guid), used = NodeOf(needed[i]);
            user.brings.Add(used);
            used.broughtBy.Add(user);
        }
    }

    static Node NodeOf(ulong guid)
    {
        if (!s_nodes.TryGetValue(guid, out Node? node)) s_nodes.Add(guid, node = new Node());
        return node;
    }

    static void OnLoaded(AssetBundle bundle, AssetBundleManifest.BundleInfo info, bool isFromRequest, bool isFromMemory)
    {
        if (!UDebug.enabled) return;
        s_stat.open++;
        if (info.immortal) s_stat.openImmortal++;
        if (isFromMemory) s_stat.openFromMemory++;
        if (isFromRequest) s_stat.openFromRequest++;
    }

    static void OnUnload(AssetBundle bundle, bool withAssets, AssetBundleManifest.BundleInfo info, int kind)
    {
        if (UDebug.enabled)
        {
            s_stat.close++;
            if (withAssets) s_stat.closeWithDestroy++;
        }
        if (!s_nodes.Remove(info.guid, out Node? node)) return;
        foreach (Node used in node.brings) used.broughtBy.Remove(node);
        foreach (Node user in node.broughtBy) user.brings.Remove(node);
    }

    /// <summary>Tells the bundle manager's cache whether an unused bundle can be closed, or what else to do with it.</summary>
    /// <param name="mode">1 when a sweep asks, which also takes an instruction as answer; 0 when the cache gets smaller.</param>
    internal static int CheckIsCollectable(DataCacheItem<AssetBundleManifest.BundleInfo, IPropertyTable> item, int mode)
    {
        const int CanGo = 1, Stays = 0;
        AssetBundleManifest.BundleInfo info = item.key;
        if ((info.flags & AssetBundleManifest.Flags.Ref_0) != 0 || item.refCount > 0) return CanGo;
        if (!s_nodes.TryGetValue(info.guid, out Node? node) || node.broughtBy.Count == 0) return CanGo;
        if (mode == 0 || info.depGuids == null) return Stays;
        if (-item.collectableWeight <= SweepsToStay(info)) return -(int)(AssetBundleItem.CollectOP.KeepAlive | AssetBundleItem.CollectOP.Skip);
        if (UDebug.enabled) ULogFile.Shared.instance.Log("ABMGC: Make assetbundle weak for safe unload: '{0}', type: '{1}'", info.nameId, info.assetType);
        return -(int)AssetBundleItem.CollectOP.Weak;
    }

    /// <summary>How many sweeps an unused bundle stays open. Pictures stay longer, as they take long to load.</summary>
    static int SweepsToStay(AssetBundleManifest.BundleInfo info)
    {
        if ((info.assetTypeMask & PictureBits) != 0) return 4;
        return info.assetType is AssetType.Prefab or AssetType.Level ? info.loadFromMemory ? 1 : 2 : 3;
    }
}
