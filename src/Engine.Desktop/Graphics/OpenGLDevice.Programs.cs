/*
 * Compiles and links shader pairs, ties their uniform blocks to fixed binding points and lists
 * their other uniforms with type, place and starting values. CreateProgram runs Compile twice and
 * then Link; an empty messages text means success at each step, and a failure gives null with the
 * text filled. The program is made current before FindUniforms, because Uniform1 writes to the
 * current program. SetUniform also writes to the current program, so the uniform's own program
 * must be set first.
 */
using System;
using System.Collections.Generic;
using Silk.NET.OpenGL;

namespace Engine.Desktop;

public sealed partial class OpenGLDevice
{
    public DeviceProgram? CreateProgram(string vertexSource, string fragmentSource, out string messages)
    {
        uint vertex = Compile(ShaderType.VertexShader, vertexSource, out messages);
        // After a failed vertex shader the fragment shader stays 0, which DeleteShader ignores, so
        // the two deletions below suit every path.
        uint fragment = messages == "" ? Compile(ShaderType.FragmentShader, fragmentSource, out messages) : 0;
        uint program = 0;
        if (messages == "") program = Link(vertex, fragment, out messages);
        _gl.DeleteShader(vertex);
        _gl.DeleteShader(fragment);
        if (program == 0) return null;

        foreach (UniformBlock block in Enum.GetValues<UniformBlock>())
        {
            uint index = _gl.GetUniformBlockIndex(program, block.ToString());
            // OpenGL answers with the highest uint for a block the program does not use.
            if (index != uint.MaxValue) _gl.UniformBlockBinding(program, index, (uint)block);
        }
        SetProgram((int)program);
        return new DeviceProgram((int)program, FindUniforms(program));
    }

    uint Compile(ShaderType type, string source, out string messages)
    {
        uint shader = _gl.CreateShader(type);
        _gl.ShaderSource(shader, source);
        _gl.CompileShader(shader);
        bool compiled = _gl.GetShader(shader, ShaderParameterName.CompileStatus) != 0;
        // The added space keeps the text from being empty when the driver's log is, since an empty
        // text would pass for success.
        messages = compiled ? "" : $"{_gl.GetShaderInfoLog(shader)} ";
        return shader;
    }

    uint Link(uint vertex, uint fragment, out string messages)
    {
        uint program = _gl.CreateProgram();
        _gl.AttachShader(program, vertex);
        _gl.AttachShader(program, fragment);
        _gl.LinkProgram(program);
        // A shader still attached would outlive its deletion until the program goes, so both are
        // detached whether or not linking worked.
        _gl.DetachShader(program, vertex);
        _gl.DetachShader(program, fragment);
        bool linked = _gl.GetProgram(program, ProgramPropertyARB.LinkStatus) != 0;
        messages = linked ? "" : $"{_gl.GetProgramInfoLog(program)} ";
        if (linked) return program;
        _gl.DeleteProgram(program);
        return 0;
    }

    /// <summary>Textures get one unit each, for good.</summary>
    ProgramUniform[] FindUniforms(uint program)
    {
        var uniforms = new List<ProgramUniform>();
        int units = 0;
        for (uint i = 0; i < _gl.GetProgram(program, ProgramPropertyARB.ActiveUniforms); i++)
        {
            string name = _gl.GetActiveUniform(program, i, out int length, out Silk.NET.OpenGL.UniformType type);
            int location = _gl.GetUniformLocation(program, name);
            // Members of uniform blocks are listed as well but have the location -1; their values
            // come from the uniform buffer.
            if (location < 0) continue;
            // Arrays are listed by their first element: weights[0] becomes weights, and length
            // holds the number of elements.
            if (name.EndsWith("[0]", StringComparison.Ordinal)) name = name[..^3];
            var (kind, components) = type switch
            {
                Silk.NET.OpenGL.UniformType.Float => (UniformType.Float, 1),
                Silk.NET.OpenGL.UniformType.FloatVec2 => (UniformType.Float, 2),
                Silk.NET.OpenGL.UniformType.FloatVec3 => (UniformType.Float, 3),
                Silk.NET.OpenGL.UniformType.FloatVec4 => (UniformType.Float, 4),
                Silk.NET.OpenGL.UniformType.FloatMat4 => (UniformType.Matrix, 16),
                Silk.NET.OpenGL.UniformType.Int or Silk.NET.OpenGL.UniformType.Bool => (UniformType.Int, 1),
                _ => (UniformType.Texture, 1),
            };
            if (kind == UniformType.Texture) _gl.Uniform1(location, units);
            var initial = new float[components];
            if (kind != UniformType.Texture) _gl.GetUniform(program, location, initial.AsSpan());
            // A texture stores its unit in place of a location, counted from 0 in the order of
            // listing, so the caller can pass it to SetTexture.
            uniforms.Add(new ProgramUniform(name, kind, kind == UniformType.Texture ? units++ : location, components, length, initial));
        }
        return [.. uniforms];
    }

    public void SetUniform(in ProgramUniform uniform, ReadOnlySpan<float> values)
    {
        // Missing values become 0 and surplus ones are dropped: a four-component uniform given (5,
        // 6) receives (5, 6, 0, 0). An Int takes only the first value, cut to a whole number.
        int wanted = uniform.Components * uniform.Length;
        Span<float> padded = stackalloc float[wanted];
        padded.Clear();
        values[..Math.Min(wanted, values.Length)].CopyTo(padded);
        uint length = (uint)uniform.Length;
        if (uniform.Type == UniformType.Matrix) _gl.UniformMatrix4(uniform.Location, length, false, padded);
        else if (uniform.Type == UniformType.Int) _gl.Uniform1(uniform.Location, (int)padded[0]);
        else if (uniform.Components == 1) _gl.Uniform1(uniform.Location, length, padded);
        else if (uniform.Components == 2) _gl.Uniform2(uniform.Location, length, padded);
        else if (uniform.Components == 3) _gl.Uniform3(uniform.Location, length, padded);
        else _gl.Uniform4(uniform.Location, length, padded);
    }
}
