using System;
using System.Linq;
using Engine;
using Morvek.Core;
using ZUVovadar;

namespace PlumeGame.Tests.Kit;

public sealed class ShakerTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();
    readonly GameObject _owner = new("shaker");
    readonly Transform[] _pivots;
    readonly GOU_Shaker _shaker;

    public ShakerTests()
    {
        _shaker = _owner.AddComponent<GOU_Shaker>()!;
        _pivots = [.. new[] { 0, 90 }.Select(angle =>
        {
            var pivot = new GameObject("pivot").transform;
            pivot.SetParent(_owner.transform);
            return pivot;
        })];
        _shaker.m_targets = [.. _pivots.Select(pivot => new GOU_Shaker.Output { target = pivot })];
    }

    public void Dispose()
    {
        UConfig.sharedInstance!.SetValue(ShakeCurve.CfgKey_MaxShakeAmount, 1f);
        EngineObject.DestroyImmediate(_owner);
    }

    int Shake(float power = 1, int loop = 0, EaseType exit = EaseType.None, float delay = 0) =>
        _shaker.Shake_Custom(
            GOU_Shaker.Type.WorldHorizontal, 1, 0, 0, 0, 1, EaseType.None, 0, exit, exit == EaseType.None ? 0 : 1, power: power, delay: delay, loop: loop);

    [Fact]
    public void The_sum_is_limited_and_the_pivots_rest_afterwards()
    {
        UConfig.sharedInstance!.SetValue(ShakeCurve.CfgKey_MaxShakeAmount, -0.5f);
        Shake(0.3f);
        int second = Shake(0.4f);
        _host.Step(0.1);
        Assert.Equal((0.5f, 0.5f), (_pivots[0].localPosition.x, _pivots[1].localPosition.x));
        Assert.True(_shaker.Finish(second));
        _host.Step(0.1);
        Assert.Equal(0.3f, _shaker.curResult.x, 4);
        Assert.Equal(1, _shaker.StopAll());
        _host.Step(0.1);
        Assert.Equal((false, Vector3.zero), (_shaker.isPlaying, _pivots[0].localPosition));
    }

    [Fact]
    public void A_shake_runs_as_often_as_it_shall_and_fades_only_in_the_end()
    {
        Shake(0.5f, loop: 3, exit: EaseType.Linear);
        int frames = 0;
        for (; _shaker.isPlaying && frames < 50; frames++)
        {
            _host.Step(0.25);
            if (_shaker.isPlaying) Assert.Equal(0.5f, _shaker.curResult.x, 4);
        }
        Assert.Equal(15, frames);
        Shake(0.5f, loop: 3, exit: EaseType.Linear);
        _host.Step(0.25);
        _shaker.StopAll();
        _host.Step(0.25);
        Assert.False(_shaker.isPlaying);
    }

    [Fact]
    public void Pivots_don_t_wait_aside_for_a_shaker_that_is_switched_off()
    {
        Shake(0.5f, loop: 3);
        _host.Step(0.1);
        _shaker.enabled = false;
        Assert.Equal(Vector3.zero, _pivots[0].localPosition);
        _shaker.enabled = true;
        _host.Step(0.1);
        Assert.Equal(0.5f, _pivots[0].localPosition.x);
        Assert.NotEqual(0, _shaker.Shake_Custom(GOU_Shaker.Type.Vertical, -1, 0, 0, 0, 1, EaseType.None, 0, EaseType.None, 0, timeoffset: 1));
        EngineObject.DestroyImmediate(_shaker);
        Assert.Equal(Vector3.zero, _pivots[0].localPosition);
    }

    [Theory]
    [InlineData("Finish", "Finish")]
    [InlineData("Untagged", "MainCamera")]
    public void A_camera_shaker_moves_cameras_and_nothing_else(string tag, string cameraTag)
    {
        UConfig.sharedInstance!.SetValue("Camera_Shake_Curve1", new AnimationCurve(new Keyframe(0, 1), new Keyframe(1, 1)));
        GameObject eye = new("eye"), holder = new("holder");
        (holder.tag, eye.tag) = (tag, cameraTag);
        eye.AddComponent<Camera>();
        var shaker = holder.AddComponent<GOActions.GOA_CameraShaker>()!;
        shaker.Shake(7);
        _host.Step(0.05);
        Assert.True(shaker.shaker.isPlaying);
        Assert.Equal(1, shaker.shaker.curResult.magnitude, 3);
        Assert.Equal(Vector3.zero, eye.transform.position);
        for (int i = 0; i < 9; i++) _host.Step(0.05);
        shaker.m_power = 0;
        shaker.Shake(7);
        Assert.False(shaker.shaker.isPlaying);
        EngineObject.DestroyImmediate(holder);
        EngineObject.DestroyImmediate(eye);
    }
}
