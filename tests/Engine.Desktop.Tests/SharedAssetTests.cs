/*
 * Looks for pictures made from outdated copies of shared assets on the graphics card. The random
 * test builds a Stage, applies one Change after another through Do, and asks CountDifferences
 * after each. That method draws the scene, swaps fresh copies of the assets in, draws again and
 * compares the two pictures before it puts the assets back. A second test destroys a mesh in the
 * middle of drawing, by way of a renderer that is added behind it.
 */
using System;
using System.Collections.Generic;
using System.Linq;

namespace Engine.Tests;

/// <summary>
/// Meshes, textures and materials that several things share change, go and are exchanged at random. What is seen must be the same as with new copies of them
/// all, of which the card knows nothing yet.
/// </summary>
public sealed class SharedAssetTests
{
    /// <summary>
    /// Kind chooses the case in Stage.Do. Seed feeds the random numbers of that one change, so what
    /// it draws does not depend on how many numbers earlier changes used.
    /// </summary>
    readonly record struct Change(int Kind, int Seed);

    [Fact]
    public void Assets_are_seen_as_they_are_however_they_came_to_it() =>
        RandomSteps.Check(60, 25, static random => new Change(random.Next(Stage.Kinds), random.Next()), static changes =>
        {
            // A new Stage begins with the random seed 0, so each list of changes starts from the
            // same scene.
            using var stage = new Stage();
            foreach (Change change in changes)
            {
                stage.Do(change);
                // Comparing after each change ties a difference to the change that brought it. A
                // returned text reports a failure, null a success.
                if (stage.CountDifferences() is > 0 and var count) return $"{count} pixels are of old assets";
            }
            return null;
        });

    /// <summary>Draws nothing, and has its turn after the things that were added before it.</summary>
    sealed class Destroyer : DynamicRenderer
    {
        internal EngineObject? Victim;

        protected internal override void WriteGeometry(Camera camera, GeometryWriter writer) => EngineObject.DestroyImmediate(Victim);
    }

    [Fact]
    public void A_mesh_that_goes_while_a_picture_is_made_is_still_in_that_one()
    {
        using var scene = new PixelScene();
        // A copy, because the mesh is destroyed below and the builtin quad is shared with other
        // tests.
        Mesh mesh = EngineObject.Instantiate(BuiltinMeshes.Quad);
        scene.AddMesh(mesh, new Vector3(0, 0, 1), PixelScene.Unlit(Color.red));
        var destroyer = scene.Add("destroyer").AddComponent<Destroyer>();
        (destroyer.Victim, destroyer.bounds) = (mesh, new Bounds(Vector3.forward, Vector3.one));
        Assert.Equal((Color32)Color.red, scene.Draw());
        // The mesh is gone by now, so the second picture shows the background where the first was
        // still red.
        Assert.Equal((Color32)Color.blue, scene.Draw());
    }

    sealed class Stage : IDisposable
    {
        /// <summary>
        /// Has to match the cases in Do, which run from 0 to 14: the upper bound of random.Next is
        /// exclusive, so a case beyond it would not be drawn.
        /// </summary>
        internal const int Kinds = 15;
        const int MostDifferences = 4;   // rounding at edges

        readonly PixelScene _scene = new();
        readonly Mesh[] _meshes = new Mesh[3];
        readonly Texture2D[] _textures = new Texture2D[3];
        readonly Material[] _materials = new Material[3];
        readonly MeshRenderer[] _renderers = new MeshRenderer[5];
        /// <summary>
        /// The helpers below take their numbers from here. Do exchanges it, so the order of calls
        /// within a change decides what is made.
        /// </summary>
        System.Random _random = new(0);

        internal Stage()
        {
            // The order of the loops matters: materials choose among the finished textures, and
            // renderers among the finished meshes and materials.
            for (int i = 0; i < 3; i++) (_meshes[i], _textures[i]) = (MakeMesh(), MakeTexture());
            for (int i = 0; i < 3; i++) _materials[i] = MakeMaterial();
            // Depths are a whole unit apart, from 8 to 12, while the rectangles of one mesh reach
            // back by 0.2 at most, so no two renderers share a depth.
            for (int i = 0; i < 5; i++) _renderers[i] = _scene.AddMesh(Any(_meshes), new Vector3(i - 3, _random.Next(-3, 2), 8 + i), Any(_materials));
        }

        public void Dispose()
        {
            _scene.Dispose();
            // The assets go after the scene, when its renderers no longer need them.
            foreach (EngineObject asset in (EngineObject[])[.. _meshes, .. _textures, .. _materials]) EngineObject.DestroyImmediate(asset);
        }

        T Any<T>(T[] list) => list[_random.Next(list.Length)];

        Color32[] Colors(int count) => [.. Enumerable.Range(0, count).Select(_ => new Color32(Part(), Part(), Part(), 255))];

        /// <summary>
        /// Gives 0, 127 or 254. Two different values are at least 127 apart, far more than the
        /// tolerance of 8 in CountDifferences.
        /// </summary>
        byte Part() => (byte)(_random.Next(3) * 127);

        Mesh MakeMesh()
        {
            var mesh = new Mesh { name = "shared" };
            Fill(mesh);
            return mesh;
        }

        /// <summary>One to three rectangles.</summary>
        void Fill(Mesh mesh)
        {
            int count = _random.Next(1, 4);
            var (vertices, indices) = (new List<Vector3>(), new List<int>());
            for (int i = 0; i < count; i++)
            {
                float x = _random.Next(-2, 3), y = _random.Next(-2, 3), width = _random.Next(1, 4), height = _random.Next(1, 4);
                // Two triangles over four corners: the second rectangle has the indices 4, 5, 6
                // and 4, 6, 7.
                indices.AddRange([i * 4, i * 4 + 1, i * 4 + 2, i * 4, i * 4 + 2, i * 4 + 3]);
                // Each rectangle lies 0.1 behind the one before it, so overlapping ones have a
                // definite order.
                vertices.AddRange([new(x, y, i * 0.1f), new(x, y + height, i * 0.1f), new(x + width, y + height, i * 0.1f), new(x + width, y, i * 0.1f)]);
            }
            // The new count of corners may be smaller, say 4 after 12, and indices or colours from
            // before would no longer fit.
            mesh.Clear();
            mesh.vertices = [.. vertices];
            mesh.uv = [.. vertices.Select(static vertex => new Vector2(vertex.x / 3, vertex.y / 3))];
            mesh.subMeshCount = 1;
            mesh.SetIndices([.. indices], MeshTopology.Triangles, 0);
        }

        Texture2D MakeTexture()
        {
            // Sides are 1 to 8 pixels long, and about half of the textures have smaller levels.
            // Point filtering keeps texels from mixing.
            var texture = new Texture2D(_random.Next(1, 9), _random.Next(1, 9), TextureFormat.RGBA32, _random.Next(2) == 0) { filterMode = FilterMode.Point };
            texture.SetPixels32(Colors(texture.width * texture.height));
            texture.Apply();
            return texture;
        }

        Material MakeMaterial()
        {
            Material material = PixelScene.Unlit(Colors(1)[0]);
            // About one material in three stays without a texture.
            if (_random.Next(3) > 0) material.mainTexture = Any(_textures);
            return material;
        }

        internal void Do(Change change)
        {
            _random = new System.Random(change.Seed);
            // Renderer and index are drawn for each kind, even where a case uses just one of them.
            MeshRenderer renderer = Any(_renderers);
            int at = _random.Next(3);
            var (mesh, texture, material) = (_meshes[at], _textures[at], _materials[at]);
            switch (change.Kind)
            {
                case 0: Fill(mesh); break;
                case 1: mesh.SetColors(Colors(mesh.vertexCount).AsSpan()); break;
                case 2: mesh.SetNormals(new Vector3[mesh.vertexCount]); break;
                case 3: mesh.vertices = Array.ConvertAll(mesh.vertices, static vertex => vertex + new Vector3(0.5f, 0, 0)); break;
                case 4: mesh.FreeMemory(); break;
                // One time in three the streams are taken away. The mesh given otherwise may have
                // another count of corners than the renderer's own.
                case 5: renderer.additionalVertexStreams = _random.Next(3) == 0 ? null : mesh; break;
                case 6: renderer.GetComponent<MeshFilter>()!.sharedMesh = mesh; break;
                case 7: renderer.sharedMaterial = material; break;
                case 8: material.mainTexture = Any(_textures); break;
                case 9: material.color = Colors(1)[0]; break;
                case 10:
                    int width = _random.Next(1, texture.width + 1), height = _random.Next(1, texture.height + 1);
                    // Writes a block that ends at the far corner: of an 8 x 4 texture, a block of
                    // 3 x 2 starts at (5, 2).
                    texture.SetPixels32(texture.width - width, texture.height - height, width, height, Colors(width * height));
                    texture.Apply();
                    break;
                case 11: texture.FreeMemory(); break;
                // The argument is evaluated first, so the new mesh exists before Replace destroys
                // the old one.
                case 12: Replace(_meshes, at, MakeMesh()); break;
                case 13: Replace(_textures, at, MakeTexture()); break;
                case 14: Replace(_materials, at, MakeMaterial()); break;
            }
        }

        static void Replace<T>(T[] list, int at, T made) where T : EngineObject
        {
            EngineObject.DestroyImmediate(list[at]);
            // Just the list learns of the new asset. Renderers and materials that used the old one
            // are not pointed to it.
            list[at] = made;
        }

        /// <summary>
        /// Sums the differences of three channels and leaves alpha out: (0, 0, 0) and (127, 0, 127)
        /// are 254 apart.
        /// </summary>
        static int Distance(Color32 a, Color32 b) => Math.Abs(a.r - b.r) + Math.Abs(a.g - b.g) + Math.Abs(a.b - b.b);

        /// <summary>Between the picture as it is, and one of new copies.</summary>
        internal int CountDifferences()
        {
            _scene.Camera.Render();
            // Read at once, because the second picture goes into the same target.
            Color32[] seen = PixelScene.Read(_scene.Target);
            var copies = new Dictionary<EngineObject, EngineObject>();
            T? Copy<T>(T? asset) where T : EngineObject
            {
                if (asset == null) return null;
                // One copy per asset, so what was shared stays shared among the copies, also where
                // a mesh serves as a renderer's mesh and as its additional streams.
                if (!copies.TryGetValue(asset, out EngineObject? copy)) copies[asset] = copy = EngineObject.Instantiate(asset);
                return (T)copy;
            }
            // Remembers the real assets, which come back after the second picture.
            var before = Array.ConvertAll(
                _renderers, static one => (one.GetComponent<MeshFilter>()!.sharedMesh, one.sharedMaterial, one.additionalVertexStreams));
            foreach (MeshRenderer renderer in _renderers)
            {
                var filter = renderer.GetComponent<MeshFilter>()!;
                (filter.sharedMesh, renderer.additionalVertexStreams) = (Copy(filter.sharedMesh), Copy(renderer.additionalVertexStreams));
                renderer.sharedMaterial = Copy(renderer.sharedMaterial);
            }
            // Copied materials still point to the old textures. ToArray is needed because Copy
            // adds those textures to the dictionary that is being walked.
            foreach (Material copy in copies.Values.OfType<Material>().ToArray()) copy.mainTexture = Copy(copy.mainTexture);
            _scene.Camera.Render();
            Color32[] expected = PixelScene.Read(_scene.Target);
            // The real assets must be back before the copies are destroyed, or the renderers would
            // be left with destroyed ones.
            for (int i = 0; i < _renderers.Length; i++)
                (_renderers[i].GetComponent<MeshFilter>()!.sharedMesh, _renderers[i].sharedMaterial, _renderers[i].additionalVertexStreams) = before[i];
            foreach (EngineObject copy in copies.Values) EngineObject.DestroyImmediate(copy);
            int count = seen.Zip(expected).Count(static pair => Distance(pair.First, pair.Second) > 8);
            // Up to four differing pixels count as none, so the caller can take anything above 0
            // as a failure.
            return count > MostDifferences ? count : 0;
        }
    }
}
