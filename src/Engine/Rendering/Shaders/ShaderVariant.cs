using System;
using System.Text;
using System.Text.RegularExpressions;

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

    /// <summary>What the program's own uniforms were last filled from.</summary>
    int _globalVersion, _ownerVersion;
    Material? _owner;

    internal ShaderVariant(ShaderPass pass, ulong mask, RendererFeatures features)
    {
        Pass = pass;
        StringBuilder defines = new(), names = new();
        if (features.HasFlag(RendererFeatures.Skinned)) defines.Append("#define SKINNED 1\n");
        if (features.HasFlag(RendererFeatures.Lightmap)) defines.Append("#define LIGHTMAP 1\n");
        for (int i = 0; i < pass.Keywords.Count; i++)
        {
            if ((mask >> i & 1) == 0) continue;
            defines.Append($"#define {pass.Keywords[i]} 1\n");
            names.Append(names.Length == 0 ? "" : " ").Append(pass.Keywords[i]);
        }
        Keywords = names.ToString();

        string head = $"{ShaderPrelude.Version}{defines}{ShaderPrelude.Common}{pass.Shader.Layout.Declaration}";
        Program = Graphics.Device.CreateProgram(
            head + ShaderPrelude.Vertex + pass.Source.Vertex, head + ShaderPrelude.Fragment + pass.Source.Fragment, out string messages);
        if (Program == null) Debug.LogError(Describe(messages));
        else Uniforms = Array.ConvertAll(Program.Uniforms, uniform => new UniformSource(pass.Shader.Layout, uniform));
    }

    internal void Release()
    {
        if (Program != null) Graphics.Device.Delete(DeviceObject.Program, Program.Id);
    }

    /// <summary>Puts the shader's files in place of the compiler's numbers for them.</summary>
    string Describe(string messages)
    {
        var files = Pass.Shader.Files;
        string text = FileAndLine().Replace(messages, match =>
            int.Parse(match.Groups[1].ValueSpan) is var file && file < files.Count ? $"{files[file]}({match.Groups[2].Value})" : match.Value);
        return $"Shader '{Pass.Shader.name}' does not compile with keywords [{Keywords}]; it is drawn in the error colour.\n{text}";
    }

    [GeneratedRegex(@"^(?:ERROR: )?(\d+)[:(](\d+)\)?(?:\(\d+\))?", RegexOptions.Multiline)]
    private static partial Regex FileAndLine();
}
