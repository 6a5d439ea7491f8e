/*
 * Checks the playback of clips, the slowing of a clock along a curve and events sent to tagged
 * objects, with the host stepped a quarter of a second at a time. Messages go into one list, where
 * a plus marks the start of a clip and a minus its end, so their order is checked along with their
 * number. The clips move the object from 0 to 4 along x within 1 second, so its place tells how
 * far a clip has run: 2 means half a second.
 */
using System;
using System.Collections.Generic;
using Engine;
using GOActions;
using Morvek.Core;
using ZUVovadar;

namespace PlumeGame.Tests.Kit;

public sealed class PlaybackTests : IDisposable
{
    readonly SceneParts _scene = new();
    readonly List<string> _told = [];

    public void Dispose() => _scene.Dispose();

    GOA_PlayAnimation AddPlayer(string name, WrapMode wrap, params (string, object?)[] fields)
    {
        var animation = _scene.Object.AddComponent<Animation>();
        foreach (string clip in (string[])["nod", "wave"])
        {
            var made = new AnimationClip { name = clip, legacy = true };
            made.SetCurve("", typeof(Transform), "localPosition.x", AnimationCurve.Linear(0, 0, 1, 4));
            animation.AddClip(made, clip);
        }
        var player = _scene.Add<GOA_PlayAnimation>([("m_name", name), ("m_wrapMode", wrap), .. fields]);
        player.onStart.AddListener(clip => _told.Add("+" + clip));
        player.onStop.AddListener(clip => _told.Add("-" + clip));
        player.onAnimEvent.AddListener(text => _told.Add(text));
        _scene.Appear();
        return player;
    }

    void Step(int quarters)
    {
        for (int i = 0; i < quarters; i++) _scene.Host.Step(0.25);
    }

    [Fact]
    public void The_engine_plays_a_clip_and_its_end_is_told()
    {
        // There is no clip of this name, and the player falls back on nod.
        GOA_PlayAnimation player = AddPlayer("unknown", WrapMode.Once);
        player.Play();
        player.OnAnimationEvent("hit");
        player.OnAnimationEvent("");
        Step(2);
        // Half a second should give 2. The range also allows for one step less, which gives 1.
        Assert.InRange(_scene.Object.transform.localPosition.x, 0.9f, 2.1f);
        player.DoCommand("wave");
        Assert.True(player.isPlaying);
        Step(6);
        Assert.Equal(["+nod", "nod:hit", "nod", "-nod", "+wave", "-wave"], _told);
        Assert.Equal((false, ""), (player.isPlaying, player.lastPlayAnim));
    }

    [Fact]
    public void An_owner_who_takes_a_clip_over_moves_it_alone()
    {
        GOA_PlayAnimation player = AddPlayer("nod", WrapMode.Once);
        player.Play();
        for (int i = 0; i < 2; i++)
        {
            player.ManuallyUpdate(0.25f);
            Step(1);
        }
        // Twice 0.25 seconds at 4 a second is 2. If the engine moved the clip as well, it would be
        // at 4.
        Assert.Equal(2, _scene.Object.transform.localPosition.x, 3);
    }

    [Fact]
    public void Its_owner_advances_a_clip_that_stays_on_its_last_pose()
    {
        GOA_PlayAnimation player = AddPlayer("nod", WrapMode.ClampForever, ("m_manuallyUpdate", true), ("m_speed", 2f));
        player.Play();
        Step(8);
        Assert.Equal(0, _scene.Object.transform.localPosition.x);
        player.ManuallyUpdate(0.25f);
        // At speed 2 a quarter of a second counts as half, hence 2. The three seconds that follow
        // go past the end, where the pose stays at 4 and the end is told once.
        Assert.Equal(2, _scene.Object.transform.localPosition.x, 4);
        for (int i = 0; i < 3; i++) player.ManuallyUpdate(1);
        Assert.Equal(4, _scene.Object.transform.localPosition.x, 4);
        Assert.Equal(["+nod", "-nod"], _told);
    }

    [Fact]
    public void A_command_names_a_clip_and_how_it_goes_on()
    {
        GOA_PlayAnimation player = AddPlayer("nod", WrapMode.Once,
            ("m_cmdList", new List<GOA_PlayAnimation.Command> { new() { name = "Greet", animation = "wave", wrapMode = WrapMode.Loop } }));
        player.DoCommand("greet");
        // Two seconds are twice the clip's length, and it still plays, as the command's Loop goes
        // before the player's Once.
        Step(8);
        Assert.True(player.isPlaying);
        player.DoCommand("nobody");
        player.Stop();
        Assert.Equal(["+wave", "-wave", "+wave", "-wave"], _told);
    }

    [Fact]
    public void The_clip_of_a_command_plays_also_when_who_hears_of_the_last_ones_end_goes_back_to_another()
    {
        GOA_PlayAnimation player = AddPlayer("nod", WrapMode.Once);
        // This listener asks for nod inside the very stop that the command for wave causes. The
        // outer command must win, so no second +nod comes before +wave.
        player.onStop.AddListener(_ => player.DoCommand("nod"));
        player.Play();
        player.DoCommand("wave");
        Assert.Equal(["+nod", "-nod", "+wave"], _told);
        // The clip has ended in this frame, and nobody has looked since.
        Step(4);
        Assert.True(!player.isPlaying);
        player.DoCommand("wave");
        Step(6);
        // The last wave ends by itself, so no outer command stands against the listener's nod this
        // time, and it starts.
        Assert.Equal("-wave +wave -wave +nod", string.Join(' ', _told.GetRange(3, 4)));
        EngineObject.DestroyImmediate(player);
        Assert.Equal("-nod", _told[^1]);
    }

    [Fact]
    public void A_clock_runs_along_a_curve_and_has_its_own_speed_again_however_that_ends()
    {
        UConfig.sharedInstance!.SetValue("SlowMotion", new AnimationCurve(new Keyframe(0, 0.2f), new Keyframe(1, 0.8f)));
        GlobalClock clock = Timekeeper.instance.Clock("Scene")!;
        clock.localTimeScale = 0.9f;
        var modifier = _scene.Add<GOA_GlobalClockCurveModifier>(("m_timeScaleMin", 0.5f));
        modifier.enabled = false;
        _scene.Appear();
        try
        {
            Assert.True(modifier.Play("SlowMotion", 0, 1));
            Step(1);
            // A quarter of the way the curve is still below 0.5, so the lower bound from
            // m_timeScaleMin is what shows.
            Assert.Equal(0.5f, clock.localTimeScale);
            Step(4);
            Assert.Equal((0.9f, false), (clock.localTimeScale, modifier.enabled));

            // Three ways to end early: a stop, a curve that this test has not set, and switching
            // the object off. The clock must get its 0.9 back each time, and the object is
            // switched on again for the next round.
            foreach (Action end in (Action[])[modifier.Stop, () => modifier.Play("Another", 0, 1), () => _scene.Object.SetActive(false)])
            {
                modifier.Play("", 2, 1);
                Step(1);
                Assert.Equal(0.5f, clock.localTimeScale);
                end();
                Assert.Equal(0.9f, clock.localTimeScale);
                _scene.Object.SetActive(true);
            }

            UConfig.sharedInstance.SetValue("Stop", AnimationCurve.Linear(0, 0, 1, 0));
            SceneParts.Set(modifier, "m_timeScaleMin", 0f);
            foreach ((string curve, float slowed) in new[] { ("SlowMotion", 0.2f), ("Stop", 0) })
            {
                Assert.True(modifier.Play(curve, 1, 1));
                Step(1);
                // For the curve "Stop" this is 0 as well, so the value on the clock does not by
                // itself tell a pause from the slowing.
                float before = clock.localTimeScale;
                Assert.Equal(slowed, before);
                // The player pauses for longer than the slow motion lasts.
                clock.localTimeScale = 0;
                Step(8);
                Assert.Equal((0f, true), (clock.localTimeScale, modifier.enabled));
                clock.localTimeScale = before;
                Step(8);
                Assert.Equal((0.9f, false), (clock.localTimeScale, modifier.enabled));
            }
        }
        finally
        {
            // The clock comes from the shared Timekeeper, so what runs later would otherwise keep
            // the scale left here.
            clock.localTimeScale = 1;
        }
    }

    [Fact]
    public void An_event_of_an_animation_reaches_the_tagged_objects()
    {
        _scene.Add<GOA_SimpleAction>(("m_targetMethod", SceneParts.Calls(() => _told.Add("heard"))));
        var tag = _scene.Add<GOU_CustomTag>();
        tag.customTag = "AnimEvent_Receiver";
        tag.AddFlag("step");
        var sender = _scene.Add<GOA_AnimEventSender>();
        _scene.Appear();
        // The receiver carries the flag "step" and not "other", so one of the two calls is heard.
        sender.AnimEvent_Broadcast("other");
        sender.AnimEvent_Broadcast("step");
        Assert.Equal(["heard"], _told);
    }
}
