using Engine;
using Morvek.Gfx.MatFX;

namespace Morvek.Pylonix.Gfx.MatFX;

/// <summary>Gives a material another shader of its family, with the settings that this one needs.</summary>
public static partial class ShaderFactory
{
    public delegate bool ShaderChanger(Material? material, int value, bool testOnly);

    // What effects write by themselves.
    public static readonly int _Main_FX = Shader.PropertyToID("_Main_FX"), _Addon_FX = Shader.PropertyToID("_Addon_FX"), _VertexSkinning = Shader.PropertyToID("_VertexSkinning"),
        _XrayTex = Shader.PropertyToID("_XrayTex"), _Color = Shader.PropertyToID("_Color"), _DissolveTimeline = Shader.PropertyToID("_DissolveTimeline"),
        _Mode = Shader.PropertyToID("_Mode"), _Status = Shader.PropertyToID("_Status"), _Dissolvable = Shader.PropertyToID("_Dissolvable"),
        _SrcBlend = Shader.PropertyToID("_SrcBlend"), _DstBlend = Shader.PropertyToID("_DstBlend"), _ZWrite = Shader.PropertyToID("_ZWrite"), _ZTest = Shader.PropertyToID("_ZTest");

    /// <summary>What the game can set to say how they look, with <see cref="IMaterialFSM.SetProperty"/>.</summary>
    public static readonly int _MainTex = Shader.PropertyToID("_MainTex"), _TintColor = Shader.PropertyToID("_TintColor"), _RimColor = Shader.PropertyToID("_RimColor"),
        _Alpha = Shader.PropertyToID("_Alpha"), _FluxayColor1 = Shader.PropertyToID("_FluxayColor1"), _FluxayColor2 = Shader.PropertyToID("_FluxayColor2"),
        _FluxaySpeed = Shader.PropertyToID("_FluxaySpeed"), _FluxayTex = Shader.PropertyToID("_FluxayTex"), _FluxayMaskTex = Shader.PropertyToID("_FluxayMaskTex");

    /// <summary>For the state machine, which first asks whether a change is possible. The values are those of <see cref="Group"/>, <see cref="Technique"/> and <see cref="StateId"/>.</summary>
    public static readonly ShaderChanger ChangeShaderGroup = static (material, value, testOnly) => _ChangeShaderGroup(material, (Group)value, testOnly),
        ChangeShaderTechnique = static (material, value, testOnly) => _ChangeShaderTechnique(material, (Technique)value, testOnly),
        ChangeShaderState = static (material, value, testOnly) => _ChangeShaderState(material, (StateId)value, testOnly);

    /// <summary>Pattern of the x-ray outline, set by the game; owned here from then on.</summary>
    public static Texture? _XrayTex_Texture;
    /// <summary>Pattern of what flows over a model, set by the game; owned here from then on.</summary>
    public static Texture? _FluxayTex_Texture;

    public static string ShaderGroupToName(Group group) => group == Group.Xray ? "xray" : "";
    public static string ShaderTechniqueToName(Technique technique) => technique == Technique.Skinning ? "skinning" : "";

    /// <summary>False when the group is that already, or the family has no such shader that works here.</summary>
    public static bool _ChangeShaderGroup(Material? material, Group group, bool testOnly)
    {
        if (!TryRead(material, out ShaderUsageInfo usage, out StateId state) || usage.group == ShaderGroupToName(group)) return false;
        Shader? sibling = usage.FindSibling(ShaderGroupToName(group), usage.technique, state);
        if (sibling == null || !sibling.isSupported) return false;
        if (testOnly) return true;
        MaterialModes.Apply(material!, sibling, state);
        material!.SetTexture(_XrayTex, group == Group.Xray ? _XrayTex_Texture : null);
        return true;
    }

    public static bool _ChangeShaderTechnique(Material? material, Technique technique, bool testOnly)
    {
        if (!TryRead(material, out ShaderUsageInfo usage, out StateId state) || usage.technique == ShaderTechniqueToName(technique)) return false;
        return Change(material!, usage.FindSibling(usage.group, ShaderTechniqueToName(technique), state), state, testOnly);
    }

    public static bool _ChangeShaderState(Material? material, StateId state, bool testOnly)
    {
        if (!TryRead(material, out ShaderUsageInfo usage, out StateId now) || state == now) return false;
        return Change(material!, usage.FindSibling(usage.group, usage.technique, state), state, testOnly);
    }

    public static void Clear()
    {
        Unload(ref _XrayTex_Texture);
        Unload(ref _FluxayTex_Texture);
    }

    static bool Change(Material material, Shader? sibling, StateId state, bool testOnly)
    {
        if (sibling != null && !testOnly) MaterialModes.Apply(material, sibling, state);
        return sibling != null;
    }

    /// <summary>False for what is no effect shader.</summary>
    static bool TryRead(Material? material, out ShaderUsageInfo usage, out StateId state)
    {
        usage = ShaderUsageInfo.Get(material != null ? material.shader : null);
        state = material != null ? (StateId)material.GetInt(_Status) : StateId.None;
        return usage.mode.Length > 0;
    }

    static void Unload(ref Texture? texture)
    {
        if (texture != null) Resources.UnloadAsset(texture);
        texture = null;
    }
}
