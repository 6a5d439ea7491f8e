using System;
using System.Collections.Generic;
using Silk.NET.OpenGL;

namespace Engine.Desktop;

/// <summary>
/// Draws with OpenGL 3.3 core in the context that is current when it is made. State that is set already is not set again;
/// nothing else may change the context's state in between.
/// </summary>
public sealed partial class OpenGLDevice : IGraphicsDevice
{
    readonly GL _gl;
    readonly HashSet<string> _extensions = [];
    readonly bool _mirrorsOnce;
    readonly int _mostSamples;
    uint _uniformBuffer;

    public OpenGLDevice(GL gl)
    {
        _gl = gl;
        for (uint i = 0; i < gl.GetInteger(GetPName.NumExtensions); i++) _extensions.Add(gl.GetStringS(StringName.Extensions, i));
        LargestTexture = gl.GetInteger(GetPName.MaxTextureSize);
        _mirrorsOnce = _extensions.Contains("GL_ARB_texture_mirror_clamp_to_edge") || _extensions.Contains("GL_EXT_texture_mirror_clamp");
        _mostSamples = gl.GetInteger((GetPName)GLEnum.MaxSamples);
        UniformAlignment = gl.GetInteger(GetPName.UniformBufferOffsetAlignment);
        _uniformBuffer = gl.GenBuffer();
        gl.PixelStore(PixelStoreParameter.UnpackAlignment, 1);
        gl.PixelStore(PixelStoreParameter.PackAlignment, 1);
        gl.Enable(EnableCap.TextureCubeMapSeamless);
        ForgetState();
    }

    public Vector2Int WindowSize { get; set; } = new(1, 1);
    public int LargestTexture { get; }
    public int UniformAlignment { get; }

    public void Delete(DeviceObject kind, int id)
    {
        if (_uniformBuffer == 0) return;
        uint name = (uint)id;
        switch (kind)
        {
            case DeviceObject.Texture: DeleteTexture(name); break;
            case DeviceObject.Target: DeleteTarget(id); break;
            case DeviceObject.Buffer: _gl.DeleteBuffer(name); break;
            case DeviceObject.Program: _gl.DeleteProgram(name); break;
            case DeviceObject.VertexInput: _gl.DeleteVertexArray(name); break;
        }
        ForgetState();
    }

    public void Dispose()
    {
        if (_uniformBuffer == 0) return;
        _gl.DeleteBuffer(_uniformBuffer);
        _gl.DeleteProgram(_copyProgram);
        _gl.DeleteVertexArray(_emptyInput);
        _uniformBuffer = 0;
        _gl.Dispose();
    }

    public int CreateBuffer(BufferKind kind) => (int)_gl.GenBuffer();

    public void FillBuffer(int buffer, ReadOnlySpan<byte> data, BufferUse use)
    {
        // The copy target leaves the vertex arrays' own bindings alone.
        _gl.BindBuffer(BufferTargetARB.CopyWriteBuffer, (uint)buffer);
        _gl.BufferData(BufferTargetARB.CopyWriteBuffer, data, use switch
        {
            BufferUse.Static => BufferUsageARB.StaticDraw,
            BufferUse.Dynamic => BufferUsageARB.DynamicDraw,
            _ => BufferUsageARB.StreamDraw,
        });
    }

    public void WriteBuffer(int buffer, int offset, ReadOnlySpan<byte> data)
    {
        _gl.BindBuffer(BufferTargetARB.CopyWriteBuffer, (uint)buffer);
        _gl.BufferSubData(BufferTargetARB.CopyWriteBuffer, offset, data);
    }

    public unsafe int CreateVertexInput(ReadOnlySpan<VertexElement> elements, int indexBuffer)
    {
        uint input = _gl.GenVertexArray();
        _gl.BindVertexArray(input);
        _vertexInput = (int)input;
        _gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, (uint)indexBuffer);
        foreach (ref readonly var element in elements)
        {
            uint place = (uint)element.Attribute;
            _gl.BindBuffer(BufferTargetARB.ArrayBuffer, (uint)element.Buffer);
            _gl.EnableVertexAttribArray(place);
            var (type, normalized) = element.Format switch
            {
                VertexAttributeFormat.Float32 => (VertexAttribPointerType.Float, false),
                VertexAttributeFormat.Float16 => (VertexAttribPointerType.HalfFloat, false),
                VertexAttributeFormat.UNorm8 => (VertexAttribPointerType.UnsignedByte, true),
                VertexAttributeFormat.UInt8 => (VertexAttribPointerType.UnsignedByte, false),
                _ => (VertexAttribPointerType.UnsignedShort, false),
            };
            _gl.VertexAttribPointer(place, element.Dimension, type, normalized, (uint)element.Stride, (void*)element.Offset);
        }
        return (int)input;
    }

    public void FillUniforms(ReadOnlySpan<byte> data)
    {
        _gl.BindBuffer(BufferTargetARB.UniformBuffer, _uniformBuffer);
        _gl.BufferData(BufferTargetARB.UniformBuffer, data, BufferUsageARB.StreamDraw);
        Array.Clear(_uniformRanges);
    }

    public void SetUniforms(UniformBlock block, int offset, int size)
    {
        ref var known = ref _uniformRanges[(int)block];
        if (known == (offset, size)) return;
        known = (offset, size);
        _gl.BindBufferRange(BufferTargetARB.UniformBuffer, (uint)block, _uniformBuffer, offset, (nuint)size);
    }

    public DeviceProgram? CreateProgram(string vertexSource, string fragmentSource, out string messages)
    {
        uint vertex = Compile(ShaderType.VertexShader, vertexSource, out messages);
        uint fragment = messages == "" ? Compile(ShaderType.FragmentShader, fragmentSource, out messages) : 0;
        uint program = 0;
        if (messages == "") program = Link(vertex, fragment, out messages);
        _gl.DeleteShader(vertex);
        _gl.DeleteShader(fragment);
        if (program == 0) return null;

        foreach (UniformBlock block in Enum.GetValues<UniformBlock>())
        {
            uint index = _gl.GetUniformBlockIndex(program, block.ToString());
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
        messages = compiled ? "" : $"{_gl.GetShaderInfoLog(shader)} ";
        return shader;
    }

    uint Link(uint vertex, uint fragment, out string messages)
    {
        uint program = _gl.CreateProgram();
        _gl.AttachShader(program, vertex);
        _gl.AttachShader(program, fragment);
        _gl.LinkProgram(program);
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
            if (location < 0) continue;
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
            uniforms.Add(new ProgramUniform(name, kind, kind == UniformType.Texture ? units++ : location, components, length, initial));
        }
        return [.. uniforms];
    }

    public void SetUniform(in ProgramUniform uniform, ReadOnlySpan<float> values)
    {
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
