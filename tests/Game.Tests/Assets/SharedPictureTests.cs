using System;
using System.Collections.Generic;
using Engine;
using Game.Tests.Packages;
using Morvek.Base;
using Morvek.Core;

namespace Game.Tests.Assets;

public sealed class SharedPictureTests : IDisposable
{
    const string Icons = "Assets/Resources/UI/Atlas/Icons.png";

    readonly InstalledAssets _bundles = new();
    readonly List<EngineObject?> _freed = [];
    readonly ResourcesApi _usual = Resources.overrideApi;

    public SharedPictureTests()
    {
        EngineUtils.SetGlobalLateUpdateRegister(LateUpdateProxy.GetRegs());
        SpriteManager.Create();
        Resources.overrideApi = new Notes(_freed);
    }

    public void Dispose()
    {
        Resources.overrideApi = _usual;
        _bundles.Dispose();
    }

    /// <summary>Who came second used to get nothing, and no word in the log.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_picture_and_its_sprites_can_be_had_together(bool async)
    {
        AssetReference ahead = AssetLoader.PreloadGeneric(Icons, true)!, acorn = AssetLoader.LoadSprite("Acorn", "Icons", async)!,
            whole = AssetLoader.LoadGeneric(Icons, typeof(Texture2D), null, async), any = AssetLoader.LoadGeneric(Icons, typeof(EngineObject), null, async),
            spark = AssetLoader.LoadSprite("Spark", "Icons", async)!;
        _bundles.StepUntil(() => !spark.isLoading && !any.isLoading && !acorn.isLoading && !whole.isLoading);
        Assert.Equal(("Acorn", "Spark"), (acorn.subAsset?.name, spark.subAsset?.name));
        Assert.Equal((acorn.subAsset as Sprite)?.texture, whole.asset?.obj);
        Assert.Equal((ahead.asset, ahead.asset), (whole.asset, any.asset));

        // They share their memory, which goes with the last of them.
        Texture2D picture = ((Sprite)acorn.subAsset!).texture!;
        Assert.Equal((2, false), (Release(whole, any, spark), _freed.Contains(picture)));
        Assert.Equal((1, false), (Release(ahead), _freed.Contains(picture)));
        Assert.Equal((0, true), (Release(acorn), _freed.Contains(picture)));
    }

    /// <summary>It used to be read twice: for whoever could not wait, and again after the end of the load that he overtook.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(3)]
    public void A_load_that_is_overtaken_or_given_up_takes_the_picture_from_nobody(int frames)
    {
        AssetReference slow = AssetLoader.LoadSprite("Acorn", "Icons", async: true)!;
        for (int i = 0; i < frames; i++) _bundles.Step();
        if (frames > 0) AssetReference.Delete(slow);
        AssetReference held = AssetLoader.LoadSprite("Spark", "Icons")!, otherCase = AssetLoader.LoadGeneric(Icons.Replace("Icons", "icons"), typeof(Texture2D));
        for (int i = 0; i < 50; i++) _bundles.Step();
        Assert.Equal(((Sprite)held.subAsset!).texture, otherCase.asset!.obj);
        Release(otherCase);
        // Sounds of earlier tests may go meanwhile.
        Assert.DoesNotContain(_freed, static asset => asset is Texture2D or Sprite);
    }

    /// <summary>Gives the number of assets that stay.</summary>
    static int Release(params AssetReference[] references)
    {
        foreach (AssetReference reference in references) AssetReference.Delete(reference);
        AssetManager.sharedInstance!.Sweep(true);
        return AssetManager.sharedInstance.cacheSize;
    }

    sealed class Notes(List<EngineObject?> freed) : ResourcesApi
    {
        public override void UnloadAsset(EngineObject? asset) => freed.Add(asset);
    }

    /// <summary>An empty list of parts used to count as the asset.</summary>
    [Theory]
    [InlineData("Assets/Resources/UI/Atlas/Icon.png")]
    [InlineData("UI/Atlas/Icon.png")]
    public void A_sprite_of_no_picture_is_not_loaded(string path) =>
        Assert.False(AssetLoader.LoadGeneric(path, typeof(Sprite), "Acorn").isLoaded);
}
