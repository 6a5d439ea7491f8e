/*
 * Checks how long debug shapes live and how pixels are turned into world units. Shapes collect in
 * the shared DynamicGizmos instance, and a host step draws them and drops those whose time is
 * over, so Dispose destroys the instance after each test.
 */
using System;
using Engine;
using Morvek.Gfx;

namespace Morvek.Tests.Diagnostics;

public sealed class DynamicGizmosTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();
    readonly GameObject _eye = new("eye");

    public void Dispose()
    {
        EngineObject.DestroyImmediate(_eye);
        DynamicGizmos.Destroy();
    }

    [Fact]
    public void Shapes_are_drawn_once_at_least_and_go_when_their_time_is_over()
    {
        DynamicGizmos shapes = DynamicGizmos.sharedInstance!;
        shapes.DrawLine(Vector3.zero, Vector3.one, 0);
        shapes.DrawRay(Vector3.zero, Vector3.zero, 0);
        // The time is in milliseconds: 50 outlast the step of 0.02 s, but not the further 0.06 s.
        shapes.DrawWireSphere(Vector3.zero, 1, 50);
        shapes.enabled = false;
        shapes.DrawCube(Vector3.zero, Vector3.one, 0);
        shapes.enabled = true;
        Assert.Equal(3, shapes.count);
        _host.Step(0.02);
        Assert.Equal(1, shapes.count);
        _host.Step(0.06);
        Assert.Equal(0, shapes.count);
    }

    [Fact]
    public void Pixels_are_longer_the_farther_away_they_are()
    {
        Assert.Equal(0.1f, DynamicGizmos.PixelToWorld(Vector3.zero, 10, null));
        Camera camera = _eye.AddComponent<Camera>();
        // At 90 degrees half the picture's height equals the depth of 10, so the pixels share 20
        // units.
        camera.fieldOfView = 90;
        // The picture is as high as twice the distance.
        Assert.Equal(20f / camera.pixelHeight * 3, DynamicGizmos.PixelToWorld(new Vector3(1, 0, 10), 3, camera), 4);
    }
}
