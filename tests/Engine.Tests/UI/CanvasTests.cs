/*
 * Checks where canvases and their graphics end up, in what order they are hit, how sharp texts
 * are, and what happens when a graphic fails. A test puts objects on a Stage, lets UiLayout or a
 * host step work on them, and reads positions, quads or draws. The window, its scale and the
 * application profile are shared by the process, so tests that change them put them back, in
 * several cases from a finally block. Expected numbers rest on a window of 1280 by 720.
 */
using System;
using System.Collections.Generic;
using System.Linq;

namespace Engine.Tests;

public class CanvasTests
{
    /// <summary>Of equal ones, the last one; a canvas of the world goes by its distance, and one inside another by its place there.</summary>
    [Fact]
    public void Of_many_canvases_the_uppermost_is_clicked()
    {
        using var stage = new Stage();
        stage.AddCamera();
        var canvases = new List<Canvas>();
        for (int i = 0; i < 40; i++)
        {
            canvases.Add(stage.Add<Canvas>());
            // Canvases 0 to 19 stand in the world, 5 to 24 units from the camera; 20 to 39 remain
            // overlays.
            if (i < 20) (canvases[i].renderMode, canvases[i].transform.position) = (CanvasRenderMode.World, new Vector3(0, 0, 5 + i));
            UiStage.Add<Image>(canvases[i].transform, $"{i}", new Vector2(100, 40));
        }
        // Canvas 22 now lies inside 21 and still comes right above it, so the expected order has
        // no gap.
        canvases[22].transform.SetParent(canvases[21].transform);
        UiLayout.Update();
        var hits = new List<GameObject>();
        PointerHits.Find(new Vector2(640, 360), hits);
        // Overlays come first, the last one made on top, then those of the world from near to far:
        // 39 to 20, then 0 to 19.
        int[] expected = [.. Enumerable.Range(20, 20).Reverse(), .. Enumerable.Range(0, 20)];
        Assert.Equal(expected.Select(static number => $"{number}"), hits.Select(static hit => hit.name));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void In_a_window_of_odd_size_everything_stands_on_whole_pixels(bool isBeforeCamera)
    {
        using var stage = new Stage();
        // It is shifted and turned below, so that positions in the world are not whole by chance.
        Camera camera = stage.AddCamera();
        (camera.transform.position, camera.transform.rotation) = (new Vector3(50, 3, -20), Quaternion.Euler(10, 70, 5));
        var canvas = stage.Add<Canvas>();
        if (isBeforeCamera) (canvas.renderMode, canvas.worldCamera) = (CanvasRenderMode.Camera, camera);
        var images = new List<Image>();
        foreach (float anchor in new[] { 0, 0.5f, 1 })
        {
            Image image = UiStage.Add<Image>(canvas.transform, "image", new Vector2(20, 10));
            image.rectTransform.anchorMin = image.rectTransform.anchorMax = new Vector2(anchor, anchor);
            images.Add(image);
        }
        Screen.Resize(1281, 721);
        UiLayout.Update();
        // An overlay's world positions are pixels already; those before a camera have to be
        // projected, which must happen before the window changes back.
        Vector3[] places = [.. images.Select(image => isBeforeCamera ? camera.WorldToScreenPoint(image.transform.position) : image.transform.position)];
        Screen.Resize(1280, 720);
        Assert.All(places, place => Assert.Equal(0, MathF.Abs(place.x - MathF.Round(place.x)) + MathF.Abs(place.y - MathF.Round(place.y)), 0.01f));
        // 1281 pixels have no whole middle: the canvas spans 1282, so that its middle falls on
        // 641.
        Assert.Equal((0f, 641f, 1282f), (MathF.Round(places[0].x), MathF.Round(places[1].x), MathF.Round(places[2].x)));
    }

    [Theory]
    [InlineData(1.25f, CanvasRenderMode.Overlay)]
    [InlineData(2, CanvasRenderMode.Overlay)]
    [InlineData(2, CanvasRenderMode.Camera)]
    public void On_a_screen_with_smaller_pixels_all_takes_more_of_them_and_letters_are_drawn_for_these(float scale, CanvasRenderMode mode)
    {
        using var stage = new Stage();
        var canvas = stage.Add<Canvas>();
        (canvas.renderMode, canvas.worldCamera) = (mode, mode == CanvasRenderMode.Camera ? stage.AddCamera() : null);
        var text = UiStage.Add<global::Engine.Text>(canvas.transform, "text", new Vector2(200, 40), new Vector2(-300, 200));
        (text.font, text.fontSize, text.text) = (UiStage.Font, 15, "Wm");
        UiLayout.Update();
        Rect before = AreaOf(text);
        try
        {
            Screen.scale = scale;
            Screen.Resize((int)(1280 * scale), (int)(720 * scale));
            UiLayout.Update();
            Rect after = AreaOf(text);
            // A letter takes whole pixels.
            Assert.Equal(0, (before.min * scale - after.min).magnitude, 2.5f);
            Assert.Equal(0, (before.max * scale - after.max).magnitude, 2.5f);
            Assert.Equal(scale, SharpnessOf(text), 0.01f);
        }
        finally
        {
            Screen.scale = 1;
            Screen.Resize(1280, 720);
        }

        // Takes the box of the quads from the graphic's own space to the world, and before a
        // camera on to the screen, so that both modes are compared in pixels.
        Rect AreaOf(Graphic graphic)
        {
            Rect area = graphic.Quads.Area;
            Vector3 low = graphic.transform.TransformPoint(area.min), high = graphic.transform.TransformPoint(area.max);
            if (canvas.worldCamera is { } camera) (low, high) = (camera.WorldToScreenPoint(low), camera.WorldToScreenPoint(high));
            return Rect.MinMaxRect(low.x, low.y, high.x, high.y);
        }
    }

    /// <summary>Whether its canvas was hidden meanwhile, comes out of the world, or is another one now.</summary>
    [Fact]
    public void A_text_is_as_sharp_as_the_canvas_on_which_it_comes_to_be_seen()
    {
        using var stage = new Stage();
        Canvas hidden = stage.Add<Canvas>(), changing = stage.Add<Canvas>(), left = stage.Add<Canvas>();
        changing.renderMode = left.renderMode = CanvasRenderMode.World;
        global::Engine.Text[] texts = [.. new[] { hidden, changing, left }.Select(static canvas =>
        {
            var text = UiStage.Add<global::Engine.Text>(canvas.transform, "text", new Vector2(200, 40));
            (text.font, text.fontSize, text.text) = (UiStage.Font, 15, "Wm");
            return text;
        })];
        UiLayout.Update();
        hidden.enabled = false;
        try
        {
            Screen.scale = 2;
            Screen.Resize(2560, 1440);
            UiLayout.Update();
            // None has changed yet: one canvas was switched off, and the two in the world take no
            // part in the scale of the screen.
            Assert.Equal([1, 1, 1], texts.Select(SharpnessOf));
            hidden.enabled = true;
            changing.renderMode = CanvasRenderMode.Overlay;
            // This text leaves a world canvas for the one just enabled, whose sharpness it has to
            // take up.
            texts[2].transform.SetParent(hidden.transform, false);
            UiLayout.Update();
            Assert.Equal([2, 2, 2], texts.Select(SharpnessOf));
        }
        finally
        {
            Screen.scale = 1;
            Screen.Resize(1280, 720);
        }
    }

    /// <summary>How many pixels were drawn for each unit of its first letter.</summary>
    static float SharpnessOf(Graphic text)
    {
        // The first four vertices are one letter's quad, with 0 and 3 on opposite sides. Its width
        // in the texture, counted in pixels, is divided by its width in units: 24 pixels over 12
        // units would give 2.
        ReadOnlySpan<GeometryVertex> letter = text.Quads.Vertices[..4];
        float drawnWidth = (letter[3].uv.x - letter[0].uv.x) * UiStage.Font.material!.mainTexture!.width;
        return MathF.Round(drawnWidth / (letter[3].position.x - letter[0].position.x), 2);
    }

    [Fact]
    public void What_stands_on_a_canvas_is_there_again_after_the_window_had_no_size()
    {
        using var stage = new Stage();
        Image image = UiStage.Add<Image>(stage.Add<Canvas>().transform, "image", new Vector2(20, 10), new Vector2(5, 5));
        foreach (int size in new[] { 0, 720 })
        {
            Screen.Resize(size * 16 / 9, size);
            UiLayout.Update();
        }
        // The image keeps its offset of 5 from the middle: 640 + 5 and 360 + 5.
        Assert.Equal(new Vector3(645, 365, 0), image.transform.position);
    }

    [Fact]
    public void Overlays_keep_clear_of_the_screens_margins_which_their_backgrounds_fill()
    {
        using var stage = new Stage();
        HostProfile before = Application.Profile;
        Application.Profile = before with { Display = before.Display with { Margins = [80, 10, 20, 30] } };
        // The margins leave 1180 by 680 pixels. The width set here is twice that, so the edges
        // have to hold even when the window is smaller than this size.
        Canvas.smallestWindow = new Vector2(2360, 680);
        try
        {
            var canvas = stage.Add<Canvas>();
            Image background = UiStage.Add<Image>(canvas.transform, "background", default);
            (background.rectTransform.anchorMin, background.rectTransform.anchorMax, background.rectTransform.fillsMargins) = (Vector2.zero, Vector2.one, true);
            UiLayout.Update();
            // The margins count as left, top, right and bottom: 1280 - 20 = 1260 and 720 - 10 =
            // 710.
            Assert.Equal((80f, 30f, 1260f, 710f), EdgesOf((RectTransform)canvas.transform));
            Assert.Equal((0f, 0f, 1280f, 720f), EdgesOf(background.rectTransform));
        }
        finally
        {
            (Application.Profile, Canvas.smallestWindow) = (before, default);
        }
    }

    static (float Left, float Bottom, float Right, float Top) EdgesOf(RectTransform place)
    {
        // An overlay's units in the world are pixels; rounding to tenths lets whole tuples be
        // compared.
        Vector3 min = place.TransformPoint(place.rect.min), max = place.TransformPoint(place.rect.max);
        return (MathF.Round(min.x, 1), MathF.Round(min.y, 1), MathF.Round(max.x, 1), MathF.Round(max.y, 1));
    }

    [Fact]
    public void A_canvas_has_the_shape_of_its_cameras_picture()
    {
        using var stage = new Stage();
        var texture = new RenderTexture(300, 200, 24);
        Camera camera = stage.AddCamera();
        camera.targetTexture = texture;
        var canvas = stage.Add<Canvas>();
        (canvas.renderMode, canvas.worldCamera) = (CanvasRenderMode.Camera, camera);
        UiLayout.Update();
        var place = (RectTransform)canvas.transform;
        // The upper right corner of the canvas has to meet that of the texture, 300 by 200,
        // whatever the window's size.
        Vector3 corner = camera.WorldToScreenPoint(place.TransformPoint(place.rect.max));
        Assert.Equal((new Vector2(300, 200), 300f, 200f), (place.rect.size, MathF.Round(corner.x, 1), MathF.Round(corner.y, 1)));
        texture.Release();
    }

    [Fact]
    public void What_lies_beside_a_canvas_is_drawn_when_the_canvas_is_out_of_view()
    {
        using var stage = new Stage();
        stage.AddCamera();
        var canvas = stage.Add<Canvas>("canvas");
        (canvas.renderMode, canvas.transform.position, canvas.transform.localScale) = (CanvasRenderMode.World, new Vector3(50, 0, 10), new Vector2(0.1f, 0.1f));
        // At a scale of 0.1 the offset of -500 brings the image back from x = 50 to 0, right
        // before the camera. Whether the canvas is drawn must therefore go by its graphics, not by
        // its own place.
        UiStage.Add<Image>(canvas.transform, "beside", new Vector2(10, 10), new Vector2(-500, 0));
        TestHost.Get().Step(0.05);
        Assert.Equal(["canvas"], Stage.Drawn);
    }

    sealed class Faulty : Graphic
    {
        protected override void Populate(QuadList quads)
        {
            // Begins before it throws, so the list is left half made.
            quads.Begin(null, null);
            throw new NotSupportedException("no picture");
        }
    }

    [Fact]
    public void A_graphic_that_fails_is_told_once_and_the_others_are_drawn()
    {
        using var stage = new Stage();
        var told = new List<string>();
        void Listen(string message, string trace, LogType type) => told.Add(message);
        var canvas = stage.Add<Canvas>("canvas");
        Faulty faulty = UiStage.Add<Faulty>(canvas.transform, "faulty", new Vector2(10, 10));
        UiStage.Add<Image>(canvas.transform, "image", new Vector2(10, 10));
        Application.logMessageReceived += Listen;
        for (int i = 0; i < 3; i++)
        {
            // A new colour makes the graphic fill its quads again in each round, yet the failure
            // may be told just once. The four vertices are the quad of the image; the faulty
            // graphic adds none.
            faulty.color = new Color(0, 0, 0, i / 3f);
            Assert.Equal(4, UiStage.Draw(canvas).Length);
        }
        Application.logMessageReceived -= Listen;
        Assert.Contains("canvas/faulty", Assert.Single(told));
    }

    sealed class Closer : Graphic
    {
        protected override void Populate(QuadList quads) => canvas!.gameObject.SetActive(false);
    }

    [Fact]
    public void A_graphic_that_closes_its_canvas_leaves_the_others_to_be_drawn()
    {
        using var stage = new Stage();
        // Filling this graphic's quads switches its canvas off in the middle of the work, and the
        // second canvas still has to get its four vertices.
        UiStage.Add<Closer>(stage.Add<Canvas>().transform, "closer", new Vector2(10, 10));
        var other = stage.Add<Canvas>();
        UiStage.Add<Image>(other.transform, "image", new Vector2(10, 10));
        Assert.Equal(4, UiStage.Draw(other).Length);
    }
}
