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
    uint _uniformBuffer;

    public OpenGLDevice(GL gl)
    {
        _gl = gl;
        for (uint i = 0; i < gl.GetInteger(GetPName.NumExtensions); i++) _extensions.Add(gl.GetStringS(StringName.Extensions, i));
        LargestTexture = gl.GetInteger(GetPName.MaxTextureSize);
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
}
