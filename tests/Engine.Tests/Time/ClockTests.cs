using System;
using System.Linq;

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

    [Fact]
    public void Clocks_that_a_scene_puts_in_a_circle_still_have_a_time()
    {
        ObjectDocument document = ObjectDocument.Parse("""
            {"objects": [{"name": "A", "components": [
              {"id": 1, "type": "Engine.LocalClock, Engine", "f": {"parent": {"o": 2}}},
              {"id": 2, "type": "Engine.LocalClock, Engine", "f": {"parent": {"o": 3}, "localTimeScale": 0.5}},
              {"id": 3, "type": "Engine.LocalClock, Engine", "f": {"parent": {"o": 2}}}]}]}
            """u8.ToArray(), "clocks.prefab");
        GameObject clocks = document.CreateTemplate();
        document.Fill(null);
        Assert.Equal([1, 0.5f, 0.5f], clocks.GetComponents<Clock>().Select(clock => clock.timeScale));
    }
}
