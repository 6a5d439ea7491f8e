using System.Collections.Generic;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Pylonix;

/// <summary>
/// What one load needs to stay open: the asset's bundle and all that it refers to. It also gathers what the asset's record will hold in its place.
/// Pooled; whoever took it gives it back.
/// </summary>
sealed class BundleHold
{
    /// <summary>In loading order; the asset's own bundle is the last.</summary>
    readonly List<AssetBundleItem> _items = [];
    AssetBundleRef _record;

    static BundleHold()
    {
        SimplePool<BundleHold>.CreateInstance = static () => new BundleHold();
        SimplePool<BundleHold>.DtorFunc = static hold => hold.Release();
    }

    internal List<AssetBundleItem> items => _items;
    /// <summary>The asset's own bundle.</summary>
    internal AssetBundleItem main => _items[^1];
    /// <summary>The asset that is loaded.</summary>
    internal string cue { get; private set; } = "";
    /// <summary>The references that the asset's record will have.</summary>
    internal ref AssetBundleRef record => ref _record;
    /// <summary>Frames until the bundles are given back.</summary>
    internal int delayFrame { get; set; }

    internal static BundleHold New(string cue)
    {
        BundleHold hold = SimplePool<BundleHold>.sharedInstance.Allocate();
        hold.cue = cue;
        return hold;
    }

    internal static void Delete(ref BundleHold? hold) => SimplePool<BundleHold>.sharedInstance.Free(ref hold);

    internal void Add(AssetBundleItem item)
    {
        item.inc_ref(cue);
        _items.Add(item);
    }

    /// <summary>Passes the collected references on to the asset's record.</summary>
    internal AssetBundleRef TakeRecord()
    {
        AssetBundleRef record = _record;
        _record = default;
        return record;
    }

    void Release()
    {
        foreach (AssetBundleItem item in _items) item.dec_ref(cue);
        _items.Clear();
        _record.Reset();
        (cue, delayFrame) = ("", 0);
    }
}
