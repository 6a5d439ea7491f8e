/*
 * Compares two renderings of the same random scene, pixel by pixel. RandomScene turns each number
 * into a change of the camera, a light or a Thing, and CountDifferences first renders the scene as
 * it stands, then has DrawApart build the picture again from baked meshes. Each kind of Thing sets
 * up a renderer for the first picture and gives a mesh in world space through Bake for the second.
 * PoseOf and Move do that arithmetic from local poses, so the second picture does not rest on the
 * engine's own world matrices, skinning or sprite geometry. Both pictures use the same camera and
 * target, so the first has to be read before the second is drawn.
 */
using System;
using System.Collections.Generic;
using System.Linq;

namespace Engine.Tests;

/// <summary>
/// Random small scenes are drawn as they are, and once more thing by thing: each as a plain mesh whose corners were put into the world here, with the lights
/// of its own layer. Both pictures have to be the same.
/// </summary>
public sealed class ApartTests
{
    /// <summary>Corners that were rounded otherwise may win or lose a pixel at an edge.</summary>
    const int EdgePixels = 8;

    /// <summary>Each step adds something to the scene; what, its number says.</summary>
    [Fact]
    public void Scenes_look_as_if_each_thing_had_been_drawn_alone() => RandomSteps.Check(2000, 8, random => random.Next(), steps =>
    {
        using var scene = new RandomScene(steps);
        int wrong = scene.CountDifferences();
        // Null stands for a good scene. Any other text reports the fault, with the things and
        // lights of the scene listed below it.
        return wrong > EdgePixels ? $"{wrong} pixels differ\n{scene}" : null;
    });

    sealed class RandomScene : IDisposable
    {
        /// <summary>
        /// Once there are this many point lights, a step that would add another one adds a thing
        /// instead.
        /// </summary>
        const int MostPoints = 4;

        readonly PixelScene _scene = new();
        readonly Material[] _materials =
            [DefaultMaterials.Model, new(DefaultMaterials.Model) { color = new Color(1, 0.6f, 0.3f, 1) }, PixelScene.Unlit(Color.gray)];
        readonly List<Thing> _things = [];
        readonly List<Light> _lights = [];
        System.Random _random = new(0);

        internal RandomScene(IEnumerable<int> steps)
        {
            (RenderSettings.ambientMode, RenderSettings.ambientLight) = (AmbientMode.Flat, new Color(0.2f, 0.2f, 0.2f, 1));
            _scene.Camera.orthographicSize = 3;
            foreach (int step in steps)
            {
                // Each step gets its own generator, so what it makes depends on its number and
                // hardly on the steps before it; just the limit of point lights looks back.
                _random = new System.Random(step);
                int kind = _random.Next(12);
                // Of the 12 kinds, 0 changes the camera, 1 and 2 add a directional light, 3 to 5 a
                // point light, and 6 to 11 a thing.
                if (kind == 0) _scene.Camera.orthographic = true;
                else if (kind < 3) AddLight(LightType.Directional);
                else if (kind < 6 && _lights.Count(light => light.type == LightType.Point) < MostPoints) AddLight(LightType.Point);
                else _things.Add(MakeThing(_materials[_random.Next(_materials.Length)]));
            }
        }

        public override string ToString()
        {
            var lights = _lights.ConvertAll(light => $"{light.type} light for layers {light.cullingMask:b}");
            return string.Join('\n', [.. _things.ConvertAll(thing => thing.ToString()), .. lights]);
        }

        public void Dispose() => _scene.Dispose();

        internal int CountDifferences()
        {
            Show(_ => true, _ => true);
            _scene.Camera.clearFlags = CameraClearFlags.SolidColor;
            _scene.Camera.Render();
            var whole = PixelScene.Read(_scene.Target);
            DrawApart();
            var apart = PixelScene.Read(_scene.Target);
            return whole.Zip(apart).Count(pair => Distance(pair.First, pair.Second) > 8);
        }

        /// <summary>
        /// The largest difference among red, green and blue counts, and alpha is left out. (10, 20,
        /// 30) and (10, 29, 30) are 9 apart, which is more than the 8 that CountDifferences lets
        /// pass.
        /// </summary>
        static int Distance(Color32 a, Color32 b) => Math.Max(Math.Abs(a.r - b.r), Math.Max(Math.Abs(a.g - b.g), Math.Abs(a.b - b.b)));

        void Show(Func<Thing, bool> thing, Func<Light, bool> light)
        {
            foreach (var one in _things) one.Renderer.enabled = thing(one);
            foreach (var one in _lights) one.enabled = light(one);
        }

        /// <summary>Solid things hide each other by their depths; pictures lie over them, the farthest first.</summary>
        void DrawApart()
        {
            var eye = _scene.Camera.transform.position;
            // An orthographic camera sorts by depth along z, a perspective one by the straight
            // distance from the eye.
            float Away(Thing thing) => _scene.Camera.orthographic ? thing.Renderer.bounds.center.z : (thing.Renderer.bounds.center - eye).magnitude;
            // The render queue comes first, so solid things are drawn before pictures. Things that
            // tie in both keys keep the order in which they were added.
            var order = _things.OrderBy(thing => thing.Plain.renderQueue).ThenByDescending(Away).ToList();
            var masks = _lights.ConvertAll(light => light.cullingMask);
            _scene.Camera.clearFlags = CameraClearFlags.SolidColor;
            foreach (var thing in order)
            {
                int layer = thing.Renderer.gameObject.layer;
                // Of the directional lights that reach the layer, the strongest one counts. A mask
                // of binary 101 reaches layers 0 and 2 but not 1. If none reaches it, MaxBy gives
                // null, which equals no light in the next line.
                var sun = _lights.Where(light => light.type == LightType.Directional && (light.cullingMask >> layer & 1) != 0).MaxBy(light => light.intensity);
                Show(_ => false, light => light == sun || (light.type == LightType.Point && (light.cullingMask >> layer & 1) != 0));
                // The plain mesh lies on an object of its own, whose layer need not be that of the
                // thing. The lights were already chosen by the thing's layer, so those left on may
                // now reach every layer.
                foreach (var light in _lights) light.cullingMask = -1;
                var plain = _scene.AddMesh(thing.Bake(), Vector3.zero, thing.Plain);
                _scene.Camera.Render();
                // The mesh has to go before the next turn, or it would be drawn again with the
                // lights of another thing.
                EngineObject.DestroyImmediate(plain.gameObject);
                // The next turn chooses its lights by their masks, so these have to be back by
                // then.
                for (int i = 0; i < _lights.Count; i++) _lights[i].cullingMask = masks[i];
                // From the second thing on, colours and depths of the earlier ones are kept, and
                // the picture adds up.
                _scene.Camera.clearFlags = CameraClearFlags.Nothing;
            }
            // Without things the loop never renders, and the target would still hold the first
            // picture. This one call clears it and draws the empty scene.
            if (order.Count == 0) _scene.Camera.Render();
        }

        float Next(float from, float to) => from + (to - from) * _random.NextSingle();
        Vector3 NextVector(float size) => new(Next(-size, size), Next(-size, size), Next(-size, size));
        Quaternion NextRotation() => Quaternion.Euler(NextVector(180));

        /// <summary>Often mirrored, sometimes flat.</summary>
        Vector3 NextScale()
        {
            var scale = new Vector3(Next(0.5f, 1.5f), Next(0.5f, 1.5f), Next(0.5f, 1.5f));
            if (_random.Next(3) == 0) scale[_random.Next(3)] *= -1;
            // This comes after the mirroring and wipes out a mirrored z. A depth of exactly 0 is
            // what PoseOf has to handle.
            if (_random.Next(6) == 0) scale.z = 0;
            return scale;
        }

        void AddLight(LightType type)
        {
            var light = _scene.Add(type.ToString()).AddComponent<Light>();
            (light.type, light.range, light.intensity) = (type, 8, Next(0.5f, 1.5f));
            light.color = new Color(_random.NextSingle(), _random.NextSingle(), _random.NextSingle(), 1);
            // One light in three reaches all layers. The others get a mask from 1 to 7, which is
            // never empty and covers just layers 0 to 2, where MakeThing puts its things.
            light.cullingMask = _random.Next(3) == 0 ? -1 : _random.Next(1, 8);
            light.transform.SetPositionAndRotation(new Vector3(0, 0, 2) + NextVector(3), NextRotation());
            _lights.Add(light);
        }

        /// <summary>
        /// Puts each thing below a parent with a random pose. An uneven scale above and a rotation
        /// below can shear the thing, which no single position, rotation and scale can express; so
        /// the poses are multiplied as matrices when baking. A sprite chooses its own material, and
        /// the one given here goes unused then.
        /// </summary>
        Thing MakeThing(Material material)
        {
            var above = _scene.Add("above").transform;
            (above.position, above.rotation, above.localScale) = (new Vector3(Next(-2, 2), Next(-2, 2), Next(5, 8)), NextRotation(), NextScale());
            var place = _scene.Add("thing");
            place.layer = _random.Next(3);
            place.transform.SetParent(above, false);
            if (_random.Next(2) == 0) place.transform.localRotation = Quaternion.Euler(0, 0, Next(-180, 180));
            if (_random.Next(2) == 0) place.transform.localScale = Vector3.one * Next(0.5f, 1.2f);
            switch (_random.Next(4))
            {
                case 0: return new SpriteThing(place, _random);
                case 1: return new SkinnedThing(place, _scene.Add("owner"), material, NextRotation(), NextScale());
                default:
                    Mesh[] meshes = [BuiltinMeshes.Cube, BuiltinMeshes.Sphere, BuiltinMeshes.Quad];
                    return new MeshThing(place, meshes[_random.Next(meshes.Length)], material);
            }
        }
    }

    abstract class Thing(Renderer renderer, Material plain)
    {
        internal Renderer Renderer => renderer;
        internal Material Plain => plain;

        /// <summary>The thing as it lies in the world.</summary>
        internal abstract Mesh Bake();

        /// <summary>What is flat is very thin here.</summary>
        protected static Matrix4x4 PoseOf(Transform transform)
        {
            Vector3 scale = transform.localScale;
            // A scale of 0 gives a matrix without an inverse, and Move needs the inverse for the
            // normals.
            if (scale.z == 0) scale.z = 1e-4f;
            var pose = Matrix4x4.TRS(transform.localPosition, transform.localRotation, scale);
            // The parent's pose goes on the left, so a point passes through the local pose first
            // and then through each one above, up to the root.
            return transform.parent is { } above ? PoseOf(above) * pose : pose;
        }

        /// <summary>
        /// Makes a copy of the mesh with each corner moved by the pose that poseOf gives for its
        /// index. A rigid thing returns the same pose for all corners, a skinned one the pose of
        /// the corner's bone.
        /// </summary>
        protected static Mesh Move(Mesh source, Func<int, Matrix4x4> poseOf)
        {
            var mesh = new Mesh { name = "plain", vertices = [.. source.vertices.Select((vertex, i) => poseOf(i).MultiplyPoint3x4(vertex))] };
            // The inverse transpose keeps normals upright on their surface under uneven scales.
            // With a scale of (2, 1, 1) the direction (1, 1, 0) becomes (0.5, 1, 0), and then gets
            // length 1 again.
            mesh.SetNormals([.. source.normals.Select((normal, i) => poseOf(i).inverse.transpose.MultiplyVector(normal).normalized)]);
            mesh.SetUVs(0, source.uv);
            int[] indices = source.GetIndices(0);
            // A mirrored pose turns front faces into back faces. Reversing the whole list turns
            // each triangle round, as 0, 1, 2 becomes 2, 1, 0. Asking the first corner is enough:
            // the second bone of a skinned thing adds just a rotation and shifts, which never
            // change the sign.
            if (poseOf(0).determinant < 0) Array.Reverse(indices);
            mesh.SetIndices(indices, MeshTopology.Triangles, 0);
            return mesh;
        }

        public override string ToString()
        {
            var pose = renderer.transform;
            return $"{GetType().Name} on layer {renderer.gameObject.layer}, {plain.shader!.name}, scales {pose.parent?.localScale} and {pose.localScale}";
        }
    }

    sealed class MeshThing : Thing
    {
        readonly Mesh _mesh;

        internal MeshThing(GameObject place, Mesh mesh, Material material) : base(place.AddComponent<MeshRenderer>(), material)
        {
            _mesh = place.AddComponent<MeshFilter>().sharedMesh = mesh;
            Renderer.sharedMaterial = material;
        }

        internal override Mesh Bake() => Move(_mesh, _ => PoseOf(Renderer.transform));
    }

    /// <summary>A cube whose upper half is bent. Its renderer lies on an object elsewhere, whose pose changes nothing.</summary>
    sealed class SkinnedThing : Thing
    {
        readonly Mesh _mesh = new() { name = "skinned" };
        readonly Transform[] _bones;

        internal SkinnedThing(GameObject root, GameObject owner, Material material, Quaternion rotation, Vector3 scale)
            : base(owner.AddComponent<SkinnedMeshRenderer>(), material)
        {
            // The layer of the renderer's object decides which lights count, and DrawApart reads
            // it there too, so it is taken over from the root.
            owner.layer = root.layer;
            (owner.transform.position, owner.transform.rotation, owner.transform.localScale) = (new Vector3(0, 0, -50), rotation, scale);
            var bent = new GameObject("bent").transform;
            bent.SetParent(root.transform, false);
            (bent.localPosition, bent.localRotation) = (new Vector3(0, 0.5f, 0), Quaternion.Euler(0, 0, 20));
            var cube = BuiltinMeshes.Cube;
            _mesh.vertices = cube.vertices;
            _mesh.SetNormals(cube.normals);
            _mesh.SetUVs(0, cube.uv);
            _mesh.SetIndices(cube.GetIndices(0), MeshTopology.Triangles, 0);
            // Each corner hangs on one bone with its full weight: above the middle on the bent
            // one, otherwise on the root. Bake repeats this test of y, so the two have to change
            // together.
            _mesh.boneWeights = [.. cube.vertices.Select(vertex => new BoneWeight { weight0 = 1, boneIndex0 = vertex.y > 0 ? 1 : 0 })];
            // The second matrix undoes the place of the bent bone, so that the cube turns about
            // (0, 0.5, 0): that point becomes (0, 0, 0) for the bone and comes back to where it
            // was.
            _mesh.bindposes = [Matrix4x4.identity, Matrix4x4.Translate(new Vector3(0, -0.5f, 0))];
            _bones = [root.transform, bent];
            var renderer = (SkinnedMeshRenderer)Renderer;
            (renderer.sharedMesh, renderer.bones, renderer.sharedMaterial) = (_mesh, _bones, material);
        }

        internal override Mesh Bake()
        {
            // The first bind pose is the identity and is therefore left out.
            Matrix4x4[] poses = [PoseOf(_bones[0]), PoseOf(_bones[1]) * _mesh.bindposes[1]];
            var vertices = _mesh.vertices;
            return Move(_mesh, i => poses[vertices[i].y > 0 ? 1 : 0]);
        }

        public override string ToString() => $"{base.ToString()}, bones in {_bones[0].parent!.localScale} and {_bones[0].localScale}";
    }

    /// <summary>Four colours, so that one sees how it is flipped. Some materials show its front only.</summary>
    sealed class SpriteThing : Thing
    {
        static Texture2D? s_picture;

        internal SpriteThing(GameObject place, System.Random random)
            : base(place.AddComponent<SpriteRenderer>(), random.Next(2) == 0 ? new Material(DefaultMaterials.Sprite) : PixelScene.Unlit(Color.white))
        {
            // The right side of the next assignment is evaluated first, so the renderer's copy of
            // the material is made before Plain gets the texture. The renderer takes its picture
            // from the sprite, while the baked mesh has nothing but its material.
            var renderer = (SpriteRenderer)Renderer;
            (renderer.sharedMaterial, Plain.mainTexture) = (new Material(Plain), Picture);
            // Two pixels at two pixels per unit make a sprite of one unit, the size of the quad in
            // Bake. The pivot lies anywhere within it.
            renderer.sprite = Sprite.Create(Picture, new Rect(0, 0, 2, 2), new Vector2(random.NextSingle(), random.NextSingle()), 2);
            (renderer.flipX, renderer.flipY) = (random.Next(2) == 0, random.Next(2) == 0);
        }

        static Texture2D Picture
        {
            get
            {
                if (s_picture != null) return s_picture;
                s_picture = new Texture2D(2, 2, TextureFormat.RGBA32, false) { filterMode = FilterMode.Point, wrapMode = TextureWrapMode.Clamp };
                s_picture.SetPixels32([new(255, 0, 0, 255), new(0, 255, 0, 255), new(255, 255, 0, 255), new(255, 255, 255, 255)]);
                return s_picture;
            }
        }

        internal override Mesh Bake()
        {
            var renderer = (SpriteRenderer)Renderer;
            Vector2 pivot = renderer.sprite!.pivot;
            // The flip stands left of the shift by the pivot and so is applied after it, which
            // mirrors the sprite about its pivot and not its middle. A pivot of (0, 0) shifts the
            // quad by half a unit each way, which brings its lower left corner to the origin.
            var flip = Matrix4x4.Scale(new Vector3(renderer.flipX ? -1 : 1, renderer.flipY ? -1 : 1, 1));
            // The quad has its middle at 0, and the same size.
            var pose = PoseOf(renderer.transform) * flip * Matrix4x4.Translate(new Vector3(0.5f - pivot.x, 0.5f - pivot.y, 0));
            return Move(BuiltinMeshes.Quad, _ => pose);
        }
    }
}
