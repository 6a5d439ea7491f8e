using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using ZUVovadar;

namespace Morvek.Core;

// Bundles that were replaced while the game runs, and the collection of shaders.
partial class AssetSystemSetup
{
    const int WarmupBudgetMS = 5000;

    /// <summary>After an update: from now on, all that is loaded comes out of the new bundles.</summary>
    public static void FullReload() => Reload(0, null, null);

    /// <summary>The assets that the program keeps are loaded anew. Whoever holds others goes on with them.</summary>
    public static void Reload<TCtx>(TCtx ctx, Action<TCtx>? doActionBeforeReload, Action<TCtx>? doActionAfterReload)
    {
        AssetLoader.StopAllLoading();
        List<(string key, (AssetReferencePath path, HandleRef<AssetReference> handle) entry)> kept = [];
        GlobalAssetCache.sharedInstance?.GetAll(kept);
        GlobalAssetCache.Clear();
        AssetManager.sharedInstance?.DiscardAll();
        ABMApi.Close();
        ABMGC.Reset();
        ABMApi.ReloadManifest();
        Utils.PCall(doActionBeforeReload, ctx);
        foreach ((string key, (AssetReferencePath path, _)) in kept)
        {
            HandleRef<AssetReference> fresh = GlobalAssetCache.LoadAsset(path, null, null);
            bool isLoaded = !fresh.IsNull() && GlobalAssetCache.sharedInstance!.AddCache(key, (path, fresh));
            ULogFile.Shared.instance.Log("GlobalAssetCache Reload: '{0}', ok = {1}.", key, isLoaded);
        }
        if (ShaderCollection.valid)
        {
            LoadAllShaders();
            WarmupAllShaders();
        }
        Utils.PCall(doActionAfterReload, ctx);
    }

    public static void LoadAllShaders()
    {
        if (AssetLoader.LoadGlobalAsset(ShaderCollection.AssetPath, typeof(GameObject)).asset is not GameObject template)
        {
            ULogFile.Shared.instance.Log("ShaderCollection load failed!");
            return;
        }
        ShaderCollection.Destroy();
        GameObject made = EngineObject.Instantiate(template);
        if (ShaderCollection.sharedInstance is not { } collection) return;
        ULogFile.Shared.instance.Log("ShaderCollection: loaded = {0}, total = {1}", collection.loadedCount, collection.totalCount);
        collection.Dump();
        made.name = $"[{nameof(ShaderCollection)}]";
        made.transform.SetParent(Root.root, false);
    }

    /// <summary>The most urgent in any case, others as long as nobody waits too long for them.</summary>
    public static void WarmupAllShaders()
    {
        if (!ShaderCollection.valid) return;
        long start = Utils.GetSystemTicksMS64();
        int warm = 0;
        foreach (ShaderCollection.ShaderItem item in ShaderCollection.sharedInstance!.shaders)
        {
            if (item.variants == null) continue;
            if (item.priority == ShaderCollection.ShaderItem.Priority.Low) break;
            if (item.priority == ShaderCollection.ShaderItem.Priority.Normal && Utils.GetSystemTicksMS64() - start > WarmupBudgetMS) break;
            item.variants.WarmUp();
            warm += item.variants.variantCount;
        }
        ULogFile.Shared.instance.Log("WarmUp shader variants: {0}, elapsed: {1}/ms", warm, Utils.GetSystemTicksMS64() - start);
    }
}
