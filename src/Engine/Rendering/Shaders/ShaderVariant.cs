using System;

namespace Engine;

/// <summary>A pass compiled for one set of keywords.</summary>
sealed partial class ShaderVariant
{
    internal readonly ShaderPass Pass;
    /// <summary>The pass's own keywords that are on, with a blank between them.</summary>
    internal readonly string Keywords;
    /// <summary>Null when it does not compile.</summary>
    internal readonly DeviceProgram? Program;
    internal readonly UniformSource[] Uniforms = [];

    readonly DeviceMemory? _memory;
    /// <summary>What the program's own uniforms were last filled from.</summary>
    int _globalVersion, _ownerVersion;
    Material? _owner;

    internal ShaderVariant(ShaderPass pass, ulong mask, RendererFeatures features)
    {
        (Pass, Keywords) = (pass, ShaderCode.NamesOf(pass.Source, mask));
        var (vertex, fragment) = ShaderCode.Build(pass.Shader.Layout, pass.Source, mask, features);
        Program = Graphics.Device.CreateProgram(vertex, fragment, out string messages);
        if (Program == null)
        {
            Debug.LogError($"Shader '{pass.Shader.name}' does not compile with keywords [{Keywords}]; it is drawn in the error colour.\n{ShaderCode.WithFiles(messages, pass.Shader.Files)}");
            return;
        }
        _memory = new DeviceMemory(DeviceObject.Program, Program.Id);
        Uniforms = Array.ConvertAll(Program.Uniforms, uniform => new UniformSource(pass.Shader.Layout, uniform));
    }

    internal void Release() => _memory?.Dispose();
}
