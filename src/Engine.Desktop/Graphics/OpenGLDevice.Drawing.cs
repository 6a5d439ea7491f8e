/*
 * Keeps a record of what is set in the context and sends a program, texture, draw state or vertex
 * array to OpenGL only when it differs. The Set methods compare, send and store; Draw does the
 * same for its vertex array and then issues the indexed call. ForgetState resets the record, so
 * that the next use of each is sent again. Copy draws through the same Set methods and notes its
 * own vertex array, which keeps the record true.
 */
using System;
using Silk.NET.OpenGL;
using GLPrimitive = Silk.NET.OpenGL.PrimitiveType;

namespace Engine.Desktop;

public sealed partial class OpenGLDevice
{
    const int MostUnits = 32;

    readonly (int Offset, int Size)[] _uniformRanges = new (int, int)[5];
    /// <summary>
    /// Holds the texture last bound on each unit, or -1 where that is unknown.
    /// </summary>
    readonly int[] _units = new int[MostUnits];
    int _program, _vertexInput, _activeUnit;
    DrawState _state;
    bool _stateKnown;

    public void SetProgram(int program)
    {
        if (_program == program) return;
        _gl.UseProgram((uint)program);
        _program = program;
    }

    public void SetTexture(int unit, int texture)
    {
        // A match returns before Activate, so another unit may still be the active one afterwards.
        // BindForEdit therefore calls Activate itself.
        if (_units[unit] == texture) return;
        _units[unit] = texture;
        Activate(unit);
        _gl.BindTexture(_cubes.Contains((uint)texture) ? TextureTarget.TextureCubeMap : TextureTarget.Texture2D, (uint)texture);
    }

    public void SetState(in DrawState state)
    {
        if (_stateKnown && state == _state) return;
        // One and Zero mean source * 1 + target * 0, a plain overwrite, so that pair alone turns
        // blending off.
        bool blended = state.SourceBlend != Engine.BlendFactor.One || state.TargetBlend != Engine.BlendFactor.Zero;
        Switch(EnableCap.Blend, blended);
        if (blended) _gl.BlendFunc((BlendingFactor)ToGL(state.SourceBlend), (BlendingFactor)ToGL(state.TargetBlend));
        // Depth is written only while the test is on, so a disabled test becomes one that always passes.
        Switch(EnableCap.DepthTest, state.DepthTest != CompareFunction.Disabled || state.DepthWrite);
        _gl.DepthFunc(ToGL(state.DepthTest));
        Switch(EnableCap.CullFace, state.Cull != CullMode.Off);
        _gl.CullFace(state.Cull == CullMode.Front ? TriangleFace.Front : TriangleFace.Back);
        // Mirroring reverses the winding of triangles on the screen, so the front side changes
        // from clockwise to counterclockwise with it.
        _gl.FrontFace(state.Mirrored ? FrontFaceDirection.Ccw : FrontFaceDirection.CW);
        Switch(EnableCap.DepthClamp, state.DepthClamp);
        SetMasks(state);
        (_state, _stateKnown) = (state, true);
    }

    void SetMasks(in DrawState state)
    {
        // Bits 1, 2, 4 and 8 stand for red, green, blue and alpha: 15 writes all four, 7 leaves
        // alpha as it was.
        int mask = state.ColorMask;
        _gl.ColorMask((mask & 1) != 0, (mask & 2) != 0, (mask & 4) != 0, (mask & 8) != 0);
        _gl.DepthMask(state.DepthWrite);
    }

    public unsafe void Draw(int vertexInput, in DrawRange range, int instances)
    {
        if (_vertexInput != vertexInput)
        {
            _gl.BindVertexArray((uint)vertexInput);
            _vertexInput = vertexInput;
        }
        bool wide = range.Format == IndexFormat.UInt32;
        var topology = range.Topology switch
        {
            MeshTopology.Lines => GLPrimitive.Lines,
            MeshTopology.LineStrip => GLPrimitive.LineStrip,
            MeshTopology.Points => GLPrimitive.Points,
            _ => GLPrimitive.Triangles,
        };
        // Start counts indices while OpenGL wants bytes: a Start of 6 becomes 12 with 16-bit
        // indices and 24 with 32-bit ones. BaseVertex is added to each index after it is read.
        _gl.DrawElementsInstancedBaseVertex(topology, (uint)range.Count, wide ? DrawElementsType.UnsignedInt : DrawElementsType.UnsignedShort,
            (void*)(range.Start * (wide ? 4 : 2)), (uint)instances, range.BaseVertex);
    }

    /// <summary>After a deletion a new object may have an old one's number: everything is set anew at its next use.</summary>
    void ForgetState()
    {
        Array.Clear(_uniformRanges);
        Array.Fill(_units, -1);
        (_program, _vertexInput, _activeUnit, _stateKnown) = (-1, -1, -1, false);
        // A vertex input without colors or normals takes these constants instead: opaque white and
        // a normal pointing up.
        _gl.VertexAttrib4((uint)VertexAttribute.Color, 1f, 1f, 1f, 1f);
        _gl.VertexAttrib4((uint)VertexAttribute.Normal, 0f, 1f, 0f, 0f);
    }

    void Activate(int unit)
    {
        if (_activeUnit == unit) return;
        _gl.ActiveTexture(TextureUnit.Texture0 + unit);
        _activeUnit = unit;
    }

    void Switch(EnableCap capability, bool on)
    {
        if (on) _gl.Enable(capability);
        else _gl.Disable(capability);
    }

    static GLEnum ToGL(Engine.BlendFactor factor) => factor switch
    {
        Engine.BlendFactor.Zero => GLEnum.Zero,
        Engine.BlendFactor.DstColor => GLEnum.DstColor,
        Engine.BlendFactor.SrcColor => GLEnum.SrcColor,
        Engine.BlendFactor.OneMinusDstColor => GLEnum.OneMinusDstColor,
        Engine.BlendFactor.SrcAlpha => GLEnum.SrcAlpha,
        Engine.BlendFactor.OneMinusSrcColor => GLEnum.OneMinusSrcColor,
        Engine.BlendFactor.DstAlpha => GLEnum.DstAlpha,
        Engine.BlendFactor.OneMinusDstAlpha => GLEnum.OneMinusDstAlpha,
        Engine.BlendFactor.SrcAlphaSaturate => GLEnum.SrcAlphaSaturate,
        Engine.BlendFactor.OneMinusSrcAlpha => GLEnum.OneMinusSrcAlpha,
        _ => GLEnum.One,
    };

    /// <summary>
    /// Disabled has no case of its own and ends as Always, which SetState relies on when depth is
    /// written without a test.
    /// </summary>
    static DepthFunction ToGL(CompareFunction function) => function switch
    {
        CompareFunction.Never => DepthFunction.Never,
        CompareFunction.Less => DepthFunction.Less,
        CompareFunction.Equal => DepthFunction.Equal,
        CompareFunction.LessEqual => DepthFunction.Lequal,
        CompareFunction.Greater => DepthFunction.Greater,
        CompareFunction.NotEqual => DepthFunction.Notequal,
        CompareFunction.GreaterEqual => DepthFunction.Gequal,
        _ => DepthFunction.Always,
    };

    const string CopyVertex = """
        #version 330 core
        out vec2 uv;
        void main() {
            uv = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0;
            gl_Position = vec4(uv * 2.0 - 1.0, 0, 1);
        }
        """;

    const string CopyFragment = """
        #version 330 core
        uniform sampler2D source;
        in vec2 uv;
        out vec4 color;
        void main() { color = texture(source, uv); }
        """;

    /// <summary>
    /// The source replaces the target unblended, with no depth test or culling and with all four
    /// channels written.
    /// </summary>
    static readonly DrawState s_copyState =
        new(Engine.BlendFactor.One, Engine.BlendFactor.Zero, CompareFunction.Disabled, CullMode.Off, false, 15, false, false);

    uint _copyProgram, _emptyInput;

    public void Copy(int texture, int target)
    {
        if (_copyProgram == 0)
        {
            _copyProgram = (uint)(CreateProgram(CopyVertex, CopyFragment, out string messages) ?? throw new System.NotSupportedException(messages)).Id;
            _emptyInput = _gl.GenVertexArray();
        }
        SetTarget(target);
        SetProgram((int)_copyProgram);
        SetTexture(0, texture);
        SetState(s_copyState);
        // The core profile draws nothing without a vertex array, even if no attribute is read.
        // Noting it in _vertexInput makes the next Draw bind its own again.
        _gl.BindVertexArray(_emptyInput);
        _vertexInput = (int)_emptyInput;
        _gl.DrawArrays(GLPrimitive.Triangles, 0, 3);
    }
}
