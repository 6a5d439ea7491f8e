/*
 * Compiles shaders on a real graphics context and checks their variants, their error messages and
 * their removal. The tests call GraphicsContext.Get before they touch a shader, because compiling
 * and the direct OpenGL calls need a current context.
 */
using Silk.NET.OpenGL;
using static SDL.SDL3;

namespace Engine.Tests;

public sealed class ShaderTests
{
    public static TheoryData<string> BuiltinNames => [.. BuiltinShaders.Names];

    [Theory]
    [MemberData(nameof(BuiltinNames))]
    public void Builtin_shaders_compile_with_and_without_their_keywords(string name)
    {
        GraphicsContext.Get();
        var shader = Shader.Find(name)!;
        Assert.True(shader.isSupported);
        foreach (var pass in shader.Passes)
        {
            Assert.NotNull(pass.GetVariant(0, RendererFeatures.Skinned | RendererFeatures.Lightmap).Program);
            // Keywords are bits of the mask and are tried one at a time: bit 0 gives 1, bit 2
            // gives 4. Combinations of them are not compiled here.
            for (int i = 0; i < pass.Keywords.Count; i++) Assert.NotNull(pass.GetVariant(1ul << i, RendererFeatures.None).Program);
        }
    }

    [Fact]
    public void Compiler_messages_name_file_and_line()
    {
        GraphicsContext.Get();
        string text = "@shader Test/Fault\n@pass\n@vertex\nvoid main() { gl_Position = vec4(0); }\n@fragment\n@include part.cginc\nvoid main() {}\n";
        string log = "";
        Application.LogCallback listen = (message, _, _) => log += message;
        Application.logMessageReceivedThreaded += listen;
        // The fault stands in the second line of the included text, so the message must count from
        // the include's start and not from that of fault.shader.
        bool supported = new Shader(ShaderParser.Parse(text, "fault.shader", _ => "// first line\nfloat wrong() { return missing; }\n")).isSupported;
        Application.logMessageReceivedThreaded -= listen;
        Assert.False(supported);
        Assert.Contains("part.cginc(2): error", log);
    }

    [Fact]
    public void A_destroyed_shader_leaves_no_program_on_the_card()
    {
        GraphicsContext.Get();
        var gl = GL.GetApi(name => SDL_GL_GetProcAddress(name));
        string text = "@shader Test/Gone\n@pass\n@vertex\nvoid main() { gl_Position = vec4(0); }\n@fragment\nvoid main() {}\n";
        var shader = new Shader(ShaderParser.Parse(text, "gone.shader", _ => null));
        uint program = (uint)shader.Passes[0].GetVariant(0, RendererFeatures.None).Program!.Id;
        Assert.True(gl.IsProgram(program));
        // OpenGL keeps a deleted program alive while it is the current one, and IsProgram would
        // still say true.
        Graphics.Device.SetProgram(0);
        EngineObject.DestroyImmediate(shader);
        Assert.False(gl.IsProgram(program));
    }
}
