/*
 * Runs the preloading of asset bundles against a local bundle server and checks its order, its
 * outcome and what it leaves behind. The constructor publishes a manifest and the six bundles it
 * names. A test then removes files, or lays others over them, and calls Run, which starts the
 * service and steps the host until the loading has ended. The names in the server's Requests tell
 * which bundles were downloaded and which came from elsewhere.
 */
using System;
using System.IO;
using System.Linq;
using System.Text;
using Engine;
using Morvek.Base;
using Status = Launcher.DefaultResources.Status;

namespace Launcher.Tests.Resources;

public sealed class PreloadTests : ResourceTest
{
    /// <summary>
    /// The one asset lies in b0, which needs five bundles. That is one more than the four requests
    /// that run at once, so d5 has to wait for a second round, and b0 for all five.
    /// </summary>
    const string Manifest = """
        {"header": {"target": "Android"}, "assets": {"Assets/Resources/UI/x.txt": "b0"},
         "bundles": {"b0": {"flags": 16, "deps": ["d1", "d2", "d3", "d4", "d5"]}}}
        """;

    readonly BundleServer _server = new();

    public PreloadTests()
    {
        Publish("DefaultAssetBundleManifest.json", Encoding.UTF8.GetBytes(Manifest));
        foreach (string id in new[] { "d1", "d2", "d3", "d4", "d5" }) Publish(id + ".ab", MakeBundle($"Assets/{id}.txt", id));
        Publish("b0.ab", MakeBundle("Assets/Resources/UI/x.txt", "hello"));
    }

    public override void Dispose()
    {
        // The base destroys the service, which may still be downloading, so the server must
        // outlive that call.
        base.Dispose();
        _server.Dispose();
    }

    [Fact]
    public void Bundles_come_after_what_they_need_and_the_time_is_kept_when_it_differs_by_a_second()
    {
        _server.AwaitedAtOnce = 4;
        // The stored time follows a new one when they are a second or more apart: 8.1 is 0.5 away
        // from 7.6 and changes nothing, 8.7 is 1.1 away and is stored. The tolerance of 0.2 leaves
        // room for the steps of the clock and still tells the three times apart.
        foreach ((double seconds, float kept) in new[] { (7.6, 7.6f), (8.1, 7.6f), (8.7, 8.7f) })
        {
            DefaultResources service = Run(seconds);
            Assert.Equal(Status.Loaded, service.m_status);
            Assert.Equal(kept, LocalPrefs.GetFloat("DEFAULT_RESOURCES_LOADING_TIME"), 0.2f);
            // Ends this start but leaves the downloaded copies, which the next turn of the loop
            // relies on.
            DefaultResources.Destroy();
        }
        string[] first = [.. _server.Requests.Take(8)];
        Assert.Equal(["DefaultAssetBundleManifest.json", "BundleInfo.json"], first[..2]);
        // These four are under way together and may arrive in any order, so they are sorted before
        // the comparison. The places of d5 and b0 are fixed.
        Assert.Equal(["d1.ab", "d2.ab", "d3.ab", "d4.ab"], first[2..6].Order());
        Assert.Equal(["d5.ab", "b0.ab"], first[6..]);
        Assert.Equal(4, _server.MostAtOnce);
        // Later starts have the bundles already.
        Assert.Equal(8 + 2 * 2, _server.Requests.Count);
    }

    [Theory]
    [InlineData("d3.ab")]
    [InlineData("DefaultAssetBundleManifest.json")]
    public void A_missing_file_ends_the_loading_as_a_failure_and_restores_the_priority(string missing)
    {
        ThreadPriority before = Application.backgroundLoadingPriority;
        _server.Files.TryRemove("/AssetBundles/" + missing, out _);
        // Run waits for a status of at least Loaded. Failed has to compare no lower than that, or
        // the wait would run into its time limit.
        Assert.Equal(Status.Failed, Run(0).m_status);
        Assert.Equal(before, Application.backgroundLoadingPriority);
    }

    /// <summary>A download writes straight to its place, so a killed game can leave a part of the patched manifest.</summary>
    [Theory]
    [InlineData("{\"header\": {")]
    [InlineData("[{}]")]
    [InlineData("{}")]
    [InlineData("""{"assets": {"Assets/Resources/UI/x.txt": "nowhere"}}""")]
    public void A_manifest_of_an_update_that_is_of_no_use_gives_way_to_the_installed_one(string damaged)
    {
        string folder = $"{ProjectPath.persistentDataPath_StreamingAssets}/AssetBundles";
        Directory.CreateDirectory(folder);
        // Both names are written, so the outcome does not hang on which of them the build reads.
        foreach (string name in new[] { "DefaultAssetBundleManifest.json", "DefaultAssetBundleManifest_Debug.json" })
            File.WriteAllText($"{folder}/{name}", damaged);
        try
        {
            DefaultResources service = Run(0);
            Assert.Equal(Status.Loaded, service.m_status);
            // Loaded alone would not prove which manifest was used. The last damaged text sends
            // this asset to a bundle that it does not define, so finding the asset shows that the
            // installed manifest is in force.
            Assert.NotNull(service.Load("UI/x.txt", null).obj);
        }
        finally
        {
            Directory.Delete(folder, true);
        }
    }

    [Fact]
    public void Bundles_that_an_update_has_brought_come_from_the_copy_of_the_data()
    {
        string folder = $"{ProjectPath.persistentDataPath_StreamingAssets}/AssetBundles";
        Directory.CreateDirectory(folder);
        // Here b0 needs d1 to d4 and n6. The server has no n6.ab, so the loading can succeed only
        // with the file in this folder.
        File.WriteAllText($"{folder}/DefaultAssetBundleManifest.json", Manifest.Replace("d5", "n6"));
        File.WriteAllBytes($"{folder}/n6.ab", MakeBundle("Assets/n6.txt", "new"));
        try
        {
            Assert.Equal(Status.Loaded, Run(0).m_status);
            Assert.DoesNotContain("n6.ab", _server.Requests);
        }
        finally
        {
            Directory.Delete(folder, true);
        }
    }

    [Fact]
    public void Closing_the_game_breaks_the_loading_off()
    {
        ThreadPriority before = Application.backgroundLoadingPriority;
        StartService(_server.Url);
        // The first dependency has been asked for but b0 has not been loaded, so Destroy meets the
        // service in the middle of its work, with the priority still raised.
        StepUntil(() => _server.Requests.Contains("d1.ab"));
        Assert.Equal(ThreadPriority.High, Application.backgroundLoadingPriority);
        DefaultResources.Destroy();
        Assert.Equal(before, Application.backgroundLoadingPriority);
        Assert.Empty(AssetBundle.All);
    }

    [Fact]
    public void An_asset_holds_its_bundle_and_those_that_it_needs_until_it_is_unloaded()
    {
        DefaultResources service = Run(0);
        (DefaultResources.AssetObjectRef? asset, EngineObject? text) = service.Load("UI/x.txt", null);
        Assert.Equal("hello", ((TextAsset)text!).text);
        // The short path and the full one lead to the same reference object, so both share one
        // count.
        Assert.Same(asset, service.Load("Assets/Resources/UI/x.txt", typeof(TextAsset)).asset);
        Assert.Equal((null, null), service.Load("UI/none.txt", null));

        var owner = new GameObject("owner");
        // Attaching raises the count to 1, and that is what keeps the text alive through
        // UnloadAll. Destroying the owner gives the hold back and the count returns to 0.
        asset!.AttachToObject(owner);
        Assert.Equal(1, asset.refCount);
        service.UnloadAll();
        Assert.Equal("hello", ((TextAsset)text).text);
        Assert.True(text != null);
        EngineObject.DestroyImmediate(owner);
        Assert.Equal(0, asset.refCount);
    }

    [Fact]
    public void A_data_package_with_bundles_is_asked_alone()
    {
        // The entry's folder is what marks the package as one with bundles. Its single byte is no
        // manifest, so the loading fails, and the empty list of requests shows that the server is
        // not tried instead.
        byte[] package = MakeZip(("AssetBundles/AssetBundleManifest.json", [1]));
        Assert.False(StreamingAssetsPackage.Open(package, checkHash: "0123"));
        Assert.True(StreamingAssetsPackage.Open(package, checkSize: package.Length));
        Assert.True(StreamingAssetsPackage.containsAssetBundle);
        Assert.Equal(Status.Failed, Run(0).m_status);
        Assert.Empty(_server.Requests);
    }

    void Publish(string name, byte[] file) => _server.Files["/AssetBundles/" + name] = file;

    /// <summary>Loads everything while the game's clock moves on by so many seconds.</summary>
    DefaultResources Run(double seconds)
    {
        // The clock moves in one step right after the start. The steps that follow add no time, so
        // the measured loading time is close to the given seconds.
        DefaultResources service = StartService(_server.Url);
        if (seconds > 0) _host.Step(seconds);
        StepUntil(() => service.m_status >= Status.Loaded);
        return service;
    }
}
