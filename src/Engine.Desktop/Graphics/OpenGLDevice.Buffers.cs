/*
 * Creates and fills OpenGL buffers, records vertex layouts in vertex array objects and gives each
 * uniform block its range of one shared buffer. FillBuffer gives a buffer its storage, and only
 * then can WriteBuffer replace a part of it. A vertex array keeps the names of its buffers, so
 * refilling one needs no new vertex input. For uniforms, FillUniforms uploads the data and
 * SetUniforms then binds ranges of it.
 */
using System;
using Silk.NET.OpenGL;

namespace Engine.Desktop;

public sealed partial class OpenGLDevice
{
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
        // The index buffer binding belongs to the vertex array, so it must follow BindVertexArray;
        // earlier, it would change the vertex array bound before.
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
            // This call ties the attribute to the buffer now bound as ArrayBuffer, with Offset
            // counted in bytes. A normalized byte of 255 reaches the shader as 1.0, an
            // unnormalized one as 255.0.
            _gl.VertexAttribPointer(place, element.Dimension, type, normalized, (uint)element.Stride, (void*)element.Offset);
        }
        return (int)input;
    }

    public void FillUniforms(ReadOnlySpan<byte> data)
    {
        _gl.BindBuffer(BufferTargetARB.UniformBuffer, _uniformBuffer);
        _gl.BufferData(BufferTargetARB.UniformBuffer, data, BufferUsageARB.StreamDraw);
        // With the known ranges cleared, the next SetUniforms of a block binds again even at the
        // same offset and size.
        Array.Clear(_uniformRanges);
    }

    public void SetUniforms(UniformBlock block, int offset, int size)
    {
        ref var known = ref _uniformRanges[(int)block];
        if (known == (offset, size)) return;
        known = (offset, size);
        _gl.BindBufferRange(BufferTargetARB.UniformBuffer, (uint)block, _uniformBuffer, offset, (nuint)size);
    }
}
