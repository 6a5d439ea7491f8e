using System.Collections.Generic;

namespace Engine;

/// <summary>What a shader file says, before anything is compiled.</summary>
sealed class ShaderSource
{
    internal string Name = "";
    internal int Queue = 2000;
    internal readonly List<ShaderPropertySource> Properties = [];
    internal readonly Dictionary<string, string> Tags = [];
    internal readonly List<ShaderPassSource> Passes = [];
    /// <summary>Files by the numbers in the code's line marks; 0 is the engine's own part.</summary>
    internal readonly List<string> Files = ["engine"];
    /// <summary>Messages with file and line; a shader with any is drawn as broken.</summary>
    internal readonly List<string> Errors = [];
}

sealed record ShaderPropertySource(string Name, ShaderPropertyKind Kind, Vector4 Default, string DefaultTexture, bool IsCube);

sealed class ShaderPassSource
{
    internal readonly List<string> Keywords = [];
    internal readonly StateValue[] States = StateValue.Defaults();
    internal string Vertex = "", Fragment = "";
}
