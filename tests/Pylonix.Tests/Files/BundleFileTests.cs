/*
 * Checks the files beneath the bundle manager: how a hidden container is found behind its pad, and
 * which cached copies are deleted when space runs out or a manifest changes. The tests write small
 * files into AssetBundleCache.ROOT and register them with BundleFileCache, whose counters and
 * limits are static. The test class is created anew for each case, so the constructor prepares the
 * folder and Dispose resets the limits and clears the cache.
 */
using System;
using System.IO;
using System.Linq;
using Engine;
using Morvek.Core.Internal;
using Morvek.Pylonix;
using BundleFileCache = Morvek.Pylonix.AssetBundleCache.BundleFileCache;

namespace Morvek.Tests.Files;

public sealed class BundleFileTests : IDisposable
{
    public BundleFileTests()
    {
        TestHost.Get();
        AssetBundleCache.SetupNativeBundleOffsetParser(null);
        Directory.CreateDirectory(AssetBundleCache.ROOT);
    }

    public void Dispose()
    {
        (AssetBundleCache.maxCacheFileSize, AssetBundleCache.maxOpenedFileCount) = (0, 0);
        AssetBundleCache.ClearAll();
    }

    /// <summary>Files of this form lie on servers and devices: the numbers must never change.</summary>
    [Theory]
    [InlineData(0, 12, 0)]
    [InlineData(3, 16, 24114)]
    [InlineData(10, 20, 17163)]
    [InlineData(5, 24, 36747)]
    [InlineData(4, 28, 57711)]
    public void The_container_is_found_behind_every_pad_block(int seed, int start, int sum)
    {
        byte[] container = new BundleWriter().ToArray(), hidden = [.. container];
        StoredBundle.Hide(hidden);
        Assert.Equal([.. "-------\0"u8, 0xFF, 0xFF, 0xFF, 0xFE], hidden[..12]);
        byte[] file = [.. StoredBundle.MakePad(seed), .. hidden];
        // Adds up big-endian words from offset 12 on, in an odd number. For start 28 that is (28 -
        // 16) / 4 | 1 = 3 words, at 12, 16 and 20; for start 20 it is 1 | 1 = 1 word; for start 12
        // there is none.
        int words = Enumerable.Range(0, start < 16 ? 0 : (start - 16) / 4 | 1)
            .Sum(i => file[12 + i * 4] << 24 | file[13 + i * 4] << 16 | file[14 + i * 4] << 8 | file[15 + i * 4]);
        Assert.Equal(sum, words);

        string path = Write("pad.ab", file);
        Assert.Equal(new AssetBundleCache.ABFileTag(path, file.Length, true, start), AssetBundleCache.ReadAssetBundleFileTag(path));
        Assert.True(AssetBundleCache._decrypt_ab_header(file, out int found, trim: true, readOnly: false));
        Assert.Equal((start, Convert.ToHexString(container)), (found, Convert.ToHexString(file[..container.Length])));
        // With start 12 no word is summed, so there is no sum that a changed byte could spoil.
        if (sum == 0) return;
        // The call above restored and moved the container within the array, so the file is put
        // together again before it is damaged.
        file = [.. StoredBundle.MakePad(seed), .. hidden];
        // Byte 15 is the low byte of the first word, so changing it changes the sum. The file must
        // then be refused and the offset reported as 0.
        file[15]++;
        Assert.False(AssetBundleCache._decrypt_ab_header(file, out found, trim: true, readOnly: false));
        Assert.Equal(0, found);
    }

    /// <summary>
    /// 64 bytes are still too few and give the size 0, while one byte more is enough for the real
    /// size to be reported.
    /// </summary>
    [Theory]
    [InlineData(64, 0)]
    [InlineData(65, 65)]
    public void A_file_too_short_for_a_bundle_is_none(int length, int size) =>
        Assert.Equal(size, AssetBundleCache.ReadAssetBundleFileTag(Write("short.ab", new byte[length])).fileSize);

    [Fact]
    public void The_oldest_copy_that_nobody_uses_goes_first()
    {
        AssetBundleCache.maxCacheFileSize = 100;
        string a = Copy("a"), b = Copy("b");
        // a and b take 80 of 100 bytes, and c would make it 120. The oldest unlocked copy, a, has
        // to go, which brings the total back to 80.
        Assert.True(BundleFileCache.LockFile(b));
        string c = Copy("c");
        Assert.Equal((false, true, true), (File.Exists(a), File.Exists(b), File.Exists(c)));
        Assert.Equal(80, AssetBundleCache.curCacheFileSize);

        // What is open or belongs to the game's data stays, whatever the limit.
        BundleFileCache.UnlockFile(b);
        BundleFileCache.EnCache(b, "", 40, opened: true, readOnly: false, loadFile: true);
        // A read-only file held in memory adds 400 to the memory size, but nothing to the cache
        // size, which stays at the 40 of b.
        BundleFileCache.EnCache(a, "", 400, opened: false, readOnly: true, loadFile: true);
        AssetBundleCache.maxCacheFileSize = 1;
        BundleFileCache.EnsureSpace(false);
        Assert.Equal((true, false, 40, 1, 400),
            (File.Exists(b), File.Exists(c), AssetBundleCache.curCacheFileSize, AssetBundleCache.curOpenedFileCount, AssetBundleCache.curMemoryFileSize));
        BundleFileCache.SetOpenState(b, false, false, false);
        BundleFileCache.SetOpenState(a, false, false, true);
        Assert.Equal((0, 0, 0), (AssetBundleCache.curOpenedFileCount, AssetBundleCache.curMemoryFileSize, AssetBundleCache.curLoadedFileCount));
    }

    [Fact]
    public void A_new_manifest_keeps_only_copies_of_its_own_bundles()
    {
        var manifest = new AssetBundleManifest();
        string hash = new('a', 32), old = new('b', 32);
        // The id x_1 has no hash, so its copy is x_1.ab, and the underscore must not be taken for
        // the start of one. The copy of a2 carries its hash in the name.
        Assert.True(manifest.Load(
            $$$"""{"bundles": {"x_1": {}, "a2": {"flags": {{{(int)AssetBundleManifest.Flags.WithFileHash}}}, "fileHash": "{{{hash}}}"} } }""", "", false, false));
        // The version before is still open.
        string open = Write($"a2_{new string('c', 32)}.ab", new byte[70]);
        BundleFileCache.EnCache(open, "", 70, opened: true, readOnly: false, loadFile: true);
        // Another game may be writing the third one.
        string[] files =
        [
            "x_1.ab", $"a2_{hash}.ab", "x_1.ab.7.1.tmp",
            "x_1.ab.7.2.tmp", $"a2_{old}.ab", "x.ab", $"y_{hash}.ab", "x_1.AB", "x_1.ab.deleted", "sub/x_1.ab",
        ];
        Directory.CreateDirectory(AssetBundleCache.ROOT + "/sub");
        foreach (string file in files) Write(file, new byte[70]);
        File.SetLastWriteTimeUtc($"{AssetBundleCache.ROOT}/{files[3]}", DateTime.UtcNow.AddHours(-1));
        new AssetBundleCache().Warmup(manifest);
        // The first three names are the ones that must survive, in this order. The fourth is a
        // temporary file like the third, but an hour old and therefore given up.
        Assert.Equal(files[..3], files.Where(static file => File.Exists($"{AssetBundleCache.ROOT}/{file}")));
        Assert.True(File.Exists(open));
        BundleFileCache.SetOpenState(open, false, false, false);
        // Four files of 70 bytes are left, the three kept ones and the one that was open until
        // now, so 280 bytes are freed.
        Assert.Equal(280, AssetBundleCache.ClearAll());
        Assert.Equal((0, 0), (AssetBundleCache.ClearAll(), AssetBundleCache.curCacheFileSize));
    }

    static string Copy(string name)
    {
        string path = Write(name + ".ab", new byte[40]);
        BundleFileCache.EnCache(path, "", 40, opened: false, readOnly: false, loadFile: false);
        return path;
    }

    static string Write(string name, byte[] data)
    {
        string path = $"{AssetBundleCache.ROOT}/{name}";
        File.WriteAllBytes(path, data);
        return path;
    }
}
