/*
 * Loads a manifest with some malformed entries from a string and checks the bundle records and
 * file names that come out of it.
 */
using Morvek.Core;

namespace Launcher.Tests.Resources;

public class BundleManifestTests
{
    [Fact]
    public void A_bundle_has_one_record_whoever_names_it_first()
    {
        // "bad" is dropped because its value is no string, whereas bundle "3" keeps a record, of
        // type Mix, although its value is no object.
        var manifest = new AssetBundleManifest();
        Assert.True(manifest.Load("""
            {"assets": {"A": "1", "a": "2", "bad": 3}, "bundles": {"1": {"flags": 24580, "fileHash": "00112233445566778899aabbccddeeff", "deps": ["2"]},
             "2": {"flags": 262144, "fileHash": "00112233445566778899aabbccddeeff", "deps": []}, "3": 5}}
            """));
        Assert.Equal(["A", "a"], manifest.allAssets);
        AssetBundleManifest.BundleInfo first = manifest.Find("A")!, second = manifest.Find("a")!;
        Assert.Same(second, first.deps![0]);
        // 24580 is 0x2000 + 0x4000 + 4 and becomes 7. Only bundle 2, with flag 262144, carries its
        // hash in the file name.
        Assert.Equal((7, "1.ab", "2_00112233445566778899aabbccddeeff.ab"), ((int)first.ToABRefFlags(), first.fileName, second.fileName));
        Assert.Empty(second.depGuids!);
        Assert.Equal(AssetType.Mix, manifest.FindById("3")!.assetType);
        Assert.False(manifest.Load("<html>"));
    }
}
