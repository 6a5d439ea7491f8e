using System;
using Engine;
using Game.Tests.Packages;
using Morvek.Base;
using Morvek.Core;

namespace Game.Tests.Assets;

public sealed class AssetReferenceTests : IDisposable
{
    const string Pond = "Assets/Scenes/output/Pond.engine", Silence = "Default/Sound/empty_sound.wav";

    readonly InstalledBundles _bundles = new();

    public AssetReferenceTests()
    {
        EngineUtils.SetGlobalLateUpdateRegister(LateUpdateProxy.GetRegs());
        AssetManager.Create();
    }

    public void Dispose()
    {
        AssetManager.sharedInstance!.Clear();
        _bundles.Dispose();
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_scene_holds_its_bundles_until_it_is_closed(bool async)
    {
        AssetReference scene = AssetLoader.LoadScene(Pond, null, async)!;
        _bundles.StepUntil(() => scene.isLoaded);
        AssetObject record = scene.asset!;
        Assert.Equal((Pond, null), (record.loadPath, AssetLoader.LoadScene(Pond, null, async)));
        for (int i = 0; i < 20; i++) _bundles.Step();
        Assert.Same(record, scene.asset);
        SceneManager.LoadScene("Off");
        _bundles.Step();
        Assert.Equal((false, null), (scene.isLoaded, scene.asset));
        AssetReference.Delete(scene);
        Assert.Null(AssetLoader.LoadScene("Assets/Scenes/output/Moon.engine", null, async));
    }

    [Fact]
    public void Who_gives_up_a_preload_does_not_let_go_of_what_others_keep()
    {
        AssetManager cache = AssetManager.sharedInstance!;
        AssetReference loaded = AssetLoader.LoadGeneric(Silence, null);
        cache.SetImmortal(Silence, true);
        AssetReference.Delete(loaded);
        AssetReference.Delete(AssetLoader.PreloadGeneric(Silence, strongRef: true));
        _bundles.Step();
        cache.Sweep(true);
        Assert.Equal(1, cache.cacheSize);
    }
}
