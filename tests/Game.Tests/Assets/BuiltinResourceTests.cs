/*
 * Checks loads through the engine's Resources API, for callers who wait and for one who cannot.
 * Notes takes the place of the usual API: its asynchronous loads give "later" once IsHeldBack is
 * false, its direct loads give "now", so the text tells which way an asset came. Ask requests the
 * same path each time and records what the callback gets; Deliver ends the hold and checks how
 * many heard. The API is a static setting, so Dispose puts the usual one back.
 */
using System;
using System.Collections.Generic;
using Engine;
using Game.Tests.Packages;
using Morvek.Base;
using Morvek.Core;

namespace Game.Tests.Assets;

public sealed class BuiltinResourceTests : IDisposable
{
    readonly InstalledBundles _bundles = new();
    readonly Notes _notes = new();
    readonly ResourcesApi _usual = Resources.overrideApi;
    /// <summary>
    /// Holds handles instead of the records themselves, so that a test can see whether a record has
    /// ended since.
    /// </summary>
    readonly List<(HandleRef<AssetObject> record, string? text)> _heard = [];

    public BuiltinResourceTests()
    {
        EngineUtils.SetGlobalLateUpdateRegister(LateUpdateProxy.GetRegs());
        Resources.overrideApi = _notes;
    }

    public void Dispose()
    {
        Resources.overrideApi = _usual;
        _bundles.Dispose();
    }

    /// <summary>Resources that come when the test lets them.</summary>
    sealed class Notes : ResourcesApi
    {
        internal bool IsHeldBack = true;
        internal int Loads;

        public override EngineObject? Load(string path, Type type) => new TextAsset("now");

        public override ResourceRequest LoadAsync(string path, Type type)
        {
            Loads++;
            return new Request { customYieldInstruction = new Wait(this) };
        }

        sealed class Request : CustomResourceRequest
        {
            readonly TextAsset _text = new("later");
            protected override EngineObject? GetResult() => _text;
        }

        sealed class Wait(Notes notes) : CustomYieldInstruction
        {
            public override bool keepWaiting => notes.IsHeldBack;
        }
    }

    ID64 Ask(Action<AssetObject>? keep = null) => AssetLoader.LoadAsync("notes/a.txt", (asset, _) =>
    {
        _heard.Add((asset, (asset.refvalue?.obj as TextAsset)?.text));
        keep?.Invoke(asset.refvalue!);
    }, null, typeof(TextAsset), AssetLoadFlag.None);

    void Deliver(int count)
    {
        Assert.Empty(_heard);
        _notes.IsHeldBack = false;
        _bundles.StepUntil(() => _heard.Count >= count);
        // One more step lets a surplus callback show up, and lets a record that nobody keeps come
        // to its end.
        _bundles.Step();
        Assert.Equal((count, false), (_heard.Count, AssetLoader.IsLoading()));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void All_who_wait_get_one_record_which_ends_with_them_unless_somebody_keeps_it(bool isKept)
    {
        Ask();
        ID64 cancelled = Ask();
        // The owner is set inside the callback, while the record still lives. Without an owner it
        // has ended by the time Deliver returns.
        Ask(isKept ? record => record.SetOwner(AssetObject.Owner.Scope_Custom, this) : null);
        // The first cancel succeeds; the second, with the same variable, finds nothing left to
        // cancel.
        Assert.Equal((true, false), (AssetLoader.CancelAsyncLoading(ref cancelled), AssetLoader.CancelAsyncLoading(ref cancelled)));
        Deliver(2);
        // Three asks made one load, and the cancelled one did not hear of it.
        Assert.Equal((1, "later", "later"), (_notes.Loads, _heard[0].text, _heard[1].text));
        Assert.Equal(_heard[0].record, _heard[1].record);
        Assert.Equal(!isKept, _heard[0].record.IsNull());

        // The next one is a load of its own, as after one that nobody waited for any more.
        _heard.Clear();
        cancelled = Ask();
        AssetLoader.CancelAsyncLoading(ref cancelled);
        Ask();
        Deliver(1);
        // One load from before and two from here: the ask after the cancelled one starts its own
        // load instead of joining.
        Assert.Equal(3, _notes.Loads);
    }

    [Fact]
    public void Who_cannot_wait_shares_the_asset_with_those_who_do_but_not_his_record()
    {
        Ask();
        // This load also answers the one who waits: the hold is still on, yet the callback gets
        // "now". Deleting the record given to this caller must not take the asset from the other.
        HandleRef<AssetObject> now = AssetLoader.Load("notes/a.txt", typeof(TextAsset), AssetLoadFlag.None);
        AssetObject.Delete(ref now);
        // What the test holds back would come too late.
        _bundles.StepUntil(() => _heard.Count > 0);
        Assert.Equal("now", _heard[0].text);
    }
}
