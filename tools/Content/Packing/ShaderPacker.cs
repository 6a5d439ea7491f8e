using System;
using System.Collections.Generic;
using System.Linq;
using System.Text;
using Engine;

namespace Content;

/// <summary>Shaders stay text, with what they include; each is compiled once without keywords, with each of them, and with all.</summary>
sealed class ShaderPacker : IAssetPacker
{
    public AssetData Pack(AssetSource source)
    {
        var includes = new Dictionary<string, string>();
        string text = Encoding.UTF8.GetString(source.ReadText());
        var shader = ShaderParser.Parse(text, source.Path, name =>
            source.ReadText(name) is { } part ? includes[name] = Encoding.UTF8.GetString(part) : null);
        // The parser knows an included file by its name in the shader, and what concerns no line lies in the engine's own part; whoever reads a message
        // wants to open the file.
        var files = shader.Files.ConvertAll(name => name == source.Path || name == shader.Files[0] ? source.File : source.FindFile(name) ?? name);
        if (shader.Errors.Count > 0) throw new ContentException(string.Join('\n', shader.Errors.Select(error => WithPlace(error, shader.Files, files))));

        var layout = new PropertyLayout(shader.Properties);
        foreach (var pass in shader.Passes)
        {
            ulong all = (1ul << pass.Keywords.Count) - 1;
            Check(files, layout, pass, 0);
            for (int i = 0; i < pass.Keywords.Count; i++) Check(files, layout, pass, 1ul << i);
            if (pass.Keywords.Count > 1) Check(files, layout, pass, all);
        }
        return new AssetData(nameof(Shader), new PackedShader(text, includes).ToArray());
    }

    static void Check(List<string> files, PropertyLayout layout, ShaderPassSource pass, ulong keywords)
    {
        var (vertex, fragment) = ShaderCode.Build(layout, pass, keywords, RendererFeatures.None);
        string messages = ShaderCompiler.Check(vertex, fragment);
        if (messages == "") return;
        string condition = keywords == 0 ? "" : $" (with the keywords {ShaderCode.NamesOf(pass, keywords)})";
        // Some compilers follow a wrong call with all functions that it does not fit.
        var lines = ShaderCode.WithFiles(messages, files).TrimEnd().Split('\n').Where(static line => !line.Contains("error:    "))
            .Select(line => line.StartsWith("error: ", StringComparison.Ordinal) ? $"{files[0]}(1): {line}" : line);
        throw new ContentException(string.Join('\n', lines) + condition);
    }

    /// <summary>Messages of the parser begin with a name and, in brackets, a line; 0 is for those that concern the whole file.</summary>
    static string WithPlace(string message, List<string> names, List<string> files)
    {
        int index = names.FindIndex(name => message.StartsWith(name + "(", StringComparison.Ordinal));
        if (index < 0) return message;
        int line = names[index].Length + 1, end = message.IndexOf("): ", line, StringComparison.Ordinal);
        return new ContentException(files[index], Math.Max(1, int.Parse(message[line..end])), message[(end + 3)..]).Message;
    }
}
