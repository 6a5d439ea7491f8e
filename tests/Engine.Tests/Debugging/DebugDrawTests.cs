/*
 * Checks that shapes drawn by a behaviour's OnDebugDraw are counted only while DebugDraw.enabled
 * is set.
 */
namespace Engine.Tests;

public class DebugDrawTests
{
    readonly HeadlessHost _host = TestHost.Get();

    sealed class Shapes : Behaviour
    {
        void OnDebugDraw()
        {
            DebugDraw.WireCube(Vector3.zero, Vector3.one);
            DebugDraw.Sphere(Vector3.zero, 1);
        }
    }

    [Fact]
    public void Debug_shapes_are_kept_only_with_the_switch_on()
    {
        using var stage = new Stage();
        stage.Add<Shapes>();
        _host.Step(0.1);
        Assert.Equal(0, DebugShapes.Count);
        DebugDraw.enabled = true;
        _host.Step(0.1);
        // The cube counts as its 12 edges and the sphere as one. A further line, drawn with the
        // switch off, leaves 13.
        Assert.Equal(13, DebugShapes.Count);
        DebugDraw.enabled = false;
        DebugDraw.Line(Vector3.zero, Vector3.one);
        Assert.Equal(13, DebugShapes.Count);
    }
}
