/*
 * Checks that AssetSystemSetup.FullReload replaces the bundles without loss for those who wait,
 * for instances in use and for bundle settings. Each test loads or looks up something, reloads,
 * and compares what was there before with what comes after. Instances of the former template stay
 * with their former pool, while new loads get a pool with the new template.
 */
using System;
using Engine;
using Game.Tests.Packages;
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Internal;

namespace Game.Tests.Assets;

public sealed class ReplacedBundlesTests : IDisposable
{
    const string Acorn = "Models/Acorn/Acorn", Clouds = "Assets/Resources/Models/Sky/Clouds.png";

    readonly InstalledAssets _bundles = new();

    public ReplacedBundlesTests() => EngineUtils.SetGlobalLateUpdateRegister(LateUpdateProxy.GetRegs());

    public void Dispose() => _bundles.Dispose();

    /// <summary>
    /// The number of frames moves the reload to different points of the three loads, beginning with
    /// none of them stepped at all.
    /// </summary>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(4)]
    public void Whoever_waits_for_an_asset_gets_the_new_one(int frames)
    {
        int heard = 0;
        AssetReference Wait() => AssetLoader.LoadPrefab(Acorn, PoolName.Default, async: true, (_, _) => heard++);
        AssetReference first = Wait(), second = Wait(), picture = AssetLoader.LoadGeneric(Clouds, typeof(Texture2D), null, async: true, (_, _) => heard++);
        for (int i = 0; i < frames; i++) _bundles.Step();
        AssetSystemSetup.FullReload();
        _bundles.StepUntil(() => heard == 3);
        Assert.True(first.instancedGO && second.instancedGO && picture.asset!.obj is Texture2D);
    }

    [Fact]
    public void New_instances_come_from_the_new_template_while_the_old_ones_go_on()
    {
        AssetReference Load() => AssetLoader.LoadPrefab(Acorn, PoolName.Default, async: false);
        AssetReference old = Load(), spare = Load();
        PrefabPool former = old.prefabPool!;
        // The spare goes back to the former pool before the reload, and the next load must not be
        // served with it.
        AssetReference.Delete(spare);
        AssetSystemSetup.FullReload();
        AssetReference fresh = Load();
        Assert.NotSame(former.prefab, fresh.prefabPool!.prefab);
        Assert.True(old.instancedGO!.gameObject.activeSelf);
        AssetReference.Delete(old);
        // The old instance returns to the pool it came from, so the count of the new pool stays at
        // 1.
        Assert.Equal((0, 1), (former.spawnedCount, fresh.prefabPool.spawnedCount));
    }

    [Fact]
    public void What_the_settings_say_of_a_bundle_holds_for_the_new_one()
    {
        // Looks the bundle up on each call, because the reload puts a new info object in place of
        // the old.
        AssetBundleManifest.BundleInfo Bundle() => ABMApi.GetAssetBundleManifest()!.Find(Clouds)!;
        JsonNode settings = ApplicationStreamingAssetsLoader.Config.global;
        AssetBundleManifest.BundleInfo old = Bundle();
        settings["assetbundle_cache_settings"] = JsonNode.Parse($$"""{ "{{old.id}}": { "init_gc_gen": 3, "immortal": true } }""");
        using var log = new LogNotes();
        AssetSystemSetup.FullReload();
        settings["assetbundle_cache_settings"] = null;
        Assert.NotSame(old, Bundle());
        // The 3 has reached the new info object, while "immortal" brings just one message in the
        // log.
        Assert.Equal((3, 1), (Bundle().initGCGen, log.Count("\"immortal\" in \"assetbundle_cache_settings\" does nothing")));
    }
}
