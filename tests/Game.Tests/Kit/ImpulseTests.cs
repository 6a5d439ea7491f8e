/*
 * Checks how a GOU_MotionImpulseListener pushes its own object, or the cameras bound to it, aside
 * and puts them back. A test starts an impulse on the listener, often through Hit, moves the host
 * on by fixed steps and compares positions or the listener's results. The signal that the
 * constructor prepares is constant, so an offset can be worked out by hand: magnitude 1 gives 1
 * along x, magnitude 2 gives 2. Two small behaviours note where an object is in the middle of a
 * frame, which cannot be seen once the step has returned.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Core;
using Morvek.Modules.MotionImpulse;
using ZUVovadar;
using Define = ZUVovadar.GOU_MotionImpulseListener.ImpulseDefine;

namespace PlumeGame.Tests.Kit;

public sealed class ImpulseTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();
    readonly GameObject _owner = new("shaken");
    readonly GOU_MotionImpulseListener _listener;
    /// <summary>
    /// Holds for 1 second at speed 0. Tests vary it by "with", whose copy still refers to the same
    /// signal, so what the constructor sets there serves the copies too.
    /// </summary>
    readonly Define _steady = new() { rawSignal = DataAsset.Create<MotionNoiseSettings>(), propagationSpeed = 0, timeEnvelope = new() { m_SustainTime = 1 } };

    public ImpulseTests()
    {
        // A constant swing of frequency 0 stands aside by half its amplitude.
        ((MotionNoiseSettings)_steady.rawSignal!).PositionNoise = [new() { X = new() { Amplitude = 2, Constant = true } }];
        _listener = _owner.AddComponent<GOU_MotionImpulseListener>()!;
    }

    public void Dispose() => EngineObject.DestroyImmediate(_owner);

    /// <summary>
    /// Fires at the owner's own position, so there is no distance to weaken the impulse. The result
    /// is the id that Finish takes, or 0 when the listener refuses.
    /// </summary>
    int Hit(float magnitude = 1, float delay = 0, int tag = 0, Define? define = null, bool local = true) =>
        _listener.Impulse(define ?? _steady, _owner.transform.position, magnitude, null, delay, local, false, tag);

    [Fact]
    public void An_object_is_aside_only_while_it_is_drawn_and_ends_where_it_was()
    {
        var mover = _owner.AddComponent<Mover>()!;
        Hit(2);
        // The mover goes from 0 to 1 in its update and the impulse then adds 2, which makes 3. In
        // the next frame it notes 2 and not 4, so the offset was taken away before the update ran.
        _host.Step(0.1);
        Assert.Equal((1f, 3f), (mover.Before, _owner.transform.position.x));
        _host.Step(0.1);
        Assert.Equal((2f, 4f), (mover.Before, _owner.transform.position.x));
        _listener.enabled = false;
        Assert.Equal(2, _owner.transform.position.x, 4);
        _listener.enabled = true;
        // With the two steps before, these ten make 1.2 seconds, longer than the 1 second of
        // sustain.
        for (int i = 0; i < 10; i++) _host.Step(0.1);
        Assert.Equal((false, mover.Before), (_listener.isPlaying, _owner.transform.position.x));
    }

    [Fact]
    public void Impulses_are_limited_replaced_and_delayed()
    {
        // Tag 3 may have 2 impulses at a time, so the third is refused. The loop below starts at 2
        // because those two count towards the whole limit as well.
        _listener.m_maxTaggedCounter![3] = 2;
        Assert.Equal([true, true, false], new[] { Hit(tag: 3) > 0, Hit(tag: 3) > 0, Hit(tag: 3) > 0 });
        for (int i = 2; i < GOU_MotionImpulseListener.MaxImpulseCount; i++) Assert.NotEqual(0, Hit());
        Assert.Equal(0, Hit());
        Assert.Equal(20, _listener.StopAll());
        _host.Step(0.01);
        Assert.Equal((0, Vector3.zero), (_listener.count, _listener.curPositionResult));

        // With its tag set to 0 in the definition, a newer impulse takes the place of the older
        // one. Those from _steady stood side by side above, though Hit passed tag 0 for them too.
        Define replacing = _steady with { tag = 0 };
        Hit(define: replacing);
        _host.Step(0.01);
        Hit(define: replacing);
        _host.Step(0.01);
        Assert.Equal(1, _listener.count);
        int late = Hit(delay: 0.5f);
        _host.Step(0.1);
        Assert.Equal(1, _listener.curPositionResult.x, 4);
        Assert.True(_listener.Finish(late));
        Assert.False(_listener.Finish(-1));
        _host.Step(0.01);
        int next = Hit();
        // The old id is tried while a new impulse runs. It must be refused and must not end the
        // new one, which the second Finish shows by still finding it.
        Assert.Equal((false, true), (_listener.Finish(late), _listener.Finish(next)));
    }

    [Fact]
    public void Nothing_stays_aside_while_an_impulse_travels_on()
    {
        // After 0.1 seconds the sustain of 0.15 still holds. After 0.4 it is over, yet the impulse
        // is still on its way at speed 10, so isPlaying stays true while the offset is zero.
        Hit(define: _steady with { propagationSpeed = 10, timeEnvelope = new() { m_SustainTime = 0.15f } });
        _host.Step(0.1);
        Assert.Equal(1, _listener.curPositionResult.x, 4);
        for (int i = 0; i < 3; i++) _host.Step(0.1);
        Assert.Equal((true, Vector3.zero), (_listener.isPlaying, _listener.curPositionResult));
    }

    [Fact]
    public void Cameras_are_shaken_while_they_draw_each_in_the_axes_of_the_first()
    {
        GameObject high = new("high"), low = new("low");
        foreach (GameObject item in new[] { low, high })
        {
            item.tag = "Respawn";
            item.AddComponent<Camera>()!.depth = item == high ? 0 : -1;
            item.AddComponent<PlaceWhileDrawing>();
        }
        low.transform.rotation = Quaternion.Euler(0, 90, 0);
        _owner.tag = "Respawn";
        var binder = _owner.AddComponent<GOU_CameraImpulseListener>()!;
        Assert.Equal(2, binder.cameraTargets.Count);
        Hit(2);
        _host.Step(0.1);
        // The offset turns with the camera: (2, 0, 0) turned by 90 degrees about y is (0, 0, -2).
        // After the frame the camera is back at zero, and the owner of the binder does not move
        // itself.
        AssertNear(new Vector3(2, 0, 0), high.GetComponent<PlaceWhileDrawing>()!.Seen);
        AssertNear(new Vector3(0, 0, -2), low.GetComponent<PlaceWhileDrawing>()!.Seen);
        AssertNear(Vector3.zero, high.transform.position);
        AssertNear(Vector3.zero, _owner.transform.position);
        // Also for a camera that somebody draws himself.
        binder.onPreCull(binder.proxy!);
        AssertNear(new Vector3(2, 0, 0), high.transform.position);
        binder.onPostRender(binder.proxy!);
        AssertNear(Vector3.zero, high.transform.position);
        // One camera goes; the other one is shaken on.
        EngineObject.DestroyImmediate(low);
        Assert.Single(binder.cameraTargets);
        _host.Step(0.1);
        AssertNear(new Vector3(2, 0, 0), high.GetComponent<PlaceWhileDrawing>()!.Seen);
        binder.listener.enabled = false;
        _host.Step(0.1);
        AssertNear(Vector3.zero, high.GetComponent<PlaceWhileDrawing>()!.Seen);
        EngineObject.DestroyImmediate(binder);
        _host.Step(0.1);
        Assert.False(high.TryGetComponent(out Morvek.Gfx.CameraCallbackProxy? _));
        EngineObject.DestroyImmediate(high);
    }

    [Fact]
    public void A_camera_that_is_given_back_and_taken_again_in_one_frame_is_shaken_on()
    {
        GameObject eye = new("eye") { tag = "Respawn" };
        eye.AddComponent<Camera>();
        eye.AddComponent<PlaceWhileDrawing>();
        _owner.tag = "Respawn";
        // The first binder goes and the second comes without a step between them, so nothing that
        // the first still clears up later in the frame may undo what the second has set up.
        EngineObject.DestroyImmediate(_owner.AddComponent<GOU_CameraImpulseListener>());
        _owner.AddComponent<GOU_CameraImpulseListener>();
        _host.Step(0.1);
        Hit(2);
        _host.Step(0.1);
        AssertNear(new Vector3(2, 0, 0), eye.GetComponent<PlaceWhileDrawing>()!.Seen);
        EngineObject.DestroyImmediate(eye);
        _host.Step(0.1);
        AssertNear(Vector3.zero, _owner.transform.position);
    }

    [Fact]
    public void A_camera_that_is_made_or_switched_on_later_is_shaken_too()
    {
        _owner.tag = "Respawn";
        // The binder is there before any camera, and the second camera is off when the impulse
        // begins, so both have to be found later, while the impulse still has most of its 1 second
        // left.
        _owner.AddComponent<GOU_CameraImpulseListener>();
        GameObject first = MakeEye(), second = MakeEye();
        second.SetActive(false);
        _host.Step(0.1);
        Hit(2);
        _host.Step(0.1);
        second.SetActive(true);
        _host.Step(0.1);
        foreach (GameObject eye in new[] { first, second })
        {
            AssertNear(new Vector3(2, 0, 0), eye.GetComponent<PlaceWhileDrawing>()!.Seen);
            EngineObject.DestroyImmediate(eye);
        }

        static GameObject MakeEye()
        {
            GameObject eye = new("eye") { tag = "Respawn" };
            eye.AddComponent<Camera>();
            eye.AddComponent<PlaceWhileDrawing>();
            return eye;
        }
    }

    [Fact]
    public void A_push_away_from_the_hit_goes_there_however_the_object_is_turned()
    {
        Define up = _steady with { directionMode = MotionImpulseManager.ImpulseEvent.DirectionMode.RotateTowardSource };
        foreach (float turn in new[] { 0f, 90 })
        {
            _owner.transform.rotation = Quaternion.Euler(0, turn, 0);
            // The hit lies at z = -5 and the result is expected in world axes, so the same (1, 0,
            // 0) must come out for a turn of 0 and of 90.
            _listener.Impulse(up, new Vector3(0, 0, -5), 1, null, 0, true, false, 0);
            _host.Step(0.1);
            // What pushes along x pushes along x also when its up points away from the hit.
            AssertNear(new Vector3(1, 0, 0), _listener.curPositionResult);
            _listener.StopAll();
            _host.Step(0.1);
        }
    }

    [Fact]
    public void An_impulse_that_waits_is_stopped_with_the_others()
    {
        _host.Step(5);
        Hit(delay: 0.5f, local: false);
        Assert.Equal(1, _listener.StopAll());
        _host.Step(0.1);
        Assert.Equal(0, _listener.count);
    }

    [Fact]
    public void An_impulse_without_a_speed_needs_no_radius()
    {
        Hit(define: _steady with { impactRadius = 0, dissipationDistance = 0 });
        _host.Step(0.1);
        Assert.Equal(1, _listener.curPositionResult.x, 4);
    }

    [Theory]
    [InlineData(1, 1)]
    [InlineData(-2, -2)]
    public void A_source_loads_its_signal_once_and_may_pull_the_tagged_object_instead_of_pushing_it(float amplitude, float aside)
    {
        // The hook is static, so it is kept here and put back in the finally block even when an
        // assertion throws. Its replacement notes each path and hands out the prepared signal.
        var loaded = AssetLoader.LoadGlobalAssetHookFunc;
        var paths = new List<string>();
        AssetLoader.LoadGlobalAssetHookFunc = (path, _, _, _) =>
        {
            paths.Add(path);
            return new GlobalAssetHandle { assetPath = path, asset = _steady.rawSignal };
        };
        var hit = new GameObject("hit");
        try
        {
            _owner.AddComponent<GOU_CustomTag>()!.customTag = "felt";
            var source = hit.AddComponent<GOU_MotionImpulseSource>()!;
            (source.m_targetTag, source.m_amplitudeGain, source.m_rawSignalAsset) = ("felt", amplitude, new() { fullPath = "Signals/Steady.asset" });
            // Right there it has its full strength, also without a radius.
            (source.m_impactRadius, source.m_dissipationDistance) = (0, 0);
            source.Impulse();
            // Impulse has loaded the signal already, so Prewarm must add no second path to the
            // list.
            source.Prewarm();
            _host.Step(0.1);
            Assert.Equal((1, aside), (_listener.count, MathF.Round(_listener.curPositionResult.x, 3)));
            Assert.Single(paths);
        }
        finally
        {
            AssetLoader.LoadGlobalAssetHookFunc = loaded;
            EngineObject.DestroyImmediate(hit);
        }
    }

    static void AssertNear(Vector3 expected, Vector3 actual) => Assert.True((expected - actual).magnitude < 1e-3, $"{actual} instead of {expected}");

    /// <summary>Goes on its way by 1 in each frame.</summary>
    sealed class Mover : Behaviour
    {
        internal float Before;

        void Update()
        {
            transform.position += new Vector3(1, 0, 0);
            Before = transform.position.x;
        }
    }

    sealed class PlaceWhileDrawing : Behaviour
    {
        internal Vector3 Seen;

        void OnPostRender() { }
        /// <summary>
        /// Notes the place at the time of drawing, when a camera's offset is on. A look after the
        /// step would find it taken off again.
        /// </summary>
        void OnPreRender() => Seen = transform.position;
    }
}
