/*
 * Checks that a manifest in the writable data folder sets the root for bundles, and that an asset
 * holds its bundle and the dependencies that are present until it is deleted. The manifest has to
 * be loaded before bundles are added, and the counts must be back at zero before Close.
 */
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Tests.Assets;

public class ScriptDataLoaderTests
{
    [Fact]
    public void Bundles_are_found_beside_their_list_and_stay_while_an_asset_needs_them()
    {
        TestHost.Get();
        string folder = Path.Combine(ProjectPath.writableStreamingAssets, "ScriptData/Android/");
        Directory.CreateDirectory(folder);
        using var data = new DataCopy(("ScriptData/Android/AssetBundleManifest.json", """{"bundles": {"1f": {"deps": ["2f", "3f"]}}}"""));
        ScriptDataLoader loader = ScriptDataLoader.sharedInstance!;
        Assert.True(loader.LoadManifest());
        Assert.Equal(folder, loader.fileRoot);

        ScriptDataLoader.AssetBundleItem own = new(), needed = new();
        Assert.True(loader.Add(0x1f, own) && loader.Add(0x3f, needed));
        HandleRef<AssetObject> asset = AssetObject.New(new TextAsset(""), "a.lua", null, AssetLoadFlag.None, loader.MakeReference(0x1f, [0x2f, 0x3f]));
        // Bit 0 stands for the bundle itself and the next bits for its dependencies in order. 0x2f
        // was never added, so bit 1 stays clear and the hash is 101.
        Assert.Equal((1, 1, 0b101), (own.refCount, needed.refCount, asset.refvalue!.abRef.hash));
        AssetObject.Delete(ref asset);
        Assert.Equal((0, 0), (own.refCount, needed.refCount));
        Assert.True(loader.Close());
    }
}
