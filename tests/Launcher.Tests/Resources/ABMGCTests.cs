/*
 * Pins when ABMGC lets a bundle be collected, and how manifest flags become reference flags. The
 * first test opens a small graph in which 10 needs 20 and 30, and asks about single bundles before
 * and after 10 is closed; the second converts flags without any stage.
 */
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Internal;
using Morvek.Pylonix;
using static Morvek.Tests.BundleStage;

namespace Morvek.Tests.BundleGraph;

public class ABMGCTests
{
    /// <summary>The bundle library asks it for files from its set-up on.</summary>
    public ABMGCTests() => global::NativeCore.CoreLibrary.Register();

    [Fact]
    public void A_bundle_stays_for_some_sweeps_while_the_one_that_brought_it_is_open()
    {
        using BundleStage stage = new BundleStage().Add("10", ["30", "20"], flags: 0x2000).Add("20", ["30"], flags: 0x4000).Add("30").Open();
        // The files are plain ones.
        AssetBundleManager.DisableNativeBundleDecompressor = true;
        // Setup comes before the load that brings in 10 and the bundles it depends on.
        ABMGC.Setup();
        HandleRef<AssetObject> asset = ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.StrongReferences);
        Assert.Equal("text of 10", Read(asset));
        Assert.Equal(0, Ask("20", 0, mode: 0));
        // While 10 is open, 20 is refused, and the number of sweeps it was skipped changes the
        // answer from -9 to -4 somewhere after 3.
        Assert.Equal((-9, -9, -4), (Ask("20", 0), Ask("20", 3), Ask("20", 5)));
        Assert.Equal(1, Ask("10", 0));
        AssetObject.Delete(ref asset);
        Manager.Close();
        Assert.Equal(1, Ask("20", 0));
    }

    /// <summary>
    /// The first two cases differ only in bit 2 of the type mask: a second kind of asset takes
    /// Disable away.
    /// </summary>
    [Theory]
    [InlineData(0x2000, 1 << 13, false, AssetBundleRef.Flags.Ref_0 | AssetBundleRef.Flags.Disable)]
    [InlineData(0x2000, 1 << 13 | 1 << 2, false, AssetBundleRef.Flags.Ref_0)]
    [InlineData(0x4000, 1 << 13, false, AssetBundleRef.Flags.Ref_1)]
    [InlineData(0x4004, 1 << 13, true, AssetBundleRef.Flags.Ref_1 | AssetBundleRef.Flags.Disable | AssetBundleRef.Flags.Immortal)]
    public void What_is_only_a_part_of_others_is_not_referred_to(int flags, int types, bool hasParent, AssetBundleRef.Flags expected)
    {
        var info = new AssetBundleManifest.BundleInfo("10") { flags = (AssetBundleManifest.Flags)flags, assetTypeMask = types };
        Assert.Equal(expected, ABMGC.ABRefFlagsConverter(info, hasParent ? info : null));
    }

    /// <summary>
    /// Sweeps already skipped are passed as a negative weight, so 3 becomes -3. The id must be one
    /// that was added to the stage.
    /// </summary>
    static int Ask(string id, int skipped, int mode = 1) => ABMGC.CheckIsCollectable(new DataCacheItem<AssetBundleManifest.BundleInfo, IPropertyTable>
    {
        key = Manager.manifest!.FindById(id)!, collectableWeight = -skipped,
    }, mode);
}
