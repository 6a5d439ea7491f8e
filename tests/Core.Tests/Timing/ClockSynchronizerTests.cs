/*
 * Checks that a synchronizer carries the local time scale of one clock over to another, at binding
 * and on later steps of the host. The single test runs through one sequence, in which each part
 * builds on the scales that the part before has left.
 */
using System;
using Engine;
using Morvek.Game;

namespace Morvek.Tests.Timing;

public sealed class ClockSynchronizerTests : IDisposable
{
    readonly TestObjects _objects = new();

    public void Dispose() => _objects.Dispose();

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_clock_follows_another_one_until_one_of_them_is_gone(bool inPhysicsStep)
    {
        LocalClock source = _objects.Add<LocalClock>(), target = _objects.Add<LocalClock>();
        var synchronizer = _objects.Add<LocalClockAutoSynchronizer>();
        source.localTimeScale = 0.5f;
        synchronizer.Bind(source, target, inPhysicsStep);
        Assert.Equal(0.5f, target.localTimeScale);

        source.localTimeScale = 3;
        _objects.Host.Step(0.05);
        Assert.Equal(3, target.localTimeScale);

        // Slow motion, of the game or of clocks above, counts once.
        var scene = _objects.Add<LocalClock>();
        (source.parent, target.parent, scene.localTimeScale, Time.timeScale) = (scene, scene, 0.5f, 0.5f);
        _objects.Host.Step(0.2);
        // Both clocks have a local scale of 3, so 3 * 0.5 * 0.5 gives 0.75. Had the source's whole
        // scale been copied, the target would be slowed twice.
        Assert.Equal((0.75f, 0.75f), (source.timeScale, target.timeScale));
        Time.timeScale = 0;
        _objects.Host.Step(0.05);
        (Time.timeScale, scene.localTimeScale) = (1, 1);
        Assert.Equal(3, target.localTimeScale);

        EngineObject.DestroyImmediate(source);
        _objects.Host.Step(0.05);
        // Losing the source puts the target back to 1 and switches the synchronizer off.
        Assert.Equal((1f, false), (target.localTimeScale, synchronizer.enabled));
        synchronizer.Bind(target, target, inPhysicsStep);
        Assert.False(synchronizer.enabled);
    }
}
