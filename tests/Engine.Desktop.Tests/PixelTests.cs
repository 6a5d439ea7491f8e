/*
 * Draws small scenes on real OpenGL and checks chosen pixels, from culling, blending and shadows
 * to lights, image steps and overlays. The test framework makes a new instance for each case, so
 * each gets its own PixelScene, and Dispose takes it down. A typical test adds meshes ahead of the
 * camera, draws, and expects red, green or the blue background in the middle or to one side.
 * Shader globals and Camera.onPreCull are static and so no part of the scene.
 */
using System;
using System.Linq;

namespace Engine.Tests;

public sealed class PixelTests : IDisposable
{
    static readonly Color32 s_red = new(255, 0, 0, 255), s_green = new(0, 255, 0, 255), s_blue = new(0, 0, 255, 255);

    readonly PixelScene _scene = new();

    public void Dispose() => _scene.Dispose();

    [Fact]
    public void Parts_of_a_texture_are_written_by_themselves() => TextureContract.PartsOfATextureAreWrittenByThemselves();

    [Fact]
    public void A_camera_moved_in_pre_cull_sees_the_cube_to_the_left()
    {
        _scene.AddMesh(BuiltinMeshes.Cube, new Vector3(0, 0, 3), PixelScene.Unlit(Color.red));
        Assert.Equal(s_red, _scene.Draw());
        Action<Camera> move = camera => camera.transform.position = new Vector3(1, 0, 0);
        Camera.onPreCull += move;
        Color32 middle = _scene.Draw(), left = _scene.Draw(PixelScene.Size / 4);
        // The event is static, so the handler has to be gone before an assertion can end the test.
        Camera.onPreCull -= move;
        Assert.Equal((s_blue, s_red), (middle, left));
    }

    [Theory]
    [InlineData(1, false, true)]
    [InlineData(-1, false, true)]
    [InlineData(1, true, false)]
    [InlineData(-1, true, false)]
    public void Clockwise_faces_are_seen_from_the_front_also_mirrored(float scale, bool fromBehind, bool seen)
    {
        var mesh = new Mesh();
        mesh.SetVertices([new(-1, 1, 0), new(-1, -1, 0), new(1, -1, 0), new(1, 1, 0)]);
        // Seen from the origin, 0, 3, 1 runs top left, top right, bottom left, which is clockwise.
        // A scale of -1 turns that round, and the front must still be the side towards the camera.
        mesh.SetIndices([0, 3, 1, 1, 3, 2], MeshTopology.Triangles, 0);
        _scene.AddMesh(mesh, new Vector3(0, 0, 2), PixelScene.Unlit(Color.red)).transform.localScale = new Vector3(scale, 1, 1);
        if (fromBehind) _scene.Camera.transform.SetPositionAndRotation(new Vector3(0, 0, 4), Quaternion.Euler(0, 180, 0));
        Assert.Equal(seen ? s_red : s_blue, _scene.Draw());
    }

    [Fact]
    public void The_cube_is_seen_through_the_glass_before_it()
    {
        // The queue has to count before the sorting order of 5. Were the glass drawn first, the
        // cube would paint over it, as the glass writes no depth, and the pixel would be pure red.
        _scene.AddMesh(BuiltinMeshes.Cube, new Vector3(0, 0, 3), PixelScene.Unlit(Color.red, 2000)).sortingOrder = 5;
        _scene.AddMesh(BuiltinMeshes.Quad, new Vector3(0, 0, 1), PixelScene.Unlit(new Color(0, 1, 0, 0.2f), 3000));
        // The glass has an alpha of 0.2: green is 0.2 * 255 = 51, and red keeps 0.8 * 255 = 204.
        Assert.Equal(new Color32(204, 51, 0, 255), _scene.Draw() with { a = 255 });
    }

    [Fact]
    public void Replacement_shaders_take_the_materials_tags_into_account()
    {
        var material = PixelScene.Unlit(Color.red);
        _scene.AddMesh(BuiltinMeshes.Cube, new Vector3(0, 0, 3), material);
        var caster = Shader.Find("Fernhollow/Plume/Internal-ShadowCaster-Projector")!;
        _scene.Camera.RenderWithShader(caster, "CastShadow");
        Assert.Equal(new Color32(0, 0, 0, 255), PixelScene.Read(_scene.Target)[PixelScene.Size * PixelScene.Size / 2 + PixelScene.Size / 2]);
        material.SetOverrideTag("CastShadow", "No");
        _scene.Camera.RenderWithShader(caster, "CastShadow");
        Assert.All(PixelScene.Read(_scene.Target), pixel => Assert.Equal(s_blue, pixel));
    }

    [Fact]
    public void Shadow_casters_are_drawn_right_before_the_camera()
    {
        _scene.AddMesh(BuiltinMeshes.Cube, new Vector3(0, 0, 0.1f), PixelScene.Unlit(Color.red)).transform.localScale = Vector3.one * 0.1f;
        (_scene.Camera.orthographic, _scene.Camera.orthographicSize) = (true, 0.1f);
        // The cube reaches from z 0.05 to 0.15 in the middle of the view, yet an ordinary draw
        // does not show it. The shadow caster below has to draw it nonetheless.
        Assert.Equal(s_blue, _scene.Draw());
        _scene.Camera.RenderWithShader(Shader.Find("Fernhollow/Plume/Internal-ShadowCaster-Projector")!, "CastShadow");
        Assert.Equal(new Color32(0, 0, 0, 255), PixelScene.Read(_scene.Target)[PixelScene.Size * PixelScene.Size / 2 + PixelScene.Size / 2]);
    }

    [Theory]
    [InlineData(0, 0)]
    [InlineData(10, 191)]
    public void What_fades_has_a_fading_shadow(int blend, byte shadow)
    {
        var material = new Material(Shader.Find("Fernhollow/Plume/Standard"));
        material.SetColor("_Color", new Color(1, 1, 1, 0.25f));
        material.SetFloat("_DstBlend", blend);
        _scene.AddMesh(BuiltinMeshes.Cube, new Vector3(0, 0, 3), material);
        _scene.Camera.RenderWithShader(Shader.Find("Fernhollow/Plume/Internal-ShadowCaster-Projector")!, "CastShadow");
        // With a blend of 10 the alpha of 0.25 counts and leaves 0.75 * 255 = 191.25, read as 191;
        // with 0 the alpha is passed over and the shadow is black.
        Assert.Equal(shadow, PixelScene.Read(_scene.Target)[PixelScene.Size * PixelScene.Size / 2 + PixelScene.Size / 2].r);
    }

    [Fact]
    public void Copies_keep_rows_and_colours()
    {
        var picture = new Texture2D(4, 4, TextureFormat.RGBA32, false) { filterMode = FilterMode.Point };
        // Row 0 is green and the other three are red, so a copy turned upside down would show.
        // Pixels 0 and 12 below are the starts of rows 0 and 3.
        picture.SetPixels32([.. Enumerable.Repeat(s_green, 4), .. Enumerable.Repeat(s_red, 12)]);
        RenderTexture plain = new(4, 4, 0), through = new(4, 4, 0), samples = new(4, 4, 0) { antiAliasing = 4 };
        Graphics.Blit(picture, plain);
        Graphics.Blit(plain, through, new Material(Shader.Find("Fernhollow/Postprocess/GaussianBlur")));
        Graphics.Blit(picture, samples);
        foreach (var copy in new[] { plain, samples }) Assert.Equal(picture.GetPixels32(), PixelScene.Read(copy));
        Assert.Equal(s_green, PixelScene.Read(through)[0]);
        Assert.Equal(s_red, PixelScene.Read(through)[12]);
    }

    [Fact]
    public void Skinned_vertices_follow_their_bones()
    {
        var mesh = new Mesh { vertices = BuiltinMeshes.Cube.vertices };
        mesh.SetIndices(BuiltinMeshes.Cube.GetIndices(0), MeshTopology.Triangles, 0);
        const int Last = SkinnedMeshRenderer.MostBones - 1;
        mesh.bindposes = [.. Enumerable.Repeat(Matrix4x4.identity, Last + 1)];
        mesh.boneWeights = [.. Enumerable.Repeat(new BoneWeight { weight0 = 1, boneIndex0 = Last }, mesh.vertexCount)];
        // The bones before the last stay null, and no vertex has weight on them. As the bind poses
        // are identity, the cube stands where its bone does, while the model stays at the origin.
        var (owner, bone) = (_scene.Add("model"), _scene.Add("bone"));
        var renderer = owner.AddComponent<SkinnedMeshRenderer>();
        (renderer.sharedMesh, renderer.bones, renderer.sharedMaterial) = (mesh, [.. new Transform[Last], bone.transform], PixelScene.Unlit(Color.red));
        bone.transform.position = new Vector3(0, 0, 3);
        Assert.Equal(s_red, _scene.Draw());
        bone.transform.position = new Vector3(2, 0, 3);
        Assert.Equal((s_blue, s_red), (_scene.Draw(), _scene.Draw(PixelScene.Size - 4)));
    }

    [Fact]
    public void Things_are_lit_from_where_their_lights_are()
    {
        _scene.AddMesh(BuiltinMeshes.Sphere, new Vector3(0, 0, 1), DefaultMaterials.Model);
        RenderSettings.ambientMode = AmbientMode.Flat;
        RenderSettings.ambientLight = Color.black;
        const int Left = PixelScene.Size / 4, Right = PixelScene.Size - Left;
        var sun = _scene.Add("sun").AddComponent<Light>();
        // Turned by 90 degrees, the sun shines along +x, so the left of the sphere is bright.
        sun.transform.rotation = Quaternion.Euler(0, 90, 0);
        Assert.True(_scene.Draw(Left).r > _scene.Draw(Right).r + 50);

        // Lamps 0 and 1 are made first but stand at x 90, far beyond their range of 5; lamps 2 to
        // 5 stand at x 2.
        for (int i = 0; i < 6; i++)
        {
            var lamp = _scene.Add("lamp").AddComponent<Light>();
            (lamp.type, lamp.range, lamp.color) = (LightType.Point, 5, Color.green);
            // Four are in reach; the others must not take their places.
            lamp.transform.position = new Vector3(i < 2 ? 90 : 2, 0, 0);
        }
        Color32 right = _scene.Draw(Right);
        Assert.True(right.g > 150 && right.r < 50, $"{right}");
    }

    [Fact]
    public void Textures_made_ready_in_the_middle_of_a_picture_leave_its_target()
    {
        var shader = new Shader(ShaderParser.Parse("""
            @shader Test/GlobalTexture
            @pass
            @vertex
            void main() { gl_Position = _ViewProjection * _ObjectToWorld * vec4(ObjectPosition(), 1); }
            @fragment
            uniform sampler2D _Joined;
            void main() { fragColor = texture(_Joined, vec2(0.5)); }
            """, "texture.shader", _ => null));
        _scene.AddMesh(BuiltinMeshes.Cube, new Vector3(0, 0, 3), new Material(shader));
        // Its four samples have to be resolved before a sampler2D can read them. Should that leave
        // another target bound, the cube would miss the picture and the middle would stay blue.
        var joined = new RenderTexture(8, 8, 0) { antiAliasing = 4 };
        Shader.SetGlobalTexture("_Joined", joined);
        RenderTexture.active = joined;
        Graphics.Clear(false, true, Color.green);
        RenderTexture.active = null;
        Assert.Equal(s_green, _scene.Draw());
    }

    /// <summary>To the right a wall is drawn first, below another one behind it. Told are the corners above, then those below.</summary>
    [Theory]
    [InlineData(CameraClearFlags.Nothing, "br gr")]
    [InlineData(CameraClearFlags.Depth, "br gg")]
    [InlineData(CameraClearFlags.SolidColor, "bb gg")]
    public void Image_steps_get_what_the_target_showed_unless_it_is_cleared(CameraClearFlags flags, string expected)
    {
        // Twenty units wide around x 10, the red wall fills the right half at z 3; the green one
        // fills the lower half at z 5.
        AddWall(new Vector3(10, 0, 3), Color.red, 5);
        AddWall(new Vector3(0, -10, 5), Color.green, 0);
        foreach (var target in new[] { _scene.Target, null })
        {
            (_scene.Camera.targetTexture, _scene.Camera.clearFlags, _scene.Camera.cullingMask) = (target, CameraClearFlags.SolidColor, 1 << 5);
            // This first picture is blue to the left and red to the right, with the red wall's
            // depth still in the target.
            _scene.Camera.Render();
            var steps = _scene.Camera.gameObject.AddComponent<PassOn>();
            (_scene.Camera.clearFlags, _scene.Camera.cullingMask) = (flags, 1);
            // With Nothing, the old depth keeps red before green at the lower right: br gr. With
            // Depth, green wins there: br gg. With SolidColor, red is gone altogether: bb gg.
            _scene.Camera.Render();
            EngineObject.DestroyImmediate(steps);
            int right = _scene.Camera.pixelWidth - 1, top = _scene.Camera.pixelHeight - 1;
            Assert.Equal(expected, $"{Look(0, top)}{Look(right, top)} {Look(0, 0)}{Look(right, 0)}");

            char Look(int x, int y)
            {
                var pixel = new Color32[1];
                Graphics.Device.ReadPixels(target is null ? 0 : target.RequireTarget(), new RectInt(x, y, 1, 1), pixel);
                return pixel[0].r > 0 ? 'r' : pixel[0].g > 0 ? 'g' : 'b';
            }
        }

    }

    void AddWall(Vector3 place, Color color, int layer)
    {
        var wall = _scene.AddMesh(BuiltinMeshes.Quad, place, PixelScene.Unlit(color)).gameObject;
        (wall.layer, wall.transform.localScale) = (layer, Vector3.one * 20);
    }

    [Fact]
    public void What_is_added_after_image_steps_is_not_hidden_by_an_older_picture()
    {
        AddWall(new Vector3(0, 0, 1), Color.red, 5);
        AddWall(new Vector3(0, 0, 9), Color.green, 0);
        _scene.Camera.cullingMask = 1 << 5;
        Assert.Equal(s_red, _scene.Draw());
        var steps = _scene.Camera.gameObject.AddComponent<PassOn>();
        _scene.Camera.cullingMask = 0;
        Assert.Equal(s_blue, _scene.Draw());
        EngineObject.DestroyImmediate(steps);
        (_scene.Camera.cullingMask, _scene.Camera.clearFlags) = (1, CameraClearFlags.Nothing);
        // Nothing is cleared here, so depth left over from the red wall at z 1 would hide the
        // green one at z 9.
        Assert.Equal(s_green, _scene.Draw());
    }

    [Fact]
    public void Overlays_lie_over_what_touches_the_eye()
    {
        _scene.Camera.targetTexture = null;
        // Puts the cube's front face, half a unit before its centre, 0.001 behind the near plane,
        // so hardly any depth is left in front of it.
        _scene.AddMesh(BuiltinMeshes.Cube, new Vector3(0, 0, _scene.Camera.nearClipPlane + 0.501f), PixelScene.Unlit(Color.red));
        var image = _scene.Add("image").AddComponent<Image>();
        image.rectTransform.SetParent(_scene.Add("canvas").AddComponent<Canvas>().transform, false);
        (image.rectTransform.sizeDelta, image.material) = (new Vector2(4000, 4000), PixelScene.Unlit(Color.green));
        UiLayout.Update();
        CameraRendering.RenderAll();
        var pixel = new Color32[1];
        Graphics.Device.ReadPixels(0, new RectInt(160, 100, 1, 1), pixel);
        Assert.Equal(s_green, pixel[0] with { a = 255 });
    }

    /// <summary>
    /// Copies the picture unchanged; being on the camera is enough to send its picture through an
    /// image step.
    /// </summary>
    sealed class PassOn : Behaviour
    {
        void OnRenderImage(RenderTexture source, RenderTexture destination) => Graphics.Blit(source, destination);
    }

    [Fact]
    public void Global_values_reach_only_what_the_shader_does_not_list()
    {
        var shader = new Shader(ShaderParser.Parse("""
            @shader Test/Globals
            @property _Listed color 0 0 0 1
            @pass
            @vertex
            void main() { gl_Position = _ViewProjection * _ObjectToWorld * vec4(ObjectPosition(), 1); }
            @fragment
            uniform int _Number; uniform vec4 _Array[8]; uniform float _Unset = 1.0;
            void main() { fragColor = vec4(_Listed.r, _Array[7].y * float(_Number), _Unset, 1); }
            """, "globals.shader", _ => null));
        var material = new Material(shader);
        _scene.AddMesh(BuiltinMeshes.Cube, new Vector3(0, 0, 3), material);
        Shader.SetGlobalColor("_Listed", Color.white);
        Shader.SetGlobalFloat("_Number", 2);
        Shader.SetGlobalVectorArray("_Array", [.. Enumerable.Repeat(new Vector4(0, 0.5f, 0, 0), 8)]);
        // Red stays 0, as _Listed keeps the property's own value and not the global white. Green
        // is 0.5 * 2 = 1, and blue is the 1.0 that _Unset starts with.
        Assert.Equal(new Color32(0, 255, 255, 255), _scene.Draw());
        material.SetInt("_Number", 1);
        // The material's 1 goes before the global 2, so green is 0.5 * 255 = 127.5, read as 128.
        Assert.Equal(new Color32(0, 128, 255, 255), _scene.Draw());
        Shader.SetGlobalFloat("_Unset", 0);
        Assert.Equal(new Color32(0, 128, 0, 255), _scene.Draw());
    }

    [Fact]
    public void Parts_of_a_mesh_that_lie_apart_in_it_are_all_seen()
    {
        Mesh mesh = ThreeParts();
        Material red = PixelScene.Unlit(Color.red);
        // Parts 0 and 2 share a material but not a run of indices: joined into one range, 0 to 17,
        // they would take in part 1, which has no material and must stay blue.
        _scene.AddMesh(mesh, Vector3.zero, red).sharedMaterials = [red, null, red];
        Assert.Equal((s_red, s_blue, s_red), (_scene.Draw(PixelScene.Size / 2 - Aside), _scene.Draw(), _scene.Draw(PixelScene.Size / 2 + Aside)));
    }

    [Fact]
    public void A_second_material_of_a_thing_in_a_combined_mesh_stays_off_its_neighbour()
    {
        Mesh mesh = ThreeParts();
        for (int i = 0; i < 3; i++) mesh.SetSubMesh(i, mesh.GetSubMesh(i) with { firstVertex = i * 4, vertexCount = 4 });
        MeshRenderer thing = _scene.AddMesh(mesh, Vector3.zero, PixelScene.Unlit(Color.red));
        (thing.firstStaticSubMesh, thing.sharedMaterials) = (0, [PixelScene.Unlit(Color.red), PixelScene.Unlit(Color.green, 3000)]);
        // Both materials have to land on part 0, green after red because of its queue. If the
        // second one went on to part 1, the middle would be green.
        Assert.Equal((s_green, s_blue), (_scene.Draw(PixelScene.Size / 2 - Aside), _scene.Draw()));
    }

    /// <summary>Pixels from the middle of the picture to the first and the last of <see cref="ThreeParts"/>.</summary>
    const int Aside = 18;

    static Mesh ThreeParts()
    {
        var mesh = new Mesh { subMeshCount = 3 };
        // Range takes a start and a count, so x is -1, 0 and 1.
        mesh.vertices = [.. Enumerable.Range(-1, 3).SelectMany(x => new Vector3[]
        {
            new(x - 0.3f, -1, 3), new(x - 0.3f, 1, 3), new(x + 0.3f, 1, 3), new(x + 0.3f, -1, 3),
        })];
        // Two triangles over the part's own four vertices: part 1 gets 4, 5, 6 and 4, 6, 7.
        for (int i = 0; i < 3; i++) mesh.SetIndices([i * 4, i * 4 + 1, i * 4 + 2, i * 4, i * 4 + 2, i * 4 + 3], MeshTopology.Triangles, i);
        return mesh;
    }
}
