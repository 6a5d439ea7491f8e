/*
 * Checks how the bundle manager loads assets, counts the references to bundles and closes them
 * again. A test builds a BundleStage, starts loads through ABMApi, steps frames by hand where the
 * answer comes later, and compares reference counts or the texts its callbacks noted. Those texts
 * tell which bundle an asset came from, since the stage writes the id into each. Hooks and debug
 * switches are static, so the tests that set them put them back in a finally block.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Pylonix;
using static Morvek.Tests.BundleStage;

namespace Morvek.Tests.Bundles;

public class AssetBundleManagerTests
{
    /// <summary>
    /// The one strong record counts once on 10 and once on 20, the bundle that 10 needs. Deleting
    /// the record gives both references back, and the forced sweep then closes the two bundles,
    /// whose counts are zero.
    /// </summary>
    [Fact]
    public void An_asset_opens_all_that_it_needs_and_its_record_holds_it()
    {
        using BundleStage stage = new BundleStage().Add("10", ["20"]).Add("20").Open();
        HandleRef<AssetObject> asset = ABMApi.Load("Assets/10.txt", typeof(TextAsset), AssetLoadFlag.StrongReferences);
        Assert.Equal("text of 10", Read(asset));
        Assert.Equal((1, 1), (RefsOf("10"), RefsOf("20")));
        AssetObject.Delete(ref asset);
        Assert.Equal((0, 0), (RefsOf("10"), RefsOf("20")));
        Manager.Sweep(true);
        Assert.False(IsLoaded("10") || IsLoaded("20"));
    }

    [Fact]
    public void References_are_given_back_to_those_bundles_that_are_still_there()
    {
        using var log = new LogNotes();
        using BundleStage stage = new BundleStage().Add("10").Add("20").Add("30").Add("40").Open();
        foreach (string id in (string[])["10", "20", "30", "40"]) Assert.NotNull(Read(ABMApi.Load($"Assets/{id}.txt", null, AssetLoadFlag.None)));
        // The result has a bit for each bundle that got its reference: bit 0 for 10 itself, then
        // one per dependency in the order of the list. 30 is disabled, so bit 2 stays clear, and 1
        // + 2 + 8 = 11.
        Assert.Equal(11, Manager.RefBundle(0x10, [0x20, 0x30, 0x40], 0, [0, (byte)AssetBundleRef.Flags.Disable, 0], "test"));
        // The mask 1 stands for 40 alone, without dependencies. This takes back its reference from
        // the call above, so the reduction can close it while 10 and 20 are still held.
        Manager.UnrefBundle(0x40, null, 0, null, 1, "test");
        Manager.ReduceBundleCacheSize(2);
        Assert.False(IsLoaded("40"));
        log.Clear();
        // The mask 11 claims references on 10, 20 and 40, but 40 is closed by now. Only 1 + 2 = 3
        // can be given back, and the log sets that 3 against b, which is 11 in hexadecimal. The
        // call returns false, yet the counts of 10 and 20 still fall to zero.
        Assert.False(Manager.UnrefBundle(0x10, [0x20, 0x30, 0x40], 0, [0, 8, 0], 11, "test"));
        Assert.Equal((1, 1), (log.Count("ABM: dec_ref: 40"), log.Count("ABM: UnrefBundle checkhash error: 10, 3 VS. b")));
        Assert.Equal((0, 0), (RefsOf("10"), RefsOf("20")));
    }

    /// <summary>
    /// The two paths differ only in case and count as the same asset. Cancelling the first request
    /// removes its callback alone, so the load goes on for the second, which also gets its own
    /// context. A second cancel of the same id finds nothing and returns false.
    /// </summary>
    [Fact]
    public void Who_asks_for_the_same_asset_gets_the_same_load()
    {
        using BundleStage stage = new BundleStage().Add("10").Open();
        List<string> heard = [];
        ID64 first = ABMApi.LoadAsync("Assets/10.txt", (_, _) => heard.Add("first"), null, null, AssetLoadFlag.None);
        ABMApi.LoadAsync("assets/10.TXT", (asset, context) => heard.Add(context + Read(asset)), "second: ", null, AssetLoadFlag.None);
        Assert.True(ABMApi.CancelLoading(first));
        Assert.False(ABMApi.CancelLoading(first));
        StepUntil(() => heard.Count > 0);
        Assert.Equal(["second: text of 10"], heard);
    }

    /// <summary>
    /// The inner request is made while the load of that path is handing out its answers. If it were
    /// added to that finished load and forgotten, answers would stay at 1 and StepUntil would fail.
    /// The outer callback adds one, the inner one adds one if it gets an asset.
    /// </summary>
    [Fact]
    public void A_load_of_the_same_path_from_its_own_callback_is_answered_too()
    {
        using BundleStage stage = new BundleStage().Add("10").Open();
        int answers = 0;
        ABMApi.LoadAsync("Assets/10.txt", (_, _) =>
        {
            answers++;
            ABMApi.LoadAsync("Assets/10.txt", (asset, _) => answers += asset.IsNull() ? 0 : 1, null, null, AssetLoadFlag.None);
        }, null, null, AssetLoadFlag.None);
        StepUntil(() => answers == 2);
    }

    /// <summary>
    /// Both requests wait for the same path when the first callback closes the manager. The closing
    /// must drop "second", although its turn was next, while the request made after the closing
    /// must survive and be answered.
    /// </summary>
    [Fact]
    public void A_callback_may_close_all_bundles_and_load_anew()
    {
        using BundleStage stage = new BundleStage().Add("10").Open();
        List<string> heard = [];
        ABMApi.LoadAsync("Assets/10.txt", (_, _) =>
        {
            heard.Add("first");
            Manager.Close();
            ABMApi.LoadAsync("Assets/10.txt", (asset, _) => heard.Add(Read(asset) ?? "nothing"), null, null, AssetLoadFlag.None);
        }, null, null, AssetLoadFlag.None);
        ABMApi.LoadAsync("Assets/10.txt", (_, _) => heard.Add("second"), null, null, AssetLoadFlag.None);
        StepUntil(() => heard.Count > 1);
        Assert.Equal(["first", "text of 10"], heard);
    }

    [Fact]
    public void A_finished_load_keeps_its_bundles_for_some_hundred_frames()
    {
        using BundleStage stage = new BundleStage().Add("10").Open();
        HandleRef<AssetObject> kept = default;
        ABMApi.LoadAsync("Assets/10.txt", (asset, _) =>
        {
            kept = asset;
            // The record gets an owner before the handle is kept beyond the callback, and it holds
            // its bundle until the test deletes it below.
            asset.refvalue!.SetOwner(AssetObject.Owner.Scope_Custom, this);
        }, null, null, AssetLoadFlag.StrongReferences);
        StepUntil(() => !kept.IsNull());
        // One reference belongs to the kept record and one to the finished load. The load still
        // has its own after 298 frames and gives it back in the 299th, so the two steps here pin
        // the exact frame.
        Step(298);
        Assert.Equal(2, RefsOf("10"));
        Step();
        Assert.Equal(1, RefsOf("10"));
        // Far more frames than the load itself holds on for: what keeps the bundle open now is the
        // kept record.
        Step(1000);
        Assert.True(IsLoaded("10"));
        AssetObject.Delete(ref kept);
        StepUntil(() => !IsLoaded("10"));
    }

    [Fact]
    public void Broken_and_missing_bundles_stop_nobody_else()
    {
        using var log = new LogNotes();
        using BundleStage stage = new BundleStage().Add("10", ["a0", "20"]).Add("20").Add("a0").Open();
        // 10 needs the broken a0 and the good 20, so its load must fail without harming the load
        // of 20 that is already under way.
        stage.BreakFile("a0");
        List<string?> answers = [];
        ABMApi.LoadAsync("Assets/20.txt", (asset, _) => answers.Add(Read(asset)), null, null, AssetLoadFlag.None);
        Step();
        Assert.True(ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.None).IsNull());
        for (int i = 0; i < 6; i++) ABMApi.LoadAsync("Assets/a0.txt", (asset, _) => answers.Add(Read(asset)), null, null, AssetLoadFlag.None);
        // One answer comes from 20 and six from a0. A failed load answers with an empty asset
        // instead of staying silent, so the count reaches 7.
        StepUntil(() => answers.Count == 7);
        Assert.Single(answers, "text of 20");
        Assert.Equal(6, answers.FindAll(static text => text == null).Count);
    }

    [Fact]
    public void A_bundle_whose_file_arrives_later_is_loaded_and_stays()
    {
        using BundleStage stage = new BundleStage().Add("10", withFile: false).Open();
        bool isAnswered = false;
        // Only an empty answer sets isAnswered. An asset that came in spite of the missing file
        // would leave it false and make the wait fail.
        ABMApi.LoadAsync("Assets/10.txt", (asset, _) => isAnswered = asset.IsNull(), null, null, AssetLoadFlag.StrongReferences);
        StepUntil(() => isAnswered);
        stage.WriteFile("10");
        Step(60);
        HandleRef<AssetObject> asset = ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.StrongReferences);
        Assert.Equal("text of 10", Read(asset));
        Step(1000);
        Assert.True(IsLoaded("10"));
        // The count is 1 for the record just loaded, which shows that the failed attempt left no
        // reference behind.
        Assert.Equal(1, RefsOf("10"));
        AssetObject.Delete(ref asset);
    }

    /// <summary>All used to get one record, and the first who ended it took it from the others.</summary>
    [Fact]
    public void Whoever_asks_for_an_asset_has_a_record_of_his_own()
    {
        using BundleStage stage = new BundleStage().Add("10").Open();
        List<string?> heard = [];
        List<HandleRef<AssetObject>> kept = [];
        for (int i = 0; i < 3; i++)
        {
            ABMApi.LoadAsync("Assets/10.txt", (asset, _) =>
            {
                heard.Add(Read(asset));
                // The first callback ends its own record at once, while the later two give theirs
                // an owner so that they last. The handle is added to the list in either case,
                // which keeps the indexes of kept in step with the order of the answers.
                if (heard.Count == 1) AssetObject.Delete(ref asset);
                else asset.refvalue!.SetOwner(AssetObject.Owner.Scope_Custom, kept);
                kept.Add(asset);
            }, null, null, AssetLoadFlag.StrongReferences);
        }
        HandleRef<AssetObject> now = ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.StrongReferences);
        AssetObject.Delete(ref now);
        StepUntil(() => heard.Count == 3);
        // Delete takes its handle by ref, and an element of a List cannot be passed that way, so
        // the handles are copied to locals first.
        HandleRef<AssetObject> second = kept[1], third = kept[2];
        AssetObject.Delete(ref second);
        // 400 frames are more than the 299 for which a finished load keeps its bundles, so from
        // here on the third record alone holds bundle 10.
        Step(400);
        Assert.Equal(["text of 10", "text of 10", "text of 10", "text of 10"], [.. heard, Read(third)]);
        AssetObject.Delete(ref third);
        Assert.Equal(0, RefsOf("10"));
    }

    /// <summary>
    /// The bundle holds no Material or Sprite under this path, so both immediate loads fail while
    /// the request for the text is still waiting. That request must neither inherit their failure
    /// nor be ended by them.
    /// </summary>
    [Fact]
    public void A_load_that_fails_leaves_the_others_of_the_path_alone()
    {
        using BundleStage stage = new BundleStage().Add("10").Open();
        List<string?> heard = [];
        ABMApi.LoadAsync("Assets/10.txt", (asset, _) => heard.Add(Read(asset)), null, typeof(TextAsset), AssetLoadFlag.None);
        Assert.True(ABMApi.Load("Assets/10.txt", typeof(Material), AssetLoadFlag.None).IsNull());
        Assert.True(ABMApi.Load("Assets/10.txt", typeof(Sprite), AssetLoadFlag.LoadAssetWithSubAssets).IsNull());
        StepUntil(() => heard.Count > 0);
        Assert.Equal(["text of 10"], heard);
    }

    /// <summary>The type and the flags of the first used to count for all.</summary>
    [Fact]
    public void Whoever_asks_for_something_else_of_a_file_that_loads_gets_that()
    {
        using BundleStage stage = new BundleStage().Add("10").Open();
        List<string> heard = [];
        // Each answer is noted as text, array or not, and whether the bundle is referenced during
        // the callback. For a Material the first two are null and print as nothing, which leaves "
        // True" with two spaces.
        void Ask(Type? type, AssetLoadFlag flags) => ABMApi.LoadAsync("Assets/10.txt", (asset, _) =>
            heard.Add($"{Read(asset)} {asset.refvalue?.isArray} {RefsOf("10") > 0}"), null, type, flags);
        Ask(typeof(Material), AssetLoadFlag.None);
        Ask(typeof(TextAsset), AssetLoadFlag.LoadAssetWithSubAssets);
        Ask(typeof(TextAsset), AssetLoadFlag.None);
        // A request that is cancelled and an immediate load whose record is deleted are mixed in,
        // to show that neither disturbs the three that wait.
        ID64 cancelled = ABMApi.LoadAsync("Assets/10.txt", null, null, null, AssetLoadFlag.None);
        Assert.True(ABMApi.CancelLoading(cancelled));
        HandleRef<AssetObject> now = ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.None);
        AssetObject.Delete(ref now);
        StepUntil(() => heard.Count == 3);
        // The answers are sorted because they come from different loads, whose order is not part
        // of what is checked.
        Assert.Equal(["  True", "text of 10 False True", "text of 10 True True"], heard.Order());
    }

    [Fact]
    public void Who_cannot_wait_long_hurries_the_load_that_he_joins()
    {
        using BundleStage stage = new BundleStage().Add("10").Open();
        int heard = 0;
        void Ask(ThreadPriority priority) => ABMApi.LoadAsync(
            "Assets/10.txt", (_, _) => heard++, null, null, AssetLoadFlag.None, new EnginePriority { threadPriority = priority });
        // The hook lets a load start only at high priority. The low request therefore hears
        // nothing for 20 frames, and once the high one joins it, both are answered, which shows
        // that the waiting load took over the higher priority.
        BaseLoadReq._ItsTimeToAsyncLoadHook = static (priority, _, _, _, _) => priority == ThreadPriority.High;
        try
        {
            Ask(ThreadPriority.Low);
            Step(20);
            Assert.Equal(0, heard);
            Ask(ThreadPriority.High);
            StepUntil(() => heard == 2);
        }
        finally
        {
            BaseLoadReq._ItsTimeToAsyncLoadHook = null;
        }
    }

    /// <summary>The file of the data package comes with a task that runs between the frames, so nobody can wait for it within one.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_load_that_cannot_wait_for_a_download_leaves_it_to_those_that_can(bool isNeededByTheAsset)
    {
        // Declared before the stage, so its hooks are in place when the stage opens and, as using
        // declarations end in reverse order, still there when the stage closes. The missing file
        // is either the bundle of the asset or the one it depends on.
        using var package = new DownloadedPackage(isNeededByTheAsset ? "20" : "10");
        using BundleStage stage = new BundleStage().Add("10", ["20"]).Add("20").Open();
        List<string?> heard = [];
        ABMApi.LoadAsync("Assets/10.txt", (asset, _) => heard.Add(Read(asset)), null, null, AssetLoadFlag.None);
        Step(2);
        // The immediate load returns empty instead of blocking. It is tried twice, with frames
        // between, because neither attempt may end or answer the waiting request.
        Assert.True(ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.None).IsNull());
        Step(2);
        Assert.True(ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.None).IsNull());
        Assert.Empty(heard);
        package.Finish();
        StepUntil(() => heard.Count > 0);
        Assert.Equal(["text of 10", "text of 10"], [.. heard, Read(ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.None))]);
    }

    [Fact]
    public void The_manifest_of_an_update_takes_the_place_of_the_installed_one()
    {
        using BundleStage stage = new BundleStage().Add("10").Open();
        string tag = $"{ProjectPath.persistentDataPath_StreamingAssets}/{ProjectPath.VERSION_FILENAME}";
        // The bytes are read before the manifest is rewritten, so the hook goes on serving the one
        // without 20. If 20 is known after the reload, it can only come from the new file.
        byte[] installed = File.ReadAllBytes(ProjectPath.writableStreamingAssets + "/AssetBundles/AssetBundleManifest.json");
        StreamingAssetsLoader.SetFindPackageFileHook(
            path => path.EndsWith("/AssetBundleManifest.json") ? (installed.Length, new MemoryStream(installed)) : default);
        try
        {
            Assert.True(ABMApi.LoadManifest("", false));
            stage.Add("20").WriteManifest();
            File.WriteAllText(tag, "");
            Assert.True(ABMApi.ReloadManifest());
            Assert.True(ABMApi.Exists("Assets/20.txt"));
        }
        finally
        {
            StreamingAssetsLoader.SetFindPackageFileHook(null);
            File.Delete(tag);
            // The hook and the tag file are undone first, then the remembered version is reset, so
            // that later tests do not start from the state of this update.
            ProjectPath.ResetAssetsTransferredVersion();
        }
    }

    [Fact]
    public void A_record_of_a_closed_cache_asks_nothing_of_the_new_one()
    {
        using var log = new LogNotes();
        using BundleStage stage = new BundleStage().Add("10").Open();
        HandleRef<AssetObject> old = ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.StrongReferences);
        Manager.Close();
        Assert.Equal("text of 10", Read(old));
        HandleRef<AssetObject> fresh = ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.StrongReferences);
        // Both records name bundle 10, but the old one belongs to the cache that was closed. If
        // deleting it lowered the count by id alone, the fresh record would lose its reference and
        // RefsOf would give 0.
        AssetObject.Delete(ref old);
        Assert.Equal(1, RefsOf("10"));
        Assert.Equal(0, log.Count("Assertion failed"));
        AssetObject.Delete(ref fresh);
    }

    [Fact]
    public void A_pinned_bundle_and_an_immortal_one_survive_a_sweep()
    {
        using BundleStage stage = new BundleStage().Add("10").Add("20", flags: 4).Add("30").Open();
        foreach (string id in (string[])["10", "20", "30"]) ABMApi.Load($"Assets/{id}.txt", null, AssetLoadFlag.None);
        // TryParse and the setting of the status must both succeed. 10 is protected by this pin at
        // run time, 20 by the flags in its manifest entry, and 30 by nothing, so 30 is the one
        // that the sweep closes.
        Assert.True(JsonNode.TryParse("{\"pin\": 1}", out JsonNode? pin, out _) && Manager.SetAssetBundleStatusFromJSON(0x10, pin));
        Manager.Sweep(true);
        Assert.Equal((true, true, false), (IsLoaded("10"), IsLoaded("20"), IsLoaded("30")));
    }

    [Fact]
    public void An_asset_that_is_there_holds_no_more_than_its_record_says()
    {
        using BundleStage stage = new BundleStage().Add("10", ["20"], flags: 0).Add("20").Open();
        // Both switches are set before the load, because the details are read from the record that
        // the load creates.
        AssetBundleManager.DebugTraceBundleDetails = true;
        AssetBundleManager.EnhanceSyncLoadingSpeed = false;
        try
        {
            HandleRef<AssetObject> asset = ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.StrongReferences);
            Dataset details = asset.refvalue!.abRef.details!;
            Assert.Equal((1, 1), (details.Get<int>("ref"), details.Get<Dataset>("__deps")!.Get<Dataset>(0)!.Get<int>("ref")));
            Assert.Contains("10: Loaded, ref = 1, weakref = 0", AssetBundleManager.List());
            AssetObject.Delete(ref asset);
        }
        finally
        {
            (AssetBundleManager.DebugTraceBundleDetails, AssetBundleManager.EnhanceSyncLoadingSpeed) = (false, true);
        }
    }

    [Theory]
    [InlineData(true, 2, 1)]
    [InlineData(false, 0, 0)]
    public void A_sweep_closes_what_nobody_uses_and_few_at_a_time_where_somebody_decides(bool isAsked, int leftAtFirst, int left)
    {
        using var stage = new BundleStage();
        string[] ids = ["10", "11", "12", "13", "14", "15"];
        foreach (string id in ids) stage.Add(id);
        stage.Open();
        foreach (string id in ids) ABMApi.Load($"Assets/{id}.txt", null, AssetLoadFlag.None);
        int Open() => System.Array.FindAll(ids, IsLoaded).Length;
        // The hook refuses when the sweep says that enough is closed, and refuses 13 in every
        // case. The || binds tighter than the ?:, so either reason gives No.
        if (isAsked) AssetBundleManager._OnBundleUnloadPreCheck =
            static (info, isEnough) => isEnough || info.id == "13" ? DataCacheCollectableFlag.No : DataCacheCollectableFlag.Yes;
        try
        {
            StepUntil(() => Open() < 6);
            // With the hook the first sweep closes four of six and leaves 13 and one more; later
            // sweeps take that one, and 13 stays. Without the hook all six go at once, 6 to 0.
            Assert.Equal(leftAtFirst, Open());
            Step(1000);
            Assert.Equal((left, isAsked), (Open(), IsLoaded("13")));
        }
        finally
        {
            AssetBundleManager._OnBundleUnloadPreCheck = null;
        }
    }

    /// <summary>
    /// The dependency "../30" would point outside the bundle folder. The load must fail as a whole,
    /// and the log must name the bad id once.
    /// </summary>
    [Fact]
    public void An_id_that_leads_out_of_the_folder_opens_nothing()
    {
        using var log = new LogNotes();
        using BundleStage stage = new BundleStage().Add("10", ["../30"]).Open();
        Assert.True(ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.None).IsNull());
        Assert.Equal(1, log.Count("is no file name"));
    }
}
