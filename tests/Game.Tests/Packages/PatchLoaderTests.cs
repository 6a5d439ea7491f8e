using System;
using System.Collections.Generic;
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Core;
using PlumeGame;

namespace Game.Tests.Packages;

/// <summary>The game's own content, as it is installed: nothing else is on the device, and there is no server.</summary>
public sealed class PatchLoaderTests : IDisposable
{
    const string Pond = "Assets/Scenes/output/Pond.engine";

    readonly HeadlessHost _host = TestHost.Get();

    public PatchLoaderTests()
    {
        NativeCore.CoreLibrary.Register();
        Morvek.Pylonix.Setup.Initialize();
        ABMApi.Create();
        ABMApi.SetBundlePreloadTaskCallback(PatchLoader.OnBundlePreloadTask);
        Assert.True(ABMApi.LoadManifest("", false));
        Assert.True(PatchLoader.SetupPkgReader());
    }

    static string Bundles => ProjectPath.writableStreamingAssets + "/AssetBundles";

    public void Dispose()
    {
        Assert.Equal((true, false), (PatchLoader.ClosePkgReader(), PatchLoader.ClosePkgReader()));
        ABMApi.Close();
        if (Directory.Exists(ProjectPath.writableStreamingAssets)) Directory.Delete(ProjectPath.writableStreamingAssets, true);
    }

    [Fact]
    public void A_place_comes_out_of_the_package_with_all_that_stands_in_it()
    {
        Assert.False(PatchLoader.CheckAssetIsReady(Pond));
        AssetReference place = AssetLoader.LoadScene(Pond, null, async: true)!;
        for (int i = 0; i < 2000 && GameObject.Find("/SceneRoot") == null; i++) Step();
        MeshFilter[] things = GameObject.Find("/SceneRoot")!.GetComponentsInChildren<MeshFilter>();
        Assert.NotEmpty(things);
        Assert.All(things, static thing => Assert.True(thing.sharedMesh != null, thing.name));
        Assert.All(things, static thing => Assert.True(thing.GetComponent<MeshRenderer>()!.sharedMaterial?.shader != null, thing.name));

        // Whole under its own name, or not there at all.
        string[] files = Directory.GetFiles(Bundles);
        Assert.All(files, static file => Assert.EndsWith(".ab", file));
        Assert.True(PatchLoader.CheckAssetIsReady(Pond));
        place.Dispose();
        SceneManager.LoadScene("Off");
        Step();
    }

    [Fact]
    public void Readiness_is_what_the_game_knows_else_what_the_device_has()
    {
        string id = ABMApi.GetAssetBundleManifest()!.Find(Pond)!.id;
        Assert.False(PatchLoader.CheckBundleIsReady(id));
        Assert.False(PatchLoader.isAppDownloadable);
        PatchLoader.MoveBundleInfos(new Dictionary<string, PatchLoader.PatchRuntimeInfo> { [id.ToUpperInvariant()] = new(latest: true), ["b2"] = new(latest: false) });
        Assert.Equal((true, false), (PatchLoader.CheckBundleIsReady(id), PatchLoader.CheckBundleIsReady("b2")));
        PatchLoader.MoveBundleInfos([]);
    }

    [Fact]
    public void A_file_that_a_worker_takes_out_is_waited_for_and_its_failure_told()
    {
        var bundle = ABMApi.GetAssetBundleManifest()!.Find(Pond)!;
        string name = $"{bundle.id}_{bundle.fileHash}.ab";
        using var reader = new PlumeGame.ZipReader(ProjectPath.dataPath, "assets/AssetBundles/");
        Assert.True(reader.Unzip(name, Bundles, 0, async: true) && reader.Unzip(name, Bundles, 0, async: false));
        Assert.True(File.Exists($"{Bundles}/{name}"));
        Assert.True(reader.Unzip("none.ab", Bundles, 0, async: true));
        Assert.False(reader.Unzip("none.ab", Bundles, 0, async: false));
        reader.Dispose();
        Assert.False(reader.Unzip(name, Bundles, 0, async: false));
    }

    void Step()
    {
        ABMApi.Update();
        AssetLoader.TickAsyncLoading();
        _host.Step(0.01);
    }
}
