using System;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Internal;

namespace Morvek.Pylonix;

// Loads that the caller waits for, and what all loads have in common.
partial class AssetBundleManager
{
    public int curAssetLoadReqCount { get; private set; }

    /// <summary>Loads an asset now; the empty handle when that fails. A load of the same path that is under way gets the same record.</summary>
    public HandleRef<AssetObject> Load(string assetPath, Type? type, AssetLoadFlag flags)
    {
        BeginLoading();
        curAssetLoadReqCount++;
        try
        {
            return LoadNow(assetPath, type, flags);
        }
        finally
        {
            curAssetLoadReqCount--;
            EndLoading();
        }
    }

    HandleRef<AssetObject> LoadNow(string assetPath, Type? type, AssetLoadFlag flags)
    {
        if (FindLoad(assetPath) is { assetIsLoaded: true } finished)
        {
            CheckSame(finished, type, flags);
            finished.isShared |= !finished.loadedAsset.IsNull();
            return finished.loadedAsset;
        }
        HandleRef<AssetObject> asset = default;
        if (FindEntry(assetPath, type, "Load") is { } entry)
        {
            flags = FixFlags(entry, flags);
            BundleHold? hold = BundleHold.New(assetPath);
            try
            {
                if (HoldBundles(hold, entry, (flags & AssetLoadFlag.StrongReferences) != 0, EnginePriority.Default) && WaitForBundles(hold)) asset = LoadNow(hold, entry, type, flags);
            }
            catch (Exception failure)
            {
                ULogFile.Shared.instance.LogException(failure);
            }
            BundleHold.Delete(ref hold);
        }
        // Looked for again: a callback may have begun or ended it meanwhile.
        if (FindLoad(assetPath) is not { assetIsLoaded: false } pending) return asset;
        CheckSame(pending, type, flags);
        pending.loadedAsset = asset;
        pending.isShared = !asset.IsNull();
        return asset;
    }

    static HandleRef<AssetObject> LoadNow(BundleHold hold, AssetBundleManifest.BundleInfo entry, Type? type, AssetLoadFlag flags)
    {
        if (entry.assetType == AssetType.Level) return MakeRecord(hold, null, type, flags, null);
        AssetBundle bundle = hold.items[^1].tryAssetBundle!;
        if ((flags & AssetLoadFlag.LoadAssetWithSubAssets) != 0) return AssetObject.New(bundle.LoadAssetWithSubAssets(hold.cue, type), hold.cue, type, flags, TakeRecord(hold, flags));
        EngineObject? asset = bundle.LoadAsset(hold.cue, type);
        return asset == null ? default : MakeRecord(hold, asset, type, flags, null);
    }

    /// <summary>Each one is waited for, also behind one that failed: others may need it.</summary>
    bool WaitForBundles(BundleHold hold)
    {
        bool all = true;
        foreach (AssetBundleItem item in hold.items) all &= WaitForBundle(item);
        return all;
    }

    static HandleRef<AssetObject> MakeRecord(BundleHold hold, EngineObject? asset, Type? type, AssetLoadFlag flags, string? callStack) =>
        AssetObject.New(asset, hold.cue, type, flags, TakeRecord(hold, flags), callStack);

    static AssetBundleRef? TakeRecord(BundleHold hold, AssetLoadFlag flags) => (flags & AssetLoadFlag.StrongReferences) != 0 ? hold.TakeRecord() : null;

    AssetBundleManifest.BundleInfo? FindEntry(string assetPath, Type? type, string operation)
    {
        AssetBundleManifest.BundleInfo? entry = manifest?.Find(assetPath);
        if (entry == null) ULogFile.Shared.instance.LogError("ABM: {0} '{1}' : {2} failed due to the manifest info missing.", operation, assetPath, type?.Name ?? "??");
        else if (DebugMode) ULogFile.Shared.instance.Log("{0}", entry.DumpToText($"ABM: {operation} '{assetPath}' : {type?.Name ?? "??"}"));
        return entry;
    }

    /// <summary>A video is read while it plays.</summary>
    static AssetLoadFlag FixFlags(AssetBundleManifest.BundleInfo entry, AssetLoadFlag flags) =>
        entry.assetType == AssetType.Video ? flags | AssetLoadFlag.StrongReferences : DisableStrongReferences ? flags & ~AssetLoadFlag.StrongReferences : flags;

    static void CheckSame(ABMLoadRequest request, Type? type, AssetLoadFlag flags)
    {
        const AssetLoadFlag Compared = AssetLoadFlag.StrongReferences | AssetLoadFlag.LoadAssetWithSubAssets;
        if (type != null && request.type != type) UDebug.Ensure(false, $"ABM: Load type mismatch! {request.assetPath}: {request.type?.Name} and {type.Name}");
        if ((request.flags & Compared) != (flags & Compared)) UDebug.Ensure(false, $"ABM: Load flags mismatch! {request.assetPath}: {request.flags} and {flags}");
    }
}
