/*
 * Interface templates are loaded by path into a pool of their own, apart from that of the models,
 * and go back through Release or Unload. Loading uses the property that may make the pool, while
 * giving back and cleaning only use one that exists. Unlike PrefabLoader, it replaces no paths and
 * asks no fallback hook itself.
 */
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>Templates of the user interface out of their pool, in the language of now.</summary>
public static class UILoader
{
    static SpawnPool? s_pool;

    /// <summary>
    /// Reading knownPool fills s_pool when a pool exists. Otherwise one is requested, but only
    /// while GameObjectPool has an instance.
    /// </summary>
    public static SpawnPool? pool => knownPool != null ? s_pool : s_pool = GameObjectPool.sharedInstance != null ? GameObjectPool.GetPool(PoolName.UI) : null;

    /// <summary>The pool if there is one, whoever made it.</summary>
    static SpawnPool? knownPool => s_pool != null ? s_pool : s_pool = GameObjectPool.TryGetPool(PoolName.UI, out SpawnPool? known) ? known : null;

    /// <summary>Loads the template itself, without an instance.</summary>
    public static HandleRef<AssetObject> LoadPrefabAsset(string filePath, string? assetVariant) =>
        AssetLoader.LoadPrefabAssetWithVariant(filePath, AssetLoadFlag.None, assetVariant);

    /// <summary>
    /// Gives only the transform of the loader's result, and null when there is no instance.
    /// </summary>
    public static Transform? LoadPrefabFromPool(string filePath, AssetLoadFlag flags = AssetLoadFlag.None, int scopes = 0) =>
        AssetLoader.LoadPrefabFromPoolWithVariant(filePath, pool!, AssetLoadOption.InstantiatePrefab, flags, scopes, null, null).Item2;

    /// <summary>
    /// Clears only its own copy of the reference; the caller's variable stays set.
    /// </summary>
    public static void Release(Transform? trans) => Unload(ref trans);

    /// <summary>Gives an instance back and clears the caller's variable.</summary>
    public static void Unload(ref Transform? trans)
    {
        // Without a pool nothing is despawned, yet the variable is still cleared.
        if (trans != null && knownPool is { } templates) templates.Despawn(trans, true, false);
        trans = null;
    }

    /// <summary>
    /// The cleaning calls hand on a null pool when none has been made, rather than make one to
    /// clean.
    /// </summary>
    public static void Sweep(bool force, bool includeImmortals) => AssetLoader.SweepPool(knownPool, force, includeImmortals);
    public static void ClearPoolWithAssetUsageScopeMask(int scopes, bool includeImmortals) =>
        AssetLoader.ClearPoolWithAssetUsageScopeMask(knownPool, scopes, includeImmortals);
    public static void ClearPool(bool forceClearAll) => AssetLoader.ClearPool(knownPool, forceClearAll);
    public static void ClearExcludeVariant(string variant) => AssetLoader.ClearExcludeVariant(knownPool, variant);
    public static void ResetPoolGeneration() => AssetLoader.ResetPoolGeneration(knownPool);

    public static void TrimUnusedPrefabPools()
    {
        if (knownPool is { } templates) templates.TrimUnusedPools(0);
    }
}
