/*
 * Checks how the memory control counts loaded assets and drops unused ones, with sizes from a
 * small profile written in memory. The constructor creates the two managers and hands over the
 * profile; the tests then load through the shared asset manager and read the total in MB. This
 * state is static, so Dispose clears the manager and takes the profile away again.
 */
using System;
using Engine;
using Game.Tests.Packages;
using Morvek.Core;

namespace Game.Tests.Assets;

public sealed class AssetMemoryControlTests : IDisposable
{
    const string Clouds = "Assets/Resources/Models/Sky/Clouds.png", Blot = "Assets/Resources/Models/Ground/Blot.png";

    readonly InstalledBundles _bundles = new();

    public AssetMemoryControlTests()
    {
        AssetManager.Create();
        AssetMemoryRecordsManager.Create();
        // Clouds takes 300 MB and Blot 200 MB, and both need asset number 2 with 50 MB. The shared
        // one counts once, so both together make 550 MB, not 600.
        AssetMemoryProfilerMethods.Use(
            new BinaryProfileRecords(
                Morvek.Tests.Assets.ProfileFile.Write((Words(Clouds), 300 << 20, [2]), (Words(Blot), 200 << 20, [2]), (["shared", ".png"], 50 << 20, []))));
    }

    public void Dispose()
    {
        AssetManager.sharedInstance!.Clear();
        AssetMemoryProfilerMethods.Use(null);
        _bundles.Dispose();
    }

    [Theory]
    [InlineData(true, 250)]
    [InlineData(false, 550)]
    public void Above_the_budget_assets_go_that_nobody_uses(bool isCompact, long left)
    {
        using var log = new LogNotes();
        AssetMemoryProfilerMethods.maxAssetMemorySizeRangeInMB = AssetMemoryProfilerMethods.GetBudget(3000, 700, isCompact);
        // This handle is given back at once, so Clouds stays in memory with no user, while Blot is
        // held.
        AssetManager.sharedInstance!.Load(Clouds, typeof(Texture2D)).refvalue!.Dispose();
        IAssetHandle held = AssetManager.sharedInstance.Load(Blot, typeof(Texture2D)).refvalue!;
        Assert.Equal(550, AssetMemoryProfilerMethods.GetTotalSizeInMB());

        // The compact budget ends at 539 MB, so Clouds has to go: 550 - 300 = 250, as Blot still
        // needs the shared 50. The other budget has room for 550, and nothing is dropped or
        // logged.
        AssetMemoryProfilerMethods.Control();
        Assert.Equal((left, isCompact ? 1 : 0), (AssetMemoryProfilerMethods.GetTotalSizeInMB(), log.Count("Auto asset memory control: 550~539/MB")));
        Assert.NotNull(held.As<Texture2D>());
        held.Dispose();
    }

    /// <summary>That a file brings more than one object used to be an error in the log.</summary>
    [Fact]
    public void A_picture_and_its_sprites_count_once()
    {
        const string Icons = "Assets/Resources/UI/Atlas/Icons.png";
        AssetMemoryProfilerMethods.Use(new BinaryProfileRecords(Morvek.Tests.Assets.ProfileFile.Write((Words(Icons), 10 << 20, []))));
        using var log = new LogNotes();
        IAssetHandle whole = AssetManager.sharedInstance!.Load(Icons, typeof(Texture2D)).refvalue!;
        IAssetHandle sprites = AssetManager.sharedInstance.Load(Icons, typeof(Sprite), flags: AssetLoadFlag.LoadAssetWithSubAssets).refvalue!;
        Assert.True(whole.Is<Texture2D>() && sprites.Is<Sprite>());
        Assert.Equal((10, ""), (AssetMemoryProfilerMethods.GetTotalSizeInMB(), string.Join(", ", log.TakeErrors())));
        whole.Dispose();
        sprites.Dispose();
    }

    /// <summary>The second object of an asset used to count as an error.</summary>
    [Fact]
    public void While_bundles_are_replaced_an_asset_in_use_stays_and_the_next_user_gets_it_anew()
    {
        using var log = new LogNotes();
        IAssetHandle held = AssetManager.sharedInstance!.Load(Blot, typeof(Texture2D)).refvalue!;
        AssetSystemSetup.FullReload();
        IAssetHandle fresh = AssetManager.sharedInstance.Load(Blot, typeof(Texture2D)).refvalue!;
        Assert.True(held.As<Texture2D>() && fresh.As<Texture2D>() && held.As<Texture2D>() != fresh.As<Texture2D>());
        // The held and the fresh texture are two objects, yet the asset counts once: 200 + 50.
        Assert.Equal((250, ""), (AssetMemoryProfilerMethods.GetTotalSizeInMB(), string.Join(", ", log.TakeErrors())));
        held.Dispose();
        fresh.Dispose();
        AssetManager.sharedInstance.Clear();
        Assert.Equal(0, AssetMemoryProfilerMethods.GetTotalSizeInMB());
    }

    /// <summary>The extension is a word of its own.</summary>
    static string[] Words(string path) => [.. path[..^4].Split('/'), path[^4..]];
}
