using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;
using Engine;
using Morvek.Core;
using Morvek.Gfx.MatFX;

namespace Morvek.Pylonix.Gfx.MatFX;

/// <summary>
/// What the name of an effect shader says. A family of shaders differs in nothing else: "Path/Mode" is the plain one, and
/// "Hidden/Path/group^technique#Mode_state" a variant; each part is there only when it says something.
/// </summary>
public sealed class ShaderUsageInfo
{
    const string HiddenShader_Prefix = "Hidden/";

    static readonly ConditionalWeakTable<Shader, ShaderUsageInfo> s_known = [];
    static readonly ShaderUsageInfo s_none = new(null);

    /// <summary>The names of siblings that were requested before.</summary>
    readonly Dictionary<(string Group, string Technique, string State), string> _siblings = [];

    ShaderUsageInfo(Shader? shader)
    {
        this.shader = shader;
        string name = shader != null ? shader.name : "";
        ReadOnlySpan<char> rest = name.StartsWith(HiddenShader_Prefix, StringComparison.Ordinal) ? name.AsSpan(HiddenShader_Prefix.Length) : name;
        int slash = rest.LastIndexOf('/');
        if (slash < 0) return;
        path = rest[..slash].ToString();
        rest = rest[(slash + 1)..];
        group = Cut(ref rest, '^');
        int state = rest.IndexOf('_');
        if (state >= 0) rest = rest[..state];
        technique = Cut(ref rest, '#');
        mode = rest.ToString();
    }

    public Shader? shader { get; }
    public string path { get; } = "";
    public string group { get; } = "";
    public string technique { get; } = "";
    /// <summary>The kind of surface; without one this is no effect shader.</summary>
    public string mode { get; } = "";
    /// <summary>Of the material that was asked about; a shader alone has none.</summary>
    public StateId state { get; private set; }

    public static ShaderUsageInfo Get(Shader? shader) => shader == null ? s_none : s_known.GetValue(shader, static shader => new ShaderUsageInfo(shader));

    /// <summary>A copy that also tells the state of a material with this shader.</summary>
    internal ShaderUsageInfo With(StateId state)
    {
        var copy = (ShaderUsageInfo)MemberwiseClone();
        copy.state = state;
        return copy;
    }

    /// <summary>Null when it is not loaded.</summary>
    public Shader? FindSibling(string group, string technique, StateId state)
    {
        string suffix = SuffixOf(state);
        if (!_siblings.TryGetValue((group, technique, suffix), out string? name))
            _siblings[(group, technique, suffix)] = name = MakeFullName(path, mode, state, group, technique);
        return name.Length == 0 ? null : ShaderCache.Find(name);
    }

    /// <summary>Empty for what is no effect shader.</summary>
    public static string MakeFullName(string path, string mode, StateId state, string group, string technique)
    {
        if (path.Length == 0 || mode.Length == 0) return "";
        string suffix = SuffixOf(state);
        string prefix = suffix.Length + group.Length + technique.Length > 0 ? HiddenShader_Prefix : "";
        return $"{prefix}{path}/{With(group, "^")}{With(technique, "#")}{mode}{(suffix.Length > 0 ? "_" : "")}{suffix}";
    }

    public static void EnableDissolvable(Material material, bool enable)
    {
        material.SetInt(ShaderFactory._Dissolvable, enable ? 1 : 0);
        MaterialModes.Switch(material, "_DISSOLVABLE_ON", enable);
    }

    /// <summary>Says how the material's shadow is drawn.</summary>
    public static void ResetShadowCasterTag(Material material) =>
        material.SetOverrideTag("ShadowCaster", material.IsKeywordEnabled("_VERTEX_SKINNING") ? "Yes-Skinning" : "Yes");

    public override string ToString() =>
        $"group = {OrNone(group)}, technique = {OrNone(technique)}, mode = {OrNone(mode)}, status = {state.ToString().ToLowerInvariant()}";

    /// <summary>Fading in and fading out use the same shader; other states use the plain one.</summary>
    static string SuffixOf(StateId state) => state is StateId.FadeIn or StateId.FadeOut ? "fade" : "";

    static string With(string part, string end) => part.Length == 0 ? "" : part + end;
    static string OrNone(string part) => part.Length == 0 ? "none" : part;

    static string Cut(ref ReadOnlySpan<char> text, char end)
    {
        int at = text.IndexOf(end);
        if (at < 0) return "";
        string part = text[..at].ToString();
        text = text[(at + 1)..];
        return part;
    }
}
