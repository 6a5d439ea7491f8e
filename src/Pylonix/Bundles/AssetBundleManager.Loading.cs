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

    /// <summary>Loads an asset now; the empty handle when that fails. A load of the same path that is under way ends with it, when it went well.</summary>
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
        if (FindEntry(assetPath, type, "Load") is not { } entry) return default;
        HandleRef<AssetObject> asset = LoadNow(assetPath, entry, type, FixFlags(entry, flags));
        // All is open now: who waits need not wait longer, and gets a record of his own.
        if (asset.IsNull() || FindLoad(assetPath) is not { assetIsLoaded: false } pending) return asset;
        HandleRef<AssetObject> theirs = LoadNow(assetPath, entry, pending.type, pending.flags);
        // Looked for again: hooks may have begun or ended it meanwhile.
        if (!theirs.IsNull() && FindLoad(assetPath) == pending && !pending.assetIsLoaded) pending.loadedAsset = theirs;
        else AssetObject.Delete(ref theirs);
        return asset;
    }

    HandleRef<AssetObject> LoadNow(string assetPath, AssetBundleManifest.BundleInfo entry, Type? type, AssetLoadFlag flags)
    {
        BundleHold? hold = BundleHold.New(assetPath);
        try
        {
            return LoadNow(hold, entry, type, flags);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return default;
        }
        finally
        {
            BundleHold.Delete(ref hold);
        }
    }

    HandleRef<AssetObject> LoadNow(BundleHold hold, AssetBundleManifest.BundleInfo entry, Type? type, AssetLoadFlag flags)
    {
        if (!HoldBundles(hold, entry, (flags & AssetLoadFlag.StrongReferences) != 0, EnginePriority.Default, !EnhanceSyncLoadingSpeed)) return default;
        foreach (AssetBundleItem item in hold.items)
        {
            // The others load on, for whoever else waits for them.
            if (!WaitForBundle(item)) return default;
        }
        if (entry.assetType == AssetType.Level) return MakeRecord(hold, null, type, flags, null);
        return MakeRecord(hold, Mend(hold, LoadFromEngine(hold, type, flags), type, flags), type, flags, null);
    }

    static object? LoadFromEngine(BundleHold hold, Type? type, AssetLoadFlag flags)
    {
        using var scope = new FunctionCallStackScope(hold.cue);
        return (flags & AssetLoadFlag.LoadAssetWithSubAssets) != 0 ? hold.main.LoadAssetWithSubAssets(hold.cue, type) : hold.main.LoadAsset(hold.cue, type);
    }

    /// <summary>
    /// Where a copy on the device turns out damaged, the asset's bundles are opened anew and it is loaded once more: it may refer to what was missing.
    /// </summary>
    object? Mend(BundleHold hold, object? loaded, Type? type, AssetLoadFlag flags)
    {
        if (!hold.items.Exists(static item => item.canBeMended)) return loaded;
        foreach (AssetBundleItem item in hold.items) Reopen(item);
        return hold.items.TrueForAll(WaitForBundle) ? LoadFromEngine(hold, type, flags) : loaded;
    }

    /// <summary>An asset that the bundle does not have gives the empty handle. A place has none: its record only holds the bundles.</summary>
    HandleRef<AssetObject> MakeRecord(BundleHold hold, object? loaded, Type? type, AssetLoadFlag flags, string? callStack)
    {
        if (loaded is EngineObject[] assets) return AssetObject.New(assets, hold.cue, type, flags, TakeRecord(hold, flags), callStack);
        var asset = loaded as EngineObject;
        return asset == null && hold.main.bundleInfo.assetType != AssetType.Level ? default : AssetObject.New(asset, hold.cue, type, flags, TakeRecord(hold, flags), callStack);
    }

    AssetBundleRef? TakeRecord(BundleHold hold, AssetLoadFlag flags)
    {
        if ((flags & AssetLoadFlag.StrongReferences) == 0) return null;
        AssetBundleRef record = hold.TakeRecord();
        if (DebugTraceBundleDetails) GetABRefSnapshot(hold.main, record.details = Dataset.FromPool(Dataset.Type.HashTable));
        return record;
    }

    AssetBundleManifest.BundleInfo? FindEntry(string assetPath, Type? type, string operation)
    {
        if (manifest == null)
        {
            ULogFile.Shared.instance.LogError("ABM: {0}(): No Manifest loaded.", operation);
            return null;
        }
        AssetBundleManifest.BundleInfo? entry = manifest.Find(assetPath);
        if (entry == null) ULogFile.Shared.instance.LogError("ABM: {0} '{1}' : {2} failed due to the manifest info missing.", operation, assetPath, type?.Name ?? "??");
        else if (DebugMode) ULogFile.Shared.instance.Log("{0}", entry.DumpToText($"ABM: {operation} '{assetPath}' : {type?.Name ?? "??"}"));
        return entry;
    }

    /// <summary>A video is read while it plays.</summary>
    static AssetLoadFlag FixFlags(AssetBundleManifest.BundleInfo entry, AssetLoadFlag flags)
    {
        if (entry.assetType != AssetType.Video) return DisableStrongReferences ? flags & ~AssetLoadFlag.StrongReferences : flags;
        UDebug.Ensure((flags & AssetLoadFlag.StrongReferences) != 0, "ABM: not strong references for video!");
        return flags | AssetLoadFlag.StrongReferences;
    }
}
