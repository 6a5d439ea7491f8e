using System;
using Engine;
using Morvek.Gfx.MatFX;

namespace Morvek.Pylonix.Gfx.MatFX;

/// <summary>How a material is drawn: by its own mode, or see-through while its model fades.</summary>
static class MaterialModes
{
    /// <summary>Effects are drawn after other materials of the same kind.</summary>
    const int RenderQueueOffset = 20;
    const int FadeQueue = 3000;
    const int LessOrEqual = 4;

    enum RenderingMode { Opaque = 0, AlphaTest = 1, Transparent = 2, Additive = 3, SoftAdditive = 4, _Count = 5 }

    /// <summary>Factors for the new colour and for the one behind it, by the numbers that the shaders take.</summary>
    enum Factor { Zero = 0, One = 1, OneMinusBehind = 4, Alpha = 5, OneMinusAlpha = 10 }

    /// <summary>Sets shader, state and all that belongs to them. An unknown mode keeps its own blending.</summary>
    internal static void Apply(Material material, Shader shader, StateId state)
    {
        var mode = (RenderingMode)material.GetInt(ShaderFactory._Mode);
        material.SetInt(ShaderFactory._Status, (int)state);
        material.shader = shader;
        ShaderUsageInfo.EnableDissolvable(material, state == StateId.Dissolving);
        material.SetInt(ShaderFactory._ZTest, LessOrEqual);
        if (state is StateId.FadeIn or StateId.FadeOut) ApplyFade(material, mode);
        else ApplySolid(material, mode);
    }

    /// <summary>
    /// For a shared material that has another queue than its shader: its copy is drawn there too, unless it fades. An outline is never drawn earlier than
    /// usual, as what hides the model has to be there first.
    /// </summary>
    internal static void KeepOwnQueue(Material? shared, Material copy)
    {
        if (shared?.shader is not { } shader || shared.renderQueue == shader.renderQueue) return;
        if ((StateId)copy.GetInt(ShaderFactory._Status) is StateId.FadeIn or StateId.FadeOut) return;
        bool hasOutline = ShaderUsageInfo.Get(copy.shader).group.Length > 0;
        copy.renderQueue = hasOutline ? Math.Max(shared.renderQueue, copy.renderQueue) : shared.renderQueue;
    }

    static void ApplySolid(Material material, RenderingMode mode)
    {
        switch (mode)
        {
            case RenderingMode.Opaque: Set(material, "Opaque", Factor.One, Factor.Zero, true, false, false, 2000); break;
            case RenderingMode.AlphaTest: Set(material, "TransparentCutout", Factor.One, Factor.Zero, true, true, false, 2450); break;
            case RenderingMode.Transparent: Set(material, "Transparent", Factor.Alpha, Factor.OneMinusAlpha, false, false, true, 3000); break;
            case RenderingMode.Additive: Set(material, "Transparent", Factor.Alpha, Factor.One, false, false, false, 3000); break;
            case RenderingMode.SoftAdditive: Set(material, "Transparent", Factor.OneMinusBehind, Factor.One, false, false, false, 3000); break;
        }
    }

    static void ApplyFade(Material material, RenderingMode mode)
    {
        material.SetOverrideTag("RenderType", "Transparent");
        material.SetInt(ShaderFactory._ZWrite, 0);
        material.EnableKeyword("_ALPHABLEND_ON");
        material.renderQueue = FadeQueue;
        if (mode is < 0 or >= RenderingMode._Count) return;
        Switch(material, "_ALPHATEST_ON", mode == RenderingMode.AlphaTest);
        Blend(material, mode == RenderingMode.SoftAdditive ? Factor.OneMinusBehind : Factor.Alpha,
            mode is RenderingMode.Additive or RenderingMode.SoftAdditive ? Factor.One : Factor.OneMinusAlpha);
    }

    static void Set(Material material, string renderType, Factor source, Factor behind, bool writesDepth, bool testsAlpha, bool blendsAlpha, int queue)
    {
        material.SetOverrideTag("RenderType", renderType);
        Blend(material, source, behind);
        material.SetInt(ShaderFactory._ZWrite, writesDepth ? 1 : 0);
        Switch(material, "_ALPHATEST_ON", testsAlpha);
        Switch(material, "_ALPHABLEND_ON", blendsAlpha);
        material.renderQueue = queue + RenderQueueOffset;
    }

    static void Blend(Material material, Factor source, Factor behind)
    {
        material.SetInt(ShaderFactory._SrcBlend, (int)source);
        material.SetInt(ShaderFactory._DstBlend, (int)behind);
    }

    internal static void Switch(Material material, string keyword, bool enable)
    {
        if (enable) material.EnableKeyword(keyword);
        else material.DisableKeyword(keyword);
    }
}
