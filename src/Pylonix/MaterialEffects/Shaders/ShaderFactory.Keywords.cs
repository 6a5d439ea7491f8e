using System;
using Engine;
using Morvek.Base;
using Morvek.Gfx;
using static Morvek.Gfx.BaseMaterialsCache;

namespace Morvek.Pylonix.Gfx.MatFX;

// Effects that a shader has inside are switched by keywords, one of a list at a time.
partial class ShaderFactory
{
    /// <summary>By the effect; of the last two a material takes the one that fits its textures.</summary>
    public static readonly string[] ShaderKeyword_AddonFX = ["_ADDON_FX_NONE", "_ADDON_FX_FLUXAY", "_ADDON_FX_FLUXAYMASKED"];
    public static readonly string[] ShaderKeyword_MainFX = ["_MAIN_FX_NONE", "_MAIN_FX_SIDE_LIT", "_MAIN_FX_RIM_LIT"];
    public static readonly string[] ShaderKeyword_VertexSkinning = ["", "_VERTEX_SKINNING"];

    /// <summary>May choose another keyword of the list for a material.</summary>
    public delegate int KeywordModifier(Material material, int keywordIndex, string[] keywords);

    /// <summary>All others of the list go off; without a value this one too.</summary>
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
    public static int SetMaterialsKeyword(BaseMaterialsCache? cache, int propertyId, Ternary value, int keywordIndex, string[] keywords, KeywordModifier? keywordModifier)
    {
        int touched = 0;
        foreach (MaterialPair pair in new ModelMaterials(cache, RequirePropFromRenderer.Keyword))
        {
            if (pair._2 == null) continue;
            int index = keywordModifier?.Invoke(pair._2, keywordIndex, keywords) ?? keywordIndex;
            pair._2.SetInt(propertyId, index);
            if (value != Ternary.Default) EnableKeyword(pair._2, keywords[index], keywords, value == Ternary.Yes);
            else if (pair._1 != null && pair._1.HasProperty(propertyId) && pair._2.HasProperty(propertyId)) CopyKeywords(pair._1, pair._2, propertyId, keywords);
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
}
