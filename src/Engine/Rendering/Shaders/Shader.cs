using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>A program for surfaces, with its properties, tags and passes.</summary>
public sealed partial class Shader : EngineObject
{
    readonly ShaderSource _source;
    readonly ShaderPass[] _passes;

    internal Shader(ShaderSource source)
    {
        _source = source;
        name = source.Name;
        Layout = new PropertyLayout(source.Properties);
        _passes = new ShaderPass[source.Passes.Count];
        for (int i = 0; i < _passes.Length; i++) _passes[i] = new ShaderPass(this, i, source.Passes[i]);
        foreach (string error in source.Errors) Debug.LogError($"Shader '{name}' is broken; it is drawn in the error colour. {error}");
        ShaderRegistry.Add(this);
    }

    /// <summary>False when it does not compile; it is then drawn in a loud colour.</summary>
    public bool isSupported
    {
        get
        {
            if (IsDestroyed || _source.Errors.Count > 0) return false;
            foreach (var pass in _passes)
                if (pass.GetVariant(0, RendererFeatures.None).Program == null) return false;
            return true;
        }
    }

    public int renderQueue => _source.Queue;
    public int passCount => _passes.Length;

    internal PropertyLayout Layout { get; }
    internal ReadOnlySpan<ShaderPass> Passes => _source.Errors.Count > 0 ? default : _passes;
    internal bool ClampsDepth => _passes.Length > 0 && _passes[0].Source.States[(int)PassState.DepthClamp].Number != 0;
    internal List<string> Files => _source.Files;

    /// <summary>The shader's own value of a tag, "" when it has none.</summary>
    internal string GetTag(string tag) => _source.Tags.GetValueOrDefault(tag, "");

    public void GetProperties(List<ShaderProperty> properties)
    {
        properties.Clear();
        foreach (var property in _source.Properties) properties.Add(new ShaderProperty(property.Name, property.Kind));
    }
}
