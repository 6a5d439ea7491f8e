/*
 * Applies random changes to a Stage of cameras, things and one texture, and after each change
 * compares what the engine renders with what a simple painter expects. Do carries out a change,
 * and FindFault aligns the cameras to whole pixels, has Paint make the expected picture, renders
 * all cameras and compares the window. Paint follows the cameras in their order and keeps colours,
 * depths and things for each pixel, for the window and for the texture. The painting of the
 * texture lives on between frames, as the texture does, while that of the window starts anew each
 * time.
 */
using System;
using System.Collections.Generic;
using System.Linq;

namespace Engine.Tests;

/// <summary>
/// Cameras that add to each other's pictures, draw into a texture that others show, and have image steps, come, go and change at random, as do the window's
/// size and the picture's quality. Each picture is also painted here, pixel by pixel.
/// </summary>
public sealed class CameraPictureTests
{
    const int TextureSize = 32, ScreenLayer = 9;

    /// <summary>
    /// LoseTexture has to stay the last, because the random choice takes it as the upper end.
    /// </summary>
    enum Deed { Thing, Screen, Camera, TextureCamera, Step, StepOff, Switch, SwitchLate, Quality, Window, LoseCamera, LoseTexture }

    readonly record struct Change(Deed Deed, int Seed);

    [Fact]
    public void Pictures_of_many_cameras_are_what_each_of_them_adds() =>
        RandomSteps.Check(250, 20, static random => new Change((Deed)random.Next((int)Deed.LoseTexture + 1), random.Next()), static changes =>
        {
            using var stage = new Stage();
            foreach (Change change in changes)
            {
                stage.Do(change.Deed, new System.Random(change.Seed));
                // The picture is checked after each change, since cameras keep what earlier frames
                // left in the texture.
                if (stage.FindFault() is { } fault) return fault;
            }
            return null;
        });

    /// <summary>An upright rectangle, of which pixels of all cameras are the unit; a screen shows the texture.</summary>
    sealed record Thing(GameObject Object, RectInt Area, float Depth, Color32 Color, bool IsScreen);

    /// <summary>What was painted.</summary>
    sealed class Painting(int width, int height)
    {
        internal readonly int Width = width, Height = height;
        internal readonly Color32[] Colors = new Color32[width * height];
        internal readonly Thing?[] Things = new Thing?[width * height];
        /// <summary>
        /// Infinity means that nothing lies there yet, so whatever comes first is nearer.
        /// </summary>
        internal readonly float[] Depths = [.. Enumerable.Repeat(float.PositiveInfinity, width * height)];

        /// <summary>Close to an edge a pixel may belong to either side.</summary>
        internal bool IsSure(int x, int y)
        {
            // The square of up to 9 by 9 pixels is cut off at the borders of the picture: at x = 2
            // it covers 0 to 6.
            const int Reach = 4;
            int pixel = y * Width + x;
            for (int v = Math.Max(0, y - Reach); v <= Math.Min(Height - 1, y + Reach); v++)
            {
                for (int near = v * Width + Math.Max(0, x - Reach); near <= v * Width + Math.Min(Width - 1, x + Reach); near++)
                {
                    if (!Same(Colors[near], Colors[pixel]) || Things[near] != Things[pixel]) return false;
                }
            }
            return true;
        }
    }

    /// <summary>
    /// An image step that leaves the colours as they are. What it does change is that the depths
    /// are gone afterwards, which Paint takes into account.
    /// </summary>
    sealed class Copy : Behaviour
    {
        void OnRenderImage(RenderTexture source, RenderTexture destination) => Graphics.Blit(source, destination);
    }

    /// <summary>Switches another camera off in the middle of a frame.</summary>
    sealed class Switcher : Behaviour
    {
        internal Camera? Other;

        void OnPostRender()
        {
            // The other camera is still drawn in this frame if its turn came before. Clearing
            // Other makes the switch happen once, so the camera can be enabled again later.
            if (Other != null) Other.enabled = false;
            Other = null;
        }
    }

    /// <summary>
    /// Tolerates a difference of up to 3 in each colour channel and does not look at alpha.
    /// </summary>
    static bool Same(Color32 a, Color32 b) => Math.Abs(a.r - b.r) < 4 && Math.Abs(a.g - b.g) < 4 && Math.Abs(a.b - b.b) < 4;

    sealed class Stage : IDisposable
    {
        readonly Vector2Int _before;
        /// <summary>
        /// Objects that a change destroyed stay in this list, so its count never goes down;
        /// AddThing builds depths on it.
        /// </summary>
        readonly List<GameObject> _objects = [];
        readonly List<Thing> _things = [];
        readonly List<Camera> _cameras = [];
        RenderTexture _texture = new(TextureSize, TextureSize, 24);
        /// <summary>
        /// What _texture should hold. The two are replaced together, so that a new texture starts
        /// with an empty painting.
        /// </summary>
        Painting _shown = new(TextureSize, TextureSize);

        internal Stage()
        {
            GraphicsContext.Get();
            _before = new Vector2Int(Screen.width, Screen.height);
            Screen.Resize(61, 47);
        }

        public void Dispose()
        {
            foreach (GameObject one in _objects) EngineObject.DestroyImmediate(one);
            EngineObject.DestroyImmediate(_texture);
            (QualitySettings.sceneScale, QualitySettings.antiAliasing) = (1, 1);
            Screen.Resize(_before.x, _before.y);
            Graphics.Device.WindowSize = new Vector2Int(320, 200);
        }

        internal void Do(Deed deed, System.Random random)
        {
            // Without cameras this is null, and the changes that need one then do nothing, by
            // their conditions below.
            Camera? camera = _cameras.Count > 0 ? _cameras[random.Next(_cameras.Count)] : null;
            switch (deed)
            {
                case Deed.Thing or Deed.Screen: AddThing(random, deed == Deed.Screen); break;
                case Deed.Camera or Deed.TextureCamera: AddCamera(random, deed == Deed.TextureCamera); break;
                case Deed.Step when camera != null: camera.gameObject.AddComponent<Copy>(); break;
                case Deed.StepOff when camera != null && camera.TryGetComponent(out Copy? step): step.enabled = !step.enabled; break;
                case Deed.Switch when camera != null: camera.enabled = !camera.enabled; break;
                case Deed.SwitchLate when camera != null: camera.gameObject.AddComponent<Switcher>().Other = _cameras[random.Next(_cameras.Count)]; break;
                // The scale becomes 0.5, 0.75 or 1 and the samples 1, 2 or 4. The painter ignores
                // both, because they may alter the picture near edges only.
                case Deed.Quality: (QualitySettings.sceneScale, QualitySettings.antiAliasing) = (random.Next(2, 5) / 4f, 1 << random.Next(3)); break;
                case Deed.Window: Screen.Resize(random.Next(20, 90), random.Next(20, 90)); break;
                case Deed.LoseCamera when camera != null:
                    _cameras.Remove(camera);
                    EngineObject.DestroyImmediate(camera.gameObject);
                    break;
                case Deed.LoseTexture:
                    EngineObject.DestroyImmediate(_texture);
                    // The screens go with the texture that they show. Cameras that draw into it
                    // stay, and Paint passes over them from then on.
                    foreach (Thing thing in _things.FindAll(static thing => thing.IsScreen)) EngineObject.DestroyImmediate(thing.Object);
                    _things.RemoveAll(static thing => thing.IsScreen);
                    (_texture, _shown) = (new RenderTexture(TextureSize, TextureSize, 24), new Painting(TextureSize, TextureSize));
                    break;
            }
        }

        void AddThing(System.Random random, bool isScreen)
        {
            Material material = PixelScene.Unlit(isScreen ? Color.white : new Color(random.Next(1, 5) / 4f, random.Next(5) / 4f, 0.5f, 1));
            var area = new RectInt(random.Next(-20, 10), random.Next(-20, 10), random.Next(5, 30), random.Next(5, 30));
            // A screen is exactly as large as the texture, so that one of its pixels falls on one
            // pixel of the picture and Paint can look it up directly.
            if (isScreen) (area.width, area.height, material.mainTexture) = (TextureSize, TextureSize, _texture);
            var made = new GameObject("thing") { layer = isScreen ? ScreenLayer : random.Next(2) };
            made.AddComponent<MeshFilter>().sharedMesh = BuiltinMeshes.Quad;
            made.AddComponent<MeshRenderer>().sharedMaterial = material;
            float depth = 1 + _objects.Count + random.NextSingle() * 30;
            // The quad has its middle at 0, so it is put at the middle of the area: from x = -20
            // with a width of 5 the centre is -17.5.
            made.transform.position = new Vector3(area.x + area.width / 2f, area.y + area.height / 2f, depth);
            made.transform.localScale = new Vector3(area.width, area.height, 1);
            _objects.Add(made);
            _things.Add(new Thing(made, area, depth, material.color, isScreen));
        }

        void AddCamera(System.Random random, bool isForTexture)
        {
            var camera = new GameObject("camera").AddComponent<Camera>();
            _objects.Add(camera.gameObject);
            _cameras.Add(camera);
            (camera.orthographic, camera.nearClipPlane, camera.farClipPlane, camera.depth) = (true, 0.1f, 100, random.Next(4));
            (camera.clearFlags, camera.backgroundColor) = ((CameraClearFlags)random.Next(1, 5), new Color(0, random.Next(5) / 4f, 1, 1));
            // At least one of layers 0 and 1 is seen. Cameras that draw into the texture leave out
            // the layer of the screens, so the texture is never read while it is being drawn.
            camera.cullingMask = random.Next(1, 4) | (isForTexture ? 0 : 1 << ScreenLayer);
            if (isForTexture) camera.targetTexture = _texture;
        }

        internal string? FindFault()
        {
            foreach (Camera camera in _cameras)
            {
                // Half the height in pixels makes one unit as large as one pixel. The window may
                // have changed its size, so this is set again before each picture. With a width of
                // 61 the camera moves by 0.5, and the left border lies at 0.5 - 30.5 = -30.
                camera.orthographicSize = camera.pixelHeight / 2f;
                // The corners of pixels lie at whole numbers.
                camera.transform.position = new Vector2(camera.pixelWidth % 2 / 2f, camera.pixelHeight % 2 / 2f);
            }
            // No camera leaves anything of what the window held before.
            Graphics.Device.SetTarget(0);
            // This colour differs from the black of a new painting, so pixels that rendering left
            // untouched are noticed.
            Graphics.Device.Clear(color: true, depth: true, new Color(1, 0, 1, 1), 0);
            // The painting has to come before the rendering, which runs the Switchers: they
            // disable cameras and forget whom they were to switch off, and Paint needs both as
            // they were.
            Painting expected = Paint();
            CameraRendering.RenderAll();
            var pixels = new Color32[expected.Colors.Length];
            Graphics.Device.ReadPixels(0, new RectInt(0, 0, expected.Width, expected.Height), pixels);
            for (int pixel = 0; pixel < pixels.Length; pixel++)
            {
                (int y, int x) = Math.DivRem(pixel, expected.Width);
                if (Same(expected.Colors[pixel], pixels[pixel]) || !expected.IsSure(x, y)) continue;
                return $"{pixels[pixel]} in place of {expected.Colors[pixel]} at {x}, {y} of {expected.Width} x {expected.Height}";
            }
            return null;
        }

        Painting Paint()
        {
            var window = new Painting(Screen.width, Screen.height);
            var off = new HashSet<Camera>();
            // Cameras of the same depth keep the order in which they were added, since this sort
            // is stable.
            foreach (Camera camera in _cameras.Where(static camera => camera.enabled).OrderBy(static camera => camera.depth))
            {
                // A camera that was switched off earlier in this frame draws nothing, and its own
                // Switcher does not run either.
                if (off.Contains(camera) || camera.targetTexture is { IsDestroyed: true }) continue;
                Painting target = camera.targetTexture is null ? window : _shown;
                // The flags below Depth start with new colours, and those below Nothing with new
                // depths. With Nothing, a thing has to be at least as near as what earlier cameras
                // left at that pixel.
                bool isNew = camera.clearFlags < CameraClearFlags.Depth;
                if (isNew) Array.Fill(target.Colors, camera.backgroundColor);
                if (isNew) Array.Clear(target.Things);
                if (camera.clearFlags < CameraClearFlags.Nothing) Array.Fill(target.Depths, float.PositiveInfinity);
                foreach (Thing thing in _things)
                {
                    if ((camera.cullingMask >> thing.Object.layer & 1) != 0) Paint(target, thing);
                }
                // A picture that went through steps has no depths any more.
                if (isNew && Array.Exists(camera.GetComponents<Copy>(), static step => step.enabled)) Array.Fill(target.Depths, float.PositiveInfinity);
                foreach (Switcher switcher in camera.GetComponents<Switcher>())
                {
                    // This is noted after the camera was painted, so one that switches itself off
                    // still shows in this frame.
                    if (switcher.Other != null) off.Add(switcher.Other);
                }
            }
            return window;
        }

        void Paint(Painting target, Thing thing)
        {
            for (int pixel = 0; pixel < target.Colors.Length; pixel++)
            {
                // Pixels count from the middle of the picture, then from the lower left corner of
                // the area. With a width of 61 and an area from x = 3, pixel 35 gives 35 - 30 - 3
                // = 2.
                int x = pixel % target.Width - target.Width / 2 - thing.Area.x, y = pixel / target.Width - target.Height / 2 - thing.Area.y;
                if (x < 0 || y < 0 || x >= thing.Area.width || y >= thing.Area.height || target.Depths[pixel] < thing.Depth) continue;
                (target.Depths[pixel], target.Things[pixel]) = (thing.Depth, thing);
                // A screen shows the texture as it is at this moment: cameras that drew into it
                // earlier in the frame count, later ones show in the next frame.
                target.Colors[pixel] = thing.IsScreen ? _shown.Colors[y * TextureSize + x] : thing.Color;
            }
        }
    }
}
