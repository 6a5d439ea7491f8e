using System;

namespace Engine.Tests;

public class ClockTests
{
    readonly HeadlessHost _host = TestHost.Get();

    [Fact]
    public void Clocks_follow_those_above_them()
    {
        using var stage = new Stage();
        GlobalClock scene = Timekeeper.instance.Clock("Scene")!;
        var clock = stage.Add<LocalClock>();
        (clock.parent, clock.localTimeScale, scene.localTimeScale) = (scene, 0.5f, 0.5f);
        _host.Step(0.2);
        Assert.Equal((0.25f, 0.05f), (clock.timeScale, MathF.Round(clock.time, 4)));
        scene.localTimeScale = 1;

        // In a circle none would ever have a time.
        scene.parent = clock;
        Assert.Null(scene.parent);
    }
}
