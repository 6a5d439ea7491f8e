using System;
using Engine;
using Morvek.Base;
using Morvek.Core.Internal;

namespace Morvek.Pylonix;

// Whether a bundle that nobody holds can go. Somebody else may know more of it, and is asked.
partial class AssetBundleItem
{
    /// <summary>What that one can answer, as a negative number; 0 keeps the bundle, a number above lets it go.</summary>
    [Flags]
    public enum CollectOP { None = 0, KeepAlive = 1, Touch = 2, Weak = 4, Skip = 8 }

    const int Sweeping = 1, MakingRoom = 0;

    /// <summary>Sweeps that left the bundle for its dependents, since somebody last took it.</summary>
    int _gcSkip;

    /// <summary>Whether a sweep has to leave the bundle. A failed one stays too while somebody holds it: its references must find it.</summary>
    internal static bool CheckAlive(DataCache<ulong, AssetBundleItem>.DataCacheItem record, out bool isTouched)
    {
        AssetBundleItem item = record.value;
        isTouched = false;
        if (item.refCount > 0 || item.isPinned) return true;
        if (item.tryAssetBundle == null) return false;
        if (item.bundleInfo.immortal) return true;
        int verdict = item.Ask(record, -item._gcSkip, Sweeping);
        if (verdict > 0) item._gcSkip = 0;
        if (verdict >= 0) return verdict == 0;
        var operations = (CollectOP)(-verdict);
        isTouched = (operations & CollectOP.Touch) != 0;
        if ((operations & CollectOP.Weak) != 0) item.weakRefCount++;
        if ((operations & CollectOP.Skip) != 0) item._gcSkip++;
        return (operations & CollectOP.KeepAlive) != 0;
    }

    /// <summary>Whether the bundle can go when the cache is made smaller.</summary>
    internal static bool CheckRemoveable(DataCache<ulong, AssetBundleItem>.DataCacheItem record)
    {
        AssetBundleItem item = record.value;
        if (item.refCount > 0 || item.isPinned) return false;
        return item.tryAssetBundle == null || !item.bundleInfo.immortal && item.Ask(record, 0, MakingRoom) > 0;
    }

    int Ask(DataCache<ulong, AssetBundleItem>.DataCacheItem record, int weight, int mode)
    {
        const int CanGo = 1;
        if (AssetBundleManager._ExtraCheckBundleIsCollectable is not { } check) return CanGo;
        try
        {
            return check(new DataCacheItem<AssetBundleManifest.BundleInfo, IPropertyTable>
            {
                key = bundleInfo, value = this, lastTouchedTime = record.lastTouchedTime, livedTime = record.livedTime, generation = record.generation,
                immortalCount = record.immortalCount, discarded = record.discarded, refCount = weakRefCount, collectableWeight = weight,
            }, mode);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return CanGo;
        }
    }
}
