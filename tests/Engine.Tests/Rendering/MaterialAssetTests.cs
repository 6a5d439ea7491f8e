/*
 * Takes shaders, materials and variant lists from source text through a content build into loaded
 * objects. Each test writes its files into a ContentFolder, builds them and then checks either the
 * assets loaded from the bundle or the error that stopped the build; the last one needs no files
 * and asks a shader directly. The constructor fetches the test host before any of this.
 */
using System;
using System.Collections.Generic;

namespace Engine.Tests;

public sealed class MaterialAssetTests : IDisposable
{
    readonly ContentFolder _content = new();

    public MaterialAssetTests() => TestHost.Get();

    public void Dispose()
    {
        // Bundles are unloaded, with what was loaded from them, before their folder goes.
        AssetBundle.UnloadAll(true);
        _content.Dispose();
    }

    [Fact]
    public void Materials_find_their_shader_textures_and_values()
    {
        _content.WritePicture("Textures/T.tga", 1, new Color32(1, 2, 3, 255));
        _content.Write("Shaders/Half.cginc", "float half_(float v) { return v * 0.5; }");
        _content.Write("Shaders/S.shader", """
            @shader Asset/Shader
            @property _Size float 4
            @property _MainTex texture
            @include Half.cginc
            @pass
            @keywords K
            @vertex
            void main() { gl_Position = vec4(half_(_Size)); }
            @fragment
            void main() { fragColor = vec4(1); }
            """);
        // Names the shader by path. Its _Size of 2 has to win over the shader's default of 4, and
        // "st" holds the scale first, then the offset.
        _content.Write("Resources/M.mat", """
            {"shader": {"a": "Shaders/S.shader"}, "queue": 2450, "keywords": ["K"], "tags": {"CastShadow": "Yes"},
             "values": {"_Size": 2, "_Color": [1, 0, 0, 1], "_MainTex": {"a": "Textures/T.tga", "st": [2, 3, 0.5, 0]}}}
            """);
        // One set names the shader by its name and the other by its path. Both lead to the same
        // shader, hence two variants but one shader below.
        _content.Write("Resources/V.shadervariants", """{"sets": [{"shader": "Asset/Shader", "keywords": ["K"]}, {"shader": {"a": "Shaders/S.shader"}}]}""");
        var bundle = _content.BuildAndOpen();

        var material = bundle.LoadAsset<Material>("Resources/M.mat")!;
        Assert.Equal(("Asset/Shader", 2450, "Yes"), (material.shader!.name, material.renderQueue, material.GetTag("CastShadow")));
        Assert.Equal((2, Color.red, "T"), (material.GetInt("_Size"), material.color, material.mainTexture!.name));
        Assert.Equal((new Vector2(2, 3), new Vector2(0.5f, 0)), (material.mainTextureScale, material.mainTextureOffset));
        Assert.True(material.IsKeywordEnabled("K"));
        Assert.Same(material.shader, Shader.Find("Asset/Shader"));

        var variants = bundle.LoadAsset<ShaderVariantCollection>("Resources/V.shadervariants")!;
        Assert.Equal((2, 1, false), (variants.variantCount, variants.shaderCount, variants.isWarmedUp));
        variants.WarmUp();
        Assert.True(variants.isWarmedUp);
        bundle.Unload(true);
        // Unloading with true destroys the shader too, so its name is free again.
        Assert.Null(Shader.Find("Asset/Shader"));
    }

    [Fact]
    public void Shaders_that_do_not_compile_fail_the_build_with_file_and_line()
    {
        _content.Write("Shaders/Bad.shader",
            "@shader Bad\n@pass\n@vertex\nvoid main() { gl_Position = vec4(0); }\n@fragment\nvoid main() { fragColor = missing; }\n");
        var fault = Assert.Throws<Content.ContentException>(() => _content.Build());
        // The undeclared name stands on the sixth line of the whole file, so the compiler's
        // position has to be mapped back from the fragment part.
        Assert.Contains("Shaders/Bad.shader(6): error", fault.Message);
    }

    [Fact]
    public void Properties_are_listed_with_their_kinds()
    {
        var properties = new List<ShaderProperty>();
        Stage.MakeShader("@property _C color\n@property _V vector\n@property _F float\n@property _R range 0 1 0.5\n@property _T texture")
            .GetProperties(properties);
        // The kinds are compared as numbers, which ties their order in the enum to color, vector,
        // float, range, texture.
        Assert.Equal([0, 1, 2, 3, 4], properties.ConvertAll(property => (int)property.Kind));
    }
}
