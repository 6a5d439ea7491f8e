/*
 * Pins how asset paths are understood: the kind that follows from an extension, the way a path and
 * a type fill each other in, and the records a bundle manifest builds from its JSON. All of it
 * works on strings alone, so no host or file is needed.
 */
using System;
using Engine;
using Morvek.Core;

namespace Launcher.Tests.Resources;

public class AssetPathTests
{
    /// <summary>
    /// Case does not matter, a dot in a folder name is no extension, and neither is a name that is
    /// only ".png". An unfamiliar extension of up to 15 characters is Generic; with 16 it is
    /// Unknown.
    /// </summary>
    [Theory]
    [InlineData("a/b.PNG", AssetType.Texture)]
    [InlineData("a.b/c", AssetType.Unknown)]
    [InlineData(".png", AssetType.Unknown)]
    [InlineData("a.fifteenletters1", AssetType.Generic)]
    [InlineData("a.sixteenletters12", AssetType.Unknown)]
    public void The_extension_tells_the_kind(string path, AssetType kind) => Assert.Equal(kind, DefaultResources.ClassifyAsset(path));

    /// <summary>
    /// Without type or extension a prefab is assumed. Mesh has no extension of its own, so its full
    /// path stays null while name and type are kept.
    /// </summary>
    [Theory]
    [InlineData("a", null, "a.prefab", typeof(GameObject))]
    [InlineData("a", typeof(Camera), "a.prefab", typeof(Camera))]
    [InlineData("a", typeof(PlayableAsset), "a.playable", typeof(PlayableAsset))]
    [InlineData("a", typeof(Sprite), "a.png", typeof(Sprite))]
    [InlineData("a", typeof(Mesh), null, typeof(Mesh))]
    [InlineData("a.mat", null, "a.mat", typeof(Material))]
    public void Path_and_type_complete_each_other(string path, Type? type, string? fullPath, Type expected) =>
        Assert.Equal(new DefaultResources.LoadParams(fullPath, "a", expected), DefaultResources._FixAssetPathWithType(path, type));

    [Fact]
    public void A_bundle_has_one_record_whoever_names_it_first()
    {
        var manifest = new AssetBundleManifest();
        Assert.True(manifest.Load("""
            {"assets": {"A": "1", "a": "2", "bad": 3}, "bundles": {"1": {"flags": 24580, "fileHash": "00112233445566778899aabbccddeeff", "deps": ["2"]},
             "2": {"flags": 262144, "fileHash": "00112233445566778899aabbccddeeff", "deps": []}, "3": 5}}
            """));
        Assert.Equal(["A", "a"], manifest.allAssets);
        AssetBundleManifest.BundleInfo first = manifest.Find("A")!, second = manifest.Find("a")!;
        // Bundle 1 names 2 as a dependency before the record of 2 is read, yet both ways must lead
        // to the same object.
        Assert.Same(second, first.deps![0]);
        Assert.Equal((7, "1.ab", "2_00112233445566778899aabbccddeeff.ab"), ((int)first.ToABRefFlags(), first.fileName, second.fileName));
        Assert.Empty(second.depGuids!);
        Assert.Equal(AssetType.Mix, manifest.FindById("3")!.assetType);
        Assert.False(manifest.Load("<html>"));
    }
}
