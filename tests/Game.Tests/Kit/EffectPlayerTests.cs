/*
 * Plays the effect "Sparks" through a GOU_VFXPlayer and checks what the player knows of it along
 * the way. Play returns the id and leaves the handle in _handle, replacing the last one. An
 * asynchronous play is pending until Arrive has stepped the host, while a synchronous one can be
 * looked at immediately. The tests end effects by id, handle, tag or owner and compare the
 * player's counts with what the manager and the scene hold.
 */
using System;
using System.Linq;
using Engine;
using Game.Tests.Packages;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx;
using ZUVovadar;

namespace PlumeGame.Tests.Kit;

/// <summary>Plays the game's own effects, which take some frames to load.</summary>
public sealed class EffectPlayerTests : IDisposable
{
    /// <summary>
    /// GetTaggedCounter takes the number, StopAllWithTags the bit.
    /// </summary>
    const int Tag = 3, TagBit = 1 << Tag;

    readonly InstalledAssets _bundles = new();
    readonly GameObject _owner;
    readonly GOU_VFXPlayer _player;
    GOU_VFXPlayer.VFXHandle _handle;

    public EffectPlayerTests()
    {
        _owner = new GameObject("player");
        _player = _owner.AddComponent<GOU_VFXPlayer>()!;
    }

    static VFXManager Manager => VFXManager.sharedInstance!;

    public void Dispose()
    {
        if (_owner != null) EngineObject.DestroyImmediate(_owner);
        _bundles.Dispose();
    }

    int Play(bool isAsync = true, bool isBound = false, Transform? parent = null, HandleRef<IRefable>? owner = null, VFXLOD most = VFXLOD._3)
    {
        // With playOnce false an effect lasts until something stops it, so counts do not change by
        // themselves.
        var how = new VFXPlayAtParams(
            "Sparks", async: isAsync ? VFXUseAsyncLoad.True : VFXUseAsyncLoad.False, vfxTag: Tag, parent: parent, playOnce: false, maxLod: most);
        return _player.Play(ref how, out _handle, isBound, owner);
    }

    /// <summary>Until nothing is loading, and what has come is known.</summary>
    void Arrive()
    {
        _bundles.StepUntil(() => !AssetLoader.IsLoading());
        // Loaded is not yet taken over: the player gets further frames to deal with what has come.
        for (int i = 0; i < 10; i++) _bundles.Step();
    }

    /// <summary>
    /// Searches the scene itself, which also catches an effect that neither player nor manager
    /// counts.
    /// </summary>
    static int CountSeen() => EngineObject.FindObjectsOfType<VFXffect>().Count(static effect => effect.gameObject.activeInHierarchy);

    [Fact]
    public void An_effect_that_loads_can_be_placed_and_moved_before_it_is_there()
    {
        int id = Play(isBound: true);
        // Exists finds a loading effect only if its second argument is true, whereas the tag
        // counter includes it already.
        Assert.Equal(
            (true, false, true, id, 1), (_player.Pending(id), _player.Exists(id, false), _player.Exists(id, true), _handle.id, _player.GetTaggedCounter(Tag)));
        _handle.position = new Vector3(1, 2, 3);
        Assert.Equal(new Vector3(1, 2, 3), _handle.position);
        Assert.True(_player.SetAfterLayerToBindedVFX(id, 5));
        Arrive();
        Assert.Equal((false, true, id, 1, 1), (_player.Pending(id), _player.Exists(id, false), _handle.id, _player.count, _player.GetTaggedCounter(Tag)));
        Assert.Equal(new Vector3(1, 2, 3), _handle.position);
        _handle.position = new Vector3(4, 2, 3);
        VFXBase effect = _handle.vfx!;
        Assert.Equal(new Vector3(4, 2, 3), effect.transform.position);
        Assert.All(effect.GetComponentsInChildren<Transform>(true), static part => Assert.Equal(5, part.gameObject.layer));

        _handle.Release();
        Manager.Tick(0);
        _bundles.Step();
        // The effect is switched off and not destroyed, and its parts have to lose layer 5 again.
        Assert.Equal((0, false, false, 0), (_handle.id, (bool)_handle, effect.gameObject.activeSelf, _player.count));
        Assert.All(effect.GetComponentsInChildren<Transform>(true), static part => Assert.NotEqual(5, part.gameObject.layer));
        _bundles.Step();
        Assert.False(_player.enabled);
    }

    [Fact]
    public void What_nobody_wants_any_more_never_plays()
    {
        var parent = new GameObject("parent");
        var effect = new TestEffect();
        // Four ways to lose interest while loading: stopped by id, released by handle, parent
        // destroyed, and an owner whose id is no longer the 1 it had at the start.
        Assert.True(_player.Stop(Play()));
        Play();
        _handle.Release();
        Play(parent: parent.transform);
        Play(owner: effect.toref<IRefable>());
        EngineObject.DestroyImmediate(parent);
        effect.Id = 0;
        Arrive();
        Assert.Equal((0, 0, 0), (_player.count, Manager.activeCount, CountSeen()));
        Assert.Equal(0, _player.GetTaggedCounter(Tag));
    }

    [Fact]
    public void Effects_end_together_by_tag_or_by_whose_they_are()
    {
        int own = Play(isAsync: false, isBound: true), other = Play(isAsync: false);
        int loading = Play(isBound: true);
        Assert.Equal(0, _player.StopAllWithTags(TagBit << 1));
        // The two are the bound effect and the loading one, which is bound too; the unbound one
        // stays.
        Assert.Equal((2, true), (_player.StopAllBindedVFX(true), _player.Exists(other, false)));
        Assert.Equal((false, 1), (_player.Pending(loading), _player.count));
        own = Play(isAsync: false, isBound: true);
        Assert.True(_player.DetachBindedVFX(own));
        // Only the unbound one is left to stop: a detached effect still exists, but outside the
        // player's count.
        Assert.Equal((1, 0), (_player.StopAllWithTags(TagBit), _player.count));
        Assert.True(_player.Exists(own, false));

        // Who hears of an end may start the next.
        Play(isAsync: false);
        _handle.vfx!.onFinish = ActionClosure.Create(() => { Play(isAsync: false); });
        Play();
        // Two are stopped, the playing and the loading one. The one that onFinish starts meanwhile
        // survives and keeps the player enabled.
        Assert.Equal((2, 1, true), (_player.StopAll(), _player.count, _player.enabled));
    }

    [Fact]
    public void A_busy_device_is_shown_less()
    {
        _player.lodMode = VFXLODMode.Adaptive;
        var busy = new GameObject("busy").AddComponent<BusyEffect>()!;
        busy.Count(250);
        Play(isAsync: false);
        Assert.InRange(_handle.vfx!.curLOD, VFXLOD._1, VFXLOD._2);
        // The limit given to Play wins over the level that the load would allow.
        Play(isAsync: false, most: VFXLOD._0);
        Assert.Equal(VFXLOD._0, _handle.vfx!.curLOD);
        busy.Count(0);
        EngineObject.DestroyImmediate(busy.gameObject);
    }

    sealed class TestEffect : IRefable
    {
        internal long Id = 1;

        public ID64 GetRefID() => new(Id);
    }

    public sealed class BusyEffect : VFXffect
    {
        internal void Count(int emitters) => CountActive(emitters, 0);
    }
}
