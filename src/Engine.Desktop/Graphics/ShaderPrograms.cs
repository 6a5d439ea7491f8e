/*
 * Turns shader sources into a linked program, lists the program's loose uniforms, and writes
 * values to them. Build compiles both stages and links them, and an empty message text is its sign
 * of success from step to step. FindUniforms then describes what the program expects, and Set
 * takes one of those descriptions together with the values. Both write to the program in use, so
 * the caller must select it first.
 */
using System;
using System.Collections.Generic;
using Silk.NET.OpenGL;

namespace Engine.Desktop;

/// <summary>Compiles shaders, and finds and sets the uniforms that lie in no block.</summary>
static class ShaderPrograms
{
    /// <summary>0, and messages of the driver, for a source that it refuses.</summary>
    internal static uint Build(GL gl, string vertexSource, string fragmentSource, out string messages)
    {
        uint vertex = Compile(gl, ShaderType.VertexShader, vertexSource, out messages);
        // A failure skips the steps after it, so messages holds the report of the first one that
        // failed. The skipped numbers stay 0, which DeleteShader ignores.
        uint fragment = messages == "" ? Compile(gl, ShaderType.FragmentShader, fragmentSource, out messages) : 0;
        uint program = messages == "" ? Link(gl, vertex, fragment, out messages) : 0;
        gl.DeleteShader(vertex);
        gl.DeleteShader(fragment);
        return program;
    }

    static uint Compile(GL gl, ShaderType type, string source, out string messages)
    {
        uint shader = gl.CreateShader(type);
        gl.ShaderSource(shader, source);
        gl.CompileShader(shader);
        bool compiled = gl.GetShader(shader, ShaderParameterName.CompileStatus) != 0;
        // The trailing space keeps the text from being empty when the driver fails without a log;
        // Build would otherwise take the failure for success.
        messages = compiled ? "" : $"{gl.GetShaderInfoLog(shader)} ";
        return shader;
    }

    static uint Link(GL gl, uint vertex, uint fragment, out string messages)
    {
        uint program = gl.CreateProgram();
        gl.AttachShader(program, vertex);
        gl.AttachShader(program, fragment);
        gl.LinkProgram(program);
        // A shader that is still attached would outlive its deletion in Build. The linked program
        // keeps its own code and does not need it.
        gl.DetachShader(program, vertex);
        gl.DetachShader(program, fragment);
        bool linked = gl.GetProgram(program, ProgramPropertyARB.LinkStatus) != 0;
        messages = linked ? "" : $"{gl.GetProgramInfoLog(program)} ";
        if (linked) return program;
        gl.DeleteProgram(program);
        return 0;
    }

    /// <summary>Of the program that is in use. Textures get one unit each, for good.</summary>
    internal static ProgramUniform[] FindUniforms(GL gl, uint program)
    {
        var uniforms = new List<ProgramUniform>();
        int units = 0;
        for (uint i = 0; i < gl.GetProgram(program, ProgramPropertyARB.ActiveUniforms); i++)
        {
            string name = gl.GetActiveUniform(program, i, out int length, out Silk.NET.OpenGL.UniformType type);
            int location = gl.GetUniformLocation(program, name);
            // Uniforms inside a block have no location of their own and are left out.
            if (location < 0) continue;
            // OpenGL reports an array by its first element: "colors[0]" becomes "colors", and
            // length holds the number of elements.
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
            // Samplers fall to the last case above. The unit is written once here, and the entry
            // below then stores that unit in place of the location: the first sampler gets 0, the
            // second 1.
            if (kind == UniformType.Texture) gl.Uniform1(location, units);
            var initial = new float[components];
            // Reads the value that the program starts with; for an array this is the first element
            // only.
            if (kind != UniformType.Texture) gl.GetUniform(program, location, initial.AsSpan());
            uniforms.Add(new ProgramUniform(name, kind, kind == UniformType.Texture ? units++ : location, components, length, initial));
        }
        return [.. uniforms];
    }

    internal static void Set(GL gl, in ProgramUniform uniform, ReadOnlySpan<float> values)
    {
        // Missing values become 0 and surplus ones are dropped. An array of three vec4 wants 12
        // floats: from 8 the last element is zero, from 20 only the first 12 count.
        int wanted = uniform.Components * uniform.Length;
        Span<float> padded = stackalloc float[wanted];
        padded.Clear();
        values[..Math.Min(wanted, values.Length)].CopyTo(padded);
        uint length = (uint)uniform.Length;
        // Matrices are passed untransposed, so values must come column by column. An Int takes the
        // first value alone and loses its fraction, 2.9 becoming 2. Texture entries do not belong
        // here, as their Location is a unit.
        if (uniform.Type == UniformType.Matrix) gl.UniformMatrix4(uniform.Location, length, false, padded);
        else if (uniform.Type == UniformType.Int) gl.Uniform1(uniform.Location, (int)padded[0]);
        else if (uniform.Components == 1) gl.Uniform1(uniform.Location, length, padded);
        else if (uniform.Components == 2) gl.Uniform2(uniform.Location, length, padded);
        else if (uniform.Components == 3) gl.Uniform3(uniform.Location, length, padded);
        else gl.Uniform4(uniform.Location, length, padded);
    }
}
