using System;
using System.Collections.Generic;
using System.Text;
using System.Text.RegularExpressions;

namespace Engine;

/// <summary>Puts together what the compiler gets, and tells its messages in terms of the shader's files.</summary>
static partial class ShaderCode
{
    /// <summary>Both stages of a pass for one set of its keywords.</summary>
    internal static (string Vertex, string Fragment) Build(PropertyLayout layout, ShaderPassSource pass, ulong keywords, RendererFeatures features)
    {
        var defines = new StringBuilder(ShaderPrelude.Version);
        if ((features & RendererFeatures.Skinned) != 0) defines.Append("#define SKINNED 1\n");
        if ((features & RendererFeatures.Lightmap) != 0) defines.Append("#define LIGHTMAP 1\n");
        defines.Append($"#define LIGHTS {LightsOf(features)}\n");
        for (int i = 0; i < pass.Keywords.Count; i++)
            if ((keywords >> i & 1) != 0) defines.Append($"#define {pass.Keywords[i]} 1\n");
        string head = $"{defines}{ShaderPrelude.Common}{layout.Declaration}";
        return (head + ShaderPrelude.Vertex + pass.Vertex, head + ShaderPrelude.Fragment + pass.Fragment);
    }

    static int LightsOf(RendererFeatures features) => (features & RendererFeatures.FiveLights) switch
    {
        RendererFeatures.FiveLights => 5,
        RendererFeatures.ThreeLights => 3,
        RendererFeatures.TwoLights => 2,
        _ => 1,
    };

    /// <summary>Names of the keywords that are on, with blanks between them.</summary>
    internal static string NamesOf(ShaderPassSource pass, ulong keywords) =>
        string.Join(' ', pass.Keywords.FindAll(keyword => (keywords >> pass.Keywords.IndexOf(keyword) & 1) != 0));

    /// <summary>Puts file and line in place of the numbers that the compiler knows them by.</summary>
    internal static string WithFiles(string messages, List<string> files) => CompilerLine().Replace(messages, match =>
    {
        var (file, line) = Math.DivRem(int.Parse(match.Groups[1].ValueSpan), ShaderParser.LinesPerFile);
        return file < files.Count ? $"{files[file]}({line})" : match.Value;
    });

    /// <summary>"0:12(5)", "0(12)" or "ERROR: 0:12" at the start of a line, by the maker of the driver.</summary>
    [GeneratedRegex(@"^(?:ERROR: )?\d+[:(](\d+)\)?(?:\(\d+\))?", RegexOptions.Multiline)]
    private static partial Regex CompilerLine();
}
