/*
 * Checks what becomes of pictures, fonts, models, scenes and data files on their way to engine
 * objects. Most tests write sources into a content folder, have BuildAndOpen pack them into a
 * bundle and then load from it; the checks on damaged pictures and fonts hand bytes straight to
 * PackedImage and FontOutline. xUnit makes a new instance for each test, so each gets its own
 * folder, while the host comes from TestHost. The tests on static things also load a scene and
 * must step the host once before they look for its objects.
 */
using System;
using System.Buffers.Binary;
using System.IO;
using System.IO.Compression;
using System.Linq;

namespace Engine.Tests;

public sealed class AssetKindTests : IDisposable
{
    /// <summary>
    /// The clear colour keeps its blue under an alpha of 0, so a comparison also notices when the
    /// colour of an unseen pixel gets lost.
    /// </summary>
    static readonly Color32 s_red = new(255, 0, 0, 255), s_green = new(0, 255, 0, 255), s_clear = new(0, 0, 255, 0);

    readonly ContentFolder _content = new();

    public AssetKindTests() => TestHost.Get();

    public void Dispose()
    {
        // Closes the bundles before the folder goes, including those that a test left open when it
        // failed half-way.
        AssetBundle.UnloadAll(true);
        _content.Dispose();
    }

    [Fact]
    public void Picture_starts_at_its_bottom_row_and_keeps_its_texture_when_a_sprite_goes()
    {
        // The pixels are given from the top row down: red and clear, then green twice. GetPixels32
        // starts at the bottom, so the green row must come first below.
        _content.WritePicture("Resources/P.tga", 2, s_red, s_clear, s_green, s_green);
        _content.Write("Resources/P.tga.import", """{"id": "p", "readable": true, "wrap": "clamp", "sprites": [{"name": "top", "rect": [0, 1, 2, 1]}, {}]}""");
        var bundle = _content.BuildAndOpen();

        var texture = bundle.LoadAsset<Texture2D>("Resources/P.tga")!;
        Assert.Equal([s_green, s_green, s_red, s_clear], texture.GetPixels32());
        // A picture of 2 by 2 has two levels: 2 by 2 and 1 by 1.
        Assert.Equal((2, TextureWrapMode.Clamp), (texture.mipmapCount, texture.wrapMode));

        var objects = bundle.LoadAssetWithSubAssets("Resources/P.tga");
        // The texture comes first, then the sprites in the order of the import file. The entry {}
        // has no name and takes that of the picture.
        Assert.Equal(["P", "top", "P"], objects.Select(part => part.name));
        var sprite = (Sprite)objects[1];
        Assert.Equal((texture, new Rect(0, 1, 2, 1)), (sprite.texture, sprite.rect));
        // Only the sprite is let go. Loading it again must work, and the texture it was cut from
        // must still be the same object.
        Resources.UnloadAsset(sprite);
        Assert.Equal("top", bundle.LoadAsset<Sprite>("Resources/P.tga")!.name);
        Assert.Same(texture, bundle.LoadAsset("Resources/P.tga"));
    }

    [Fact]
    public void Sizes_in_damaged_pictures_and_fonts_are_not_trusted()
    {
        byte[] picture = new PackedImage(2, 1, TextureFormat.RGBA32, new byte[8]).Write();
        Assert.Equal(2, PackedImage.Read(picture).Width);
        // The allocation count is taken around the refused read, so a reader that reserves memory
        // for the claimed size and fails only afterwards does not pass. The limit leaves room for
        // the exception itself.
        picture[2] = 127;
        long before = GC.GetAllocatedBytesForCurrentThread();
        Assert.Throws<InvalidDataException>(() => PackedImage.Read(picture));
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 1_000_000);

        byte[] font = File.ReadAllBytes("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf");
        Assert.Throws<InvalidDataException>(() => new FontOutline(font[..(font.Length / 2)]));
    }

    /// <summary>To draw a glyph of it would end the process: its place lies far outside of the file.</summary>
    [Fact]
    public void Fonts_whose_tables_do_not_fit_are_refused_and_no_others()
    {
        using var packed = new GZipStream(new MemoryStream(Convert.FromBase64String(
            "H4sIAAAAAAACA2NgZGBgYGMAg+TcxAIIiyEHiCXScyrToPwWIGbMSE1MgfJbgdgsAygA5e8GYpWM3JIKKP8+"
            + "ELPk5CfD5B8DMQ/IDAZmBkYwmw3MdwTyGBkwAfMLBvyAkYEYwMj4BcKo//8fhP8DAADwFEjvAAAA")),
            CompressionMode.Decompress);
        var font = new MemoryStream();
        packed.CopyTo(font);
        // The message must name the table; otherwise a refusal for some other fault would pass as
        // well.
        Assert.Contains("'maxp'", Assert.Throws<InvalidDataException>(() => new FontOutline(font.ToArray())).Message);
        // The counterpart: whole fonts must be accepted, so a check that is made too strict fails
        // here.
        foreach (string file in Directory.GetFiles("/usr/share/fonts/truetype/dejavu"))
            _ = new FontOutline(File.ReadAllBytes(file));

        byte[] changed = File.ReadAllBytes("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf");
        // An entry in the font's table directory is tag, checksum, offset and length, four bytes
        // each and big-endian. The table's offset therefore stands 8 bytes after the start of its
        // tag.
        int entry = changed.AsSpan().IndexOf("loca"u8), table = BinaryPrimitives.ReadInt32BigEndian(changed.AsSpan(entry + 8));
        // In the four-byte form of this table, byte 400 is the highest byte of entry 100. That
        // glyph then claims to start at 0x7F000000 or later, about two gigabytes into the file.
        changed[table + 400] = 0x7F;
        Assert.Contains("'loca'", Assert.Throws<InvalidDataException>(() => new FontOutline(changed)).Message);
    }

    [Fact]
    public void Model_is_a_template_with_meshes_and_turns_to_the_engines_space()
    {
        // A square from x 0 to 1 whose face looks towards positive z. The import negates x, so its
        // bounds must run from -1 to 0, with the centre at -0.5, while the normals keep their
        // direction.
        _content.Write("Resources/M.obj", """
            v 1 0 0
            v 0 0 0
            v 0 1 0
            v 1 1 0
            usemtl front
            f 1 4 3 2
            """);
        _content.Write("Resources/Scene.prefab", """
            {"objects": [{"id": 1, "name": "S", "components": [
              {"type": "Engine.MeshFilter, Engine", "f": {"sharedMesh": {"a": "Resources/M.obj", "p": "M"}}}]}]}
            """);
        var bundle = _content.BuildAndOpen();

        var template = bundle.LoadAsset<GameObject>("Resources/M.obj")!;
        var mesh = template.GetComponent<MeshFilter>()!.sharedMesh!;
        Assert.Same(mesh, bundle.LoadAsset<GameObject>("Resources/Scene.prefab")!.GetComponent<MeshFilter>()!.sharedMesh);
        Assert.Equal(new Bounds(new Vector3(-0.5f, 0.5f, 0), new Vector3(1, 1, 0)), mesh.bounds);
        // Asking for a component type gives the component on the template, and null when the
        // template has none of that type.
        Assert.Same(template.GetComponent<MeshFilter>(), bundle.LoadAsset<MeshFilter>("Resources/M.obj"));
        Assert.Null(bundle.LoadAsset<Camera>("Resources/M.obj"));
        // The four corners stay shared by the two triangles that the square is cut into, which
        // makes six indices.
        Assert.Equal((4, 6), (mesh.vertexCount, mesh.GetIndices(0).Length));
        Assert.All(mesh.normals, normal => Assert.Equal(new Vector3(0, 0, 1), normal));
        Assert.Single(template.GetComponent<MeshRenderer>()!.sharedMaterials);

        var copy = EngineObject.Instantiate(template);
        bundle.Unload(true);
        // The references are still held, but the engine's comparison counts a destroyed object as
        // null. The copy belongs to the caller and outlives the bundle, so it has to be destroyed
        // by hand.
        Assert.True(template == null && mesh == null && copy != null);
        EngineObject.DestroyImmediate(copy);
    }

    [Fact]
    public void Things_that_never_move_share_one_mesh_in_the_world()
    {
        _content.Write("Models/M.obj", "v 0 0 0\nv 0 1 0\nv -1 0 0\nf 1 2 3");
        const string Parts =
            """{"type": "Engine.MeshFilter, Engine", "f": {"sharedMesh": {"a": "Models/M.obj", "p": "M"}}}, {"type": "Engine.MeshRenderer, Engine"}""";
        _content.Write("Scenes/Static.engine", $$"""
            {"objects": [
              {"id": 1, "static": true, "name": "T1", "components": [
                {"type": "Engine.Transform, Engine", "f": {"localPosition": [10, 0, 0], "localScale": [2, 2, 2]} }, {{Parts}}]},
              {"id": 2, "parent": 1, "static": true, "name": "T2", "components": [
                {"type": "Engine.Transform, Engine", "f": {"localScale": [-1, 1, 1]} }, {{Parts}}]}
            ]}
            """);
        var bundle = _content.BuildAndOpen();
        SceneManager.LoadScene("Static");
        // The bundle is closed before the step, without destroying what was loaded from it; the
        // scene must still come up with its meshes.
        bundle.Unload(false);
        TestHost.Get().Step(0.01);

        var (first, second) = (GameObject.Find("/T1")!.GetComponent<MeshRenderer>()!, GameObject.Find("/T1/T2")!.GetComponent<MeshRenderer>()!);
        var mesh = first.GetComponent<MeshFilter>()!.sharedMesh!;
        Assert.Same(mesh, second.GetComponent<MeshFilter>()!.sharedMesh);
        Assert.True(first.isPartOfStaticBatch && second.isPartOfStaticBatch);
        // After the import the triangle spans 0 to 1 in x and y. T1 doubles it and moves it by 10,
        // giving x from 10 to 12; T2 mirrors that around x = 10, giving 8 to 10.
        Assert.Equal((new Bounds(new Vector3(11, 1, 0), new Vector3(2, 2, 0)), new Bounds(new Vector3(9, 1, 0), new Vector3(2, 2, 0))),
            (first.bounds, second.bounds));
        // Mirroring reverses the order of a triangle's corners. Unless the packer swaps them back
        // for T2, the face looks against its own normals, and the two vectors differ in sign.
        Assert.All(new[] { 0, 1 }, part => Assert.Equal(mesh.normals[mesh.GetIndices(part)[0]], FaceNormal(mesh, part)));
        // Going to another scene takes these objects away, so that later tests do not find them.
        SceneManager.LoadScene("Off");
        TestHost.Get().Step(0.01);
    }

    /// <summary>Beside the same things that move: what the packer has done must not be seen.</summary>
    [Fact]
    public void Things_that_never_move_have_the_front_and_the_light_of_those_that_do_also_when_they_are_flat_or_mirrored()
    {
        _content.Write("Models/M.obj", "v 0 0 0\nv 0 1 0\nv -1 0 0\nf 1 2 3");
        // Three of these are flat, with a z scale of 0. Of all four, the second and the last
        // mirror one axis, and the third mirrors two, which cancel out in the winding.
        string[] scales = ["[1, 1, 0]", "[-1, 1, 0]", "[-1, -1, 0]", "[1, -2, 1]"];
        // The names are made of the flag and the index, so "true 2" and "false 2" are the same
        // thing, once static and once free to move.
        string Things(string isStatic) => string.Join(',', scales.Select((scale, i) => $$"""
            {"name": "{{isStatic}} {{i}}", "static": {{isStatic}}, "components": [
              {"type": "Engine.Transform, Engine", "f": {"localRotation": [0, 1, 0, 0], "localScale": {{scale}}} },
              {"type": "Engine.MeshFilter, Engine", "f": {"sharedMesh": {"a": "Models/M.obj", "p": "M"} } }, {"type": "Engine.MeshRenderer, Engine"}]}
            """));
        _content.Write("Scenes/Static.engine", $$"""{"objects": [{{Things("true")}}, {{Things("false")}}]}""");
        var bundle = _content.BuildAndOpen();
        SceneManager.LoadScene("Static");
        bundle.Unload(false);
        TestHost.Get().Step(0.01);
        for (int i = 0; i < scales.Length; i++)
        {
            MeshRenderer joined = GameObject.Find($"/true {i}")!.GetComponent<MeshRenderer>()!;
            MeshRenderer free = GameObject.Find($"/false {i}")!.GetComponent<MeshRenderer>()!;
            (Mesh world, Mesh own) = (joined.GetComponent<MeshFilter>()!.sharedMesh!, free.GetComponent<MeshFilter>()!.sharedMesh!);
            free.GetPlace(out Matrix4x4 place, out _);
            // Normals go through the inverse transpose, because a scale that differs by axis would
            // tilt them otherwise. A z scale of 0 has no inverse, so this relies on GetPlace
            // giving a matrix that can be inverted for flat things too.
            Vector3 normal = Vector3.Normalize(place.inverse.transpose.MultiplyVector(own.normals[0]));
            // The joined mesh holds several things, so this one's triangles must be looked up by
            // its own submesh.
            int part = joined.firstStaticSubMesh;
            Assert.True(joined.isPartOfStaticBatch);
            // The first number compares the light, the second the visible side. Both are exactly 1
            // because the triangle faces straight along z; -1 would mean that it was turned over.
            Assert.Equal((1, 1), (Vector3.Dot(normal, world.normals[world.GetIndices(part)[0]]), Vector3.Dot(normal, FaceNormal(world, part))));
        }
        SceneManager.LoadScene("Off");
        TestHost.Get().Step(0.01);
    }

    /// <summary>
    /// Uses the first triangle of the submesh, and the result depends on the order of its corners:
    /// (0,0,0), (1,0,0), (0,1,0) gives (0,0,1), and swapping the last two gives (0,0,-1). The
    /// corners must not lie on one line, or there is no direction.
    /// </summary>
    static Vector3 FaceNormal(Mesh mesh, int part)
    {
        var corners = Array.ConvertAll(mesh.GetIndices(part), index => mesh.vertices[index]);
        return Vector3.Normalize(Vector3.Cross(corners[1] - corners[0], corners[2] - corners[0]));
    }

    [Fact]
    public void Every_kind_loads_as_its_type()
    {
        // Empty files must still yield an object of their kind. Both e.asset and g.mesh.asset end
        // in .asset, so the longer ending has to win for the mesh.
        var kinds = new (string File, string Content, Type Type)[]
        {
            ("a.mp4", "", typeof(VideoClip)), ("b.playable", "", typeof(PlayableAsset)),
            ("c.compute", "", typeof(ComputeShader)), ("d.shadergraph", "", typeof(Shader)),
            ("e.asset", $$"""{"type": "{{TypeNames.Of(typeof(Recipe))}}", "f": {"servings": 4} }""", typeof(Recipe)), ("f.lua", "return 1", typeof(TextAsset)),
            ("g.mesh.asset", """{"vertices": [[0, 0, 0], [0, 1, 0], [1, 0, 0]], "indices": [[0, 1, 2]]}""", typeof(Mesh)),
        };
        foreach (var (file, content, _) in kinds) _content.Write("Resources/" + file, content);
        var bundle = _content.BuildAndOpen();
        // IsType wants the exact type; a base class or a derived one fails.
        foreach (var (file, _, type) in kinds) Assert.IsType(type, bundle.LoadAsset("Resources/" + file));
        Assert.Equal(4, ((Recipe)bundle.LoadAsset("Resources/e.asset")!).servings);
    }

    sealed class Recipe : DataAsset
    {
        /// <summary>
        /// Filled by name from "f" in the data file, so renaming it means changing the text there
        /// too.
        /// </summary>
        public int servings;
    }
}
