/*
 * Checks how bundles are opened, read, unloaded and given up, both at once and through requests.
 * SampleBundle makes the bytes, AssetBundle opens them from memory, a file or a stream, and
 * requests finish either while the host is stepped or as soon as their result is asked for. The
 * open bundles and the load queue are static state shared between tests, so a test has to unload
 * what it opened and put the queue back.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Runtime.CompilerServices;
using System.Security.Cryptography;

namespace Engine.Tests;

public class BundleTests
{
    readonly HeadlessHost _host = TestHost.Get();

    [Fact]
    public void Finds_assets_by_path_and_type()
    {
        var bundle = SampleBundle.Open(("Assets/A.txt", "one"), ("Assets/b/C.txt", new string('x', 5000)));

        Assert.Equal(["Assets/A.txt", "Assets/b/C.txt"], bundle.GetAllAssetNames());
        // Case does not matter in a path, but the ending does: "Assets/A" finds nothing below.
        Assert.Equal("one", bundle.Read("assets/a.TXT"));
        Assert.Equal(5000, bundle.Read("Assets/b/C.txt")!.Length);
        Assert.Null(bundle.LoadAsset("Assets/A.txt", typeof(Texture2D)));
        Assert.Null(bundle.LoadAsset("Assets/A"));
        Assert.Empty(bundle.LoadAssetWithSubAssets("Assets/none.txt"));
        bundle.Unload(true);
        // Unloading twice must do no harm, and loading from a closed bundle gives null instead of
        // throwing.
        bundle.Unload(true);
        Assert.Null(bundle.LoadAsset("Assets/A.txt"));
    }

    [Fact]
    public void Opens_from_inside_a_file_and_from_a_stream()
    {
        byte[] data = SampleBundle.Make(("t.txt", "text")), filler = RandomNumberGenerator.GetBytes(100);
        string path = Path.GetTempFileName();
        // There is filler on both sides, so the bundle can be found neither at the start of the
        // file nor by counting back from its end.
        File.WriteAllBytes(path, [.. filler, .. data, .. filler]);
        using var stream = File.OpenRead(path);
        stream.Position = filler.Length;

        AssetBundle?[] bundles =
        [
            AssetBundle.LoadFromFile(path, filler.Length, Crc32.Compute(data)),
            AssetBundle.LoadFromFile(path, filler.Length),
            AssetBundle.LoadFromStream(stream),
        ];
        // The bundles must go on reading although the name is gone; only opening the path anew
        // fails, and with null.
        File.Delete(path);

        Assert.All(bundles, bundle => Assert.Equal("text", bundle!.Read("t.txt")));
        Assert.Null(AssetBundle.LoadFromFile(path, filler.Length));
        AssetBundle.UnloadAll(true);
        Assert.Empty(AssetBundle.All);
    }

    [Fact]
    public void Damaged_data_gives_null()
    {
        byte[] whole = SampleBundle.Make(("t.txt", RandomText()));
        // Each case goes through memory, file and stream, and must give null and not an exception.
        // The fault is passed as the message, so a failure tells which case it was.
        var damaged = new (string Fault, byte[] Data)[]
        {
            ("empty", []),
            ("random", RandomNumberGenerator.GetBytes(100)),
            ("half", whole[..(whole.Length / 2)]),
            ("last byte missing", whole[..^1]),
            ("directory", Flip(whole, whole.Length - 5)),
            ("directory offset", Flip(whole, 30)),
            ("directory size", Flip(whole, 35)),
            ("version", Flip(whole, 11)),
        };
        string path = Path.GetTempFileName();
        foreach (var (fault, data) in damaged)
        {
            File.WriteAllBytes(path, data);
            Assert.True(AssetBundle.LoadFromMemory(data) == null, fault);
            Assert.True(AssetBundle.LoadFromFile(path) == null, fault);
            Assert.True(AssetBundle.LoadFromStreamAsync(new MemoryStream(data)).assetBundle == null, fault);
        }
        File.Delete(path);
        Assert.Null(AssetBundle.LoadFromFile(path));
    }

    [Fact]
    public void Damaged_asset_leaves_the_others_usable()
    {
        byte[] data = SampleBundle.Make(("a.txt", "first"), ("b.txt", RandomText()));
        // Byte 60 has to fall into the data of b.txt, as a.txt must still read. The text there is
        // 400 random hex digits, which cannot be packed below 200 bytes, so there is a wide
        // target; a longer a.txt would shift it.
        var bundle = AssetBundle.LoadFromMemory(Flip(data, 60))!;

        Assert.Equal("first", bundle.Read("a.txt"));
        Assert.Null(bundle.LoadAsset("b.txt"));
        Assert.Null(bundle.LoadAssetAsync("b.txt").asset);
        // The mark is set by the failed loads; opening the bundle did not notice the damage.
        Assert.True(bundle.isDamaged);
        bundle.Unload(true);
    }

    /// <summary>Every other copy of the bundle holds the same.</summary>
    [Fact]
    public void A_sound_bundle_with_an_asset_that_nothing_can_be_made_of_is_not_damaged()
    {
        var writer = new BundleWriter();
        // The bytes are intact, but no material or prefab can be made from them. Loading gives
        // null, while isDamaged must stay false.
        writer.Add(new BundleEntry("Late.mat", nameof(Material), "late"), """{"queue": "late"}"""u8.ToArray());
        writer.Add(new BundleEntry("Empty.prefab", nameof(GameObject), "empty"), "{}"u8.ToArray());
        var bundle = AssetBundle.LoadFromMemory(writer.ToArray())!;
        Assert.Equal((null, null, false), (bundle.LoadAsset("Late.mat"), bundle.LoadAssetAsync("Empty.prefab").asset, bundle.isDamaged));
        bundle.Unload(true);
    }

    [Fact]
    public void Request_is_done_in_a_later_frame_or_when_asked_for_its_bundle()
    {
        byte[] data = SampleBundle.Make(("t.txt", "text"));
        // The buffer is longer than the bundle, as a rented one would be, so trailing zeros must
        // be accepted. The sample has to stay within 1024 bytes, or the padding gets a negative
        // length.
        byte[] pooled = [.. data, .. new byte[1024 - data.Length]];
        var request = AssetBundle.LoadFromMemoryAsync(pooled);
        // The caller may reuse its buffer at once, so the request must have taken the data before
        // the call returned.
        Array.Clear(pooled);
        Assert.False(request.isDone);
        // No frame is stepped here: asking for the bundle finishes the request on the spot.
        var bundle = request.assetBundle!;
        Assert.True(request.isDone);
        Assert.Equal(1, request.progress);
        Assert.Equal("text", bundle.Read("t.txt"));

        AsyncOperation? heard = null;
        var asset = bundle.LoadAssetAsync("t.txt", typeof(TextAsset));
        asset.completed += operation => heard = operation;
        Assert.False(asset.isDone);
        while (!asset.isDone) _host.Step(0.01);
        Assert.Same(asset, heard);
        Assert.Same(bundle.LoadAsset("t.txt"), asset.asset);
        Assert.Same(asset.asset, asset.allAssets.Single());
        bundle.Unload(true);
    }

    [Fact]
    public void Asset_keeps_its_identity_until_it_is_unloaded()
    {
        var bundle = SampleBundle.Open(("t.txt", "text"));
        var first = bundle.LoadAsset("t.txt")!;
        Assert.Same(first, bundle.LoadAsset("T.txt"));

        // Callers may still hold the object, so loading it again must bring back the same one and
        // not a second.
        Resources.UnloadAsset(first);
        Assert.Same(first, bundle.LoadAsset("t.txt"));

        bundle.Unload(false);
        Assert.True(first != null && bundle == null);
    }

    [Fact]
    public void References_lead_to_bundles_that_are_open_at_that_moment()
    {
        byte[] texture = SampleBundle.Make(("t.txt", "text"));
        var target = AssetBundle.LoadFromMemory(texture)!;
        var source = AssetBundle.LoadFromMemory(SampleBundle.MakeLink("link", "t.txt"))!;
        var link = (SampleBundle.Link)source.LoadAssetAsync("link").asset!;
        Assert.Same(target.LoadAsset("t.txt"), link.Target);

        // The old text lives on without its bundle and the link keeps it, whereas the reopened
        // bundle makes an object of its own. That is why the two differ below.
        target.Unload(false);
        target = AssetBundle.LoadFromMemory(texture)!;
        Assert.Equal("text", ((TextAsset)link.Target!).text);
        Assert.NotSame(link.Target, target.LoadAsset("t.txt"));

        target.Unload(true);
        // The link is loaded anew while no bundle with t.txt is open. Its target is then null,
        // although the text from the first bundle was never destroyed.
        EngineObject.DestroyImmediate(link, allowAssets: true);
        Assert.Null(((SampleBundle.Link)source.LoadAsset("link")!).Target);
        source.Unload(true);
    }

    [Fact]
    public void Unload_finishes_what_is_still_being_loaded()
    {
        var bundle = SampleBundle.Open(("t.txt", "text"));
        var request = bundle.LoadAssetAsync("t.txt");
        // Unload has to complete the pending request first, or its asset could no longer be read.
        bundle.Unload(false);
        Assert.Equal("text", ((TextAsset)request.asset!).text);
    }

    [Fact]
    public void A_test_can_hold_requests_and_finish_them_by_hand()
    {
        var held = new HeldRequests();
        var own = AssetBundle.loadQueue;
        AssetBundle.loadQueue = held;
        var request = AssetBundle.LoadFromMemoryAsync(SampleBundle.Make(("t.txt", "text")));
        // The queue is put back right after the one request is made; otherwise the requests of
        // other tests would be held too. This request stays with the queue that took it, so
        // stepping does not finish it.
        AssetBundle.loadQueue = own;

        for (int i = 0; i < 5; i++) _host.Step(0.01);
        Assert.False(request.isDone);
        held.Requests.Single().Finish();
        Assert.True(request.isDone);
        request.assetBundle!.Unload(true);
    }

    [Fact]
    public void A_request_given_up_leaves_nothing_open()
    {
        byte[] data = SampleBundle.Make(("t.txt", "text"));
        var early = AssetBundle.LoadFromMemoryAsync(data);
        // The stream is closed straight after Cancel, so a cancelled request must not need it any
        // longer.
        using (var stream = new MemoryStream(data)) AssetBundle.LoadFromStreamAsync(stream).Cancel();
        var late = AssetBundle.LoadFromMemoryAsync(data);
        var taken = AssetBundle.LoadFromMemoryAsync(data);
        early.Cancel();
        Assert.True(early.isDone);
        Assert.Null(early.assetBundle);

        while (!late.isDone || !taken.isDone) _host.Step(0.01);
        // Asking for the bundle hands it over to the caller, and this must come before Cancel. The
        // bundle of late was finished but never asked for, so its Cancel closes it, while taken
        // keeps its own open.
        var kept = taken.assetBundle;
        late.Cancel();
        taken.Cancel();
        Assert.Equal([kept!], AssetBundle.All);
        kept!.Unload(true);
    }

    [Fact]
    public void Unused_assets_are_freed_unless_they_are_to_stay()
    {
        var bundle = SampleBundle.Open(("free.txt", ""), ("kept.txt", ""));
        var (free, kept) = LoadWeakly(bundle);
        var operation = Resources.UnloadUnusedAssets();
        // A second call while the first is still running joins it.
        Assert.Same(operation, Resources.UnloadUnusedAssets());
        Assert.False(operation.isDone);
        while (!operation.isDone) _host.Step(0.01);

        Assert.False(free.IsAlive);
        Assert.Same(kept.Target, bundle.LoadAsset("kept.txt"));
        bundle.Unload(true);
    }

    /// <summary>
    /// Must not be inlined: a reference left in the caller's frame could keep free.txt alive
    /// through the collection, and the test would fail for no fault of the engine.
    /// </summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    static (WeakReference Free, WeakReference Kept) LoadWeakly(AssetBundle bundle)
    {
        var kept = bundle.LoadAsset("kept.txt")!;
        kept.hideFlags = HideFlags.DontUnloadUnusedAsset;
        return (new WeakReference(bundle.LoadAsset("free.txt")), new WeakReference(kept));
    }

    /// <summary>
    /// Only collects requests, so nothing finishes until the test calls Finish.
    /// </summary>
    sealed class HeldRequests : ILoadQueue
    {
        internal readonly List<LoadRequest> Requests = [];

        public void Add(LoadRequest request) => Requests.Add(request);
    }

    static string RandomText() => Convert.ToHexString(RandomNumberGenerator.GetBytes(200));

    /// <summary>
    /// Works on a copy, so that one sample serves several cases. XOR with 0x55 changes any byte,
    /// 0x00 to 0x55 and 0xFF to 0xAA, so the damage is certain.
    /// </summary>
    static byte[] Flip(byte[] data, int index)
    {
        byte[] copy = [.. data];
        copy[index] ^= 0x55;
        return copy;
    }
}
