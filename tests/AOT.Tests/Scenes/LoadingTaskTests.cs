/*
 * Runs LoadingTask on scripted steps and checks its progress, state, report text and beacons. Add
 * turns a list of answers into a step that gives one per tick, and Run starts the task and notes
 * the progress after each tick. Steps therefore have to be added before Run, unless a running step
 * adds them. The beacon hook is static, so the constructor swaps in a recorder and Dispose
 * restores the former one.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Morvek.Base;
using Morvek.Core;
using State = Morvek.Base.LoadingTask.State;

namespace Morvek.Tests.Scenes;

public sealed class LoadingTaskTests : IDisposable
{
    readonly Action<int, string?, bool, bool>? _before = WebGameProgressorAPI.API_Post;
    readonly List<int> _beacons = [];
    readonly LoadingTask _task = new();

    public LoadingTaskTests()
    {
        TestHost.Get();
        WebGameProgressorAPI.API_Post = (beacon, _, _, _) => _beacons.Add(beacon);
    }

    public void Dispose() => WebGameProgressorAPI.API_Post = _before;

    [Fact]
    public void Steps_run_one_after_the_other_and_share_the_bar_by_their_weights()
    {
        _task.webGameProgressorRecord = 11300;
        Add("A", 1, (State.Loading, 0.5f), (State.Done, 1));
        Add("B", 3, (State.Loading, 0.2f), (State.Loading, 0.5f), (State.Done, 1));
        // The weights 1 and 3 give A a quarter of the bar. The first Loading answer of a step
        // doesn't move the bar; the second one of B gives 0.25 + 0.75 * 0.5 = 0.625.
        Assert.Equal([0, 0.25f, 0.25f, 0.625f, 1], Run(5));
        Assert.Equal((true, "Done"), (_task.done, _task.reportText));
        // The beacons count up from the record, here one for each of the two steps.
        Assert.Equal([11300, 11301], _beacons);
    }

    [Fact]
    public void A_step_that_waits_at_first_does_not_throw_the_bar_back()
    {
        Add("A", 1, (State.Done, 1));
        Add("B", 1, (State.None, 0), (State.Loading, 0.5f), (State.Loading, 0.5f), (State.Done, 1));
        Assert.Equal([0.5f, 0.5f, 0.5f, 0.75f, 1], Run(5));
    }

    [Fact]
    public void Steps_that_come_late_share_what_is_left_of_the_bar()
    {
        int left = 200;
        _task.Add("many", 100, _ =>
        {
            // "many" is done in its first tick and keeps the half it had against B alone. B and
            // the 200 late steps then share the other half, one tick each, which makes 202 ticks.
            for (; left > 0; left--) _task.Add("late", 100, static _ => State.Done);
            return State.Done;
        });
        Add("B", 100, (State.Done, 1));
        List<float> progress = Run(202);
        Assert.Equal((0.5f, 1f), (progress[0], MathF.Round(progress[^1], 4)));
        // Equal to its sorted self, so the bar never falls back.
        Assert.Equal(progress, progress.Order());
    }

    [Fact]
    public void A_step_that_fails_ends_the_task()
    {
        _task.Add("A", 1, State (_) => throw new InvalidOperationException("no file"), 7);
        Add("B", 1, (State.Done, 1));
        Run(2);
        // The 7 given to Add shows up in the report. HasTask finds "B" as "b", so case doesn't
        // matter.
        Assert.Equal((State.Failed, "Fail (7)", true), (_task.state, _task.reportText, _task.HasTask("b")));
    }

    void Add(string name, float weight, params (State, float)[] answers)
    {
        int next = 0;
        // One call more than there are answers throws, so a step must not be asked again once it
        // is done.
        _task.Add(name, weight, _ => answers[next++]);
    }

    List<float> Run(int ticks)
    {
        var progress = new List<float>();
        _task.Start();
        for (int i = 0; i < ticks; i++)
        {
            _task.Tick();
            progress.Add(_task.progress);
        }
        return progress;
    }
}
