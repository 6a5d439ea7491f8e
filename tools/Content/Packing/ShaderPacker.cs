using System.Collections.Generic;
using System.Text;
using Engine;

namespace Content;

/// <summary>Shaders stay text, with what they include; each is compiled once without keywords, with each of them, and with all.</summary>
sealed class ShaderPacker : IAssetPacker
{
    public AssetData Pack(AssetSource source)
    {
        var includes = new Dictionary<string, string>();
        string text = Encoding.UTF8.GetString(source.ReadBytes());
        var shader = ShaderParser.Parse(text, source.Path, name => includes[name] = Encoding.UTF8.GetString(source.ReadBytes(name, 1)));
        if (shader.Errors.Count > 0) throw new ContentException(string.Join('\n', shader.Errors));

        var layout = new PropertyLayout(shader.Properties);
        foreach (var pass in shader.Passes)
        {
            ulong all = (1ul << pass.Keywords.Count) - 1;
            Check(shader, layout, pass, 0);
            for (int i = 0; i < pass.Keywords.Count; i++) Check(shader, layout, pass, 1ul << i);
            if (pass.Keywords.Count > 1) Check(shader, layout, pass, all);
        }
        return new AssetData(nameof(Shader), new PackedShader(text, includes).ToArray());
    }

    static void Check(ShaderSource shader, PropertyLayout layout, ShaderPassSource pass, ulong keywords)
    {
        var (vertex, fragment) = ShaderCode.Build(layout, pass, keywords, RendererFeatures.None);
        string messages = ShaderCompiler.Check(vertex, fragment);
        if (messages != "") throw new ContentException($"{ShaderCode.WithFiles(messages, shader.Files).TrimEnd()}\n  with keywords [{ShaderCode.NamesOf(pass, keywords)}]");
    }
}
