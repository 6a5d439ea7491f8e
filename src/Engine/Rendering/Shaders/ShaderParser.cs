using System;
using System.Globalization;
using System.Text;

namespace Engine;

/// <summary>
/// Reads shader files. A file is GLSL 3.30 with lines that begin with '@' in between:
/// <code>
/// @shader Folder/Name                     first; what Shader.Find looks for
/// @property _Color color 1 1 1 1          also: vector x y z w, float v, range min max v,
/// @property _MainTex texture white        texture or cube with white, black, gray or normal
/// @tag CastShadow Yes
/// @queue 3000                             2000 solid, 2450 cut out, 3000 blended; the default is 2000
/// @pass                                   one or more; everything below belongs to it
/// @keywords USE_A USE_B                   each set in use becomes a program of its own, with these as #define
/// @blend SrcAlpha OneMinusSrcAlpha        factors by name or number; the default is One Zero
/// @zwrite 1  @ztest LessEqual  @cull Back the defaults; also @colormask (bits r 1 g 2 b 4 a 8) and @depthclamp 1
/// @shared                                 code for both stages; what the vertex stage hands on is declared with VARYING
/// @flat vec3 sun = _LightColor[0].rgb     a value for both stages that is the same for a whole draw; before the first pass
/// @vertex                                 must write gl_Position
/// @fragment                               writes fragColor
/// @include file.cginc                     puts a file of the same folder here
/// </code>
/// A state may name a property instead of a value ("@zwrite _ZWrite"): the material then decides at each draw.
/// Before the first pass, @shared code goes into every pass.
///
/// What the fragment stage reads of uniforms should reach it as @flat: without a card, each of eight pixels that are shaded
/// at once would fetch a uniform for itself, which takes a quarter of the time of a frame.
/// Every card hands on fifteen vectors between the stages, some a few more.
///
/// Properties are declared by the engine and must not be declared again: a colour or vector as vec4, a number as float,
/// a texture T as sampler with T_ST (scale xy, offset zw) and T_TexelSize (1/w, 1/h, w, h). They come from the material
/// alone. Uniforms that the code declares itself are filled from the global values.
///
/// Every shader also has, in ShaderPrelude: the attributes inPosition inNormal inTangent inColor inUV0 inUV1 inCustom;
/// _View _Projection _ViewProjection _CameraPosition _Time _ScreenSize; the lights, ambient colours and fog; and in the
/// vertex stage _ObjectToWorld, _WorldToObject and the functions ObjectPosition(), ObjectNormal(), ToWorldNormal(n), which
/// follow the bones of skinned models. LIGHTMAP is defined for renderers with one, LIGHTS is how many lights reach the object
/// at most; code that asks for them gets a program for each case.
/// </summary>
sealed class ShaderParser
{
    internal const int LinesPerFile = 10000;

    readonly ShaderSource _source = new();
    readonly Func<string, string?> _include;
    readonly StringBuilder _shared = new(), _flats = new(), _passShared = new(), _vertex = new(), _fragment = new();
    ShaderPassSource? _pass;
    StringBuilder _target;
    int _file, _line;

    ShaderParser(Func<string, string?> include) => (_include, _target) = (include, _shared);

    /// <param name="text">The file's contents.</param>
    /// <param name="file">Its name in messages.</param>
    /// <param name="include">Gives the text of an included file, or null.</param>
    internal static ShaderSource Parse(string text, string file, Func<string, string?> include)
    {
        var parser = new ShaderParser(include);
        parser.ReadFile(text, file, 0);
        parser.EndPass();
        if (parser._source.Name == "") parser.Fail("the file has no @shader line");
        if (parser._source.Passes.Count == 0) parser.Fail("the shader has no @pass");
        return parser._source;
    }

    void ReadFile(string text, string file, int depth)
    {
        int outerFile = _file, outerLine = _line;
        _source.Files.Add(file);
        (_file, _line) = (_source.Files.Count - 1, 0);
        MarkLine();
        foreach (var raw in text.AsSpan().EnumerateLines())
        {
            _line++;
            if (raw.StartsWith('@')) ReadDirective(raw.ToString(), depth);
            else _target.Append(raw).Append('\n');
        }
        (_file, _line) = (outerFile, outerLine);
    }

    void ReadDirective(string line, int depth)
    {
        int comment = line.IndexOf("//", StringComparison.Ordinal);
        string[] words = (comment < 0 ? line : line[..comment]).Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries);
        var rest = words.AsSpan(1);
        switch (words[0])
        {
            case "@shader": _source.Name = string.Join(' ', rest); break;
            case "@property": ReadProperty(rest); break;
            case "@tag" when rest.Length == 2: _source.Tags[rest[0]] = rest[1]; break;
            case "@queue" when rest.Length == 1 && int.TryParse(rest[0], out int queue): _source.Queue = queue; break;
            case "@include" when rest.Length == 1: Include(rest[0], depth); return;
            case "@flat" when _pass == null && rest.Length > 3 && rest[2] == "=": AddFlat(rest); break;
            case "@pass": EndPass(); _source.Passes.Add(_pass = new ShaderPassSource()); _target = _passShared; break;
            case "@shared": _target = _pass == null ? _shared : _passShared; break;
            case "@vertex" when _pass != null: _target = _vertex; break;
            case "@fragment" when _pass != null: _target = _fragment; break;
            case "@keywords" when _pass != null: _pass.Keywords.AddRange(rest.ToArray()); break;
            default: if (!ReadState(words[0], rest)) Fail($"'{line}' is not understood here"); break;
        }
        MarkLine();
    }

    void Include(string name, int depth)
    {
        string? text = depth < 8 ? _include(name) : null;
        if (text == null) Fail(depth < 8 ? $"the included file '{name}' was not found" : $"'{name}' is included too deeply");
        else ReadFile(text, name, depth + 1);
        MarkLine();
    }

    void AddFlat(ReadOnlySpan<string> words)
    {
        _shared.Append($"flat VARYING {words[0]} {words[1]};\n");
        _flats.Append($"{string.Join(' ', words[1..])};\n");
    }

    void EndPass()
    {
        if (_pass == null) return;
        if (_pass.Keywords.Count > ShaderPass.MostKeywords) Fail($"a pass can tell at most {ShaderPass.MostKeywords} keywords apart");
        _pass.Vertex = $"#define main ShaderMain\n{_shared}{_passShared}{_vertex}#undef main\nvoid main() {{\n{_flats}ShaderMain();\n}}\n";
        _pass.Fragment = $"{_shared}{_passShared}{_fragment}";
        _passShared.Clear();
        _vertex.Clear();
        _fragment.Clear();
    }

    /// <summary>Tells the compiler where the next line of code comes from. Some lose the file's own number, so it is part of the line's.</summary>
    void MarkLine() => _target.Append(CultureInfo.InvariantCulture, $"#line {_file * LinesPerFile + _line + 1}\n");

    void Fail(string message) => _source.Errors.Add($"{_source.Files[_file]}({_line}): {message}");

    void ReadProperty(ReadOnlySpan<string> words)
    {
        if (words.Length < 2)
        {
            Fail("a property needs a name and a kind");
            return;
        }
        string kind = words[1];
        var values = words[2..];
        ShaderPropertySource? property = kind switch
        {
            "color" => Number(words[0], ShaderPropertyKind.Color, values, 4),
            "vector" => Number(words[0], ShaderPropertyKind.Vector, values, 4),
            "float" => Number(words[0], ShaderPropertyKind.Float, values, 1),
            "range" when values.Length is 2 or 3 => Number(words[0], ShaderPropertyKind.Range, values[2..], 1),
            "texture" or "cube" => new(words[0], ShaderPropertyKind.Texture, default, values.Length > 0 ? values[0] : "white", kind == "cube"),
            _ => null,
        };
        if (property == null) Fail($"the property {words[0]} has no kind or value that can be read");
        else _source.Properties.Add(property);
    }

    /// <summary>No values mean zero; fewer than wanted leave the rest zero.</summary>
    static ShaderPropertySource? Number(string name, ShaderPropertyKind kind, ReadOnlySpan<string> values, int most)
    {
        Vector4 value = default;
        if (values.Length > most) return null;
        for (int i = 0; i < values.Length; i++)
        {
            if (!float.TryParse(values[i], NumberStyles.Float, CultureInfo.InvariantCulture, out float number)) return null;
            value[i] = number;
        }
        return new ShaderPropertySource(name, kind, value, "", false);
    }

    bool ReadState(string directive, ReadOnlySpan<string> words)
    {
        if (_pass == null || words.Length == 0) return false;
        switch (directive)
        {
            case "@blend": return words.Length == 2 && Set<BlendFactor>(PassState.SourceBlend, words[0]) && Set<BlendFactor>(PassState.TargetBlend, words[1]);
            case "@ztest": return Set<CompareFunction>(PassState.DepthTest, words[0]);
            case "@cull": return Set<CullMode>(PassState.Cull, words[0]);
            case "@zwrite": return Set<Switch>(PassState.DepthWrite, words[0]);
            case "@depthclamp": return Set<Switch>(PassState.DepthClamp, words[0]);
            case "@colormask": return Set<Switch>(PassState.ColorMask, words[0]);
            default: return false;
        }
    }

    bool Set<T>(PassState state, string word) where T : struct, Enum
    {
        if (word.StartsWith('_')) _pass!.States[(int)state] = new StateValue(0, ShaderNames.ToId(word));
        else if (Enum.TryParse(word, true, out T value)) _pass!.States[(int)state] = new StateValue(Convert.ToInt32(value, CultureInfo.InvariantCulture));
        else return false;
        return true;
    }

    enum Switch { Off = 0, On = 1 }
}
