/*
 * Draws one small scene through two cameras, with a one-pixel dot of interface over it, and
 * compares pixels of the window at several scene scales and sample counts. The constructor gives
 * the window its test size and lets the first camera draw to it. The test then sets the quality,
 * builds the scene and calls Draw, which renders and fills _pixels for At to look up. Screen size
 * and quality settings are global, so Dispose puts them back for later tests.
 */
using System;

namespace Engine.Tests;

/// <summary>The window shows the same whatever size the scene is drawn in.</summary>
public sealed class ScenePictureTests : IDisposable
{
    const int Width = 320, Height = 200;

    static readonly Color32 s_red = new(255, 0, 0, 255), s_green = new(0, 255, 0, 255), s_blue = new(0, 0, 255, 255), s_white = new(255, 255, 255, 255);

    readonly PixelScene _scene = new();
    /// <summary>
    /// Field initializers run before the constructor's body, so this holds the size from before the
    /// resize, which Dispose needs.
    /// </summary>
    readonly Vector2Int _window = new(Screen.width, Screen.height);
    readonly Color32[] _pixels = new Color32[Width * Height];

    public ScenePictureTests()
    {
        Screen.Resize(Width, Height);
        _scene.Camera.targetTexture = null;
    }

    public void Dispose()
    {
        (QualitySettings.sceneScale, QualitySettings.antiAliasing) = (1, 1);
        _scene.Dispose();
        Screen.Resize(_window.x, _window.y);
        Graphics.Device.WindowSize = new Vector2Int(Width, Height);
    }

    [Theory]
    [InlineData(1f, 1)]
    [InlineData(1f, 4)]
    [InlineData(2f / 3, 2)]
    [InlineData(0.31f, 1)]
    public void The_scene_fills_the_window_under_a_sharp_interface(float scale, int samples)
    {
        (QualitySettings.sceneScale, QualitySettings.antiAliasing) = (scale, samples);
        _scene.AddMesh(BuiltinMeshes.Cube, new Vector3(0, 0, 3), PixelScene.Unlit(Color.red));
        // Its camera adds to the picture: what stands behind the cube stays hidden, what stands beside it is seen.
        _scene.AddMesh(BuiltinMeshes.Cube, new Vector3(0, 0, 5), PixelScene.Unlit(Color.green)).gameObject.layer = 9;
        _scene.AddMesh(BuiltinMeshes.Cube, new Vector3(2, 0, 3), PixelScene.Unlit(Color.green)).gameObject.layer = 9;
        // Layer 9 is split off: this camera draws the rest, and the second, which clears nothing
        // and comes later by its depth of 1, adds that layer alone.
        _scene.Camera.cullingMask = ~(1 << 9);
        Camera second = _scene.Add("second").AddComponent<Camera>();
        (second.clearFlags, second.cullingMask, second.depth) = (CameraClearFlags.Nothing, 1 << 9, 1);
        GameObject canvas = _scene.Add("canvas");
        canvas.AddComponent<Canvas>();
        GameObject dot = new("dot");
        dot.transform.SetParent(canvas.transform, false);
        dot.AddComponent<Image>();
        var place = (RectTransform)dot.transform;
        (place.anchorMin, place.anchorMax, place.pivot) = (Vector2.zero, Vector2.zero, Vector2.zero);
        (place.anchoredPosition, place.sizeDelta) = (new Vector2(10, 20), Vector2.one);

        UiLayout.Update();
        Draw();
        Assert.Equal((s_red, s_blue, s_blue), (At(160, 100), At(1, 1), At(318, 198)));
        // The point is half a unit before the centre of the cube beside, so it lies towards the
        // camera and is hit by its green.
        Vector3 beside = _scene.Camera.WorldToScreenPoint(new Vector3(2, 0, 2.5f));
        Assert.Equal(s_green, At((int)beside.x, (int)beside.y));
        // The neighbours must stay blue: at a scale of 0.31 a scene pixel covers about three
        // window pixels, so a dot drawn into the scene would spread over them.
        Assert.Equal((s_white, s_blue, s_blue, s_blue), (At(10, 20), At(9, 20), At(11, 20), At(10, 21)));
        Assert.Equal((Width, Height), (_scene.Camera.pixelWidth, _scene.Camera.pixelHeight));

        // Steps read pictures of the scene's size, those of a camera that only adds to it too.
        Copy last = second.gameObject.AddComponent<Copy>();
        Draw();
        Assert.Equal((s_red, s_green), (At(160, 100), At((int)beside.x, (int)beside.y)));
        Copy first = _scene.Camera.gameObject.AddComponent<Copy>();
        Draw();
        Assert.Equal((s_blue, s_green), (At(1, 1), At((int)beside.x, (int)beside.y)));
        // One comparison checks two things: the first size is the scaled width rounded up, and
        // both sizes are the same. A scale of 0.31 gives 99.2, so 100.
        Assert.Equal(((int)MathF.Ceiling(Width * scale), last.Size), (first.Size, first.Size));
    }

    void Draw()
    {
        CameraRendering.RenderAll();
        Graphics.Device.ReadPixels(0, new RectInt(0, 0, Width, Height), _pixels);
    }

    /// <summary>
    /// Rows lie one after another from the corner that the dot's anchors count from, so At(10, 20)
    /// is element 20 * 320 + 10 = 6410.
    /// </summary>
    Color32 At(int x, int y) => _pixels[y * Width + x];

    sealed class Copy : Behaviour
    {
        internal int Size;

        /// <summary>
        /// The picture has to be passed on, since the test looks at the window after this step has
        /// run.
        /// </summary>
        void OnRenderImage(RenderTexture source, RenderTexture destination)
        {
            Size = source.width;
            Graphics.Blit(source, destination);
        }
    }
}
