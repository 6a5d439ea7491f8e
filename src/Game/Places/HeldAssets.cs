/*
 * Loads assets for LevelAssetsLoader and keeps their handles in five tables until ReleaseAll gives
 * them back. Load picks the table by the item's type, and Once calls the loader only where the key
 * is missing, so the caller gets a handle to wait for just the first time. A pool setup loads its
 * effect as well, and fills the pool in the callback of that load. Plain effects and pool setups
 * have separate tables, so one path can be held by both, with a handle each.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;
using static PlumeGame.LevelAssetsLoader;

namespace PlumeGame;

/// <summary>The assets that were loaded for a place, by kind and path. Each path is loaded once.</summary>
sealed class HeldAssets
{
    const AssetLoadOption Spare = AssetLoadOption.InstantiatePrefab | AssetLoadOption.PreloadPrefab;

    readonly Dictionary<string, HandleRef<AssetReference>> _vfxTable = [], _prefabTable = [], _genericAssetTable = [], _vfxPoolRefTable = [];
    readonly Dictionary<SpriteManager.SpriteKey, HandleRef<AssetReference>> _spriteTable = [];

    /// <summary>Gives an empty reference for what was loaded before, and for sounds, which come with their bank.</summary>
    internal HandleRef<AssetReference> Load(PreloadItem item) => item.type switch
    {
        PreloadType.VFX => Once(_vfxTable, item.name, item, static item => AssetLoader.PreloadVFX(item.name, true, 0)),
        PreloadType.Prefab => Once(_prefabTable, item.name, item, static item => AssetLoader.PreloadPrefab(item.name, true, 0)),
        PreloadType.Sprite =>
            Once(
                _spriteTable, item.sprite, item,
                static item => AssetLoader.LoadGeneric(item.sprite.assetPath, typeof(Sprite), item.sprite.name, assetVariant: "")),
        PreloadType.Generic =>
            Once(_genericAssetTable, item.name, item, static item => AssetLoader.LoadGeneric(item.name, typeof(EngineObject), assetVariant: "")),
        PreloadType.VFXPoolSetup => Once(_vfxPoolRefTable, item.name, item, static item => FillPool(item)),
        _ => default,
    };

    internal void ReleaseAll()
    {
        // Goes before the releases, which empty the table through which the pools are found.
        foreach (HandleRef<AssetReference> effect in _vfxPoolRefTable.Values)
        {
            if (effect.refvalue?.prefabPool is { isSettingsReadonly: false } pool) (pool.waterLevelHigh, pool.waterLevelAvg) = (0, 0);
        }
        Release(_vfxTable);
        Release(_prefabTable);
        Release(_spriteTable);
        Release(_genericAssetTable);
        Release(_vfxPoolRefTable);
    }

    /// <summary>
    /// Only the key counts: items that differ in instance or extra share one load, and for a pool
    /// setup the numbers of the first stand. If the load throws, nothing is stored and a later item
    /// can try again.
    /// </summary>
    static HandleRef<AssetReference> Once<TKey>(
        Dictionary<TKey, HandleRef<AssetReference>> table, TKey key, PreloadItem item, Func<PreloadItem, HandleRef<AssetReference>> load)
        where TKey : notnull => table.ContainsKey(key) ? default : table[key] = load(item);

    static void Release<TKey>(Dictionary<TKey, HandleRef<AssetReference>> table) where TKey : notnull
    {
        foreach (HandleRef<AssetReference> held in table.Values) AssetLoader.ReleaseAssetHandle(held);
        table.Clear();
    }

    /// <summary>Fills the effect's pool with the wanted number of instances.</summary>
    static HandleRef<AssetReference> FillPool(PreloadItem item)
    {
        (int num, int avg, int max) = (Get("num"), Get("avg"), Get("max"));
        // The numbers are read before this call, because LevelAssetsLoader disposes the item's
        // extra as soon as Load returns, and the callback may run later.
        return AssetLoader.PreloadVFX(item.name, true, 0, (effect, _, _) =>
        {
            // A number that is missing reads as 0, and one below 1 is enough to leave the pool
            // unfilled; the effect stays held all the same.
            if (effect.prefabPool is not { } pool || Math.Min(num, Math.Min(avg, max)) < 1) return;
            if (!pool.isSettingsReadonly)
            {
                // Levels are only raised here, and avg and max may come swapped: avg 8 and max 5
                // give at least 8 for high and 5 for average.
                pool.waterLevelHigh = Math.Max(pool.waterLevelHigh, Math.Max(avg, max));
                pool.waterLevelAvg = Math.Max(pool.waterLevelAvg, Math.Min(avg, max));
            }
            Fill(pool, Math.Max(num, max));
        });

        int Get(string key) => item.extra?.Get<int>(key) ?? 0;
    }

    static void Fill(PrefabPool pool, int count)
    {
        if (pool.spawnPool is not { } spawner || pool.asset is not { } template) return;
        using var scope = new SpawnPool.PreloadScope();
        // Counts attempts, so it ends even when Spawn gives nothing. It stops early once the free
        // instances reach the high level; a level of 0 sets no limit.
        for (int i = 0; i < count && (pool.waterLevelHigh <= 0 || pool.freeCount < pool.waterLevelHigh); i++)
        {
            PrefabPool? made = null;
            Transform? instance = spawner.Spawn(template, ref made, Spare, pool.assetUsageScopeMask, null, pool.poolVariant);
            if (instance != null) spawner.Despawn(instance, true, false);
        }
    }
}
