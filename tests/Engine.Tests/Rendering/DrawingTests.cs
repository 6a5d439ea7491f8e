/*
 * Checks what a picture contains, in which order things are drawn and how many draw calls, shader
 * programs and allocations that takes. Nearly all tests follow one path: put renderers on a Stage,
 * render through a camera, then compare the names, shaders or counters that Stage.Device has
 * recorded. The record grows with each picture until ForgetDraws, so several tests compare two or
 * three pictures in one list. Render settings, lightmaps and global keywords are static, and tests
 * that change them set them back or load another scene.
 */
using System;
using System.Linq;

namespace Engine.Tests;

public sealed class DrawingTests : IDisposable
{
    readonly Stage _stage = new();

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void Replacement_shader_draws_only_what_has_its_tag()
    {
        // Two shaders differ only in the tag's value, and the third material carries an override
        // on top of a matching shader.
        Material yes = new(Stage.MakeShader("@tag CastShadow Yes")), no = new(Stage.MakeShader("@tag CastShadow No")), overridden = new(yes);
        overridden.SetOverrideTag("CastShadow", "No");
        _stage.AddCube("yes", new Vector3(-2, 0, 9), yes);
        _stage.AddCube("no", new Vector3(0, 0, 9), no);
        _stage.AddCube("overridden", new Vector3(2, 0, 9), overridden);
        var (camera, caster) = (_stage.AddCamera(), Stage.MakeShader("@tag CastShadow Yes"));

        camera.RenderWithShader(caster, "CastShadow");
        Assert.Equal(["yes"], Stage.Drawn);
        // The replacement does the drawing; the cube's own shader only decides whether it takes
        // part.
        Assert.Equal(caster, Stage.Device.Draws[0].Shader);

        Stage.Device.ForgetDraws();
        // Changing the override brings the cube back, so the tag has to be looked up again for
        // this picture and not remembered from the last one.
        overridden.SetOverrideTag("CastShadow", "");
        camera.RenderWithShader(caster, "CastShadow");
        Assert.Equal(["overridden", "yes"], Stage.Drawn.Order());
    }

    [Fact]
    public void Solid_comes_before_the_sky_and_blended_after_it_whatever_the_sorting_order_says()
    {
        // The sky's queue is the lowest of the three, yet it is expected after the solids: its
        // place comes from being the skybox, not from its queue.
        Material solid = new(Stage.MakeShader("@queue 2000")), glass = new(Stage.MakeShader("@queue 3000")), sky = new(Stage.MakeShader("@queue 1000"));
        _stage.AddCube("near glass", new Vector3(0, 0, 3), glass);
        _stage.AddCube("far glass", new Vector3(0, 0, 8), glass);
        _stage.AddCube("upper solid", new Vector3(0, 0, 20), solid).sortingOrder = 5;
        _stage.AddCube("far solid", new Vector3(0, 0, 40), solid);
        _stage.AddCube("near solid", new Vector3(0, 0, 5), solid);
        var camera = _stage.AddCamera();
        camera.clearFlags = CameraClearFlags.Skybox;
        RenderSettings.skybox = sky;
        camera.Render();
        RenderSettings.skybox = null;
        // Within the solids the sorting order wins over distance, which puts the upper one at
        // depth 20 behind the one at 40. Equal sorting orders go near to far for solids, and far
        // to near for glass, so that blending lays near over far.
        Assert.Equal(["near solid", "far solid", "upper solid", "sky", "far glass", "near glass"],
            Stage.Device.Draws.Select(draw => draw.Renderer is null ? "sky" : draw.Renderer.name));
    }

    [Fact]
    public void Blended_things_in_one_place_never_change_places()
    {
        Material glass = new(Stage.MakeShader("@queue 3000")), smoke = new(Stage.MakeShader("@queue 3000"));
        // The far cube shares its material with "above", so glass is met before smoke in the first
        // picture and after it in the second. An order built on when a material is first met would
        // swap the two cubes at depth 5 once this one is disabled.
        var first = _stage.AddCube("other", new Vector3(0, 0, 50), glass);
        _stage.AddCube("below", new Vector3(0, 0, 5), smoke);
        _stage.AddCube("above", new Vector3(0, 0, 5), glass);
        var camera = _stage.AddCamera();
        camera.Render();
        first.enabled = false;
        camera.Render();
        Assert.Equal(["other", "below", "above", "below", "above"], Stage.Drawn);
    }

    [Fact]
    public void One_program_for_each_keyword_set_in_use()
    {
        Shader.EnableKeyword("TEST_K");
        var material = new Material(Stage.MakeShader(pass: "@keywords TEST_K"));
        // The shader does not declare TEST_L, so it must neither show in the draw's keywords nor
        // cost a program of its own.
        material.EnableKeyword("TEST_L");
        _stage.AddCube("cube", new Vector3(0, 0, 5), material);
        var camera = _stage.AddCamera();
        int before = Stage.Device.ProgramCount;
        camera.Render();
        Shader.DisableKeyword("TEST_K");
        camera.Render();
        camera.Render();
        Assert.Equal(["TEST_K", "", ""], Stage.Device.Draws.Select(draw => draw.Keywords));
        // Three pictures use two keyword sets, with and without TEST_K; the third picture reuses
        // the second one's program.
        Assert.Equal(before + 2, Stage.Device.ProgramCount);
    }

    [Fact]
    public void What_was_warmed_up_is_not_compiled_when_it_is_drawn()
    {
        var material = new Material(Stage.MakeShader(pass: "@keywords TEST_K"));
        material.EnableKeyword("TEST_K");
        _stage.AddCube("cube", new Vector3(0, 0, 5), material);
        var variants = new ShaderVariantCollection();
        Assert.True(variants.Add(material.shader, "TEST_K"));
        variants.WarmUp();
        // Counted after the warm-up, so a program compiled only at the draw would show as a
        // difference.
        int before = Stage.Device.ProgramCount;
        _stage.AddCamera().Render();
        Assert.Equal("TEST_K", Assert.Single(Stage.Device.Draws).Keywords);
        Assert.Equal(before, Stage.Device.ProgramCount);
    }

    [Fact]
    public void Equal_things_share_a_draw_call()
    {
        Material a = new(Stage.MakeShader()), b = new(Stage.MakeShader());
        // Neighbours in depth alternate between the materials, from 64 to 93.9. Drawn strictly by
        // distance, they would change material 299 times; the limit of 4 holds only if near-equal
        // depths give way to grouping by material.
        for (int i = 0; i < 300; i++) _stage.AddCube("cube", new Vector3(0, 0, 64 + i * 0.1f), i % 2 == 0 ? a : b);
        var camera = _stage.AddCamera();
        camera.Render();
        Assert.Equal(300, Stage.Device.Draws.Count);
        Assert.True(Stage.Device.DrawCalls <= 4, $"{Stage.Device.DrawCalls} draw calls");
    }

    [Fact]
    public void Hidden_layers_disabled_renderers_and_what_is_out_of_sight_are_left_out()
    {
        _stage.AddCube("seen", new Vector3(0, 0, 5));
        _stage.AddCube("behind", new Vector3(0, 0, -5));
        _stage.AddCube("off", new Vector3(0, 0, 5)).enabled = false;
        _stage.AddCube("hidden", new Vector3(0, 0, 5)).gameObject.layer = 3;
        // Scaled by 60 around x = 30, the cube reaches from 0 to 60. Its centre is far to the
        // side, but its edge is in front of the camera, so culling has to go by bounds.
        _stage.AddCube("beside, but large", new Vector3(30, 0, 5)).transform.localScale = new Vector3(60, 1, 1);
        var camera = _stage.AddCamera();
        camera.cullingMask = ~(1 << 3);
        camera.Render();
        Assert.Equal(["beside, but large", "seen"], Stage.Drawn.Order());
    }

    [Fact]
    public void Lightmap_index_beyond_the_list_draws_without_one()
    {
        var cube = _stage.AddCube("cube", new Vector3(0, 0, 5));
        cube.lightmapIndex = 1;
        var camera = _stage.AddCamera();
        int before = Stage.Device.ProgramCount;
        // Index 1 exists in this list of two but not in the list of one that follows, so the same
        // cube is drawn once with a lightmap and once beyond the end.
        LightmapSettings.lightmaps = [new LightmapData { color = Texture2D.white }, new LightmapData { color = Texture2D.black }];
        camera.Render();
        LightmapSettings.lightmaps = [new LightmapData()];
        camera.Render();
        LightmapSettings.lightmaps = [];
        Assert.Equal(2, Stage.Device.Draws.Count);
        // One program with a lightmap and one without are enough; an index out of range must not
        // lead to a third.
        Assert.True(Stage.Device.ProgramCount - before <= 2);
    }

    [Fact]
    public void Every_scenes_lighting_is_its_own()
    {
        (RenderSettings.fog, RenderSettings.fogDensity, LightmapSettings.lightmaps) = (true, 5, [new LightmapData()]);
        SceneManager.LoadScene("Off");
        // The new scene's settings are in place once the host has made a step after the request.
        TestHost.Get().Step(0.01);
        Assert.Equal((false, 0.01f, 0), (RenderSettings.fog, RenderSettings.fogDensity, LightmapSettings.lightmaps.Length));
    }

    [Fact]
    public void Neighbours_in_a_combined_mesh_are_drawn_at_once_where_they_lie()
    {
        var mesh = new Mesh();
        // Three triangles in one mesh, at depths 5, 6 and -5; the last lies behind the camera.
        mesh.SetVertices([new(0, 0, 5), new(0, 1, 5), new(1, 1, 5), new(0, 0, 6), new(0, 1, 6), new(1, 1, 6), new(0, 0, -5), new(0, 1, -5), new(1, 1, -5)]);
        mesh.SetIndexBufferParams(9, IndexFormat.UInt16);
        mesh.SetIndexBufferData<ushort>([0, 1, 2, 3, 4, 5, 6, 7, 8], 0, 0, 9);
        mesh.subMeshCount = 3;
        for (int i = 0; i < 3; i++) mesh.SetSubMesh(i, new SubMeshDescriptor(i * 3, 3) { firstVertex = i * 3, vertexCount = 3 });
        var material = new Material(Stage.MakeShader());
        for (int i = 0; i < 3; i++)
        {
            // The renderers stand at x = 50, out of sight. That two are drawn anyway shows that a
            // combined mesh is taken where its vertices lie, without the transform.
            var part = _stage.AddCube($"part {i}", new Vector3(50, 0, 0), material);
            part.GetComponent<MeshFilter>()!.sharedMesh = mesh;
            part.firstStaticSubMesh = i;
            Assert.True(part.isPartOfStaticBatch);
        }
        _stage.AddCamera().Render();
        Assert.Equal(["part 0", "part 1"], Stage.Drawn);
        // Parts 0 and 1 use indices 0 to 2 and 3 to 5, which touch, so one call covers both.
        Assert.Equal(1, Stage.Device.DrawCalls);
    }

    [Fact]
    public void Strips_of_one_material_are_not_joined_by_a_line()
    {
        var mesh = new Mesh { vertices = [Vector3.zero, Vector3.up, Vector3.one, Vector3.right], subMeshCount = 2 };
        mesh.SetIndices([0, 1], MeshTopology.LineStrip, 0);
        mesh.SetIndices([2, 3], MeshTopology.LineStrip, 1);
        var material = new Material(Stage.MakeShader());
        _stage.AddCube("strips", new Vector3(0, 0, 5), material, material).GetComponent<MeshFilter>()!.sharedMesh = mesh;
        _stage.AddCamera().Render();
        // One call with two ranges: merged into a single range 0 1 2 3, the strips would gain a
        // line from vertex 1 to vertex 2.
        Assert.Equal((1, 2), (Stage.Device.DrawCalls, Stage.Device.RangeCount));
    }

    [Fact]
    public void A_raised_arm_is_seen_while_the_body_is_not()
    {
        var mesh = new Mesh { vertices = [.. BuiltinMeshes.Cube.vertices, .. BuiltinMeshes.Cube.vertices] };
        mesh.SetIndices([0, 1, 2, 24, 25, 26], MeshTopology.Triangles, 0);
        mesh.bindposes = [Matrix4x4.identity, Matrix4x4.identity];
        // The first 24 vertices follow bone 0 and the other 24 bone 1, so each bone moves a whole
        // cube. The lights below serve only as objects with a transform.
        mesh.boneWeights = [.. Enumerable.Range(0, 48).Select(i => new BoneWeight { weight0 = 1, boneIndex0 = i / 24 })];
        Transform body = _stage.Add<Light>("body").transform, arm = _stage.Add<Light>("arm").transform;
        var model = _stage.Add<SkinnedMeshRenderer>("model");
        (model.sharedMesh, model.bones, model.sharedMaterial) = (mesh, [body, arm], new Material(Stage.MakeShader()));
        var camera = _stage.AddCamera();
        body.position = arm.position = new Vector3(0, -50, 5);
        camera.Render();
        Assert.Empty(Stage.Drawn);
        arm.position = new Vector3(0, 0, 5);
        camera.Render();
        Assert.Equal(["model"], Stage.Drawn);
        // The body spans y from -50.5 to -49.5 and the arm from -0.5 to 0.5. Together that is
        // -50.5 to 0.5, centre -25 and height 51, so the bounds follow the bones and not the
        // renderer's own transform.
        Assert.Equal(new Bounds(new Vector3(0, -25, 5), new Vector3(1, 51, 1)), model.bounds);
    }

    [Fact]
    public void Trails_are_as_wide_as_they_should_everywhere_in_a_parallel_view()
    {
        var trail = _stage.Add<TrailRenderer>("trail");
        trail.sharedMaterial = new Material(Stage.MakeShader());
        // A flat z scale must not thin the trail.
        trail.transform.localScale = new Vector3(1, 1, 0);
        for (int i = 0; i < 3; i++)
        {
            // Runs straight up beside the view's centre, so its width should lie wholly along x.
            // Turned towards the camera's position instead of its direction, the lowest point
            // would show only 5 / √41, about 0.78, along x.
            trail.transform.position = new Vector3(4, i, 5);
            trail.Follow();
        }
        var camera = _stage.AddCamera();
        camera.orthographic = true;
        camera.Render();
        Assert.Equal(["trail"], Stage.Drawn);
        var writer = Picture.Take().Writer;
        trail.WriteGeometry(camera, writer);
        // Vertices come in pairs, one for each edge, so three points give six.
        for (int i = 0; i < 6; i += 2) Assert.Equal(1, MathF.Abs(writer.Vertices[i].position.x - writer.Vertices[i + 1].position.x), 0.001f);
    }

    [Fact]
    public void Meshes_drawn_by_hand_last_one_frame_and_cast_no_shadow()
    {
        var camera = _stage.AddCamera();
        var other = _stage.AddCamera(1);
        var caster = Stage.MakeShader("@tag CastShadow Yes");
        Graphics.DrawMesh(BuiltinMeshes.Cube, Matrix4x4.Translate(new Vector3(0, 0, 5)), new Material(caster), 0, camera);
        camera.RenderWithShader(caster, "CastShadow");
        // The shader carries the matching tag, so it is not the tag that keeps the mesh out of
        // this picture.
        Assert.Empty(Stage.Device.Draws);
        CameraRendering.RenderAll();
        CameraRendering.RenderAll();
        // A single draw over two rounds and two cameras proves both limits: the other camera did
        // not get the mesh, and the second round no longer had it.
        Assert.Equal(camera, Assert.Single(Stage.Device.Draws).Camera);
        Assert.True(other);
    }

    [Fact]
    public void Steady_pictures_allocate_nothing()
    {
        var material = new Material(Stage.MakeShader("@property _Color color"));
        for (int i = 0; i < 50; i++) _stage.AddCube("cube", new Vector3(0, 0, 5 + i), material);
        _stage.Add<SpriteRenderer>().sprite = Sprite.Create(Texture2D.white, new Rect(0, 0, 1, 1), default);
        _stage.Add<Light>();
        _stage.AddCamera();
        // The first pictures may still compile programs and grow buffers; only the ten after them
        // are measured.
        for (int i = 0; i < 3; i++) Draw();
        long before = GC.GetAllocatedBytesForCurrentThread();
        for (int i = 0; i < 10; i++) Draw();
        Assert.Equal(before, GC.GetAllocatedBytesForCurrentThread());

        static void Draw()
        {
            // Emptied for each picture, or the growing record would itself allocate.
            Stage.Device.ForgetDraws();
            CameraRendering.RenderAll();
        }
    }
}
