/*
 * Checks how AssetBundleManifest reads its JSON and answers questions about assets and bundles.
 * Most tests load the same small source through Read, then look up assets by path or file name and
 * bundles by id or number. The others feed it sources or files that must make Load answer false
 * and log one message instead of throwing.
 */
using System.IO;
using Morvek.Core;
using Morvek.Core.Internal;

namespace Morvek.Tests.Assets;

public class AssetBundleManifestTests
{
    /// <summary>
    /// The ids are hexadecimal, so 00c1 is also the number 193. The prefab needs the other three
    /// bundles; by their flags, 00d3 counts as out of use and 00e4 as a default one.
    /// </summary>
    const string Source = """
        {"header": {"target": "Android"},
         "assets": {"A/a.prefab": "00c1", "A/b.png": "00c2", "A/old.png": "00d3", "A/builtin.png": "00e4"},
         "bundles": {"00c1": {"flags": 8192, "etype": 13, "deps": ["00c2", "00d3", "00e4"]}, "00c2": {"flags": 0, "path": "Pictures"},
                     "00d3": {"flags": 2048}, "00e4": {"flags": 16}}}
        """;

    [Fact]
    public void Assets_are_found_without_the_case_of_their_letters()
    {
        AssetBundleManifest manifest = Read();
        Assert.Equal("Android", manifest.target);
        // The search ignores case and ends at the null character, so text left over in a buffer
        // does no harm.
        Assert.Equal("00c2", manifest.Find("a/B.PNG\0left over")?.id);
        Assert.Equal("00c2", manifest.FindByName("B.png")?.id);
        Assert.Equal("A/b.png", manifest.InternAssetPathString("A/b.png"));
        // Interning, unlike searching, minds the case, and an unknown spelling gives an empty text
        // and not null.
        Assert.Equal("", manifest.InternAssetPathString("a/b.png"));
        Assert.Null(manifest.Find("A/c.png"));
    }

    [Fact]
    public void Bundles_tell_what_they_need()
    {
        // 193 is 0xc1. The asset type 13 is Prefab, and its mask 1 << 13 = 8192 equals the flags
        // in the source.
        AssetBundleManifest.BundleInfo bundle = Read().FindByGuid(193)!;
        Assert.Equal((0, AssetType.Prefab, 1 << 13), (bundle.index, bundle.assetType, bundle.assetTypeMask));
        Assert.Equal([0xc2, 0xd3, 0xe4], bundle.depGuids);
        Assert.False(bundle.isIsolated);
    }

    [Fact]
    public void Default_bundles_and_those_out_of_use_are_no_dependencies()
    {
        // The switch is static and acts during loading, so it is set before Read and put back for
        // the other tests.
        AssetBundleManifest.IgnoreDeprecatedDependencies = true;
        AssetBundleManifest manifest = Read(withoutDefaults: true);
        AssetBundleManifest.IgnoreDeprecatedDependencies = false;
        Assert.Equal([0xc2], manifest.FindById("00c1")!.depGuids);
        Assert.Null(manifest.FindById("00e4"));
        // The asset still names its default bundle, although the manifest no longer has an entry
        // for that bundle.
        Assert.Equal("00e4", manifest.Find("A/builtin.png")?.id);
    }

    /// <summary>
    /// Refused are an empty source, a root that is no object, two paths that differ in case alone,
    /// and two bundle ids that both begin with 0a.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("\"text\"")]
    [InlineData("""{"assets": {"A/a.png": "1", "a/A.PNG": "2"}}""")]
    [InlineData("""{"bundles": {"0a-1": {}, "0a_2": {}}}""")]
    public void What_cannot_be_right_is_refused(string source)
    {
        using var log = new LogNotes();
        Assert.False(new AssetBundleManifest().Load(source, "x.json", false, false));
        Assert.Equal(1, log.Count("The bundle manifest 'x.json' was refused"));
    }

    /// <summary>The failure used to end the start of the asset system.</summary>
    [Fact]
    public void A_file_that_cannot_be_read_counts_as_missing()
    {
        TestHost.Get();
        using var log = new LogNotes();
        string file = Path.GetTempFileName();
        // The open stream shares the file with nobody, so Load cannot open it as long as the
        // stream lives.
        using (new FileStream(file, FileMode.Open, FileAccess.ReadWrite, FileShare.None)) Assert.False(new AssetBundleManifest().Load(file, false, false));
        File.Delete(file);
        Assert.Equal(1, log.Count($"The bundle manifest '{file}' cannot be read"));
    }

    static AssetBundleManifest Read(bool withoutDefaults = false)
    {
        var manifest = new AssetBundleManifest();
        // Checking the result here keeps a refused source from looking like a failed search later.
        Assert.True(manifest.Load(Source, "", withoutDefaults, true));
        return manifest;
    }
}
