/*
 * Checks how a camera maps points, in which order cameras draw, which callbacks run around a
 * picture, and what happens when one of them fails. Tests set up cameras and cubes on a fresh
 * Stage, render either directly or through CameraRendering.RenderAll, then read the draws its
 * device has recorded. The small behaviours at the end are put on the camera's own object, where
 * they log, move or destroy themselves during a picture. Static events and the active target
 * outlive a Stage, so the tests that change them also put them back.
 */
using System;
using System.Collections.Generic;
using System.Linq;

namespace Engine.Tests;

public sealed class CameraTests : IDisposable
{
    readonly Stage _stage = new();

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void Points_go_to_the_screen_and_back_also_behind_the_camera()
    {
        var camera = _stage.AddCamera();
        (camera.fieldOfView, camera.targetTexture) = (90, new RenderTexture(800, 400, 0));
        var point = new Vector3(2, 1, 10);

        // Camera space looks along negative z, so the depth of 10 turns into -10 while x and y
        // stay.
        Assert.Equal(new Vector3(2, 1, -10), camera.worldToCameraMatrix.MultiplyPoint3x4(point));
        // At 90 degrees half the view height equals the depth, 10, and half the width is 20
        // because the target is twice as wide as high. Both 2 / 20 and 1 / 10 give 0.1, and (0.1 +
        // 1) / 2 of 800 by 400 is (440, 220). The third number stays the distance.
        AssertNear(new Vector3(440, 220, 10), camera.WorldToScreenPoint(point));
        AssertNear(point, camera.ScreenToWorldPoint(new Vector3(440, 220, 10)));
        // With a negative distance the ray runs backwards through the camera, so x and y change
        // sign too.
        AssertNear(new Vector3(-2, -1, -10), camera.ScreenToWorldPoint(new Vector3(440, 220, -10)));

        (camera.orthographic, camera.orthographicSize) = (true, 5);
        // A size of 5 is half the height, which makes half the width 10: -4 / 10 lands at 0.3 of
        // 800 and 1 / 5 at 0.6 of 400, both 240. Depth no longer matters to x and y.
        AssertNear(new Vector3(240, 240, 10), camera.WorldToScreenPoint(new Vector3(-4, 1, 10)));
        AssertNear(new Vector3(-4, 1, -3), camera.ScreenToWorldPoint(new Vector3(240, 240, -3)));
    }

    [Fact]
    public void Projection_fills_the_clip_volume()
    {
        var camera = _stage.AddCamera();
        (camera.fieldOfView, camera.aspect, camera.nearClipPlane, camera.farClipPlane) = (60, 1, 1, 101);
        Matrix4x4 p = camera.projectionMatrix;
        // The first two are 1 / tan(30°); the depth terms are -(101 + 1) / 100 and -2 * 101 * 1 /
        // 100. Together they send the near plane to -1 and the far plane to 1, as the next two
        // checks show.
        Assert.Equal([1.73205f, 1.73205f, -1.02f, -2.02f, -1f], new[] { p.m00, p.m11, p.m22, p.m23, p.m32 }.Select(v => MathF.Round(v, 5)));
        Assert.Equal(-1, p.MultiplyPoint(new Vector3(0, 0, -1)).z, 0.0001f);
        Assert.Equal(1, p.MultiplyPoint(new Vector3(0, 0, -101)).z, 0.0001f);
    }

    [Fact]
    public void Nothing_is_drawn_for_a_hidden_window()
    {
        HeadlessHost host = TestHost.Get();
        _stage.AddCamera();
        _stage.AddCube("cube", new Vector3(0, 0, 5));
        host.SetPaused(true);
        host.Step(0.1);
        Assert.Empty(Stage.Drawn);
        host.SetPaused(false);
        host.Step(0.1);
        Assert.Equal(["cube"], Stage.Drawn);
    }

    [Fact]
    public void Cameras_draw_by_depth_and_disabled_ones_only_when_asked()
    {
        // Created out of depth order, so that the order of creation cannot pass for the order of
        // depth.
        Camera late = _stage.AddCamera(1), early = _stage.AddCamera(-1), off = _stage.AddCamera(0);
        off.enabled = false;
        _stage.AddCube("cube", new Vector3(0, 0, 5));

        CameraRendering.RenderAll();
        Assert.Equal([early, late], Stage.Device.Draws.Select(draw => draw.Camera));
        // The disabled camera is not counted, though it still exists and can be rendered by hand
        // below.
        Assert.Equal(2, Camera.allCamerasCount);

        Stage.Device.ForgetDraws();
        off.Render();
        Assert.Equal(off, Assert.Single(Stage.Device.Draws).Camera);
    }

    [Fact]
    public void The_window_shows_nothing_of_the_last_frame_behind_a_camera_that_keeps_colours()
    {
        _stage.AddCamera().clearFlags = CameraClearFlags.Depth;
        // Paints the window red first. This camera clears depth only and there is nothing to draw,
        // so any red that is left would come from the earlier contents.
        Graphics.Clear(false, true, Color.red);
        CameraRendering.RenderAll();
        var pixel = new Color32[1];
        Stage.Device.ReadPixels(0, new RectInt(0, 0, 1, 1), pixel);
        Assert.Equal(new Color32(0, 0, 0, 255), pixel[0]);
    }

    [Fact]
    public void A_picture_that_fails_reaches_the_caller_and_leaves_the_active_target()
    {
        var camera = _stage.AddCamera();
        // A width of zero makes the target impossible to draw to, which provokes the exception.
        camera.targetTexture = new RenderTexture(0, 4, 0);
        var active = RenderTexture.active = new RenderTexture(4, 4, 0);
        Assert.Throws<InvalidOperationException>(() => camera.RenderWithShader(Stage.MakeShader(), "Tag"));
        Assert.Equal(active, RenderTexture.active);
        RenderTexture.active = null;
    }

    [Fact]
    public void Steps_of_a_picture_come_in_order_and_survive_failures()
    {
        var camera = _stage.AddCamera();
        camera.targetTexture = new RenderTexture(4, 4, 0);
        var steps = camera.gameObject.AddComponent<Steps>();
        // Both components write to one list, so the log shows how their calls interleave.
        camera.gameObject.AddComponent<Steps>().Log = steps.Log;
        Action<Camera> culls = _ => steps.Log.Add("event cull"), rendered = _ => steps.Log.Add("event post");
        Action<RenderContext, Camera> begins = (_, _) => steps.Log.Add("begin"), ends = (_, _) => steps.Log.Add("end");
        Camera.onPreCull += culls;
        Camera.onPostRender += rendered;
        RenderPipeline.beginCameraRendering += begins;
        RenderPipeline.endCameraRendering += ends;
        camera.Render();
        // Taken off before the assertions, so that a failed one leaves no listeners behind for
        // other tests.
        Camera.onPreCull -= culls;
        Camera.onPostRender -= rendered;
        RenderPipeline.beginCameraRendering -= begins;
        RenderPipeline.endCameraRendering -= ends;

        // Both OnPreCull calls throw after logging, yet the second component and every later step
        // still get their turn.
        Assert.Equal(["begin", "event cull", "OnPreCull", "OnPreCull", "OnPreRender",
            "OnPreRender", "OnPostRender", "OnPostRender", "event post", "image", "image", "end"], steps.Log);
        // The last image step in the chain writes straight to the camera's target.
        Assert.Equal(camera.targetTexture, steps.GetComponents<Steps>()[1].Destination);
    }

    [Fact]
    public void What_moves_in_pre_cull_shows_in_the_picture()
    {
        var camera = _stage.AddCamera();
        camera.gameObject.AddComponent<Shaker>();
        _stage.AddCube("ahead", new Vector3(0, 0, 5));
        _stage.AddCube("far to the right", new Vector3(100, 0, 5));
        camera.Render();
        // Shaker moves the camera to x = 100 in OnPreCull, so culling has to use the position set
        // there, not the one from before the call.
        Assert.Equal(["far to the right"], Stage.Drawn);
        Assert.Equal(Vector3.zero, camera.transform.position);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void One_that_takes_itself_away_leaves_the_picture_to_the_next(int callback)
    {
        var camera = _stage.AddCamera();
        // Guest is added ahead of Steps, so its removal in the middle of a round shifts the list
        // just before Steps is due. Each case removes it in a different callback.
        camera.gameObject.AddComponent<Guest>().Last = callback;
        var steps = camera.gameObject.AddComponent<Steps>();
        camera.Render();
        Assert.Equal(["OnPreCull", "OnPreRender", "OnPostRender", "image"], steps.Log);
    }

    sealed class Guest : Behaviour
    {
        internal int Last;

        void OnPreCull() => Leave(0);
        void OnPreRender() => Leave(1);
        void OnPostRender() => Leave(2);

        void OnRenderImage(RenderTexture source, RenderTexture destination)
        {
            // The picture is passed on before leaving, so the next component has something to work
            // with.
            Graphics.Blit(source, destination);
            Leave(3);
        }

        void Leave(int callback)
        {
            if (callback == Last) DestroyImmediate(this);
        }
    }

    static void AssertNear(Vector3 expected, Vector3 actual) => Assert.True((expected - actual).magnitude < 0.001f, $"{actual} instead of {expected}");

    sealed class Steps : Behaviour
    {
        public List<string> Log = [];
        public RenderTexture? Destination;

        void OnPreCull()
        {
            Log.Add("OnPreCull");
            // Thrown after logging, so the log proves both that the call came and that the picture
            // went on.
            throw new InvalidOperationException("on purpose");
        }

        void OnPreRender() => Log.Add("OnPreRender");
        void OnPostRender() => Log.Add("OnPostRender");

        void OnRenderImage(RenderTexture source, RenderTexture destination)
        {
            Log.Add("image");
            Destination = destination;
            Graphics.Blit(source, destination);
        }
    }

    sealed class Shaker : Behaviour
    {
        void OnPreCull() => transform.position = new Vector3(100, 0, 0);
        void OnPostRender() => transform.position = Vector3.zero;
    }
}
