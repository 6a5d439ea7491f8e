/*
 * Checks AnimEventDispatcher, which queues what an animation raises until HandleEventQueue is
 * called. For each event a listener in a slot is called first, then the target. The queued events
 * come from AnimEventPool, which all dispatchers share, so many tests end by counting its free
 * entries: a lost or twice returned event would change the number. Listeners here throw, queue
 * more events, handle the queue themselves or recycle the dispatcher, all while the queue is being
 * worked through.
 */
using System;
using System.Collections.Generic;
using DarAdiva;
using Engine;
using Morvek.Core;

namespace Morvek.Tests.Animation;

public sealed class AnimEventTests : IDisposable
{
    readonly TestObjects _objects = new();
    readonly AnimEventDispatcher _dispatcher;
    /// <summary>
    /// Collects the calls in order. Some listeners write into the same list, which shows who was
    /// called first.
    /// </summary>
    readonly Target _target = new();

    public AnimEventTests()
    {
        // The pool is static, so it is reset before each test to make its counts independent of
        // the tests that ran earlier.
        AnimEventPool.Reset();
        _dispatcher = _objects.Add<AnimEventDispatcher>();
        _dispatcher.target = _target;
    }

    public void Dispose() => _objects.Dispose();

    [Fact]
    public void What_an_animation_does_takes_effect_when_the_game_asks()
    {
        var clip = new AnimationClip();
        clip.SetCurve("", typeof(Transform), "localPosition.x", AnimationCurve.Linear(0, 0, 1, 1));
        clip.events =
        [
            new AnimationEvent { time = 0.1f, function = "OnHit", intValue = 3 },
            new AnimationEvent { time = 0.2f, function = "OnPlaySFX", text = "swish" },
            new AnimationEvent { time = 0.3f, function = "OnActionEnd" },
        ];
        var player = _dispatcher.gameObject.AddComponent<Engine.Animation>();
        player.AddClip(clip, "strike");
        player.Play("strike");
        // Eight steps of 0.05 s make 0.4 s, which passes the last event at 0.3 s.
        for (int i = 0; i < 8; i++) _objects.Host.Step(0.05);

        // Playing has merely queued the events. The listener set next still hears the hit, since
        // slots are looked up when the queue is handled.
        Assert.Empty(_target.Heard);
        _dispatcher.slot_OnAnimEvent_Hit = index => _target.Heard.Add($"listener {index}");
        _dispatcher.HandleEventQueue();
        Assert.Equal(["listener 3", "hit 3", "sound swish", "end"], _target.Heard);
        Assert.Equal(AnimEventPool.MaxPoolSize, AnimEventPool.FreeCount);
    }

    [Fact]
    public void A_failing_listener_costs_its_own_event_only()
    {
        // The counter is shared by the whole process, so only its growth is compared.
        int failures = GlobalStatus.droppedExceptions;
        using var log = new LogNotes();
        // The end event is queued before the throw and must survive it.
        _dispatcher.slot_OnAnimEvent_Hit = _ =>
        {
            _dispatcher.OnActionEnd();
            throw new InvalidOperationException();
        };
        _dispatcher.OnHit(1);
        _dispatcher.OnMissile(2);
        _dispatcher.OnHit(3);
        _dispatcher.HandleEventQueue();
        // Neither hit reaches the target, because its listener failed first. The two end events
        // were queued during handling and come after the missile, still within the same call.
        Assert.Equal(["missile 2", "end", "end"], _target.Heard);
        // Both exceptions are counted, but the log receives a single error.
        Assert.Equal((failures + 2, 1), (GlobalStatus.droppedExceptions, log.TakeErrors().Length));
    }

    /// <summary>
    /// The text must be a number, a space and a path, and whatever follows a second space is
    /// dropped. Malformed texts reach nobody.
    /// </summary>
    [Theory]
    [InlineData("5 body/head more", "layer 5 body/head")]
    [InlineData("five body", null)]
    [InlineData("5", null)]
    [InlineData("", null)]
    public void A_layer_comes_with_its_path(string info, string? expected)
    {
        _dispatcher.OnSetLayer(info);
        _dispatcher.HandleEventQueue();
        Assert.Equal(expected == null ? [] : [expected], _target.Heard);
    }

    [Fact]
    public void Events_that_nobody_takes_are_few_and_keep_none_of_another_object_away()
    {
        // This raises 201 events, one more than the queue keeps, and leaves the pool empty.
        for (int i = 0; i <= 200; i++) _dispatcher.OnHit(i);
        Assert.Equal((200, 0), (_dispatcher.QueuedCount, AnimEventPool.FreeCount));
        var other = _objects.Add<AnimEventDispatcher>();
        other.target = _target;
        // The other dispatcher must get its event through although no free entry is left.
        other.OnHit(7);
        other.HandleEventQueue();
        Assert.Equal(["hit 7"], _target.Heard);
        // Without a target, handling leaves the queue as it is and throws nothing away.
        _dispatcher.target = null;
        _dispatcher.HandleEventQueue();
        Assert.Equal(200, _dispatcher.QueuedCount);

        // Spawning starts a new use of the object: the old events leave the queue and the pool is
        // full again.
        _dispatcher.OnSpawned();
        Assert.Equal((0, 200), (_dispatcher.QueuedCount, AnimEventPool.FreeCount));
        // No target is set now, and raising an event takes nothing out of the pool.
        _dispatcher.OnHit(1);
        Assert.Equal(200, AnimEventPool.FreeCount);
    }

    [Fact]
    public void An_object_may_go_back_to_its_pool_and_serve_again_while_its_events_are_handled()
    {
        var other = _objects.Add<AnimEventDispatcher>();
        other.target = _target;
        var next = new Target();
        // This takes an entry from the shared pool for another dispatcher while the first is still
        // handling its own queue.
        _dispatcher.slot_OnAnimEvent_FootStep = () => other.OnMissile(7);
        // Ends the present use of the dispatcher and begins the next one, with a new target and a
        // new event, all from inside the handling of hit 1.
        _dispatcher.slot_OnAnimEvent_Hit = _ =>
        {
            _dispatcher.OnDespawned();
            _dispatcher.OnSpawned();
            _dispatcher.target = next;
            _dispatcher.OnActionBegin();
        };
        _dispatcher.OnFootStep();
        _dispatcher.OnHit(1);
        _dispatcher.OnHit(2);
        _dispatcher.HandleEventQueue();
        other.HandleEventQueue();
        // Hit 1 stops after its listener and hit 2 is dropped with the old use. Neither may reach
        // the old target or the new one, which hears just the event queued after the respawn.
        Assert.Equal(["step", "missile 7"], _target.Heard);
        Assert.Equal(["begin"], next.Heard);
        Assert.Equal(AnimEventPool.MaxPoolSize, AnimEventPool.FreeCount);
    }

    [Fact]
    public void A_listener_may_ask_for_the_events_that_are_left()
    {
        // The nested call must not overtake: were hit 2 handled inside it, it would be heard
        // before hit 1, whose target is called after the listener.
        _dispatcher.slot_OnAnimEvent_Hit = _ => _dispatcher.HandleEventQueue();
        _dispatcher.OnHit(1);
        _dispatcher.OnHit(2);
        _dispatcher.HandleEventQueue();
        Assert.Equal(["hit 1", "hit 2"], _target.Heard);

        // This listener queues a new hit for each one it hears. Handling has to end all the same
        // and leave one event for the next call.
        _dispatcher.slot_OnAnimEvent_Hit = _dispatcher.OnHit;
        _dispatcher.OnHit(1);
        _dispatcher.HandleEventQueue();
        Assert.Equal(1, _dispatcher.QueuedCount);
    }

    [Fact]
    public void Engine_events_have_a_text_for_the_log()
    {
        // Arguments that have their default value are left out of the text.
        Assert.Equal("{ time = 0.5, func = \"OnHit\" }", AnimEventDispatcher.ToString(new AnimationEvent { time = 0.5f, function = "OnHit" }));
        Assert.Equal(
            "{ time = 1, func = \"f\", arg_i = -2, arg_s = \"a\", arg_f = 0.25 }",
            AnimEventDispatcher.ToString(new AnimationEvent { time = 1, function = "f", intValue = -2, text = "a", floatValue = 0.25f }));
    }

    /// <summary>
    /// Writes every call down as a short text, with its arguments, so that a test can compare order
    /// and content in one list.
    /// </summary>
    sealed class Target : IAnimEventInterface
    {
        internal readonly List<string> Heard = [];

        public void OnAnimEvent_ActionBegin() => Heard.Add("begin");
        public void OnAnimEvent_ActionEnd() => Heard.Add("end");
        public void OnAnimEvent_AnimEnd() => Heard.Add("animation end");
        public void OnAnimEvent_Missile(int index) => Heard.Add($"missile {index}");
        public void OnAnimEvent_Hit(int index) => Heard.Add($"hit {index}");
        public void OnAnimEvent_PlaySFX(string name) => Heard.Add($"sound {name}");
        public void OnAnimEvent_PlayVFX(string name) => Heard.Add($"effect {name}");
        public void OnAnimEvent_FootStep() => Heard.Add("step");
        public void OnAnimEvent_Command(string cmd) => Heard.Add($"command {cmd}");
        public void OnAnimEvent_CameraShake(int shakeId) => Heard.Add($"shake {shakeId}");
        public void OnAnimEvent_CameraZoom(int zoomId) => Heard.Add($"zoom {zoomId}");
        public void OnAnimEvent_SetLayer(int layerId, string path) => Heard.Add($"layer {layerId} {path}");
        public void OnAnimEvent_StopVFX(int index) => Heard.Add($"stop {index}");
    }
}
