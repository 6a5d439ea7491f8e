/*
 * Drives Animator and Animation with random steps and compares them with small models kept in
 * local variables. One test follows the place of an animator through interrupted fades, and
 * another limits how far anything may move in a tick. The third works out which events a clip
 * passes and in what order. RandomSteps.Check gets a function that draws a Step and one that plays
 * a list of them; the latter returns null or a text that says what went wrong.
 */
using System;
using System.Collections.Generic;
using System.Linq;

namespace Engine.Tests;

/// <summary>Random use of animations, against a model that is a plain loop.</summary>
public class AnimationStepsTests
{
    enum Act { Run, Want, Switch, Speed, Place }

    /// <summary>
    /// What Value means depends on Act: ticks or clip parts for Run, a state's number for Want, a
    /// factor for Speed and a place in parts for Place. Switch does not use it.
    /// </summary>
    readonly record struct Step(Act Act, int Value)
    {
        public override string ToString() => $"{Act} {Value}";
    }

    /// <summary>
    /// A power of two, so whole numbers of ticks are exact as floats and the model can count in
    /// integers.
    /// </summary>
    const float Tick = 1 / 64f;

    static readonly float[] s_places = [0, 10, -5];

    /// <summary>Three states, each of which holds another place, with fades of 8, 16 and 24 ticks into them.</summary>
    static AnimatorController MakeController()
    {
        var controller = new AnimatorController();
        var layer = new AnimatorLayer();
        for (int i = 0; i < s_places.Length; i++)
        {
            var clip = new AnimationClip();
            // Both keys have the same value, so a state's place does not depend on its time, and
            // movement comes from fades alone.
            clip.SetCurve("", typeof(Transform), "localPosition.x", AnimationCurve.Linear(0, s_places[i], 1, s_places[i]));
            layer.States.Add(new AnimatorStateData($"{i}", clip, 1, true));
            // The transitions start from -1, which stands for any state, so a change of "want" can
            // break into a fade that is still running.
            layer.Transitions.Add(new AnimatorTransition(-1, i, null, (i + 1) * 8 * Tick, [new AnimatorCondition("want", '=', i)]));
        }
        controller.Layers.Add(layer);
        controller.Parameters.Add("want", 0);
        return controller;
    }

    [Fact]
    public void Every_fade_begins_with_what_is_seen()
    {
        using var stage = new Stage();
        AnimatorController controller = MakeController();
        // Of twelve draws, eight run for 0 to 9 ticks, three ask for a state and one switches the
        // object on or off.
        RandomSteps.Check(60, 60, static random => random.Next(12) switch
        {
            < 8 => new Step(Act.Run, random.Next(10)),
            < 11 => new Step(Act.Want, random.Next(3)),
            _ => new Step(Act.Switch, 0),
        }, Play);

        string? Play(IReadOnlyList<Step> steps)
        {
            var animator = stage.Add<Animator>();
            animator.controller = controller;
            // The model: the state faded into, the one asked for, the ticks since the fade began,
            // the place where it began and the place now.
            int state = 0, want = 0, faded = 0;
            float start = 0, now = 0;
            foreach (Step step in steps)
            {
                switch (step.Act)
                {
                    case Act.Want:
                        animator.SetFloat("want", want = step.Value);
                        break;
                    // The ticks in faded are not reset. This does no harm, as start and the place
                    // of state 0 are both 0, and a fade between them is 0 at any tick.
                    case Act.Switch:
                        animator.gameObject.SetActive(!animator.gameObject.activeSelf);
                        // What is switched off forgets what was wanted of it, and begins anew with what is wanted meanwhile.
                        if (!animator.gameObject.activeSelf) want = 0;
                        else (state, start, now) = (0, 0, 0);
                        break;
                    // While the object is switched off, no case matches a Run and the model stands
                    // still too.
                    case Act.Run when animator.gameObject.activeSelf:
                        animator.Update(step.Value * Tick);
                        faded += step.Value;
                        // Going from 0 to state 1, which holds 10 and takes 16 ticks, the place
                        // after 4 ticks is 2.5.
                        now = float.Lerp(start, s_places[state], Math.Min(1, faded / ((state + 1) * 8f)));
                        // The change comes after the movement, so the new fade starts from this
                        // place with the next Run. If state 2 is asked for at 2.5, the way leads
                        // from 2.5 to -5 in 24 ticks.
                        if (want != state) (state, start, faded) = (want, now, 0);
                        if (MathF.Abs(animator.transform.localPosition.x - now) > 0.02f) return $"is at {animator.transform.localPosition.x} instead of {now}";
                        break;
                }
            }
            return null;
        }
    }

    /// <summary>A state without a clip, and others that move some numbers of some properties. A fade takes 8 ticks at least.</summary>
    [Fact]
    public void Nothing_jumps_in_a_fade_whatever_its_states_move()
    {
        // Values differ by 8 at most and the shortest fade takes 8 ticks, so a tick may change a
        // number by 1. The rest is for rounding.
        const float Way = 8, FastestTick = Way / 8 + 0.01f;
        // State 0 moves nothing, and the others overlap in part, so a fade can gain a property,
        // lose it or keep it.
        string[][] moved = [[], ["localPosition.x"], ["localPosition.y", "localScale.x"], ["localPosition.x", "localPosition.y"]];
        var controller = new AnimatorController();
        var layer = new AnimatorLayer();
        for (int i = 0; i < moved.Length; i++)
        {
            var clip = moved[i].Length > 0 ? new AnimationClip() : null;
            // States 1 and 3 hold 8 and state 2 holds 0.
            foreach (string property in moved[i]) clip!.SetCurve("", typeof(Transform), property, AnimationCurve.Linear(0, i % 2 * Way, 1, i % 2 * Way));
            layer.States.Add(new AnimatorStateData($"{i}", clip, 1, true));
            layer.Transitions.Add(new AnimatorTransition(-1, i, null, (i + 1) * 8 * Tick, [new AnimatorCondition("want", '=', i)]));
        }
        controller.Layers.Add(layer);
        using var stage = new Stage();
        RandomSteps.Check(100, 40, static random => new Step(random.Next(2) == 0 ? Act.Want : Act.Run, random.Next(4)), steps =>
        {
            // The place set next, (3, 5, 0), lies between 0 and 8, so the limit also holds for
            // fades from or to an object's own values.
            var animator = stage.Add<Animator>();
            (animator.controller, animator.transform.localPosition) = (controller, new Vector3(3, 5, 0));
            foreach (Step step in steps)
            {
                if (step.Act == Act.Want) animator.SetFloat("want", step.Value);
                // Runs in single ticks, up to 12 of them, so a jump cannot hide in a longer
                // update. For a Want the loop does not start.
                for (int i = 0; step.Act == Act.Run && i < step.Value * 4; i++)
                {
                    Vector3 place = animator.transform.localPosition, scale = animator.transform.localScale;
                    animator.Update(Tick);
                    Vector3 way = animator.transform.localPosition - place, growth = animator.transform.localScale - scale;
                    if (MathF.Max(MathF.Abs(way.x), MathF.Max(MathF.Abs(way.y), MathF.Abs(growth.x))) > FastestTick) return $"moved by {way}, grew by {growth}";
                }
            }
            return null;
        });
    }

    sealed class Listener : Behaviour
    {
        public readonly List<int> Heard = [];

        /// <summary>
        /// Found by its name, which the clip's events give as their function.
        /// </summary>
        void Pass(int number) => Heard.Add(number);
    }

    /// <summary>A clip of 8 parts with an event in the middle of each.</summary>
    [Theory]
    [InlineData(WrapMode.Loop)]
    [InlineData(WrapMode.PingPong)]
    [InlineData(WrapMode.ClampForever)]
    public void Events_come_in_the_order_in_which_the_clip_passes_them(WrapMode mode)
    {
        // The masks in the model below need a power of two.
        const int Parts = 8;
        using var stage = new Stage();
        var clip = new AnimationClip { name = "clip", wrapMode = mode };
        clip.SetCurve("", typeof(Transform), "localPosition.x", AnimationCurve.Linear(0, 0, 1, 1));
        // Events lie at half parts while steps and places are whole parts, so no step ends on an
        // event, where it would be unclear which step passes it.
        clip.events = Array.ConvertAll([0, 1, 2, 3, 4, 5, 6, 7], i => new AnimationEvent { time = (i + 0.5f) / Parts, function = "Pass", intValue = i });
        RandomSteps.Check(40, 40, static random => random.Next(6) switch
        {
            < 4 => new Step(Act.Run, random.Next(12)),
            4 => new Step(Act.Speed, random.Next(-2, 3)),
            _ => new Step(Act.Place, random.Next(-10, 20)),
        }, Play);

        string? Play(IReadOnlyList<Step> steps)
        {
            var listener = stage.Add<Listener>();
            var animation = listener.gameObject.AddComponent<Animation>();
            animation.clip = clip;
            AnimationState state = animation["clip"]!;
            state.enabled = true;
            var expected = new List<int>();
            // The place in whole parts. It is not wrapped, and may be negative or beyond the
            // clip's end.
            int at = 0, speed = 1;
            foreach (Step step in steps)
            {
                if (step.Act == Act.Speed) state.speed = speed = step.Value;
                if (step.Act == Act.Place) state.time = (at = step.Value) / (float)Parts;
                if (step.Act != Act.Run) continue;
                animation.Advance(step.Value / (float)Parts);
                // Has to come before the comparison: the methods are called here, for the events
                // that Advance passed.
                ClipEvents.Call();
                // Walks part by part: 3 parts at a speed of -2 make six turns with at going down,
                // and a speed of 0 makes none.
                for (int i = 0; i < step.Value * Math.Abs(speed); i++, at += Math.Sign(speed))
                {
                    // Forwards from at, part at is passed, but backwards it is the part before.
                    // The mask also wraps negative numbers: -1 & 15 is 15.
                    int part = speed > 0 ? at : at - 1, round = part & 2 * Parts - 1;
                    // In a loop part 9 is 1 and part -1 is 7. Ping-pong counts back in its second
                    // half, so round 9 is part 6 and round 15 is part 0. When clamped, parts
                    // outside the clip call nothing.
                    if (mode == WrapMode.Loop) expected.Add(part & Parts - 1);
                    else if (mode == WrapMode.PingPong) expected.Add(round < Parts ? round : 2 * Parts - 1 - round);
                    else if (part is >= 0 and < Parts) expected.Add(part);
                }
                // Both lists grow over the whole run, so an event that comes late, twice or out of
                // order is found.
                if (!expected.SequenceEqual(listener.Heard)) return $"heard {string.Join(' ', listener.Heard)} instead of {string.Join(' ', expected)}";
            }
            return null;
        }
    }
}
