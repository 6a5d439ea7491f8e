/*
 * Checks spheres against the view of a main camera that stands at the origin and looks along +z.
 * The planes are worked out once per frame and kept, so a test must step the host before a moved
 * camera counts. The camera is destroyed after each test, or it could serve as the main camera of
 * the next.
 */
using System;
using Engine;
using Morvek.Base;

namespace Morvek.Tests.Math;

public sealed class FrustumTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();
    readonly GameObject _object = new("Camera");
    readonly Camera _camera;

    public FrustumTests()
    {
        _camera = (Camera)_object.AddComponent(typeof(Camera))!;
        _object.tag = "MainCamera";
        (_camera.fieldOfView, _camera.aspect, _camera.nearClipPlane, _camera.farClipPlane) = (60, 1, 0.3f, 1000);
        // The main camera is known once it has drawn.
        _host.Step(0.02);
    }

    public void Dispose() => EngineObject.DestroyImmediate(_object);

    /// <summary>
    /// The sides lean 30 degrees from the axis. (-10, 0, 10) lies 10 * cos 30 - 10 * sin 30 = 3.66
    /// outside, between 3.6 and 3.7. Near and far planes are not asked: z = 5000 passes with a far
    /// plane at 1000.
    /// </summary>
    [Theory]
    [InlineData(0, 0, 5000, 1, true)]
    [InlineData(0, 0, -10, 1, false)]
    [InlineData(0, 0, -10, 5.1f, true)]
    [InlineData(-10, 0, 10, 3.6f, false)]
    [InlineData(-10, 0, 10, 3.7f, true)]
    [InlineData(0, 10, 10, 3.6f, false)]
    public void Spheres_are_held_against_the_four_sides(float x, float y, float z, float radius, bool isVisible) =>
        Assert.Equal(isVisible, MathLib.TestSphereWithCameraFrustum(new(x, y, z), radius));

    [Fact]
    public void Planes_point_inwards_and_stay_for_the_frame()
    {
        MathLib.GPlane[] planes = MathLib.GetCameraFrustumPlanes(out bool isThere);
        Assert.True(isThere);
        // Plane 4 is the near plane and faces forward; plane 5, the far one, faces back.
        Assert.Equal((0, 0, 1),
            (planes[4].a, planes[4].b, planes[4].c), (a, b) => Vector3.Distance(new(a.Item1, a.Item2, a.Item3), new(b.Item1, b.Item2, b.Item3)) < 1e-4f);
        Assert.Equal(-1, planes[5].c, 1e-4f);
        Assert.Equal(-0.3f, planes[4].d, 1e-3f);
        _object.transform.position = new Vector3(100, 0, 0);
        Assert.True(MathLib.TestSphereWithCameraFrustum(new(0, 0, 10), 1));
        _host.Step(0.02);
        Assert.False(MathLib.TestSphereWithCameraFrustum(new(0, 0, 10), 1));
    }

    [Fact]
    public void Without_a_camera_nothing_is_visible()
    {
        _camera.enabled = false;
        // A camera that is passed in gives planes even while disabled.
        MathLib.GetCameraFrustumPlanes(out bool isThere, _camera);
        Assert.True(isThere);
        EngineObject.DestroyImmediate(_object);
        Assert.False(MathLib.TestSphereWithCameraFrustum(Vector3.forward, 1));
        MathLib.GetCameraFrustumPlanes(out isThere);
        Assert.False(isThere);
    }
}
