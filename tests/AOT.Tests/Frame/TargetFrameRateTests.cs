/*
 * Checks the frame rate that GOU_TargetFrameRateSettings sets as soon as it is added to an object,
 * and that its display of the rate allocates nothing once it runs steadily. The tests change
 * global settings, so Dispose puts back the default overwrite and the target rate after the
 * component's object is destroyed.
 */
using System;
using Engine;
using Morvek.Base;
using Morvek.Core;
using ZUVovadar;

namespace Morvek.Tests.Frame;

public sealed class TargetFrameRateTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();
    readonly GameObject _owner = new("settings");
    readonly int _before = Application.targetFrameRate;

    public void Dispose()
    {
        GOU_TargetFrameRateSettings.DefaultFrameRateOverwrite = 60;
        EngineObject.DestroyImmediate(_owner);
        Application.targetFrameRate = _before;
    }

    [Theory]
    [InlineData(60, 60)]
    [InlineData(0, null)]
    [InlineData(-1, -1)]
    public void A_phone_without_a_rate_in_its_scene_gets_the_usual_one(int usual, int? expected)
    {
        QualitySettings.vSyncCount = 1;
        // Must come before AddComponent, which applies the rate at once, without a frame being
        // stepped.
        GOU_TargetFrameRateSettings.DefaultFrameRateOverwrite = usual;
        var settings = _owner.AddComponent<GOU_TargetFrameRateSettings>();
        Assert.Equal((expected ?? settings.refreshRate, 0), (Application.targetFrameRate, QualitySettings.vSyncCount));
    }

    [Fact]
    public void The_shown_rate_leaves_no_garbage()
    {
        // Shown as 60. At a whole number, rounding would decide which text is shown.
        const double frame = 1 / 59.5;
        _owner.AddComponent<GOU_TargetFrameRateSettings>().showFPS = true;
        // Setting showFPS is enough to have the drawing callback on the same object and enabled.
        Assert.True(_owner.GetComponent<BehaviourCallback_OnGUI>()!.enabled);
        GlobalStatus.droppedExceptions++;
        // Until the mean has forgotten the rate of other tests.
        for (int i = 0; i < 120; i++) _host.Step(frame);
        long before = GC.GetAllocatedBytesForCurrentThread();
        for (int i = 0; i < 60; i++) _host.Step(frame);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }
}
