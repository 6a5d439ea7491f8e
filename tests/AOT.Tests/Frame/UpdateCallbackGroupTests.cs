/*
 * Checks that UpdateCallbackGroup runs its actions by ascending order number and stays sound when
 * they register, unregister or throw during a pass. An action registered during a pass first runs
 * in the next one, while one removed ahead of its turn is skipped at once. Update returns how many
 * actions are left after the pass. One test goes through EngineUtils instead, to reach the physics
 * steps.
 */
using System;
using System.Collections.Generic;
using Engine;
using Launcher;
using Morvek.Base;

namespace Morvek.Tests.Frame;

public class UpdateCallbackGroupTests
{
    [Fact]
    public void Actions_may_come_and_go_while_the_group_runs()
    {
        var group = new UpdateCallbackGroup();
        string calls = "";
        Action c = () => calls += "C", d = () => calls += "D";
        bool isFirst = true;
        group.Register(() => calls += "A", 5);
        // Order -1 puts B ahead of A and C. In the first pass it adds D and removes C before C's
        // turn, so "BA" runs and A, B and D remain, which makes 3.
        group.Register(() =>
        {
            calls += "B";
            if (isFirst) group.Register(d, -10);
            if (isFirst) Assert.True(group.Unregister(c, 5));
            isFirst = false;
        }, -1);
        group.Register(c, 5);
        Assert.Equal((3, "BA"), (group.Update(), calls));
        calls = "";
        Assert.Equal((3, "DBA"), (group.Update(), calls));
        // D was registered with -10; removal needs the same order number.
        Assert.False(group.Unregister(d, 0));
    }

    [Fact]
    public void An_action_that_removes_itself_runs_no_more_behind_a_gap_either()
    {
        var group = new UpdateCallbackGroup();
        int calls = 0;
        Action first = () => { }, second = () => { };
        Action leaving = null!;
        leaving = () =>
        {
            calls++;
            Assert.True(group.Unregister(leaving, 1));
        };
        foreach ((Action action, int order) in ((Action, int)[])[(first, 0), (second, 0), (() => { }, 0), (() => { }, 1), (leaving, 1), (() => { }, 1)])
            group.Register(action, order);
        // These two leave gaps ahead of the action that will remove itself, so its place may shift
        // during the pass. Six actions less these two and itself leave 3.
        group.Unregister(first, 0);
        group.Unregister(second, 0);
        Assert.Equal(3, group.Update());
        group.Update();
        Assert.Equal(1, calls);
    }

    [Fact]
    public void A_failing_action_stops_no_other_and_stays_and_is_told_once()
    {
        using var log = new LogNotes();
        var group = new UpdateCallbackGroup();
        int calls = 0;
        // The count goes to 1, 11, 12 and 22 over two passes. The second exception reads "12", so
        // its text is new, and still it isn't logged.
        Action failing = () => throw new InvalidOperationException($"{++calls}");
        group.Register(failing, 0);
        group.Register(() => calls += 10, 0);
        group.Update();
        group.Update();
        Assert.Equal(22, calls);
        Assert.Equal(["System.InvalidOperationException: 1"], log.TakeErrors());
        group.Unregister(failing, 0);
        // The removed action keeps its place in Count until the next Update clears it out.
        Assert.Equal(2, group.Count);
        Assert.Equal(1, group.Update());
    }

    [Fact]
    public void The_steps_of_physics_take_actions_too()
    {
        HeadlessHost host = TestHost.Get();
        UpdateProxies.Install();
        int steps = 0;
        Action count = () => steps++;
        Assert.True(EngineUtils.RegisterGlobalFixedUpdate(count, 0));
        for (int i = 0; i < 10; i++) host.Step(0.02);
        Assert.True(EngineUtils.UnregisterGlobalFixedUpdate(count, 0));
        // A frame needn't hold exactly one physics step, so a range is checked instead of ten.
        Assert.InRange(steps, 5, 11);
    }

    [Fact]
    public void Many_new_actions_are_sorted_in()
    {
        var group = new UpdateCallbackGroup();
        var order = new List<int>();
        group.Register(() =>
        {
            // In the second pass the count is 5, so the four aren't registered again.
            if (group.Count > 1) return;
            foreach (int id in (int[])[7, -3, 5, 1]) group.Register(() => order.Add(id), id);
        }, 0);
        group.Update();
        group.Update();
        Assert.Equal([-3, 1, 5, 7], order);
    }
}
