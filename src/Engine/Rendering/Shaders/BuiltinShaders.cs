using System;
using System.Collections.Generic;
using System.IO;
using System.Reflection;

namespace Engine;

/// <summary>The shaders inside the engine's own assembly, each made when it is first asked for and kept.</summary>
static class BuiltinShaders
{
    const string Folder = "Shaders/", Extension = ".shader", FirstWord = "@shader ";

    static readonly Assembly s_assembly = typeof(BuiltinShaders).Assembly;
    static readonly Dictionary<string, string> s_files = FindFiles();
    static readonly Dictionary<string, Shader> s_loaded = [];

    internal static IEnumerable<string> Names => s_files.Keys;

    internal static Shader? Load(string name)
    {
        if (s_loaded.TryGetValue(name, out var shader) && shader) return shader;
        if (!s_files.TryGetValue(name, out string? file)) return null;
        return s_loaded[name] = new Shader(ShaderParser.Parse(Read(file)!, file, Read)) { hideFlags = HideFlags.DontUnloadUnusedAsset };
    }

    /// <summary>Null when there is no such file; also finds what the shaders include.</summary>
    internal static string? Read(string file)
    {
        using var stream = s_assembly.GetManifestResourceStream(Folder + file);
        if (stream == null) return null;
        using var reader = new StreamReader(stream);
        return reader.ReadToEnd();
    }

    /// <summary>Files by the names that their first lines give the shaders.</summary>
    static Dictionary<string, string> FindFiles()
    {
        var files = new Dictionary<string, string>();
        foreach (string resource in s_assembly.GetManifestResourceNames())
        {
            if (!resource.StartsWith(Folder, StringComparison.Ordinal) || !resource.EndsWith(Extension, StringComparison.Ordinal)) continue;
            using var reader = new StreamReader(s_assembly.GetManifestResourceStream(resource)!);
            files[reader.ReadLine()![FirstWord.Length..].Trim()] = resource[Folder.Length..];
        }
        return files;
    }
}
