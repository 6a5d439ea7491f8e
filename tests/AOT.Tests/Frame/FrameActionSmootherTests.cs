/*
 * Checks how GOU_FrameActionSmoother spreads actions over frames by what they have cost before,
 * and how FrameActionCosts keeps those costs. TryRun plays one action: it asks for permission,
 * moves the manual clock on by the wanted duration and reports the end, so the smoother measures
 * exactly that time. A refused action moves no time. NextFrame opens a fresh frame.
 */
using Engine;
using Morvek.Base;
using ZUVovadar;

namespace Morvek.Tests.Frame;

public class FrameActionSmootherTests
{
    const int Costly = 7001, Cheap = 7002;

    readonly HeadlessHost _host = TestHost.Get();
    readonly GOU_FrameActionSmoother _smoother = GOU_FrameActionSmoother.Ensure();

    public FrameActionSmootherTests()
    {
        for (int i = 0; i < 60; i++) NextFrame();
    }

    void NextFrame() => _host.Step(1 / 60.0);

    /// <summary>Runs an action that takes so long, if it may run.</summary>
    bool TryRun(int key, double seconds, bool queueUp = false) => TryRun(FrameActionId.New(key), seconds, queueUp);

    bool TryRun(HandleRef<FrameActionId> action, double seconds, bool queueUp)
    {
        if (!_smoother.CheckExecutable(action, queueUp)) return false;
        ((ManualClock)_host.Clock).Advance(seconds);
        Assert.NotNull(_smoother.UpdateActionTimeCost(action));
        return true;
    }

    [Fact]
    public void A_frame_takes_one_costly_action_and_as_many_cheap_ones_as_fit()
    {
        Assert.True(TryRun(Costly, 0.2));
        // The costly action has used up this frame, so even a millisecond is refused.
        Assert.False(TryRun(Cheap, 0.001));
        NextFrame();
        NextFrame();
        for (int i = 0; i < 3; i++) Assert.True(TryRun(Cheap, 0.001));
        // Known to be long; it has to be the first of a frame.
        Assert.False(TryRun(Costly, 0.2));
        NextFrame();
        Assert.True(TryRun(Costly, 0.2));
    }

    [Fact]
    public void An_action_that_queues_up_gets_a_later_frame()
    {
        Assert.True(TryRun(Costly, 0.04, true));
        // The handle is kept, so that the second try counts as the same waiting action. Its
        // reference is null two frames after it has run.
        HandleRef<FrameActionId> waiting = FrameActionId.New(Costly);
        Assert.False(TryRun(waiting, 0.04, true));
        NextFrame();
        Assert.True(TryRun(waiting, 0.04, true));
        NextFrame();
        NextFrame();
        Assert.Null(waiting.refvalue);
    }

    [Fact]
    public void The_cost_that_was_not_asked_for_longest_is_forgotten()
    {
        // There is room for two costs. Key 2 learns 0.02 and 0.04 and answers their mean, 0.03;
        // the 0.00005 of key 3 is too small to be kept and reads as 0.
        var costs = new FrameActionCosts(2);
        costs.Learn(1, 0.01f);
        costs.Learn(2, 0.02f);
        costs.Learn(2, 0.04f);
        costs.Learn(3, 0.00005f);
        Assert.Equal((0.03f, 0.01f, 0f), (costs.Find(2), costs.Find(1), costs.Find(3)));
        // The asserts above asked for 2 before 1, so 2 is the one that makes room for 4.
        costs.Learn(4, 0.05f);
        Assert.Equal((0f, 0.01f, 0.05f), (costs.Find(2), costs.Find(1), costs.Find(4)));
    }
}
