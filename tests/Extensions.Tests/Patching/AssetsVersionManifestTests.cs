/*
 * Checks how an AssetsVersionManifest is made from a folder, turned into text and back, compared
 * with another and updated file by file. Each test writes small files into a temporary folder of
 * its own with Write and lists them with Scan, with or without digests. Paths and extensions are
 * kept in lists that the assets refer to by index, so several tests look at those lists and at the
 * full paths built from them.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using Engine;
using Morvek.Modules.PatchSystem;
using Asset = Morvek.Modules.PatchSystem.AssetsVersionManifest.Asset;
using DiffStatus = Morvek.Modules.PatchSystem.AssetsVersionManifest.DiffStatus;

namespace Extensions.Tests.Patching;

public sealed class AssetsVersionManifestTests : IDisposable
{
    /// <summary>
    /// The MD5 digest of a file that holds just the letter "a".
    /// </summary>
    const string HashOfA = "0cc175b9c0f1b6a831c399e269772661";

    readonly string _folder = Directory.CreateTempSubdirectory("manifest-").FullName;

    /// <summary>
    /// The host is not kept; the call is made only for what it sets up.
    /// </summary>
    public AssetsVersionManifestTests() => TestHost.Get();

    public void Dispose() => Directory.Delete(_folder, true);

    [Fact]
    public void A_scan_lists_what_belongs_to_the_version_and_keeps_its_form_as_text()
    {
        Write("a.txt", "a");
        // The last four names must be left out of the list: the manifest itself, the editor's
        // settings, a .meta file and what lies under LuaRoot.
        foreach (string name in new[] { "b/1.lua", "b/2.lua", "c/1.bin", "c/2.bin", "c/none",
            "AssetsVersion.json", "EditorPrefs_1.cfg", "x.png.meta", "LuaRoot/d/old.lua" }) Write(name, "other");
        AssetsVersionManifest manifest = Scan(true);

        string[] paths = ["a.txt", "b/1.lua", "b/2.lua", "c/1.bin", "c/2.bin", "c/none"];
        Assert.Equal(paths, manifest.assets.Select(static asset => asset.fullPath).Order());
        // One file of 1 byte and five of 5 bytes make 26. The folder "c" holds three files and "b"
        // two, so the fuller one comes first in pathList.
        Assert.Equal((6, 26, "c", "b"), (manifest.totalFileCount, (int)manifest.totalSize, manifest.pathList[0], manifest.pathList[1]));
        Asset a = manifest.assets.Single(static asset => asset.name == "a");
        Assert.Equal((HashOfA, 0xe8b7be43u, $"a_{HashOfA}.txt"), (a.md5, a.crc32, a.ToString()));

        string text = RecordJson.Write(manifest);
        Assert.StartsWith("""{"version":7,"totalFileCount":6,"totalSize":26,"buildTime":""", text);
        // The path is an index into pathList: 0 is "c", 1 is "b" and 2 the root folder.
        Assert.Contains($$"""{"name":"a","size":1,"md5":"{{HashOfA}}","crc32":3904355907,"path":2,"ext":""", text);
        AssetsVersionManifest read = AssetsVersionManifest.Read(text);
        // False means that the manifest read back does not differ; the list of results may be
        // null.
        Assert.False(read.Diff(manifest, null, out _));
        // With the flag switched in the text alone, the full path takes in the digest, although no
        // file was renamed.
        read = AssetsVersionManifest.Read(text.Replace("\"appendHash\":false", "\"appendHash\":true"));
        Assert.Equal(a.ToString(), read.assets.Single(static asset => asset.name == "a").fullPath);
    }

    [Fact]
    public void Files_renamed_by_their_digests_replace_older_copies()
    {
        // Thirty-two zeros have the form of a digest, so the names look like copies from an
        // earlier version.
        string old = new('0', 32);
        Write($"s/a_{old}.txt", "old");
        Write("s/a.txt", "a");
        Write($"s/b_{old}", "a");
        AssetsVersionManifest manifest = Scan(true, appendFileHash: true);
        // The new "a.txt" takes the place of the older copy, so one file is left of the two. The
        // other file has its old digest exchanged for that of its content, and needs no extension
        // for it.
        Assert.Equal([$"a_{HashOfA}.txt", $"b_{HashOfA}"], Directory.GetFiles(_folder + "/s").Select(Path.GetFileName).Order());
        manifest.appendHash = true;
        Assert.All(manifest.assets, asset => Assert.True(File.Exists($"{_folder}/{asset.fullPath}")));
    }

    /// <summary>
    /// A digest counts only right after an underscore, so the "g" in the third name prevents
    /// removal. The second name would be left empty: DetachSuffixHash32 keeps it whole, while
    /// RemoveMD5HashSuffix does cut it to nothing.
    /// </summary>
    [Theory]
    [InlineData("a_" + HashOfA, "a", true)]
    [InlineData("_" + HashOfA, "_" + HashOfA, true)]
    [InlineData("a_g" + HashOfA, "a_g" + HashOfA, false)]
    public void A_digest_comes_off_the_end_of_a_name(string name, string rest, bool isRemoved)
    {
        Assert.Equal(rest, AssetsVersionManifest.DetachSuffixHash32(name, out string digest));
        Assert.Equal(rest == name ? "" : HashOfA, digest);
        Assert.Equal(isRemoved, PatchSystem.RemoveMD5HashSuffix(ref name));
        Assert.Equal(isRemoved, name is "a" or "");
    }

    [Fact]
    public void A_difference_names_every_file_and_hashes_only_where_the_sizes_agree()
    {
        foreach (string name in new[] { "same", "changed", "longer", "gone" }) Write(name, "a");
        // Scanned without digests and before the files change, so the comparison has to get this
        // side's digests from the callback.
        AssetsVersionManifest mine = Scan(false);
        Write("changed", "b");
        Write("longer", "aa");
        Write("new", "a");
        File.Delete(_folder + "/gone");
        AssetsVersionManifest other = Scan(true);

        var hashed = new List<string>();
        var result = new List<(DiffStatus Status, Asset Asset)>();
        // The callback gives the digest of "a" for any path. That agrees with "same" but not with
        // "changed", which now holds "b".
        Assert.True(mine.Diff(other, result, out int count, path =>
        {
            hashed.Add(path);
            return HashOfA;
        }));
        // Five files are listed, but the equal one is not counted as a difference.
        Assert.Equal(4, count);
        Assert.Equal(["changed NotEqual", "gone Delete", "longer NotEqual", "new New", "same Equal"],
            result.Select(static pair => $"{pair.Asset.fullPath} {pair.Status}").Order());
        // The file "longer" grew from 1 byte to 2, so its size alone settles it.
        Assert.Equal(["changed", "same"], hashed.Order());
    }

    [Fact]
    public void A_file_that_came_is_entered_once()
    {
        Write("a.txt", "a");
        AssetsVersionManifest manifest = Scan(true);
        // The lookup tables start as null and are passed by reference, so the calls can share what
        // an earlier one filled in.
        Dictionary<string, int>? paths = null, extensions = null;
        Dictionary<string, Asset>? assets = null;
        bool Update(string path, string hash, int size) => manifest.UpdateAssetInfo(path, hash, size, ref paths, ref extensions, ref assets);

        // The first call changes nothing, the second changes a size, the third adds a file and the
        // fourth repeats it.
        Assert.Equal([false, true, true, false],
            [Update("a.txt", HashOfA, 1), Update("a.txt", HashOfA, 3), Update("d/e/f.bin", "1", 10), Update("d/e/f.bin", "1", 10)]);
        // The sizes are now 3 and 10. The new folder and extension are appended, so the indexes of
        // the older assets stay valid.
        Assert.Equal((2, 13L, "d/e", "bin"), (manifest.totalFileCount, manifest.totalSize, manifest.pathList[^1], manifest.extList[^1]));
        Assert.Equal("d/e/f.bin", AssetsVersionManifest.Read(RecordJson.Write(manifest)).assets[1].fullPath);
    }

    AssetsVersionManifest Scan(bool computeFileHash, bool appendFileHash = false) =>
        AssetsVersionManifest.Scan(_folder, out _, false, computeFileHash, 7, appendFileHash)!;

    /// <summary>
    /// Creates missing folders and overwrites an existing file, which is how the tests change
    /// content between two scans.
    /// </summary>
    void Write(string path, string text)
    {
        Directory.CreateDirectory(Path.GetDirectoryName($"{_folder}/{path}")!);
        File.WriteAllText($"{_folder}/{path}", text);
    }
}
