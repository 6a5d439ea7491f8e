/*
 * Copies a texture over a whole target by drawing one triangle without vertex buffers, using a
 * program and an empty vertex array made at the first call.
 */
using GLPrimitive = Silk.NET.OpenGL.PrimitiveType;

namespace Engine.Desktop;

public sealed partial class OpenGLDevice
{
    /// <summary>
    /// Vertices 0, 1 and 2 get uv (0,0), (2,0) and (0,2), and so positions (-1,-1), (3,-1) and
    /// (-1,3). The triangle covers the whole picture, and inside it uv runs from 0 to 1.
    /// </summary>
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

    static readonly DrawState s_copyState = new(Engine.BlendFactor.One, Engine.BlendFactor.Zero, CompareFunction.Disabled, CullMode.Off, false, 15, false, false);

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
        _gl.BindVertexArray(_emptyInput);
        _vertexInput = (int)_emptyInput;
        _gl.DrawArrays(GLPrimitive.Triangles, 0, 3);
    }
}
