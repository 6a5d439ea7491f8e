/*
 * Checks how a bundle file gets from its source into the cache folder, and what a load answers
 * when the file is hidden, damaged, missing or short of room. A test opens a BundleStage, puts a
 * decoder or callback into the static hooks of AssetBundleCache, loads through ABMApi and then
 * looks at the text, the copy on disk or the log. MakePlain is the decoder that really writes a
 * copy; the other decoders mainly return result codes, to show what a job makes of them. The hooks
 * are shared by the whole process, so the constructor and Dispose both clear them.
 */
using System;
using System.IO;
using System.Threading;
using Morvek.Base;
using Morvek.Core;
using Morvek.Pylonix;
using static Morvek.Tests.BundleStage;

namespace Morvek.Tests.Files;

public sealed class DecompressionTests : IDisposable
{
    /// <summary>
    /// Counts the runs of MakePlain; the test without space counts granted wishes with it instead.
    /// It starts at 0 in each test, because xUnit makes a new instance of the class for each.
    /// </summary>
    int _decoded;

    /// <summary>Whether the native library is there is none of these tests' business.</summary>
    public DecompressionTests() => Decode(null);

    /// <summary>
    /// A callback left in a static hook would answer for the loads of the next test, with a stage
    /// that is already disposed.
    /// </summary>
    public void Dispose()
    {
        Decode(null);
        AssetBundleCache.SetBundlePreloadTaskCallback(null);
        AssetBundleCache.SetMainThreadResumeFromTaskCallback(null);
    }

    [Fact]
    public void A_hidden_bundle_is_opened_from_a_plain_copy_that_is_made_once()
    {
        using BundleStage stage = new BundleStage().Add("10").Open();
        stage.WriteFile("10", isHidden: true);
        Decode(MakePlain);
        // The first round makes the copy. Close lets go of the bundle, so the second round has to
        // open it anew and must be content with the copy that is there.
        for (int i = 0; i < 2; i++)
        {
            Assert.Equal("text of 10", Read(ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.None)));
            Manager.Close();
        }
        Assert.Equal(1, _decoded);
        Assert.Equal([AssetBundleCache.ROOT + "/10.ab"], Directory.GetFiles(AssetBundleCache.ROOT));

        // A copy that is damaged is made anew at once, and so is one that is older than its source.
        File.WriteAllText(AssetBundleCache.ROOT + "/10.ab", new string('x', 100));
        Assert.Equal("text of 10", Read(ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.None)));
        Manager.Close();
        // The content is good again by now, so the time alone must lead to the third decoding: one
        // for the first load, one for the damage, one for the age.
        File.SetLastWriteTimeUtc(AssetBundleCache.ROOT + "/10.ab", DateTime.UtcNow.AddDays(-1));
        Assert.Equal("text of 10", Read(ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.None)));
        Assert.Equal(3, _decoded);
    }

    /// <summary>The setting used to make all hidden bundles useless.</summary>
    [Theory]
    [InlineData(true, 1)]
    [InlineData(false, 0)]
    public void The_decoder_can_be_switched_off_for_plain_bundles_only(bool isHidden, int decoded)
    {
        using BundleStage stage = new BundleStage().Add("10").Open();
        stage.WriteFile("10", isHidden);
        Decode(MakePlain);
        // With the switch on, a hidden bundle is still decoded (1), while a plain one is read
        // without the decoder (0). The switch is static and goes back before the assertion, so
        // that a wrong answer does not leave it on.
        AssetBundleManager.DisableNativeBundleDecompressor = true;
        string? text = Read(ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.None));
        AssetBundleManager.DisableNativeBundleDecompressor = false;
        Assert.Equal(("text of 10", decoded), (text, _decoded));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void An_asset_whose_copy_on_the_device_is_damaged_comes_out_of_a_new_copy(bool isAsync)
    {
        using BundleStage stage = new BundleStage().Add("10").Open();
        stage.WriteFile("10", isHidden: true);
        Decode(MakePlain);
        ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.None);
        string copy = AssetBundleCache.ROOT + "/10.ab";
        byte[] whole = File.ReadAllBytes(copy);
        // With a damaged directory nothing opens; a damaged asset shows later.
        foreach (int place in (int[])[whole.Length - 1, whole.AsSpan().IndexOf("text of"u8)])
        {
            Manager.Close();
            byte[] damaged = [.. whole];
            // One flipped bit leaves the length as it was (the t of the text, 0x74, becomes 0x75),
            // so the size of the file does not give the damage away.
            damaged[place] ^= 1;
            File.WriteAllBytes(copy, damaged);
            string? answer = null;
            if (!isAsync) answer = Read(ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.None));
            else
            {
                // An empty asset answers with a word of its own, which ends the wait and fails the
                // comparison; a null would look like no answer yet.
                ABMApi.LoadAsync("Assets/10.txt", (asset, _) => answer = Read(asset) ?? "nothing", null, null, AssetLoadFlag.None);
                StepUntil(() => answer != null);
            }
            Assert.Equal("text of 10", answer);
            // The right text is not enough: the copy on disk must be whole again, else the next
            // load would meet the same damage.
            Assert.Equal(whole, File.ReadAllBytes(copy));
        }

        // A new copy of a damaged file is no better: one attempt is enough.
        Manager.Close();
        stage.BreakFile("10");
        File.WriteAllText(copy, new string('x', 100));
        // Counting begins anew, so the 1 below belongs to this load alone. More would mean that it
        // decodes again after a fresh copy has failed.
        _decoded = 0;
        Assert.True(ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.None).IsNull());
        Assert.Equal(1, _decoded);
    }

    [Fact]
    public void Without_a_decoder_a_hidden_bundle_is_refused()
    {
        using var log = new LogNotes();
        using BundleStage stage = new BundleStage().Add("10").Open();
        // The constructor has taken the decoder away, so nothing can turn this file into a plain
        // copy.
        stage.WriteFile("10", isHidden: true);
        Assert.True(ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.None).IsNull());
        Assert.NotEqual(0, log.Count("NativeDecompressBundle decode failed!"));
    }

    [Theory]
    [InlineData(-2, "NativeDecompressBundle invalid bundle!")]
    [InlineData(-77, "NativeDecompressBundle error -77")]
    [InlineData(0, "There is no bundle file")]
    public void A_job_without_a_file_says_why_and_holds_nobody_up(int code, string reason)
    {
        using var log = new LogNotes();
        using BundleStage stage = new BundleStage().Add("10").Add("20").Open();
        // Nothing is written here. Bundle 10 gets the code under test, and 20 gets -1000, with
        // which it is still loaded from its own file. Code 0 reports success, so there it is the
        // absent copy that has to be noticed.
        Decode((ref string input, ref string _, ref int _, ref int _, ref nint _, ref nint _) => input.Contains("/10") ? code : -1000);
        // Six requests for 10 that get nothing and one for 20 that gets its text make 6 + 1 = 7. A
        // wrong answer adds 100, after which the sum can never be 7.
        int answers = 0;
        for (int i = 0; i < 6; i++) ABMApi.LoadAsync("Assets/10.txt", (asset, _) => answers += asset.IsNull() ? 1 : 100, null, null, AssetLoadFlag.None);
        ABMApi.LoadAsync("Assets/20.txt", (asset, _) => answers += Read(asset) != null ? 1 : 100, null, null, AssetLoadFlag.None);
        StepUntil(() => answers == 7);
        Assert.NotEqual(0, log.Count(reason));
        Assert.False(File.Exists(AssetBundleCache.ROOT + "/10.ab"));
    }

    [Fact]
    public void Somebody_may_bring_the_file_in_the_moment_it_is_needed()
    {
        using BundleStage stage = new BundleStage().Add("10", withFile: false).Open();
        // A load that is not asynchronous waits for this callback, which learns so from isAwaited.
        // The file has to be written before the path is returned.
        AssetBundleCache.SetBundlePreloadTaskCallback((_, path, isAwaited) =>
        {
            Assert.True(isAwaited);
            stage.WriteFile("10");
            return path;
        });
        Assert.Equal("text of 10", Read(ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.None)));
    }

    [Fact]
    public void Who_waits_gets_a_file_that_came_too_late_for_an_earlier_load()
    {
        const int MostAttempts = 10;
        using BundleStage stage = new BundleStage().Add("10", withFile: false).Open();
        using var isAwaited = new ManualResetEventSlim();
        AssetBundleCache.SetMainThreadResumeFromTaskCallback(_ => isAwaited.Set());
        int attempts = 0;
        // The decoder blocks until the main thread waits for it. Attempts 1 to 9 answer -1 without
        // a file; the tenth writes the file but answers -1 all the same, so it comes too late for
        // that job. Later calls answer -1000, with which a file is used as it lies there. If
        // nobody waits within ten seconds, -5 ends the attempt.
        Decode((ref string _, ref string _, ref int _, ref int _, ref nint _, ref nint _) =>
        {
            if (++attempts > MostAttempts) return -1000;
            if (!isAwaited.Wait(10_000)) return -5;
            if (attempts == MostAttempts) stage.WriteFile("10");
            return -1;
        });
        string? earlier = null;
        ABMApi.LoadAsync("Assets/10.txt", (asset, _) => earlier = Read(asset), null, null, AssetLoadFlag.None);
        // One frame lets the earlier load begin its job, so that the next load finds it under way.
        Step();
        Assert.Equal("text of 10", Read(ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.None)));
        StepUntil(() => earlier != null);
    }

    [Fact]
    public void Frames_go_on_while_a_file_is_brought()
    {
        using BundleStage stage =
            new BundleStage().Add("10", ["20", "21", "22", "23", "24", "25"]).Add("20").Add("21").Add("22").Add("23").Add("24").Add("25").Add("30").Open();
        // Bundle 30 lies in the cache folder already, so it can open while the callback holds up
        // the others.
        File.Copy($"{Manager.rootPath}/30.ab", AssetBundleCache.ROOT + "/30.ab");
        using var isThere = new ManualResetEventSlim();
        bool isLate = false;
        AssetBundleCache.SetBundlePreloadTaskCallback((_, path, isAwaited) =>
        {
            // Late means that the main thread waits for the callback, or that ten seconds pass
            // without the signal. The main thread itself gives the signal further down, so it must
            // not be held up here.
            isLate |= isAwaited || !isThere.Wait(10_000);
            return path;
        });
        string? answer = null, ready = null;
        ABMApi.LoadAsync("Assets/10.txt", (asset, _) => answer = Read(asset), null, null, AssetLoadFlag.None);
        ABMApi.LoadAsync("Assets/30.txt", (asset, _) => ready = Read(asset), null, null, AssetLoadFlag.None);
        StepUntil(() => ready != null);
        Assert.Equal((null, "text of 30"), (answer, ready));
        isThere.Set();
        StepUntil(() => answer != null);
        Assert.Equal((false, "text of 10"), (isLate, answer));
    }

    [Fact]
    public void When_open_files_run_short_bundles_are_read_into_memory()
    {
        using BundleStage stage = new BundleStage().Add("10").Add("20").Add("30").Open();
        // The three bundles stay loaded together. The first two take both places for open files,
        // so the third goes into memory: 2 opened, 3 loaded, and a memory size above nothing.
        AssetBundleCache.maxOpenedFileCount = 2;
        foreach (string id in (string[])["10", "20", "30"])
            Assert.Equal("text of " + id, Read(ABMApi.Load($"Assets/{id}.txt", null, AssetLoadFlag.StrongReferences)));
        Assert.Equal((2, 3), (AssetBundleCache.curOpenedFileCount, AssetBundleCache.curLoadedFileCount));
        Assert.InRange(AssetBundleCache.curMemoryFileSize, 65, 1000);
        Manager.Close();
        Assert.Equal((0, 0, 0), (AssetBundleCache.curOpenedFileCount, AssetBundleCache.curLoadedFileCount, AssetBundleCache.curMemoryFileSize));
        AssetBundleCache.maxOpenedFileCount = 0;
    }

    [Fact]
    public void A_copy_that_nobody_uses_makes_room_for_the_next()
    {
        using BundleStage stage = new BundleStage().Add("10").Add("20").Open();
        stage.WriteFile("10", isHidden: true);
        string unused = AssetBundleCache.ROOT + "/20.ab";
        File.Copy($"{Manager.rootPath}/20.ab", unused);
        Manager.LoadManifest(Manager.rootPath + "/AssetBundleManifest.json", false);
        (Func<string, long>? free, Func<string, string, uint, uint>? show) = (Glue.Func_GetDiskFreeSpace, Glue.MessageBox._Imp);
        bool isAsked = false;
        // Space is 50 while the unused copy exists and 1000 once it is gone, so a wish for 400
        // fits only after the copy has been deleted.
        Glue.Func_GetDiskFreeSpace = _ => File.Exists(unused) ? 50 : 1000;
        Glue.MessageBox._Imp = (_, _, _) =>
        {
            isAsked = true;
            return 3;
        };
        Decode((ref string input, ref string output, ref int size, ref int usage, ref nint context, ref nint info) =>
        {
            Func<int, nint, int> ask = AssetBundleCache.GetNativeRequireDiskSpaceCallback();
            // The first wish is granted in any case, so only the second proves that room was made.
            // Two answers of 1 add up to 2 and lead to MakePlain; anything else gives -3.
            return ask(400, context) + ask(400, context) == 2 ? MakePlain(ref input, ref output, ref size, ref usage, ref context, ref info) : -3;
        });
        string? answer = null;
        ABMApi.LoadAsync("Assets/10.txt", (asset, _) => answer = Read(asset) ?? "", null, null, AssetLoadFlag.None);
        StepUntil(() => answer != null);
        (Glue.Func_GetDiskFreeSpace, Glue.MessageBox._Imp) = (free, show);
        Assert.Equal(("text of 10", false, 1), (answer, isAsked, _decoded));
    }

    /// <summary>Ten questions for space that is not there end the job; the first wish is never refused.</summary>
    [Fact]
    public void Without_space_a_job_gives_up_and_copies_go()
    {
        using var log = new LogNotes();
        using BundleStage stage = new BundleStage().Add("10").Open();
        (Func<string, long>? free, Func<string, string, uint, uint>? show) = (Glue.Func_GetDiskFreeSpace, Glue.MessageBox._Imp);
        (Glue.Func_GetDiskFreeSpace, Glue.MessageBox._Imp) = (static _ => 50, static (_, _, _) => 4);
        // The first granted wish makes _decoded 1 and still ends in -3, so the job asks again; a
        // second grant would throw. The nine refusals each leave a line in the log, and 1 + 9
        // makes the ten questions.
        Decode((ref string _, ref string _, ref int _, ref int _, ref nint context, ref nint _) =>
            AssetBundleCache.GetNativeRequireDiskSpaceCallback()(41, context) == 1 && ++_decoded > 1
                ? throw new InvalidOperationException("written without space")
                : -3);
        Assert.True(ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.None).IsNull());
        (Glue.Func_GetDiskFreeSpace, Glue.MessageBox._Imp) = (free, show);
        Assert.Equal((1, 9), (_decoded, log.Count("Not enough disk space. retry")));
    }

    /// <summary>
    /// Stands in for the native decoder. The header is decrypted within the array that was read,
    /// and what lies before start is left out: of 300 bytes with start 40, 260 are written and
    /// reported as size. The result 0 means success.
    /// </summary>
    int MakePlain(ref string input, ref string output, ref int size, ref int usage, ref nint context, ref nint info)
    {
        _decoded++;
        byte[] file = File.ReadAllBytes(input);
        AssetBundleCache._decrypt_ab_header(file, out int start, trim: false, readOnly: false);
        File.WriteAllBytes(output, file[start..]);
        size = file.Length - start;
        return 0;
    }

    /// <summary>
    /// Sets the decoder for the loads that follow; null takes it away. The offset parser is cleared
    /// each time, so that none set elsewhere has a say.
    /// </summary>
    static void Decode(Func_ByRef<string, string, int, int, nint, nint, int>? decoder)
    {
        TestHost.Get();
        AssetBundleCache.SetupNativeBundleDecompressor(decoder);
        AssetBundleCache.SetupNativeBundleOffsetParser(null);
    }
}
