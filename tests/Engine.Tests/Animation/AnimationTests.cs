/*
 * Tests Animation and Animator with small clips whose values are easy to work out by hand. Slide
 * supplies a movement of 10 units a second, so a place on x tells the time within the clip. Time
 * passes either in whole frames through TestHost, or by calls of Update or Advance on one
 * component, after some of which ClipEvents.Call has to run the events. Listener and Breaker are
 * behaviours whose methods the events name, and they record what arrives. Each test works in its
 * own Stage.
 */
using System;
using System.Collections.Generic;
using System.Linq;

namespace Engine.Tests;

public class AnimationTests
{
    sealed class Listener : Behaviour
    {
        public readonly List<string> Heard = [];

        void Number(int value) => Heard.Add($"{value}");

        void Word(string text)
        {
            // Added before the nested update, so the count in the condition below grows with each
            // call and ends a recursion, should the update call this method again.
            Heard.Add(text);
            // Other animators are brought up to date in the middle of the events.
            if (Heard.Count < 10) GetComponent<Animator>()?.Update(0);
        }
    }

    /// <summary>x runs from 0 to 10 within a second.</summary>
    static AnimationClip Slide(string name = "slide", float to = 10)
    {
        var clip = new AnimationClip { name = name };
        // With to = 0 the clip holds x at 0 throughout, which serves as a resting pose.
        clip.SetCurve("", typeof(Transform), "localPosition.x", AnimationCurve.Linear(0, 0, 1, to));
        return clip;
    }

    static string Run(Stage stage, WrapMode mode)
    {
        var animation = stage.Add<Animation>();
        // The clip moves x alone, and the 7 on y shows whether the other numbers of the position
        // are left as they were.
        animation.transform.localPosition = new Vector3(0, 7, 0);
        (animation.wrapMode, animation.clip) = (mode, Slide());
        AnimationState state = animation["slide"]!;
        // Switched on through the state itself, without a call of Play.
        state.enabled = true;
        return string.Join(' ', Enumerable.Range(0, 3).Select(_ =>
        {
            TestHost.Get().Step(0.4);
            Assert.Equal(7, animation.transform.localPosition.y);
            return $"{(state.enabled ? "on" : "off")}:{animation.transform.localPosition.x:0.#}:{state.normalizedTime:0.#}";
        }));
    }

    /// <summary>
    /// Three frames of 0.4 s end at 1.2 s in a clip of 1 s. Once goes to the end, switches off and
    /// sets its time to 0; ClampForever stays at 10 while its time runs on. Loop is at 0.2 s again,
    /// so 2, and PingPong is on its way back at 0.8 s, so 8.
    /// </summary>
    [Theory]
    [InlineData(WrapMode.Once, "on:4:0.4 on:8:0.8 off:10:0")]
    [InlineData(WrapMode.ClampForever, "on:4:0.4 on:8:0.8 on:10:1.2")]
    [InlineData(WrapMode.Loop, "on:4:0.4 on:8:0.8 on:2:1.2")]
    [InlineData(WrapMode.PingPong, "on:4:0.4 on:8:0.8 on:8:1.2")]
    public void A_state_that_is_switched_on_runs_and_ends_as_its_mode_says(WrapMode mode, string expected)
    {
        using var stage = new Stage();
        // Frames longer than a third of a second are cut by the engine's clock.
        (float before, Time.maximumDeltaTime) = (Time.maximumDeltaTime, 1);
        Assert.Equal(expected, Run(stage, mode));
        // The limit is static and would otherwise go on to apply in later tests.
        Time.maximumDeltaTime = before;
    }

    [Fact]
    public void Events_passed_in_one_long_step_come_in_order_with_what_the_method_takes()
    {
        using var stage = new Stage();
        var listener = stage.Add<Listener>();
        AnimationClip clip = Slide();
        // The events are listed out of order, and one between the others names a method that no
        // component has. Neither may disturb the rest.
        clip.events =
        [
            new AnimationEvent { time = 0.2f, function = "Word", text = "x" }, new AnimationEvent { time = 0.1f, function = "Number", intValue = 7 },
            new AnimationEvent { time = 0.15f, function = "Nobody" },
        ];
        // Gives Word an animator to update while the events are being called.
        listener.gameObject.AddComponent<Animator>();
        listener.gameObject.AddComponent<Animation>().clip = clip;
        listener.GetComponent<Animation>()!.Play();
        TestHost.Get().Step(0.3);
        // The second frame shows that events already passed do not come again.
        TestHost.Get().Step(0.3);
        Assert.Equal(["7", "x"], listener.Heard);
    }

    [Fact]
    public void An_animator_changes_state_at_once_when_asked_and_by_its_transitions()
    {
        using var stage = new Stage();
        var controller = new AnimatorController();
        var layer = new AnimatorLayer();
        layer.States.AddRange([new AnimatorStateData("idle", Slide("a", 0), 1, true),
            new AnimatorStateData("run", Slide("b"), 1, true), new AnimatorStateData("finishing", null, 1, false)]);
        // Leads from "idle" to "run" in a fade of 0.2 s once "speed" is above 0.5.
        layer.Transitions.Add(new AnimatorTransition(0, 1, null, 0.2f, [new AnimatorCondition("speed", '>', 0.5f)]));
        controller.Layers.Add(layer);
        var animator = stage.Add<Animator>();
        animator.controller = controller;

        animator.Play("finishing", 0, 0);
        // Play takes effect with the next update, even one of no length, so the old state is still
        // reported here.
        Assert.True(animator.GetState(0).IsName("idle"));
        animator.Update(0);
        Assert.Equal((true, 0f), (animator.GetState(0).IsName("finishing"), animator.GetState(0).normalizedTime));

        animator.Play("idle");
        animator.SetFloat("speed", 1);
        // The transition begins at the end of this update, and the fade runs from the next one.
        animator.Update(0.1f);
        animator.Update(0.1f);
        Assert.True(animator.GetState(0).IsName("run"));
        // Halfway through the fade "run" is at 0.1 s, where its x is 1. Half of that and half of
        // the 0 of "idle" give 0.5.
        Assert.Equal(0.5f, animator.transform.localPosition.x, 0.001f);
        animator.Update(0.1f);
        // The fade is over, and "run" alone counts at 0.2 s.
        Assert.Equal(2, animator.transform.localPosition.x, 0.001f);
    }

    [Fact]
    public void A_state_with_a_speed_below_zero_runs_from_the_clips_end_to_its_start_and_is_left_there()
    {
        using var stage = new Stage();
        var listener = stage.Add<Listener>();
        AnimationClip clip = Slide();
        // Backwards, the event at 0.6 s is passed before the one at 0.3 s, hence "6", "3" at the
        // end.
        clip.events = Array.ConvertAll([3, 6], static i => new AnimationEvent { time = i / 10f, function = "Number", intValue = i });
        var layer = new AnimatorLayer();
        layer.States.AddRange([new AnimatorStateData("closing", clip, -1, false), new AnimatorStateData("closed", null, 1, false)]);
        // Has no condition and no fade, and its third argument of 1 ends the state after one full
        // run, although its time goes backwards.
        layer.Transitions.Add(new AnimatorTransition(0, 1, 1, 0, []));
        var controller = new AnimatorController();
        controller.Layers.Add(layer);
        var animator = listener.gameObject.AddComponent<Animator>();
        animator.controller = controller;
        foreach (float expected in new[] { 10, 7.5f, 5, 2.5f })
        {
            // The first update has no length and must already show the clip's end, 10. Each later
            // one takes a quarter of a second, so 2.5 units, off.
            animator.Update(expected == 10 ? 0 : 0.25f);
            Assert.Equal(expected, animator.transform.localPosition.x, 0.001f);
        }
        animator.Update(0.25f);
        Assert.True(animator.GetState(0).IsName("closed"));
        Assert.Equal(["6", "3"], listener.Heard);
    }

    [Fact]
    public void Rotations_of_children_blend_and_other_properties_follow()
    {
        using var stage = new Stage();
        var animation = stage.Add<Animation>();
        var light = new GameObject("lamp").AddComponent<Light>();
        // The curves reach the lamp by its name as a path below the animated object, so it must be
        // a child of it.
        light.transform.SetParent(animation.transform);
        foreach (float angle in new[] { 0f, 90f })
        {
            var clip = new AnimationClip { name = $"{angle}" };
            Vector4 turn = Quaternion.Euler(0, angle, 0).ToVector();
            // A rotation is animated as four separate curves, one for each number of the
            // quaternion.
            for (int i = 0; i < 4; i++) clip.SetCurve("lamp", typeof(Transform), "localRotation." + "xyzw"[i], AnimationCurve.Linear(0, turn[i], 1, turn[i]));
            clip.SetCurve("lamp", typeof(Light), "color.g", AnimationCurve.Linear(0, angle / 90, 1, angle / 90));
            animation.AddClip(clip, clip.name);
            // Both states stay switched on with equal weight, so 0 and 90 degrees blend to 45, and
            // green values of 0 and 1 to 0.5.
            animation[clip.name]!.enabled = true;
        }
        // Applies the pose without letting time pass.
        animation.Sample();
        Assert.Equal(45, light.transform.localEulerAngles.y, 0.01f);
        Assert.Equal(new Color(1, 0.5f, 1, 1), light.color);
    }

    [Fact]
    public void A_stopped_animator_holds_its_pose_and_finds_replaced_parts_after_a_rebind()
    {
        using var stage = new Stage();
        var animator = stage.Add<Animator>();
        var clip = new AnimationClip { name = "wave" };
        clip.SetCurve("arm", typeof(Transform), "localPosition.x", AnimationCurve.Linear(0, 0, 1, 10));
        var layer = new AnimatorLayer();
        layer.States.Add(new AnimatorStateData("wave", clip, 1, true));
        var controller = new AnimatorController();
        controller.Layers.Add(layer);
        // The arm exists before the animator gets its controller, so the path "arm" can be found
        // in the first update.
        Transform arm = AddArm();
        animator.controller = controller;
        animator.Update(0.2f);
        animator.StopPlayback();
        animator.Update(0.2f);
        // The second update changes nothing after StopPlayback: x stays at the 2 of the first 0.2
        // s.
        Assert.Equal(2, arm.localPosition.x, 0.001f);

        EngineObject.DestroyImmediate(arm.gameObject);
        // Has the same name but is another object, and the animator still holds the destroyed one.
        arm = AddArm();
        animator.Play("wave", 0, 0.5f);
        animator.Update(0);
        // Play starts the clip again, but does not look for the parts anew, so the new arm stays
        // where it was made.
        Assert.Equal(0, arm.localPosition.x);
        animator.Rebind();
        animator.Update(0);
        // After Rebind the arm is found, and the clip is still at the 0.5 s that Play asked for.
        Assert.Equal(5, arm.localPosition.x, 0.001f);

        Transform AddArm()
        {
            Transform added = new GameObject("arm").transform;
            added.SetParent(animator.transform);
            return added;
        }
    }

    [Fact]
    public void An_animation_that_is_switched_on_again_finds_replaced_parts()
    {
        using var stage = new Stage();
        var animation = stage.Add<Animation>();
        var clip = new AnimationClip { name = "wave", wrapMode = WrapMode.Loop };
        clip.SetCurve("arm", typeof(Transform), "localPosition.x", AnimationCurve.Linear(0, 7, 1, 7));
        animation.clip = clip;
        // The second turn is the real test: the first arm was destroyed while the object was off,
        // and a new one of the same name takes its place.
        for (int i = 0; i < 2; i++)
        {
            Transform arm = new GameObject("arm").transform;
            arm.SetParent(animation.transform);
            // Comes after the new arm is attached, because switching on is when the parts are
            // looked up again.
            animation.gameObject.SetActive(true);
            animation.Play();
            TestHost.Get().Step(0.1);
            Assert.Equal(7, arm.localPosition.x, 0.001f);
            animation.gameObject.SetActive(false);
            EngineObject.DestroyImmediate(arm.gameObject);
        }
    }

    sealed class Fragile : Behaviour
    {
        /// <summary>
        /// Can be read but throws when it is written, so the clip fails at the moment it applies
        /// its value.
        /// </summary>
        public float Value { get => 0; set => throw new InvalidOperationException("not today"); }
    }

    [Fact]
    public void A_property_that_fails_stops_no_other_animation()
    {
        using var stage = new Stage();
        // Runs in the same frame as the sound animation, which must reach its 3 units in spite of
        // the exception.
        var failing = stage.Add<Fragile>().gameObject.AddComponent<Animation>();
        var clip = new AnimationClip { name = "fail" };
        clip.SetCurve("", typeof(Fragile), "Value", AnimationCurve.Linear(0, 0, 1, 1));
        failing.clip = clip;
        failing.Play();
        var sound = stage.Add<Animation>();
        sound.clip = Slide();
        sound.Play();
        TestHost.Get().Step(0.3);
        Assert.Equal(3, sound.transform.localPosition.x, 0.001f);
        sound.enabled = false;
        sound["slide"]!.normalizedTime = 1;
        // Sample works on a component that is switched off too, and takes the time that was just
        // set.
        sound.Sample();
        Assert.Equal(10, sound.transform.localPosition.x, 0.001f);
    }

    /// <summary>Both ends are passed once, whichever way the clip runs and wherever its steps end.</summary>
    [Theory]
    [InlineData(WrapMode.Once, 1, 0, "0 5 10")]
    [InlineData(WrapMode.Once, -1, 1, "10 5 0")]
    [InlineData(WrapMode.ClampForever, -1, 1, "10 5 0")]
    [InlineData(WrapMode.PingPong, 1, 0, "0 5 10 5 0")]
    [InlineData(WrapMode.PingPong, -1, 2, "0 5 10 5 0")]
    public void Events_at_the_ends_come_once(WrapMode mode, float speed, float start, string expected)
    {
        using var stage = new Stage();
        var listener = stage.Add<Listener>();
        AnimationClip clip = Slide();
        // Events lie at the start, the middle and the end, and the number is the place times ten.
        clip.events = Array.ConvertAll([0, 5, 10], i => new AnimationEvent { time = i / 10f, function = "Number", intValue = i });
        var animation = listener.gameObject.AddComponent<Animation>();
        (animation.clip, animation.wrapMode) = (clip, mode);
        AnimationState state = animation["slide"]!;
        (state.enabled, state.speed, state.time) = (true, speed, start);
        // Quarters of a second meet all three events exactly at the end of a step. One second
        // covers the clip, and ping-pong needs two to go there and back; backwards it therefore
        // starts at 2.
        for (int i = 0; i < (mode == WrapMode.PingPong ? 8 : 4); i++) TestHost.Get().Step(0.25);
        Assert.Equal(expected, string.Join(' ', listener.Heard));
    }

    [Theory]
    [InlineData(WrapMode.Once)]
    [InlineData(WrapMode.Loop)]
    public void A_clip_that_is_one_pose_calls_its_event_once(WrapMode mode)
    {
        using var stage = new Stage();
        var listener = stage.Add<Listener>();
        var pose = new AnimationClip { name = "pose", events = [new AnimationEvent { function = "Number", intValue = 1 }] };
        // A curve with a single key makes a clip without length, so there is no way through it on
        // which to pass the event, which lies at time 0. Three frames must still call it once,
        // also in a loop.
        pose.SetCurve("", typeof(Transform), "localPosition.x", new AnimationCurve(new Keyframe(0, 5)));
        var animation = listener.gameObject.AddComponent<Animation>();
        (animation.clip, animation.wrapMode) = (pose, mode);
        animation.Play();
        for (int i = 0; i < 3; i++) TestHost.Get().Step(0.1);
        Assert.Equal(("1", 5), (string.Join(' ', listener.Heard), listener.transform.localPosition.x));
    }

    [Fact]
    public void A_loop_keeps_its_speed_for_hours()
    {
        using var stage = new Stage();
        var animation = stage.Add<Animation>();
        (animation.clip, animation.wrapMode) = (Slide(), WrapMode.Loop);
        AnimationState state = animation["slide"]!;
        (state.enabled, state.time) = (true, 6 * 3600);
        // Near 21600 a float has steps of 1/512 s, so adding 0.0166 to it would add just 8/512 =
        // 0.015625 and lose more than half a second over 600 calls. The right sum is 9.96 s, which
        // is 0.96 s into the loop, so x is 9.6.
        for (int i = 0; i < 600; i++) animation.Advance(0.0166f);
        animation.Sample();
        Assert.Equal(9.6f, animation.transform.localPosition.x, 0.01f);
    }

    /// <summary>
    /// At 1e10 the clip stands at the start of a round, and 0.1 s does not reach the event at 0.5,
    /// so none is expected. A speed of 1e30 passes the event more often than could ever be called,
    /// so the count must be limited.
    /// </summary>
    [Theory]
    [InlineData(1e10f, 1, 0)]
    [InlineData(0, 1e30f, 2000)]
    public void A_loop_that_is_far_ahead_or_endlessly_fast_does_not_hold_the_frame(float time, float speed, int most)
    {
        using var stage = new Stage();
        var listener = stage.Add<Listener>();
        AnimationClip clip = Slide();
        clip.events = [new AnimationEvent { time = 0.5f, function = "Number" }];
        var animation = listener.gameObject.AddComponent<Animation>();
        (animation.clip, animation.wrapMode) = (clip, WrapMode.Loop);
        AnimationState state = animation["slide"]!;
        (state.enabled, state.time, state.speed) = (true, time, speed);
        TestHost.Get().Step(0.1);
        // The upper bound matters here: calling an event for each round would not come to an end.
        Assert.InRange(listener.Heard.Count, 0, most);
    }

    /// <summary>Walks play as fast as the feet go: the way since the last frame by the frame's length, which is 0 in a pause.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(0.1f)]
    public void A_walk_goes_on_after_a_pause(float wayInPause)
    {
        using var stage = new Stage();
        var layer = new AnimatorLayer();
        layer.States.Add(new AnimatorStateData("walk", Slide(), 1, true));
        var controller = new AnimatorController();
        controller.Layers.Add(layer);
        var animator = stage.Add<Animator>();
        animator.controller = controller;
        var animation = stage.Add<Animation>();
        (animation.clip, animation.wrapMode) = (Slide(), WrapMode.Loop);
        animation.Play();
        // The first entry is the pause, the second a normal step of half a second.
        foreach (var (way, seconds) in new[] { (wayInPause, 0), (0.5f, 0.5f) })
        {
            // In the pause this divides by 0: a way of 0 gives NaN and 0.1 gives infinity. Neither
            // may stay in the time, or the next step, at a speed of 1, could not end at 5.
            animator.speed = animation["slide"]!.speed = way / seconds;
            animator.Update(seconds);
            animation.Advance(seconds);
        }
        animation.Sample();
        Assert.Equal((5f, 5f), (animator.transform.localPosition.x, animation.transform.localPosition.x));
    }

    sealed class Kinds : Behaviour
    {
        public DayOfWeek Day = DayOfWeek.Monday;
        public byte Small = 7;
        public long Large = 7;
        public double Exact = 7;
        public bool Flag;
        public LayerMask Layers = 7;
        public Bounds Box = new(Vector3.one, Vector3.one);
        public Matrix4x4 Matrix = Matrix4x4.identity;
        public Color32 Bytes = new(1, 2, 3, 4);
        public string Text = "7";
    }

    [Fact]
    public void Numbers_of_every_kind_are_animated_and_what_is_none_is_left_alone()
    {
        using var stage = new Stage();
        var kinds = stage.Add<Kinds>();
        var clip = new AnimationClip { name = "clip" };
        // GetFields returns the public fields, so each field added to Kinds is animated too. The
        // ".x" is appended even to plain numbers.
        foreach (System.Reflection.FieldInfo field in typeof(Kinds).GetFields())
            clip.SetCurve("", typeof(Kinds), $"{field.Name}.x", AnimationCurve.Linear(0, 2.6f, 1, 300));
        var animation = kinds.gameObject.AddComponent<Animation>();
        animation.clip = clip;
        animation.Play();
        animation.Sample();
        // 2.6 is rounded to 3 for whole numbers, which makes the day a Wednesday, and counts as
        // true for the flag. The double is cast because it holds the float's value and not exactly
        // 2.6.
        Assert.Equal((DayOfWeek.Wednesday, 3, 3L, 2.6f, true, 3), (kinds.Day, kinds.Small, kinds.Large, (float)kinds.Exact, kinds.Flag, kinds.Layers.value));
        animation["clip"]!.normalizedTime = 1;
        animation.Sample();
        // 300 does not fit into a byte, which stops at its largest value instead of wrapping round
        // to 44.
        Assert.Equal((255, 300L), (kinds.Small, kinds.Large));
        var untouched = (new Bounds(Vector3.one, Vector3.one), Matrix4x4.identity, new Color32(1, 2, 3, 4), "7");
        // These fields had curves as well, but must be just as they were made.
        Assert.Equal(untouched, (kinds.Box, kinds.Matrix, kinds.Bytes, kinds.Text));
    }

    sealed class Breaker : Behaviour
    {
        internal Action? Do;
        internal string Heard = "";

        void Pass(int number)
        {
            // Noted before Do runs, so the event that ends the clip is itself in the record.
            Heard += number;
            if (number == 1) Do!();
        }
    }

    [Fact]
    public void A_method_that_moves_its_own_clip_on_holds_no_frame_for_ever()
    {
        using var stage = new Stage();
        var breaker = stage.Add<Breaker>();
        var animation = breaker.gameObject.AddComponent<Animation>();
        var clip = new AnimationClip { name = "clip", wrapMode = WrapMode.Loop, events = [new AnimationEvent { time = 0.5f, function = "Pass", intValue = 1 }] };
        animation.AddClip(clip, "clip");
        animation.Play("clip");
        // From 0.6 s, one second more passes the event at 0.5 s of the next round, so each call
        // brings about another.
        breaker.Do = () => animation.Advance(1);
        animation.Advance(0.6f);
        ClipEvents.Call();
        // Each call adds one character, so the length is the number of calls, which
        // ClipEvents.Call has to cut off at this limit.
        Assert.Equal(10_000, breaker.Heard.Length);
    }

    /// <summary>However long the frame is.</summary>
    [Theory]
    [InlineData("play", "01")]
    [InlineData("stop", "01")]
    [InlineData("jump", "01234")]
    [InlineData("hide", "01")]
    [InlineData("animator", "01")]
    [InlineData("nothing", "01234")]
    public void Events_behind_one_that_ends_the_clip_are_not_called(string what, string expected)
    {
        // With 1/64 s the events fall into different frames. With 1 s one step passes all five,
        // and those behind the second have to be dropped after they were passed.
        foreach (float step in (ReadOnlySpan<float>)[1 / 64f, 1])
        {
            using var stage = new Stage();
            var breaker = stage.Add<Breaker>();
            var clip = new AnimationClip { name = "clip" };
            // The events lie at 0.1, 0.3, 0.5, 0.7 and 0.9 s.
            clip.events = Array.ConvertAll([0, 1, 2, 3, 4], static i => new AnimationEvent { time = (i + 0.5f) / 5, function = "Pass", intValue = i });
            var animation = breaker.gameObject.AddComponent<Animation>();
            animation.AddClip(new AnimationClip { name = "other" }, "other");
            var animator = breaker.gameObject.AddComponent<Animator>();
            if (what == "animator")
            {
                var layer = new AnimatorLayer();
                layer.States.AddRange([new AnimatorStateData("clip", clip, 1, false), new AnimatorStateData("other", null, 1, false)]);
                animator.controller = new AnimatorController();
                animator.controller.Layers.Add(layer);
                // The layer was added after the controller had been set, so it is set again for
                // the animator to take the layer in.
                animator.controller = animator.controller;
            }
            else
            {
                animation.AddClip(clip, "clip");
                animation.Play("clip");
            }
            // Runs within event 1, at 0.3 s. The jump goes to 0.4, ahead of events 2 to 4, so
            // these still come; the other actions, save "nothing", end the clip.
            breaker.Do = () =>
            {
                if (what == "play") animation.Play("other");
                if (what == "stop") animation.Stop();
                if (what == "jump") animation["clip"]!.time = 0.4f;
                if (what == "hide") breaker.gameObject.SetActive(false);
                if (what == "animator") animator.Play("other");
            };
            // Ends early once "hide" has switched the object off; otherwise two seconds leave time
            // for all events.
            for (float time = 0; time < 2 && breaker.isActiveAndEnabled; time += step)
            {
                // Both components advance in each case, but just one of them holds the clip with
                // the events.
                animation.Advance(step);
                animator.Advance(step);
                ClipEvents.Call();
            }
            Assert.Equal(expected, breaker.Heard);
        }
    }
}
