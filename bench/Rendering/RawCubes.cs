/*
 * Draws many copies of one mesh with plain OpenGL calls, as a yardstick for the engine. The
 * constructor links the program, looks up its uniforms and uploads the mesh and a framebuffer;
 * Draw then only sets state and issues calls. The context behind the given GL must be current on
 * the calling thread, both for construction and for drawing, since the stored names mean nothing
 * outside it.
 */
using System;
using Engine;
using Silk.NET.OpenGL;

namespace Bench;

/// <summary>Cubes drawn as one writes it by hand: sorted by material, one matrix and one draw call for each.</summary>
sealed unsafe class RawCubes
{
    /// <summary>
    /// Location 0 has to agree with the attribute that MakeCube enables.
    /// </summary>
    const string Vertex = """
        #version 330 core
        layout(location = 0) in vec3 position;
        uniform mat4 world, viewProjection;
        void main() { gl_Position = viewProjection * world * vec4(position, 1); }
        """;

    const string Fragment = """
        #version 330 core
        uniform vec4 tint;
        out vec4 color;
        void main() { color = tint; }
        """;

    readonly GL _gl;
    readonly uint _program, _cube, _target;
    readonly int _world, _viewProjection, _tint, _size;
    readonly Color[] _materials;

    internal RawCubes(GL gl, int size, Mesh mesh, Color[] materials)
    {
        (_gl, _size, _materials) = (gl, size, materials);
        _program = Link();
        _gl.UseProgram(_program);
        // The names must match those in the shader sources: an unknown one gives -1, and OpenGL
        // silently ignores values set at -1.
        _world = _gl.GetUniformLocation(_program, "world");
        _viewProjection = _gl.GetUniformLocation(_program, "viewProjection");
        _tint = _gl.GetUniformLocation(_program, "tint");
        _cube = MakeCube(mesh);
        _target = MakeTarget((uint)size);
    }

    /// <summary>
    /// Sets all the state it relies on before the first draw call. The matrix goes to OpenGL as it
    /// lies in memory, without transposing, so it has to be stored column by column.
    /// </summary>
    internal void Draw(Matrix4x4 viewProjection, ReadOnlySpan<Vector3> places, float rise)
    {
        _gl.BindFramebuffer(FramebufferTarget.Framebuffer, _target);
        _gl.Viewport(0, 0, (uint)_size, (uint)_size);
        _gl.ClearColor(0, 0, 0, 1);
        _gl.Clear(ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit);
        _gl.Enable(EnableCap.DepthTest);
        _gl.Enable(EnableCap.CullFace);
        // OpenGL takes counterclockwise triangles as front faces by default. With culling on, the
        // clockwise ones are kept here and the others dropped.
        _gl.FrontFace(FrontFaceDirection.CW);
        _gl.UseProgram(_program);
        _gl.BindVertexArray(_cube);
        _gl.UniformMatrix4(_viewProjection, 1, false, (float*)&viewProjection);
        for (int material = 0; material < _materials.Length; material++)
        {
            Color tint = _materials[material];
            _gl.Uniform4(_tint, tint.r, tint.g, tint.b, tint.a);
            // Place i has material i % _materials.Length. With 20 materials, number 3 draws places
            // 3, 23, 43 and so on, and the tint is set 20 times instead of once for each cube.
            for (int i = material; i < places.Length; i += _materials.Length)
            {
                var world = Matrix4x4.Translate(places[i] + new Vector3(0, rise, 0));
                _gl.UniformMatrix4(_world, 1, false, (float*)&world);
                // 36 indices are 6 faces of 2 triangles, so the mesh must be a cube. Null means
                // offset 0 in the index buffer, which the bound vertex array remembers.
                _gl.DrawElements(Silk.NET.OpenGL.PrimitiveType.Triangles, 36, DrawElementsType.UnsignedShort, null);
            }
        }
    }

    uint Link()
    {
        uint program = _gl.CreateProgram();
        foreach (var (type, source) in new[] { (ShaderType.VertexShader, Vertex), (ShaderType.FragmentShader, Fragment) })
        {
            uint shader = _gl.CreateShader(type);
            _gl.ShaderSource(shader, source);
            _gl.CompileShader(shader);
            _gl.AttachShader(program, shader);
        }
        _gl.LinkProgram(program);
        // A shader that did not compile makes linking fail as well, so this one check covers both
        // stages.
        if (_gl.GetProgram(program, ProgramPropertyARB.LinkStatus) == 0) throw new InvalidOperationException(_gl.GetProgramInfoLog(program));
        return program;
    }

    uint MakeCube(Mesh mesh)
    {
        uint cube = _gl.GenVertexArray();
        // Bound first, because the vertex array records the index buffer and the attribute set up
        // below.
        _gl.BindVertexArray(cube);
        _gl.BindBuffer(BufferTargetARB.ArrayBuffer, _gl.GenBuffer());
        _gl.BufferData<Vector3>(BufferTargetARB.ArrayBuffer, mesh.vertices, BufferUsageARB.StaticDraw);
        _gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, _gl.GenBuffer());
        // Narrowed to match UnsignedShort in Draw, which holds only for indices up to 65,535.
        _gl.BufferData<ushort>(BufferTargetARB.ElementArrayBuffer, Array.ConvertAll(mesh.GetIndices(0), index => (ushort)index), BufferUsageARB.StaticDraw);
        _gl.EnableVertexAttribArray(0);
        // Three floats of 4 bytes give the stride of 12. The call ties the attribute to the array
        // buffer bound at this moment.
        _gl.VertexAttribPointer(0, 3, VertexAttribPointerType.Float, false, 12, null);
        return cube;
    }

    uint MakeTarget(uint size)
    {
        uint target = _gl.GenFramebuffer();
        _gl.BindFramebuffer(FramebufferTarget.Framebuffer, target);
        (FramebufferAttachment, InternalFormat)[] buffers =
            [(FramebufferAttachment.ColorAttachment0, InternalFormat.Rgba8), (FramebufferAttachment.DepthAttachment, InternalFormat.DepthComponent24)];
        // The depth buffer is needed as well as the colour: without one the depth test in Draw
        // would have no effect.
        foreach (var (place, format) in buffers)
        {
            uint buffer = _gl.GenRenderbuffer();
            _gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, buffer);
            _gl.RenderbufferStorage(RenderbufferTarget.Renderbuffer, format, size, size);
            _gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, place, RenderbufferTarget.Renderbuffer, buffer);
        }
        return target;
    }
}
