/*
 * Checks how the level loader queues assets, reports progress and gives back what it holds when a
 * place is left. A test pushes items or handles, steps the installed assets until the loader has
 * finished and then looks at the pools behind them. The loader is created after the managers and
 * pools and destroyed before them, an order kept by the field initializers and by Dispose.
 */
using System;
using Game.Tests.Packages;
using Morvek.Base;
using Morvek.Core;
using PlumeGame;
using static PlumeGame.LevelAssetsLoader;

namespace Game.Tests.Places;

public sealed class LevelAssetsLoaderTests : IDisposable
{
    const string Acorn = "Models/Acorn/Acorn", Lantern = "Models/Lantern/Lantern";

    readonly InstalledAssets _bundles = new();
    readonly LevelAssetsLoader _loader = LevelAssetsLoader.Create()!;

    public void Dispose()
    {
        LevelAssetsLoader.Destroy();
        _bundles.Dispose();
    }

    [Fact]
    public void Templates_are_ready_when_the_progress_is_full_and_stay_until_the_place_is_left()
    {
        Assert.Equal((1f, false), (_loader.progress, _loader.isLoading));
        Assert.True(_loader.PushLoadItem(Acorn, PreloadType.Prefab, 0, null) && _loader.PushLoadItem(Lantern, PreloadType.Prefab, 0, null));
        // An item already queued and one without a name are both refused. The second call runs
        // because the first returns false, and the count below stays at 2.
        Assert.False(_loader.PushLoadItem(Acorn, PreloadType.Prefab, 0, null) || _loader.PushLoadItem("", PreloadType.Prefab, 0, null));
        Assert.Equal((0f, true, 2), (_loader.progress, _loader.enabled, _loader.totalCount));

        float last = 0;
        _bundles.StepUntil(() =>
        {
            // Progress may stand still between steps but must not fall back.
            Assert.True(_loader.progress >= last);
            last = _loader.progress;
            return !_loader.enabled;
        });
        Assert.Equal((1f, false), (_loader.progress, _loader.isLoading));
        PrefabPool acorns = PrefabLoader.pool!.GetPrefabPool(Acorn)!;
        // The loader holds one strong reference to the template, which Unload gives back, so the
        // count goes from 1 to 0.
        Assert.Equal(1, acorns.strongRefCount);
        _loader.Unload();
        Assert.Equal((0, 0), (acorns.strongRefCount, _loader.totalCount));
    }

    [Fact]
    public void A_load_of_somebody_else_is_waited_for_also_when_there_is_nothing_else_to_do()
    {
        HandleRef<AssetReference> acorn = AssetLoader.PreloadPrefab(Acorn, true, 0);
        _loader.PushAsyncHandle(acorn);
        // With no items of its own, the loader shows 0.5 and counts as loading until the handle is
        // done. The test made the handle and therefore releases it itself.
        Assert.Equal((0.5f, true), (_loader.progress, _loader.isLoading));
        _bundles.StepUntil(() => !_loader.isLoading);
        Assert.False(acorn.refvalue!.isLoading);
        AssetLoader.ReleaseAssetHandle(acorn);
    }

    [Fact]
    public void A_place_that_is_left_takes_no_pool_the_levels_that_are_set_for_good()
    {
        const string Dust = "Dust";
        HandleRef<AssetReference> dust = AssetLoader.PreloadVFX(Dust, true, 0);
        _bundles.StepUntil(() => !dust.refvalue!.isLoading);
        PrefabPool pool = dust.refvalue!.prefabPool!;
        // The read-only levels are 6 and 3, while the item pushed below asks for 2. The pool is
        // filled with 2 free instances, yet after Unload the levels are still 6 and 3.
        new PrefabPool.Settings { waterLevelHigh = 6, waterLevelAvg = 3, globalReadonly = true }.Apply(pool);
        var wanted = Dataset.FromPool(Dataset.Type.Default);
        foreach (string key in (ReadOnlySpan<string>)["num", "avg", "max"]) wanted.Set(key, 2);
        _loader.PushLoadItem(Dust, PreloadType.VFXPoolSetup, 0, wanted);
        _bundles.StepUntil(() => !_loader.enabled);
        Assert.Equal(2, pool.freeCount);
        _loader.Unload();
        Assert.Equal((6, 3), (pool.waterLevelHigh, pool.waterLevelAvg));
        AssetLoader.ReleaseAssetHandle(dust);
    }

    [Fact]
    public void Effects_come_first_and_names_from_the_end_of_the_alphabet()
    {
        PreloadItem[] queue = [Item(PreloadType.VFX, "a"), Item(PreloadType.Generic, "a"), Item(PreloadType.VFX, "b"), Item(PreloadType.Prefab, "a")];
        // The sort puts the most urgent item last, hence the reversal: VFX b, VFX a, Prefab a,
        // Generic a.
        Array.Sort(queue);
        Array.Reverse(queue);
        Assert.Equal(["b", "a", "a", "a"], Array.ConvertAll(queue, static item => item.name));
        Assert.Equal([PreloadType.VFX, PreloadType.VFX, PreloadType.Prefab, PreloadType.Generic], Array.ConvertAll(queue, static item => item.type));

        static PreloadItem Item(PreloadType type, string name) => new(type, name, SpriteManager.SpriteKey.Empty, 0, null);
    }
}
