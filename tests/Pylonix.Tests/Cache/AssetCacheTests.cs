/*
 * Checks the asset cache that lies above the bundle manager: who shares a record, when one is
 * dropped, and what happens when a load fails or a callback changes the cache. Most tests use the
 * shared AssetManager on a BundleStage and hold its results through IAssetHandle; the last one
 * builds an AssetCache of its own with a loader that needs no files. The shared cache outlives a
 * single test, so each test empties it at the end, by Clear or by disposing its handles and
 * sweeping.
 */
using System;
using System.Collections.Generic;
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Pylonix;
using static Morvek.Tests.BundleStage;

namespace Morvek.Tests.Cache;

public class AssetCacheTests
{
    [Fact]
    public void All_who_ask_for_an_asset_hold_the_same_record()
    {
        using BundleStage stage = new BundleStage().Add("10").Open();
        List<string?> heard = [];
        HandleRef<IAssetHandle> later = AssetManager.sharedInstance!.LoadAsync("Assets/10.txt", (_, asset, _) => heard.Add(Read(asset)));
        Assert.True(later.refvalue!.isLoading);
        HandleRef<IAssetHandle> now = AssetManager.sharedInstance.Load("Assets/10.txt");
        // No frame has passed since LoadAsync. The immediate load finishes the pending one and
        // calls its callback before it returns.
        Assert.Equal(["text of 10"], heard);
        Assert.Same(later.refvalue.asset.refvalue, now.refvalue!.asset.refvalue);

        later.refvalue.Dispose();
        Assert.True(later.IsNull());
        // One of the two handles is gone, but the other still uses the record, so even a forced
        // sweep must leave it. After the second handle is disposed the same sweep empties the
        // cache.
        AssetManager.sharedInstance.Sweep(true);
        Assert.Equal("text of 10", now.refvalue.As<TextAsset>()!.text);
        now.refvalue.Dispose();
        AssetManager.sharedInstance.Sweep(true);
        Assert.Equal(0, AssetManager.sharedInstance.cacheSize);
    }

    [Fact]
    public void A_disposed_handle_hears_nothing_and_ends_its_load()
    {
        using BundleStage stage = new BundleStage().Add("10").Open();
        bool isHeard = false;
        // The bundle holds a text, and this request asks for a Texture2D. Once its handle is
        // disposed, neither the callback nor the wrong type may linger, and the later request for
        // a TextAsset must succeed.
        HandleRef<IAssetHandle> handle = AssetManager.sharedInstance!.LoadAsync("Assets/10.txt", (_, _, _) => isHeard = true, null, typeof(Texture2D));
        handle.refvalue!.Dispose();
        Step(50);
        Assert.False(isHeard || IsLoaded("10"));
        // The next one may want it as something else.
        Assert.Equal("text of 10", AssetManager.sharedInstance.Load("Assets/10.txt", typeof(TextAsset)).refvalue?.As<TextAsset>()!.text);
        AssetManager.sharedInstance.Clear();
    }

    [Fact]
    public void Who_cannot_wait_for_a_download_takes_the_asset_from_nobody()
    {
        using var package = new DownloadedPackage("10");
        using BundleStage stage = new BundleStage().Add("10").Open();
        List<string?> heard = [];
        AssetManager.sharedInstance!.LoadAsync("Assets/10.txt", (_, asset, _) => heard.Add(Read(asset)));
        IAssetHandle now = AssetManager.sharedInstance.Load("Assets/10.txt").refvalue!;
        // The handle is valid but still empty, since the file cannot arrive within this call. It
        // is filled by the waiting load later, without a new request.
        Assert.True(now.asset.IsNull());
        package.Finish();
        StepUntil(() => heard.Count > 0);
        Assert.Equal(["text of 10", "text of 10"], [.. heard, now.As<TextAsset>()?.text]);
        AssetManager.sharedInstance.Clear();
    }

    /// <summary>The failure used to be the answer for as long as somebody asked, and a callback that asked again was called without end.</summary>
    [Fact]
    public void What_could_not_be_loaded_is_tried_anew_for_the_next_who_asks()
    {
        using BundleStage stage = new BundleStage().Add("10", withFile: false).Add("20", withFile: false).Open();
        AssetManager assets = AssetManager.sharedInstance!;
        IAssetHandle early = assets.Load("Assets/10.txt", typeof(TextAsset)).refvalue!;
        List<string?> heard = [];
        void Ask() => assets.LoadAsync("Assets/10.txt", (_, asset, _) =>
        {
            heard.Add(Read(asset));
            // The limit of five answers keeps a callback that is called again at once from running
            // without end.
            if (heard.Count < 5 && heard[^1] == null) Ask();
        });
        Ask();
        StepUntil(() => heard.Count > 0);
        // The callback has already asked again by now. One answer means that the new request was
        // not answered with the old failure in the same go.
        Assert.Single(heard);
        stage.WriteFile("10");
        StepUntil(() => heard[^1] != null);
        // The early handle comes from a load that failed before the file existed. It shares the
        // entry with the later request and so shows the text as well.
        Assert.Equal(("text of 10", "text of 10"), (heard[^1], early.As<TextAsset>()?.text));

        Assert.True(assets.Load("Assets/20.txt").refvalue!.asset.IsNull());
        stage.WriteFile("20");
        Assert.Equal("text of 20", assets.Load("Assets/20.txt").refvalue!.As<TextAsset>()?.text);
        assets.Clear();
    }

    [Fact]
    public void A_callback_may_empty_the_cache_and_load_anew()
    {
        using BundleStage stage = new BundleStage().Add("10").Add("20").Open();
        AssetManager assets = AssetManager.sharedInstance!;
        List<string?> heard = [];
        assets.LoadAsync("Assets/10.txt", (_, _, _) =>
        {
            // This runs inside the immediate load below, which completes the pending request. The
            // entry that load works on is thus thrown out under it, so its handle comes back empty
            // but must still be disposable.
            assets.Clear();
            assets.LoadAsync("Assets/20.txt", (_, asset, _) => heard.Add(Read(asset)));
        });
        HandleRef<IAssetHandle> now = assets.Load("Assets/10.txt");
        Assert.True(now.refvalue!.asset.IsNull());
        now.refvalue.Dispose();
        StepUntil(() =>
        {
            // The condition also ticks the loader itself, in addition to the frames that StepUntil
            // makes.
            AssetLoader.TickAsyncLoading();
            return heard.Count > 0;
        });
        Assert.Equal(["text of 20"], heard);
        assets.Clear();
    }

    [Fact]
    public void Who_hears_of_an_asset_looks_for_others_outside_the_language_of_who_loaded_it()
    {
        using BundleStage stage = new BundleStage().Add("10").Open();
        // Starts as null, so the test also fails if the callback was not called at all.
        string? variant = null;
        AssetManager.sharedInstance!.LoadAsync("Assets/10.txt", (_, _, _) => variant = AssetLoader.currentVariant);
        // The load under the guard completes the earlier request, so its callback runs while "fr"
        // is set. It must not see that language, as it belongs to somebody who asked outside the
        // guard.
        using (new AssetLoader.VariantGuard("fr")) AssetManager.sharedInstance.Load("Assets/10.txt");
        AssetManager.sharedInstance.Clear();
        Assert.Equal("", variant);
    }

    [Fact]
    public void A_picture_that_was_preloaded_tells_its_size_too()
    {
        using BundleStage stage = new BundleStage().Add("10").Open();
        // The root and the key together give Assets/10.txt, the path loaded below. That the file
        // is a text does not matter here, since the size is looked up by path.
        File.WriteAllText(ProjectPath.writableStreamingAssets + "/ImageInfo.json", """{"root": "Assets/", "10.txt": [8, 5]}""");
        Assert.True(ImageInfo.Reload());
        // The preload does not say that this is a picture. The size must be added when the later
        // load of the same entry carries the Image2d tag.
        AssetManager.sharedInstance!.Preload("Assets/10.txt", immortal: false);
        Assert.Equal(new ImageInfo(8, 5), AssetManager.sharedInstance.Load("Assets/10.txt", null, AssetTag.Image2d).refvalue!.imageSize);
        AssetManager.sharedInstance.Clear();
    }

    [Fact]
    public void Discarded_assets_stay_with_their_users_and_nobody_else_gets_them()
    {
        using BundleStage stage = new BundleStage().Add("10").Open();
        IAssetHandle old = AssetManager.sharedInstance!.Load("Assets/10.txt").refvalue!;
        // Returns the number of discarded entries. The old handle keeps its asset, but the next
        // load makes a new record, and Touch tells the old user that his is no longer in the
        // cache.
        Assert.Equal(1, AssetManager.sharedInstance.DiscardAll());
        IAssetHandle fresh = AssetManager.sharedInstance.Load("Assets/10.txt").refvalue!;
        Assert.NotSame(old.asset.refvalue, fresh.asset.refvalue);
        Assert.Equal("text of 10", old.As<TextAsset>()!.text);
        Assert.False(old.Touch());
        old.Dispose();
        fresh.Dispose();
        AssetManager.sharedInstance.Sweep(true);
        Assert.Equal(0, AssetManager.sharedInstance.cacheSize);
    }

    /// <summary>The first who asked for a file used to decide what all others got: a preloaded picture had no sprites.</summary>
    [Theory]
    [InlineData("UI/Icons.png", null, typeof(Texture2D), true)]
    [InlineData("UI/Icons.png", typeof(Texture2D), typeof(EngineObject), true)]
    [InlineData("UI/Icons.png", typeof(Texture2D), typeof(Sprite), false)]
    [InlineData("UI/Icons.png", null, typeof(Sprite), false)]
    [InlineData("UI/Icons.png", typeof(Sprite), typeof(Sprite), false, AssetLoadFlag.LoadAssetWithSubAssets)]
    [InlineData("UI/Icons.png", null, null, false, AssetLoadFlag.None, "en")]
    [InlineData("Assets/UI/Icons.png", null, null, true, AssetLoadFlag.None, "en")]
    [InlineData("Lamp", typeof(GameObject), typeof(Material), false)]
    public void Who_wants_something_else_of_the_same_file_gets_that(
        string path, Type? first, Type? second, bool isShared, AssetLoadFlag flags = AssetLoadFlag.None, string variant = "")
    {
        TestHost.Get();
        // Each case runs in both orders, because the answer must not depend on which request
        // filled the cache first.
        foreach (bool isSwapped in (bool[])[false, true])
        {
            var cache = new AssetCache();
            cache.Initialize();
            // The loader makes a new object on each call, so two equal assets can only come from
            // sharing in the cache.
            cache.SetLoader(
                static (path, type, flags) => AssetObject.New(type == typeof(Sprite) ? Sprite.Create(new Texture2D(1, 1), new Rect(0, 0, 1, 1), default) : new Texture2D(1, 1), path, type, flags), null, null);
            IAssetHandle Load(bool isSecond)
            {
                // The variant applies to the second request alone. With "en" the path UI/Icons.png
                // gives two entries, while Assets/UI/Icons.png gives one.
                using var guard = new AssetLoader.VariantGuard(isSecond ? variant : "");
                return cache.Load(path, isSecond ? second : first, AssetTag.None, isSecond ? flags : AssetLoadFlag.None).refvalue!;
            }
            IAssetHandle one = Load(isSwapped), other = Load(!isSwapped);
            Assert.Equal(isShared, one.asset == other.asset);
            Assert.True(cache.SetImmortal(path, true));
            cache.Uninitialize();
        }
    }
}
