using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>What the engine adds to the keywords of a pass for one renderer.</summary>
[Flags]
enum RendererFeatures { None = 0, Skinned = 1, Lightmap = 2 }

/// <summary>One pass of a shader with a program for each keyword set that was ever drawn.</summary>
sealed class ShaderPass(Shader shader, int index, ShaderPassSource source)
{
    internal const int MostKeywords = 60;

    readonly Dictionary<ulong, ShaderVariant> _variants = [];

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
        ulong key = mask | (ulong)features << MostKeywords;
        if (!_variants.TryGetValue(key, out var variant)) _variants[key] = variant = new ShaderVariant(this, mask, features);
        return variant;
    }

    internal void Release()
    {
        foreach (var variant in _variants.Values) variant.Release();
        _variants.Clear();
    }
}
