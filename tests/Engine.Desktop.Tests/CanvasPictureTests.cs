/*
 * Checks how canvases, masks and clicks work together by making random scenes and drawing each in
 * two ways. Build fills _roots and _things from a seed, and Draw gives the whole picture.
 * DrawAlone gives the shape of a single thing, and Join lays these shapes over each other as the
 * expected picture. Where Join is sure of a pixel the colours are compared, and at some of these
 * pixels PointerHits must find the same thing first. Clear has to run between scenes, since the
 * methods share both lists.
 */
using System;
using System.Collections.Generic;
using System.Linq;

namespace Engine.Tests;

/// <summary>
/// Small random scenes of canvases in canvases and masks in masks, in any pose. Each picture is drawn as it is, and put together by hand from pictures of
/// its parts, each drawn alone and without masks. The pixels have to be the same, and a click on one of them has to meet the thing that is seen there.
/// </summary>
public sealed class CanvasPictureTests : IDisposable
{
    const int Width = 111, Height = 80, Scenes = 150;
    const string Nothing = "nothing";

    readonly Vector2Int _window;
    readonly List<GameObject> _roots = [];
    readonly List<Thing> _things = [];

    public CanvasPictureTests()
    {
        GraphicsContext.Get();
        _window = new Vector2Int(Screen.width, Screen.height);
        Screen.Resize(Width, Height);
    }

    public void Dispose()
    {
        Clear();
        Screen.Resize(_window.x, _window.y);
        Graphics.Device.WindowSize = new Vector2Int(320, 200);
    }

    [Fact]
    public void Scenes_look_as_their_parts_do_and_clicks_meet_what_is_seen()
    {
        for (int seed = 0; seed < Scenes; seed++)
        {
            Build(new System.Random(seed));
            Color32[] whole = Draw();
            // The collection expression runs every DrawAlone at once, so the shapes are complete
            // before the next line shows the things again. Each stands at the index of its thing
            // in _things, which Join relies on.
            bool[][] parts = [.. _things.Select(DrawAlone)];
            foreach (Thing thing in _things) thing.Show(true);
            Color32[] expected = Join(parts, out bool[] isSure);
            for (int pixel = 0; pixel < whole.Length; pixel++)
            {
                if (!isSure[pixel]) continue;
                if (!Same(expected[pixel], whole[pixel])) Fail("seen", NameOf(whole[pixel]));
                // Only every 29th pixel is clicked. A row has 111 pixels and 29 does not divide
                // that, so the clicked columns shift from row to row: 5, 34, 63 and 92 in row 1,
                // then 10, 39, 68 and 97 in row 2.
                if (pixel % 29 != 0) continue;
                var hits = new List<GameObject>();
                PointerHits.Find(new Vector2(pixel % Width + 0.5f, pixel / Width + 0.5f), hits);
                string hit = hits.Count > 0 ? hits[0].name : Nothing;
                if (hit != NameOf(expected[pixel])) Fail("clicked", hit);

                void Fail(string what, string name) => Assert.Fail(
                    $"{name} is {what}, not {NameOf(expected[pixel])}, at {pixel % Width}, {pixel / Width} of scene {seed}:\n{string.Join('\n', _things)}");
            }
            Clear();
        }
    }

    [Fact]
    public void Pictures_and_texts_are_hidden_by_what_stands_before_them()
    {
        AddCamera(0, CameraClearFlags.SolidColor, -1);
        var canvas = new GameObject("canvas").AddComponent<Canvas>();
        GameObject wall = GameObject.CreatePrimitive(PrimitiveType.Cube);
        _roots.AddRange([canvas.gameObject, wall]);
        wall.transform.position = new Vector3(0, 0, 2);
        wall.GetComponent<MeshRenderer>()!.sharedMaterial = PixelScene.Unlit(Color.red);
        (canvas.renderMode, canvas.transform.position) = (CanvasRenderMode.World, new Vector3(0, 0, 4));
        foreach (Material material in new[] { DefaultMaterials.UI, DefaultMaterials.Text })
        {
            var image = new GameObject("image").AddComponent<Image>();
            image.transform.SetParent(canvas.transform, false);
            (image.material, image.color) = (material, new Color(0, 0.5f, 1, 0.5f));
        }
        Color32[] picture = Draw();
        // Index 4495 is column 55 of row 40, the middle, where the red wall at z 2 must cover the
        // images at z 4. Column 5 lies beside the wall; some blue there proves that the images
        // were drawn at all.
        Assert.Equal((new Color32(255, 0, 0, 255), true), (picture[Width * Height / 2 + Width / 2] with { a = 255 }, picture[Width * Height / 2 + 5].b > 0));
    }

    void Build(System.Random random)
    {
        // The culling masks 1 and 2 are layers 0 and 1, so the index of a camera is the layer it
        // sees. The second clears only depth and keeps the picture of the first.
        Camera[] cameras = [AddCamera(0, CameraClearFlags.SolidColor, 1), AddCamera(1, CameraClearFlags.Depth, 2)];
        for (int i = random.Next(1, 4); i > 0; i--)
        {
            var canvas = new GameObject($"canvas {i}").AddComponent<Canvas>();
            _roots.Add(canvas.gameObject);
            int layer = random.Next(2);
            (canvas.gameObject.layer, canvas.renderMode, canvas.sortingOrder) = (layer, (CanvasRenderMode)random.Next(3), random.Next(2));
            if (canvas.renderMode == CanvasRenderMode.Camera) (canvas.worldCamera, canvas.planeDistance) = (cameras[layer], random.Next(5, 9));
            if (canvas.renderMode == CanvasRenderMode.World)
            {
                canvas.transform.position = new Vector3(random.Next(-2, 3), random.Next(-1, 2), random.Next(4, 10));
                canvas.transform.rotation = Quaternion.Euler(random.Next(-40, 40), random.Next(-60, 60), random.Next(360));
                canvas.transform.localScale = random.Next(2) == 0 ? new Vector2(0.07f, 0.06f) : new Vector3(-0.06f, 0.06f, 0.06f);
            }
            for (int j = random.Next(1, 4); j > 0; j--) AddThing(random, canvas, canvas.transform, null, 1);
        }
        UiLayout.Update();
    }

    Camera AddCamera(float depth, CameraClearFlags flags, int mask)
    {
        var camera = new GameObject($"camera {depth}").AddComponent<Camera>();
        _roots.Add(camera.gameObject);
        (camera.depth, camera.clearFlags, camera.cullingMask, camera.backgroundColor) = (depth, flags, mask, Color.black);
        return camera;
    }

    /// <summary>
    /// Adds one image and, down to the fourth level, up to two more inside it. The seed fixes a
    /// scene through the order of the random calls, so a call put in between changes the choices
    /// after it.
    /// </summary>
    void AddThing(System.Random random, Canvas root, Transform parent, Thing? mask, int depth)
    {
        int number = _things.Count + 1, inside = depth < 4 ? random.Next(3) : 0;
        var image = new GameObject($"thing {number}").AddComponent<Image>();
        RectTransform place = image.rectTransform;
        place.SetParent(parent, false);
        place.sizeDelta = new Vector2(random.Next(10, 70), random.Next(10, 50));
        place.anchoredPosition = new Vector2(random.Next(-30, 31), random.Next(-20, 21));
        // Out of the canvas's plane a mask cuts straight ahead, as an overlay is seen.
        int tilt = inside == 0 && root.isOverlay ? random.Next(4) * 50 : 0;
        (place.pivot, place.localRotation) = (new Vector2(random.Next(3) / 2f, 0.5f), Quaternion.Euler(0, tilt, random.Next(3) == 0 ? random.Next(360) : 0));
        place.localScale = random.Next(4) switch { 0 => new Vector3(-1, 1, 1), 1 => new Vector2(1, 0.8f), 2 => new Vector3(1, -1.2f, 1), _ => Vector3.one };
        // Gives each number its own colour, with the casts wrapping round: thing 7 gets red 350 -
        // 256 = 94 and green 50 + 50 = 100. Blue stays 255, which tells a thing from the black
        // background.
        image.color = new Color32((byte)(number * 50), (byte)(number / 5 * 50 + 50), 255, 255);
        // Join sorts by the root canvas alone, so this order on an inner canvas is expected to
        // change nothing.
        if (random.Next(3) == 0) image.gameObject.AddComponent<Canvas>().sortingOrder = random.Next(-1, 2);
        var thing = new Thing(image, root, mask, random.Next(3) == 0 ? image.gameObject.AddComponent<RectMask>() : null);
        _things.Add(thing);
        for (; inside > 0; inside--) AddThing(random, root, place, thing.Cut != null ? thing : mask, depth + 1);
    }

    static Color32[] Draw()
    {
        UiLayout.Update();
        CameraRendering.RenderAll();
        var pixels = new Color32[Width * Height];
        Graphics.Device.ReadPixels(0, new RectInt(0, 0, Width, Height), pixels);
        return pixels;
    }

    /// <summary>
    /// Turns only the image on and leaves the thing's own RectMask off, so the shape comes out
    /// uncut. The caller has to show everything again afterwards.
    /// </summary>
    bool[] DrawAlone(Thing one)
    {
        foreach (Thing thing in _things) thing.Show(false);
        one.Image.enabled = true;
        return Array.ConvertAll(Draw(), static pixel => pixel.b > 0);
    }

    /// <summary>Paints one thing after the other. Close to an edge a pixel may belong to either side.</summary>
    Color32[] Join(bool[][] parts, out bool[] isSure)
    {
        var picture = new Color32[Width * Height];
        isSure = new bool[picture.Length];
        // The eight neighbours as steps in the array. The bounds of the loop below keep these
        // steps inside it: the lowest index reached is 0, the highest Length - 1.
        ReadOnlySpan<int> around = [-Width - 1, -Width, -Width + 1, -1, 1, Width - 1, Width, Width + 1];
        for (int pixel = Width + 1; pixel < picture.Length - Width - 1; pixel++)
        {
            isSure[pixel] = pixel % Width is > 0 and < Width - 1;
            foreach (bool[] part in parts)
            {
                foreach (int near in around) isSure[pixel] &= part[pixel + near] == part[pixel];
            }
        }
        // Painted from back to front: by camera, then by order, then the farthest canvas first, as
        // -9 sorts before -4. OrderBy is stable, so equal keys keep the order of _things, where a
        // parent comes before its children.
        foreach (Thing thing in _things.OrderBy(static thing => (thing.Camera, thing.Canvas.sortingOrder, -thing.Distance)))
        {
            // A copy, because the masks are cut out of it while the shape itself may still be
            // needed for other things.
            bool[] seen = [.. parts[_things.IndexOf(thing)]];
            for (Thing? mask = thing.Mask; mask != null; mask = mask.Mask)
            {
                bool[] left = parts[_things.IndexOf(mask)];
                for (int pixel = 0; pixel < seen.Length; pixel++) seen[pixel] &= left[pixel];
            }
            for (int pixel = 0; pixel < seen.Length; pixel++)
            {
                if (seen[pixel]) picture[pixel] = thing.Image.color;
            }
        }
        return picture;
    }

    /// <summary>
    /// Alpha is left out, so a pixel that Join never painted, all zero, equals the black
    /// background.
    /// </summary>
    static bool Same(Color32 a, Color32 b) => (a.r, a.g, a.b) == (b.r, b.g, b.b);

    string NameOf(Color32 color) => _things.Find(thing => Same(thing.Image.color, color))?.Image.name ?? Nothing;

    void Clear()
    {
        foreach (GameObject root in _roots) EngineObject.DestroyImmediate(root);
        _roots.Clear();
        _things.Clear();
    }

    /// <param name="Mask">The nearest thing above it that cuts what lies below.</param>
    /// <param name="Cut">Makes it such a thing itself.</param>
    sealed record Thing(Image Image, Canvas Canvas, Thing? Mask, RectMask? Cut)
    {
        /// <summary>Which one sees it; overlays come after both.</summary>
        internal int Camera => Canvas.isOverlay ? 2 : Canvas.gameObject.layer;

        internal float Distance => Canvas.isOverlay ? 0 : Canvas.transform.position.magnitude;

        internal void Show(bool isSeen)
        {
            Image.enabled = isSeen;
            if (Cut != null) Cut.enabled = isSeen;
        }

        public override string ToString()
        {
            RectTransform place = Image.rectTransform;
            return $"{Image.name} in {place.parent!.name}, {Canvas.renderMode} {Canvas.name}: {place.rect} at {place.anchoredPosition}, "
                + $"turned by {place.localEulerAngles}, scaled by {place.localScale}"
                + $"{(Cut != null ? ", a mask" : "")}{(Image.GetComponent<Canvas>() != null ? ", a canvas" : "")}";
        }
    }
}
