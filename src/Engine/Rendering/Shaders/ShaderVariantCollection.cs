using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>Shaders with the keyword sets that a game will need, so that they can be compiled ahead.</summary>
public sealed class ShaderVariantCollection : EngineObject
{
    readonly List<(Shader Shader, HashSet<string> Keywords)> _variants = [];

    public int variantCount => _variants.Count;
    public int shaderCount => new HashSet<Shader>(_variants.ConvertAll(variant => variant.Shader)).Count;
    public bool isWarmedUp { get; private set; }

    /// <summary>False when the set is there already.</summary>
    public bool Add(Shader? shader, params string[] keywords)
    {
        if (shader == null || _variants.Exists(variant => variant.Shader == shader && variant.Keywords.SetEquals(keywords))) return false;
        _variants.Add((shader, [.. keywords]));
        isWarmedUp = false;
        return true;
    }

    /// <summary>Compiles every program that is not there yet, for things with and without bones, within the call.</summary>
    public void WarmUp()
    {
        foreach (var (shader, keywords) in _variants)
            foreach (var pass in shader.Passes)
                foreach (var features in (ReadOnlySpan<RendererFeatures>)[RendererFeatures.None, RendererFeatures.Skinned])
                    pass.GetVariant(pass.MaskOf(keywords), features);
        isWarmedUp = true;
    }
}
