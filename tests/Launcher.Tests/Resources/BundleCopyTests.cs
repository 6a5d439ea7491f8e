/*
 * Follows a bundle from its source file to the copy that the loader keeps on the device. Each test
 * writes a source, loads it once so that a copy appears, then damages, blocks, outdates or removes
 * one of the two and loads again. The Load helper steps the host until the loader ends and returns
 * the text inside, or null after a failure.
 */
using System;
using System.IO;
using System.Security.Cryptography;
using Engine;
using Loader = Launcher.WWWLoaderImp;

namespace Launcher.Tests.Resources;

public class BundleCopyTests : ResourceTest
{
    const string Path = "Assets/Resources/a.txt";

    string SourceFile => $"{_folder}/b0.ab";

    [Theory]
    [InlineData(24)]
    [InlineData(12)]
    [InlineData(28)]
    public void A_packed_bundle_is_kept_as_a_plain_one_and_needs_no_source_afterwards(int padSize)
    {
        // The pad's length depends on the seed, so seeds are tried from 0 until one gives the
        // wanted size.
        int seed = 0;
        while (StoredBundle.MakePad(seed).Length != padSize) seed++;
        byte[] file = MakeBundle(Path, "text", seed);
        File.WriteAllBytes(SourceFile, file);
        Assert.Equal("text", Load(default));

        byte[] copy = File.ReadAllBytes(CopyOf("b0.ab"));
        // The copy lacks the pad and nothing else, so with a pad of 28 it is 28 bytes shorter than
        // the source.
        Assert.Equal(file.Length - padSize, copy.Length);
        Assert.True(StoredBundle.IsPlain(copy));
        File.Delete(SourceFile);
        Assert.Equal("text", Load(default));

        // The header is decoded within the array that is passed in. The second call therefore
        // meets a plain file and returns false.
        Assert.True(Loader._decrypt_ab_header(file, out int offset));
        Assert.Equal(padSize, offset);
        Assert.False(Loader._decrypt_ab_header(file, out _));
    }

    [Fact]
    public void A_damaged_copy_is_fetched_again_and_without_a_source_it_is_a_failure()
    {
        File.WriteAllBytes(SourceFile, MakeBundle(Path, "text"));
        Load(default);
        // The load in between repairs the copy, so it has to be damaged anew before the source is
        // removed.
        Damage();
        Assert.Equal("text", Load(default));
        Damage();
        File.Delete(SourceFile);
        Assert.Null(Load(default));

        void Damage()
        {
            byte[] copy = File.ReadAllBytes(CopyOf("b0.ab"));
            // Flips a single bit and keeps the length, so comparing sizes alone would not notice
            // the damage.
            copy[45] ^= 1;
            File.WriteAllBytes(CopyOf("b0.ab"), copy);
        }
    }

    [Fact]
    public void A_device_that_cannot_keep_a_copy_starts_all_the_same()
    {
        File.WriteAllBytes(SourceFile, MakeBundle(Path, "text"));
        // A directory with the copy's name blocks the file from being written; the bundle must
        // load regardless.
        Directory.CreateDirectory(BundleCopies.EnsureROOT() + "/b0.ab");
        Assert.Equal("text", Load(default));
        Assert.False(File.Exists(BundleCopies.EnsureROOT() + "/b0.ab"));
    }

    [Fact]
    public void A_copy_is_given_up_when_the_published_file_has_changed()
    {
        File.WriteAllBytes(SourceFile, MakeBundle(Path, "old"));
        Load(default);
        byte[] fresh = MakeBundle(Path, "new");
        File.WriteAllBytes(SourceFile, fresh);
        // A default Info says nothing about the published file, so the old copy is still used.
        // Given the new size and hash, the loader sees that the copy is out of date and fetches
        // the source again.
        Assert.Equal("old", Load(default));
        var published = new BundleInfoList.Info(fresh.Length, Convert.ToHexString(MD5.HashData(fresh)), default);
        Assert.Equal("new", Load(published));
        File.Delete(SourceFile);
        Assert.Equal("new", Load(published));
    }

    [Fact]
    public void The_copy_of_a_new_version_takes_the_place_of_the_one_before()
    {
        // The first and third name are two versions of b0, so the third removes the first,
        // together with its stamp. b0_1 starts the same way but is a different bundle and has to
        // stay.
        string[] names = [$"b0_{new string('a', 32)}.ab", $"b0_1_{new string('a', 32)}.ab", $"b0_{new string('b', 32)}.ab"];
        foreach (string name in names)
        {
            File.WriteAllBytes($"{_folder}/{name}", MakeBundle(Path, name));
            using var loader = new Loader($"file://{_folder}/{name}");
            Assert.True(loader.WaitUntilDoneIfPossible());
            loader.assetBundle!.Unload(true);
        }
        foreach (string end in (string[])["", ".stamp"])
            Assert.Equal([false, true, true], Array.ConvertAll(names, name => File.Exists($"{BundleCopies.GetROOT()}/{name}{end}")));
    }

    [Fact]
    public void A_file_of_the_device_may_be_waited_for_within_a_frame()
    {
        File.WriteAllBytes(SourceFile, MakeBundle(Path, "text"));
        using var loader = new Loader("file://" + SourceFile);
        // No frame is stepped here, so the wait itself has to finish the load.
        Assert.True(loader.WaitUntilDoneIfPossible());
        loader.assetBundle!.Unload(true);
    }

    /// <summary>
    /// A failed load must also leave an error text. The bundle is unloaded before returning,
    /// because the engine refuses to open one that is still loaded.
    /// </summary>
    string? Load(BundleInfoList.Info published)
    {
        using var loader = new Loader("file://" + SourceFile, published);
        StepUntil(() => loader.assetBundle != null || loader.isDone);
        AssetBundle? bundle = loader.assetBundle;
        if (bundle == null)
        {
            Assert.NotEmpty(loader.error);
            return null;
        }
        string text = bundle.LoadAsset<TextAsset>(Path)!.text;
        bundle.Unload(true);
        return text;
    }
}
