/*
 * Checks the life of what AssetLoader hands out: prefab instances, preloads, effects, global
 * assets, assets named by components, and scenes. A typical test asks for an asset, steps the
 * installed bundles until the load is done, gives the reference back with AssetReference.Delete
 * and looks at the pool or cache behind it. The bundles are installed anew for each test case, but
 * the managers and hooks are reached through static members, so a test that swaps a hook or
 * creates the global cache undoes this itself.
 */
using System;
using System.Collections.Generic;
using Engine;
using Game.Tests.Packages;
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Internal;
using ZUVovadar;

namespace Game.Tests.Assets;

public sealed class AssetReferenceTests : IDisposable
{
    const string Pond = "Assets/Scenes/output/Pond.engine", Silence = "Default/Sound/empty_sound.wav";
    const string Acorn = "Models/Acorn/Acorn", Clouds = "Assets/Resources/Models/Sky/Clouds.png";

    readonly InstalledAssets _bundles = new();

    public AssetReferenceTests() => EngineUtils.SetGlobalLateUpdateRegister(LateUpdateProxy.GetRegs());

    public void Dispose() => _bundles.Dispose();

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void An_instance_goes_back_with_its_reference(bool async)
    {
        int heard = 0;
        AssetReference Load() => AssetLoader.LoadPrefab(Acorn, PoolName.Default, async, (_, _) => heard++);
        AssetReference first = Load(), lost = Load();
        AssetReference.Delete(lost);
        _bundles.StepUntil(() => first.instancedGO != null && !first.isLoading);
        // These steps give the callback of the deleted reference time to show up, which it must
        // not.
        for (int i = 0; i < 5; i++) _bundles.Step();
        // Only an asynchronous load calls back, and only for the reference that still lives, so 1
        // and not 2. A load that ends within the call leaves the count at 0.
        Assert.Equal((async ? 1 : 0, "Acorn", true, 1), (heard, first.name, first.isLoaded, first.prefabPool!.spawnedCount));
        (Transform instance, PrefabPool pool) = (first.instancedGO!, first.prefabPool);
        AssetReference.Delete(first);
        Assert.Equal((false, 0), (instance.gameObject.activeSelf, pool.spawnedCount));
    }

    [Fact]
    public void A_reference_may_be_deleted_again_or_replaced_while_it_ends()
    {
        static AssetReference New() => AssetReference.New(AssetReference.Type.Generic);
        AssetReference? reference = New(), next = null, shared = reference;
        // Runs while the reference is being deleted. It deletes the same object again through the
        // other variable and puts a new reference into the one that the outer Delete was given, so
        // Delete must not overwrite that variable afterwards.
        reference.SetUserData(0, _ =>
        {
            AssetReference.Delete(ref shared);
            reference = next = New();
        });
        AssetReference.Delete(ref reference);
        Assert.Equal((next, null), (reference, shared));
        // An object that was given back twice could also be handed out twice; three different
        // objects show that this did not happen.
        Assert.Equal(3, new HashSet<AssetReference?> { next, New(), New() }.Count);
    }

    [Fact]
    public void A_template_that_was_loaded_ahead_stays_as_long_as_somebody_wants_it()
    {
        List<bool> late = [];
        AssetReference Preload() => AssetLoader.PreloadPrefab(Acorn, strongRef: true, 0, (_, _, isLate) => late.Add(isLate));
        AssetReference first = Preload();
        _bundles.StepUntil(() => first.isLoaded);
        AssetReference second = Preload();
        // The first request had to wait for the template and hears late; the second finds it
        // loaded and hears within the call.
        Assert.Equal([true, false], late);
        // Each round sweeps and trims before it gives up one reference, so the template has to
        // survive with two holders and then with one. Only the sweep after the loop may take it.
        foreach (AssetReference reference in (AssetReference[])[first, second])
        {
            PrefabLoader.Sweep(true, false);
            PrefabLoader.TrimUnusedPrefabPools();
            Assert.True(AssetLoader.IsInPool(Acorn, PrefabLoader.pool));
            AssetReference.Delete(reference);
        }
        PrefabLoader.Sweep(true, false);
        PrefabLoader.TrimUnusedPrefabPools();
        Assert.False(AssetLoader.IsInPool(Acorn, PrefabLoader.pool));
    }

    [Theory]
    [InlineData(VFXUseAsyncLoad.True)]
    [InlineData(VFXUseAsyncLoad.False)]
    public void An_effect_ends_with_its_reference(VFXUseAsyncLoad async)
    {
        AssetReference effect = AssetLoader.LoadVFX(new VFXPlayAtParams("Sparks", async: async))!;
        _bundles.StepUntil(() => effect.instancedGO != null);
        Assert.Equal(1, VFXManager.sharedInstance!.activeCount);
        AssetReference.Delete(effect);
        // What has flown already may fall.
        for (int i = 0; i < 100; i++)
        {
            _bundles.Step();
            VFXManager.sharedInstance.Tick(0.02f);
        }
        Assert.Equal(0, VFXManager.sharedInstance.activeCount);
        Assert.Null(AssetLoader.LoadVFX(new VFXPlayAtParams("Nothing", async: VFXUseAsyncLoad.False)));
    }

    [Fact]
    public void What_the_program_keeps_is_loaded_once_and_known_by_its_short_name()
    {
        GlobalAssetCache.Create();
        GlobalAssetCache.Clear();
        GlobalAssetHandle clouds = AssetLoader.LoadGlobalAsset(Clouds, typeof(Texture2D), null, "sky");
        // The short name alone finds the asset. It does so again further down, after the last
        // release, so the name outlives the cache entry.
        GlobalAssetHandle again = AssetLoader.LoadGlobalAsset("", null, null, "sky");
        Assert.True(clouds.asset is Texture2D && clouds.asset == again.asset);
        Assert.Equal(1, GlobalAssetCache.sharedInstance!.count);
        Assert.Null(AssetLoader.LoadGlobalAsset("Assets/none.png").asset);
        Assert.Null(AssetLoader.LoadGlobalAsset("", null, null, "sea").asset);
        // Each load has a claim of its own: the first release leaves the entry in the cache, the
        // second removes it.
        Assert.Equal((true, 1), (AssetLoader.ReleaseGlobalAsset(ref again), GlobalAssetCache.sharedInstance.count));
        Assert.Equal((true, 0), (AssetLoader.ReleaseGlobalAsset(ref clouds), GlobalAssetCache.sharedInstance.count));
        Assert.NotNull(AssetLoader.LoadGlobalAsset("", typeof(Texture2D), null, "sky").asset);
        // Both helpers need the cache that this test created, so they have to run before Destroy.
        PartsAndLanguagesAreKeptApart();
        WhoHearsOfAnAssetMayAskForItToo();
        GlobalAssetCache.Destroy();
        Assert.False(AssetLoader.IsGlobalAssetLoaderUsable());
    }

    /// <summary>The first part of a picture used to stand for all others, and the first language for the next.</summary>
    static void PartsAndLanguagesAreKeptApart()
    {
        const string Icons = "Assets/Resources/UI/Atlas/Icons.png", Counter = "Assets/Resources/UI/AcornCounter.prefab";
        // Two sprites of one picture and the picture itself share a path, so the cache must also
        // tell them apart by part and type.
        GlobalAssetHandle acorn = AssetLoader.LoadGlobalAsset(Icons, typeof(Sprite), "Acorn", "acorn"),
            spark = AssetLoader.LoadGlobalAsset(Icons, typeof(Sprite), "Spark"), whole = AssetLoader.LoadGlobalAsset(Icons, typeof(Texture2D)),
            again = AssetLoader.LoadGlobalAsset("", null, null, "acorn");
        Assert.Equal(("Acorn", "Spark", "Acorn"), (acorn.asset?.name, spark.asset?.name, again.asset?.name));
        Assert.Equal(((Sprite)spark.asset!).texture, whole.asset);
        // Giving up one part must leave the other part and the whole picture alone.
        Assert.True(AssetLoader.ReleaseGlobalAsset(ref spark));
        Assert.Equal((false, false), (acorn.assetRef.IsNull(), whole.assetRef.IsNull()));

        AssetReference? Count(string variant)
        {
            // The variant takes part in the lookup: one path gives a record for each variant, and
            // the third call, with the first variant again, must give the first record back.
            GlobalStatus.curAssetVariant = variant;
            return AssetLoader.LoadGlobalAsset(Counter, typeof(GameObject)).assetRef.refvalue;
        }
        AssetReference? plain = Count(""), localized = Count("Localized/China/zh");
        Assert.True(plain != null && localized != null && plain != localized && plain == Count(""));
    }

    /// <summary>One of the two used to be kept for ever.</summary>
    static void WhoHearsOfAnAssetMayAskForItToo()
    {
        // With both caches empty, the asynchronous load really has to fetch the asset. No step
        // comes between the two requests, so its callback must have run by the time the outer load
        // returns. Inner and outer then share one asset, and the count returns to 0 only if both
        // claims are known to the cache.
        GlobalAssetCache.Clear();
        AssetManager.sharedInstance!.Clear();
        GlobalAssetHandle inner = default;
        AssetLoader.LoadGeneric(Clouds, typeof(Texture2D), null, async: true, (_, _) => inner = AssetLoader.LoadGlobalAsset(Clouds, typeof(Texture2D)));
        GlobalAssetHandle outer = AssetLoader.LoadGlobalAsset(Clouds, typeof(Texture2D));
        Assert.True(inner.asset != null && inner.asset == outer.asset);
        Assert.Equal((true, true, 0), (AssetLoader.ReleaseGlobalAsset(ref inner), AssetLoader.ReleaseGlobalAsset(ref outer), GlobalAssetCache.sharedInstance!.count));
    }

    /// <summary>Of the bundles 1 and 2, the first needs the second.</summary>
    [Theory]
    [InlineData(AssetBundleManifest.Flags.Ref_0, AssetBundleManifest.Flags.Ref_1, true)]
    [InlineData(AssetBundleManifest.Flags.Ref_0, AssetBundleManifest.Flags.None, false)]
    [InlineData(AssetBundleManifest.Flags.Ref_1, AssetBundleManifest.Flags.Ref_1, false)]
    public void A_bundle_that_stands_alone_can_be_kept_open(AssetBundleManifest.Flags own, AssetBundleManifest.Flags needed, bool isKept)
    {
        var manifest = new AssetBundleManifest();
        // The blanks between the last braces matter: with two dollar signs, two closing braces
        // side by side would be read as the end of an inserted value.
        Assert.True(manifest.Load(
            $$"""{"assets": {"A/a.png": "1"}, "bundles": {"1": {"flags": {{(int)own}}, "deps": ["2"]}, "2": {"flags": {{(int)needed}} } } }""", "", false, false));
        Func<AssetBundleManifest?>? installed = ABMApi.Func_GetAssetBundleManifest;
        ABMApi.Func_GetAssetBundleManifest = () => manifest;
        GlobalAssetCache.MarkAssetBundleCacheFlags("A/a.png");
        // A path that the manifest does not know must pass without an exception.
        GlobalAssetCache.MarkAssetBundleCacheFlags("A/none.png");
        // Put back before the comparison, so that a failed one does not leave this manifest
        // installed.
        ABMApi.Func_GetAssetBundleManifest = installed;
        Assert.Equal((isKept, false), (manifest.FindById("1")!.immortal, manifest.FindById("2")!.immortal));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_component_has_the_asset_that_it_names_from_the_first_look_to_its_end(bool isComplete)
    {
        StaticAssetReferenceStorage storage = new GameObject().AddComponent<StaticAssetReferenceStorage>();
        AssetReferencePath path = isComplete ? AssetReferencePath.CreateFromFullPath(Clouds, typeof(Texture2D)) : new AssetReferencePath { fullPath = Clouds };
        storage.assetReference.path = path;
        // Setting the path loads nothing yet; reading the asset on the next line does.
        Assert.Equal((true, 0), (storage.asset.handle.IsNull(), AssetManager.sharedInstance!.cacheSize));
        Assert.IsType<Texture2D>(storage.asset.asset);
        // After Clear the asset stays null until a path is set again, even if it is the same path.
        storage.asset.Clear();
        Assert.Null(storage.asset.asset);
        storage.assetReference.path = path;
        Assert.IsType<Texture2D>(storage.asset.asset);
        // Taken before the object is destroyed, to show that the reference itself has ended and
        // not just the way to it.
        HandleRef<AssetReference> held = storage.asset.handle;
        EngineObject.DestroyImmediate(storage.gameObject);
        Assert.Equal((true, null), (held.IsNull(), storage.asset.asset));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_scene_holds_its_bundles_until_it_is_closed(bool async)
    {
        AssetReference scene = AssetLoader.LoadScene(Pond, null, async)!;
        _bundles.StepUntil(() => scene.isLoaded);
        AssetObject record = scene.asset!;
        // While the scene is open, a second request for it gives null instead of another
        // reference.
        Assert.Equal((Pond, null), (record.loadPath, AssetLoader.LoadScene(Pond, null, async)));
        for (int i = 0; i < 20; i++) _bundles.Step();
        Assert.Same(record, scene.asset);
        // Opening another scene closes Pond, and the reference loses its record by the next step,
        // before anybody deletes it.
        SceneManager.LoadScene("Off");
        _bundles.Step();
        Assert.Equal((false, null), (scene.isLoaded, scene.asset));
        AssetReference.Delete(scene);
        Assert.Null(AssetLoader.LoadScene("Assets/Scenes/output/Moon.engine", null, async));
    }

    /// <summary>A sweep between the question and the answer used to take the answer with it, when the asset was known to be missing.</summary>
    [Fact]
    public void Everybody_hears_that_an_asset_is_missing()
    {
        int heard = 0;
        // In the first round the asset is not yet known to be missing, in the later ones it is.
        // The sweep falls between question and answer each time.
        for (int asked = 1; asked < 4; asked++)
        {
            AssetLoader.LoadGeneric("Assets/none.png", null, null, true, (_, _) => heard++);
            AssetManager.sharedInstance!.Sweep(true);
            _bundles.StepUntil(() => heard == asked);
        }
    }

    [Fact]
    public void Who_gives_up_a_preload_does_not_let_go_of_what_others_keep()
    {
        AssetManager cache = AssetManager.sharedInstance!;
        AssetReference loaded = AssetLoader.LoadGeneric(Silence, null);
        // This mark is set apart from the preload below, which asks for a strong hold of its own.
        // If giving up the preload took the mark away too, the sweep would leave no record.
        cache.SetImmortal(Silence, true);
        AssetReference.Delete(loaded);
        AssetReference.Delete(AssetLoader.PreloadGeneric(Silence, strongRef: true));
        _bundles.Step();
        cache.Sweep(true);
        Assert.Equal(1, cache.cacheSize);
    }
}
