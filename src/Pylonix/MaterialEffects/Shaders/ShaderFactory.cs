using System;
using Engine;
using Morvek.Base;
using Morvek.Gfx;
using Morvek.Gfx.MatFX;
using DataType = Morvek.Base.DataTableEx.DataType;
using static Morvek.Gfx.BaseMaterialsCache;

namespace Morvek.Pylonix.Gfx.MatFX;

/// <summary>Gives a material another shader of its family, with the settings that this one needs.</summary>
public static class ShaderFactory
{
    /// <summary>Indexed by the effect. Of the last two keywords, a material uses the one that fits its textures.</summary>
    public static readonly string[] ShaderKeyword_AddonFX = ["_ADDON_FX_NONE", "_ADDON_FX_FLUXAY", "_ADDON_FX_FLUXAYMASKED"];
    public static readonly string[] ShaderKeyword_MainFX = ["_MAIN_FX_NONE", "_MAIN_FX_SIDE_LIT", "_MAIN_FX_RIM_LIT"];
    public static readonly string[] ShaderKeyword_VertexSkinning = ["", "_VERTEX_SKINNING"];

    public delegate bool ShaderChanger(Material? material, int value, bool testOnly);

    // Properties that effects write themselves.
    public static readonly int _Main_FX = Shader.PropertyToID("_Main_FX"), _Addon_FX = Shader.PropertyToID("_Addon_FX"),
        _VertexSkinning = Shader.PropertyToID("_VertexSkinning"), _XrayTex = Shader.PropertyToID("_XrayTex"), _Color = Shader.PropertyToID("_Color"),
        _DissolveTimeline = Shader.PropertyToID("_DissolveTimeline"), _Mode = Shader.PropertyToID("_Mode"), _Status = Shader.PropertyToID("_Status"),
        _Dissolvable = Shader.PropertyToID("_Dissolvable"), _SrcBlend = Shader.PropertyToID("_SrcBlend"), _DstBlend = Shader.PropertyToID("_DstBlend"),
        _ZWrite = Shader.PropertyToID("_ZWrite"), _ZTest = Shader.PropertyToID("_ZTest");

    /// <summary>Properties that the game can set to change how effects look, with <see cref="IMaterialFSM.SetProperty"/>.</summary>
    public static readonly int _MainTex = Shader.PropertyToID("_MainTex"), _TintColor = Shader.PropertyToID("_TintColor"),
        _RimColor = Shader.PropertyToID("_RimColor"), _Alpha = Shader.PropertyToID("_Alpha"), _FluxayColor1 = Shader.PropertyToID("_FluxayColor1"),
        _FluxayColor2 = Shader.PropertyToID("_FluxayColor2"), _FluxaySpeed = Shader.PropertyToID("_FluxaySpeed"),
        _FluxayTex = Shader.PropertyToID("_FluxayTex"), _FluxayMaskTex = Shader.PropertyToID("_FluxayMaskTex");

    /// <summary>
    /// For the state machine, which first asks whether a change is possible. The values are those of <see cref="Group"/>, <see cref="Technique"/> and
    /// <see cref="StateId"/>.
    /// </summary>
    public static readonly ShaderChanger ChangeShaderGroup = static (material, value, testOnly) => _ChangeShaderGroup(material, (Group)value, testOnly),
        ChangeShaderTechnique = static (material, value, testOnly) => _ChangeShaderTechnique(material, (Technique)value, testOnly),
        ChangeShaderState = static (material, value, testOnly) => _ChangeShaderState(material, (StateId)value, testOnly);

    /// <summary>Pattern of the x-ray outline, set by the game; owned here from then on.</summary>
    public static Texture? _XrayTex_Texture;
    /// <summary>Pattern of what flows over a model, set by the game; owned here from then on.</summary>
    public static Texture? _FluxayTex_Texture;

    public static string ShaderGroupToName(Group group) => group == Group.Xray ? "xray" : "";
    public static string ShaderTechniqueToName(Technique technique) => technique == Technique.Skinning ? "skinning" : "";

    public static string ShaderStateIdToName(StateId state) => state is >= StateId.None and < StateId._Count ? state.ToString() : "";

    /// <summary>In any letter case; <see cref="StateId.None"/> for a text that names no state.</summary>
    public static StateId StringToStateId(string? name)
    {
        for (StateId state = StateId.None; state < StateId._Count; state++)
        {
            if (state.ToString().Equals(name, StringComparison.OrdinalIgnoreCase)) return state;
        }
        return StateId.None;
    }

    /// <summary>What the name of the material's shader says, and the material's state.</summary>
    public static ShaderUsageInfo GetUsageInfo(Material? material)
    {
        TryRead(material, out ShaderUsageInfo usage, out StateId state);
        return usage.With(state);
    }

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

    public static bool _ChangeShaderState(Material? material, string? stateName, bool testOnly) =>
        _ChangeShaderState(material, StringToStateId(stateName), testOnly);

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

    // Effects inside a shader are selected by keywords, one of a list at a time.

    /// <summary>May choose another keyword of the list for a material.</summary>
    public delegate int KeywordModifier(Material material, int keywordIndex, string[] keywords);

    /// <summary>Disables all other keywords of the list; without a value, also this one.</summary>
    public static void EnableKeyword(Material material, string keyword, string[] options, bool value)
    {
        foreach (string option in options)
        {
            if (option.Length == 0) continue;
            if (value && option == keyword) material.EnableKeyword(option);
            else material.DisableKeyword(option);
        }
    }

    public static int AddonFXKeywordModifier(Material material, int keywordIndex, string[] keywords)
    {
        const string Plain = "_ADDON_FX_FLUXAY", Masked = "_ADDON_FX_FLUXAYMASKED";
        if (keywords[keywordIndex] is not (Plain or Masked)) return keywordIndex;
        bool hasMask = material.HasProperty(_FluxayMaskTex) && material.GetTexture(_FluxayMaskTex) != null;
        return Array.IndexOf(keywords, hasMask ? Masked : Plain);
    }

    /// <summary>On or off for all of a model's materials; the default is what each shared material says. Gives the number of materials.</summary>
    public static int SetMaterialsKeyword(
        BaseMaterialsCache? cache, int propertyId, Ternary value, int keywordIndex, string[] keywords, KeywordModifier? keywordModifier)
    {
        int touched = 0;
        foreach (MaterialPair pair in new ModelMaterials(cache, RequirePropFromRenderer.Keyword))
        {
            if (pair._2 == null) continue;
            int index = keywordModifier?.Invoke(pair._2, keywordIndex, keywords) ?? keywordIndex;
            pair._2.SetInt(propertyId, index);
            if (value != Ternary.Default) EnableKeyword(pair._2, keywords[index], keywords, value == Ternary.Yes);
            else if (pair._1 != null && pair._1.HasProperty(propertyId) && pair._2.HasProperty(propertyId))
                CopyKeywords(pair._1, pair._2, propertyId, keywords);
            touched++;
        }
        return touched;
    }

    static void CopyKeywords(Material source, Material target, int propertyId, string[] keywords)
    {
        foreach (string keyword in keywords)
        {
            if (keyword.Length == 0) continue;
            if (source.IsKeywordEnabled(keyword)) target.EnableKeyword(keyword);
            else target.DisableKeyword(keyword);
        }
        target.SetInt(propertyId, source.GetInt(propertyId));
    }

    // Values for all of a model's own materials. Each gives the number of materials that took it.

    public static int CommitPropsToShaders<T>(BaseMaterialsCache cache, int propertyId, T value)
    {
        int written = 0;
        foreach (MaterialPair pair in new ModelMaterials(cache, RequirePropFromRenderer.Property))
        {
            if (PropSetter<T>.Invoke(pair._2, propertyId, value)) written++;
        }
        return written;
    }

    public static int CommitPropsToShaders(BaseMaterialsCache cache, int propertyId, DataTableEx.Value value)
    {
        switch (value.valueType)
        {
            case DataType.UserData: return CommitPropsToShaders(cache, propertyId, value.ToUserData() as Texture);
            case DataType.Bool or DataType.Integer or DataType.Int64: return CommitPropsToShaders(cache, propertyId, value.ToInteger());
            case DataType.Double: return CommitPropsToShaders(cache, propertyId, value.ToNumber());
            case DataType.Vector2:
                value.Get(out Vector2 two);
                return CommitPropsToShaders(cache, propertyId, two);
            case DataType.Vector3:
                value.Get(out Vector3 three);
                return CommitPropsToShaders(cache, propertyId, three);
            case DataType.Vector4:
                value.Get(out Vector4 four);
                return CommitPropsToShaders(cache, propertyId, four);
            case DataType.Quaternion:
                value.Get(out Quaternion turn);
                return CommitPropsToShaders(cache, propertyId, turn);
            case DataType.Color4f:
                value.Get(out Color color);
                return CommitPropsToShaders(cache, propertyId, color);
            case DataType.Color32:
                value.Get(out Color32 bytes);
                return CommitPropsToShaders(cache, propertyId, bytes);
            default: return 0;
        }
    }

    /// <summary>Changes a colour in place of setting it.</summary>
    public static int CommitPropsToShaders(
        BaseMaterialsCache cache, int propertyId, in Color value, ColorFieldMask mask, ColorModifyType modifyType, in Color? tint, ColorSourceType source)
    {
        int written = 0;
        foreach (MaterialPair pair in new ModelMaterials(cache, RequirePropFromRenderer.Property))
        {
            if (pair._1 == null || pair._2 == null || !pair._2.HasProperty(propertyId)) continue;
            Color from = (source == ColorSourceType.Current ? pair._2 : pair._1).GetColor(propertyId);
            pair._2.SetColor(propertyId, _GetModifiedColor(from, value, mask, modifyType, tint));
            written++;
        }
        return written;
    }

    /// <summary>A tint scales what the colour begins with, or else what replaces it.</summary>
    public static Color _GetModifiedColor(in Color from, in Color value, ColorFieldMask mask, ColorModifyType modifyType, in Color? tint)
    {
        Color shade = tint ?? Color.white;
        return modifyType == ColorModifyType.Replace
            ? CombineColor(from, value * shade, modifyType, mask)
            : CombineColor(from * shade, value, modifyType, mask);
    }

    /// <summary>Channels outside the mask keep the value of the first colour.</summary>
    public static Color CombineColor(in Color a, in Color b, ColorModifyType type, ColorFieldMask mask)
    {
        Color all = type switch
        {
            ColorModifyType.Modulate => a * b,
            ColorModifyType.Add => new Color(a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a),
            _ => b,
        };
        if (mask == ColorFieldMask.All) return all;
        return new Color(
            (mask & ColorFieldMask.R) != 0 ? all.r : a.r, (mask & ColorFieldMask.G) != 0 ? all.g : a.g,
            (mask & ColorFieldMask.B) != 0 ? all.b : a.b, (mask & ColorFieldMask.A) != 0 ? all.a : a.a);
    }
}
