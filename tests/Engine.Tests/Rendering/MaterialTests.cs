/*
 * Checks what a material keeps when its shader changes, when a renderer copies its materials, and
 * how shaders are found or replaced when broken. Most checks read values straight back; where it
 * matters what reaches the screen, a cube is rendered on the Stage and the device's recorded draws
 * are compared.
 */
using System;
using System.Linq;

namespace Engine.Tests;

public sealed class MaterialTests : IDisposable
{
    readonly Stage _stage = new();

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void Values_keywords_and_tags_survive_shader_swaps()
    {
        Shader full = Stage.MakeShader("@property _Mode float 7\n@property _Color color 1 0 0 1"), bare = Stage.MakeShader("@queue 3000");
        var material = new Material(full);
        // Nothing has been set yet, so these are the shader's defaults.
        Assert.Equal((7, Color.red), (material.GetInt("_Mode"), material.color));
        material.SetInt("_Mode", 2);
        material.SetVector("_Color", new Vector4(0, 1, 0, 1));
        material.EnableKeyword("K");
        material.SetOverrideTag("Tag", "value");

        material.shader = bare;
        // The value is hidden, not dropped: it comes back with the first shader below.
        Assert.False(material.HasProperty("_Mode"));
        // No queue was set on the material, so it follows the shader's.
        Assert.Equal(3000, material.renderQueue);
        material.shader = full;
        Assert.Equal((2f, Color.green), (material.GetFloat("_Mode"), material.color));
        Assert.True(material.IsKeywordEnabled("K"));
        Assert.Equal("value", material.GetTag("Tag"));
        Assert.Equal("none", material.GetTag("Other", false, "none"));
    }

    [Fact]
    public void Renderer_copies_its_materials_once_until_others_are_assigned()
    {
        Material a = new(Stage.MakeShader()) { name = "a" }, b = new(Stage.MakeShader()) { name = "b" };
        var renderer = _stage.AddCube("cube", new Vector3(0, 0, 5), a, null, b);
        var copies = renderer.materials;
        Assert.Equal(["a(Clone)", null, "b(Clone)"], copies.Select(copy => copy is null ? null : copy.name));
        Assert.Equal(copies, renderer.materials);
        // Reading materials puts the copies in place of the shared ones, and the empty slot stays
        // empty.
        Assert.Equal(copies, renderer.sharedMaterials);

        // With its copies destroyed, the renderer must draw nothing and not fall back to a and b.
        foreach (var copy in copies) EngineObject.DestroyImmediate(copy, true);
        var camera = _stage.AddCamera();
        camera.Render();
        Assert.Empty(Stage.Device.Draws);

        Material?[] originals = [a, null, b];
        renderer.sharedMaterials = originals;
        // Clearing the caller's array after the assignment shows that the renderer keeps an array
        // of its own.
        Array.Clear(originals);
        camera.Render();
        Assert.Equal([a, b], Stage.Device.Draws.Select(draw => draw.Material).OrderBy(material => material!.name));
        // The assignment ends the life of the old copies, so the next read makes new ones from a
        // and b.
        Assert.NotEqual(copies[0], renderer.materials[0]);
        Assert.Equal("a(Clone)", renderer.material!.name);
    }

    [Fact]
    public void Broken_shaders_say_where_and_draw_anyway()
    {
        var source = ShaderParser.Parse("@shader Test/Broken\n@property _Color colour\n@pass\n@blend One", "broken.shader", _ => null);
        Assert.Equal(["broken.shader(2)", "broken.shader(4)"], source.Errors.Select(error => error[..error.IndexOf(':')]));
        var shader = new Shader(source);
        Assert.False(shader.isSupported);
        _stage.AddCube("cube", new Vector3(0, 0, 5), new Material(shader));
        _stage.AddCamera().Render();
        // The draw is kept, with the error shader standing in for the one that failed.
        Assert.Equal("Hidden/InternalErrorShader", Assert.Single(Stage.Device.Draws).Shader.name);
    }

    [Fact]
    public void Shaders_are_found_by_their_exact_name_while_they_live()
    {
        var shader = Stage.MakeShader();
        Assert.Equal(shader, Shader.Find(shader.name));
        Assert.Null(Shader.Find(shader.name.ToUpperInvariant()));
        EngineObject.DestroyImmediate(shader, true);
        Assert.Null(Shader.Find(shader.name));
        Assert.True(Shader.PropertyToID("_Some") >= 1);
        // Callers keep 0 and -1 for "no property".
        var material = new Material(Stage.MakeShader());
        foreach (int none in new[] { 0, -1 })
        {
            // Writes to these ids must be ignored, or an unknown property would read back as 5.
            material.SetInt(none, 5);
            Shader.SetGlobalFloat(none, 5);
            Assert.Equal(0, material.GetInt(none));
        }
        Assert.Equal(Shader.PropertyToID("_Some"), Shader.PropertyToID("_Some"));
    }
}
