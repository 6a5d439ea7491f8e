using System.Collections.Generic;
using Morvek.Base;
using Morvek.Core;

namespace Launcher;

public sealed partial class DefaultResources
{
    /// <summary>Through these the asset records count how many of them need a bundle.</summary>
    readonly BundleRefVTable _references;

    public DefaultResources() => _references = new BundleRefVTable(
        (guid, dependencies, _, _, _) => CountReferences(guid, dependencies, 1),
        (guid, dependencies, _, _, checkhash, _) => UDebug.Ensure(CountReferences(guid, dependencies, -1) == checkhash, "UnrefBundle hash error!"));

    /// <summary>Forgets all assets and bundles. Objects that are shown stay as they are.</summary>
    public void UnloadAll()
    {
        FinishPreloading();
        foreach ((_, AssetObjectRef asset) in m_loadedAssets ?? [])
        {
            if (asset.refCount > 0)
            {
                KeepObjects(asset._bundle);
                asset._asset.refvalue?.UnloadWeak();
            }
            AssetObject.Delete(ref asset._asset);
        }
        m_loadedAssets = null;
        CloseAssetBundles(false);
    }

    /// <summary>The bundles are closed, but what was loaded from them is still shown.</summary>
    void KeepObjects(AssetBundleManifest.BundleInfo? bundle)
    {
        if (bundle == null || m_loadedBundles == null) return;
        foreach (ulong guid in (ulong[])[bundle.guid, .. bundle.depGuids ?? []])
        {
            if (m_loadedBundles.TryGetValue(guid, out IDefaultResources.AssetBundleHolder? holder)) holder._weakref++;
        }
    }

    public void CloseAssetBundles(bool cleanCache)
    {
        int count = 0;
        foreach ((ulong guid, IDefaultResources.AssetBundleHolder holder) in m_loadedBundles ?? [])
        {
            if (m_loadedContents.ContainsKey(BundleContentName(guid))) m_loadedContents[BundleContentName(guid)] = 0;
            if (holder._ab == null) continue;
            holder._ab.Unload(holder is { _ref: 0, _weakref: 0 });
            count++;
        }
        m_loadedBundles = null;
        Veakref.Delete(ref m_loadedCacheRef);
        if (cleanCache) ClearCache();
        ULogFile.Shared.instance.Log("DefaultResources.CloseAssetBundles( clearCache : {0} ) -> unload count: {1}", cleanCache, count);
    }

    /// <summary>The answer has a bit for each bundle that was found, so that giving back can be checked against taking.</summary>
    int CountReferences(ulong guid, ulong[]? dependencies, int change)
    {
        int mask = Count(guid) ? 1 : 0;
        for (int i = 0; i < dependencies?.Length; i++)
        {
            if (Count(dependencies[i])) mask |= 1 << ((i + 1) % 32);
        }
        return mask;

        bool Count(ulong bundle)
        {
            if (bundle == 0 || m_loadedBundles?.GetValueOrDefault(bundle) is not { } holder) return false;
            holder._ref += change;
            return true;
        }
    }
}
