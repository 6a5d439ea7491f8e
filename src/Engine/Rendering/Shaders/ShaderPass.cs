using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>What the engine adds to the keywords of a pass for one renderer. The number of lights fits two bits.</summary>
[Flags]
enum RendererFeatures { None = 0, Skinned = 1, Lightmap = 2, TwoLights = 4, ThreeLights = 8, FiveLights = 12 }

/// <summary>One pass of a shader with a program for each keyword set that was ever drawn.</summary>
sealed class ShaderPass(Shader shader, int index, ShaderPassSource source)
{
    internal const int MostKeywords = 60;

    readonly Dictionary<ulong, ShaderVariant> _variants = [];
    readonly RendererFeatures _known = FeaturesOf(source);

    internal Shader Shader => shader;
    internal int Index => index;
    internal ShaderPassSource Source => source;
    internal List<string> Keywords => source.Keywords;

    /// <summary>The bits of those keywords of the pass that are on, here or for all.</summary>
    internal ulong MaskOf(HashSet<string> keywords)
    {
        ulong mask = 0;
        for (int i = 0; i < source.Keywords.Count; i++)
        {
            string keyword = source.Keywords[i];
            if (keywords.Contains(keyword) || GlobalKeywords.Contains(keyword)) mask |= 1ul << i;
        }
        return mask;
    }

    /// <summary>The program of a keyword set, compiled at its first use.</summary>
    internal ShaderVariant GetVariant(ulong mask, RendererFeatures features)
    {
        features &= _known;
        ulong key = mask | (ulong)features << MostKeywords;
        if (!_variants.TryGetValue(key, out var variant)) _variants[key] = variant = new ShaderVariant(this, mask, features);
        return variant;
    }

    /// <summary>Programs differ only in what the code asks about.</summary>
    static RendererFeatures FeaturesOf(ShaderPassSource source)
    {
        var features = source.Vertex.Contains("ObjectPosition") ? RendererFeatures.Skinned : RendererFeatures.None;
        if (source.Fragment.Contains("LIGHTMAP") || source.Vertex.Contains("LIGHTMAP")) features |= RendererFeatures.Lightmap;
        if (source.Fragment.Contains("LIGHTS") || source.Vertex.Contains("LIGHTS")) features |= RendererFeatures.FiveLights;
        return features;
    }

    internal void Release()
    {
        foreach (var variant in _variants.Values) variant.Release();
        _variants.Clear();
    }
}
