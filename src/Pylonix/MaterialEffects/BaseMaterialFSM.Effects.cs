/*
 * Puts lasting effects on the materials of a model's caches: a shader group, a technique, a main
 * effect and an add-on effect. Each setter first stores the value, then changes the materials in
 * the chosen slots, and ends with CommitAtRest, so that a resting state writes its own values
 * after the change. Shader changes pass through _ChangeShader, keyword changes through
 * SetMaterialsKeyword, and the technique has a loop of its own because it also switches meshes.
 * HasEffect judges from the stored values and counts whether anything shows.
 */
using Morvek.Base;
using Morvek.Gfx;
using Morvek.Gfx.MatFX;
using static Morvek.Gfx.BaseMaterialsCache;

namespace Morvek.Pylonix.Gfx.MatFX;

// Effects that stay until somebody takes them off. What was set last is kept for parts that the model gets later.
partial class BaseMaterialFSM
{
    /// <summary>
    /// Null means never set, which differs from a set None, though HasEffect treats both as no
    /// effect.
    /// </summary>
    Group? m_shaderGroup;
    Technique? m_shaderTechnique;
    MainFX? m_shaderMainFX;
    AddonFX? m_shaderAddonFX;
    /// <summary>Materials that show the effect; 0 without one.</summary>
    int m_activedTechniqueCount, m_activedMainFXCount, m_activedAddonFXCount;
    /// <summary>
    /// The slots asked for, not those that took the effect: it can be non-zero while the count is
    /// 0. AllSlots is stored as -1, and None as 0.
    /// </summary>
    int m_activedAddonFXMask;

    public Group? GetGroup() => m_shaderGroup;
    public Technique? GetTechnique() => m_shaderTechnique;
    public MainFX? GetMainFX() => m_shaderMainFX;
    public AddonFX? GetAddonFX() => m_shaderAddonFX;
    public int GetActivedTechniqueCount() => m_activedTechniqueCount;
    public int GetActivedMainFXCount() => m_activedMainFXCount;
    public int GetActivedAddonFXCount() => m_activedAddonFXCount;
    public int GetActivedAddonFXMask() => m_activedAddonFXMask;

    /// <summary>Something is shown that the shared materials don't have.</summary>
    internal bool HasEffect => m_tintColor != null || m_shaderGroup is not (null or Group.None)
        || m_activedTechniqueCount > 0 && m_shaderTechnique is not (null or Technique.None)
        || m_activedMainFXCount > 0 && m_shaderMainFX is not (null or MainFX.None)
        || m_activedAddonFXCount > 0 && m_shaderAddonFX is not (null or AddonFX.None);

    public void SetGroup(Group group)
    {
        m_shaderGroup = group;
        // The number of changes is dropped, since HasEffect goes by the group's value alone.
        _ChangeShader((int)group, ShaderFactory.ChangeShaderGroup, AllSlots);
        CommitAtRest();
    }

    public void SetTechnique(Technique tech)
    {
        m_shaderTechnique = tech;
        int changed = _ChangeShaderTechnique(tech);
        // Materials that were switched back are counted in the result too, so None must force 0.
        m_activedTechniqueCount = tech == Technique.None ? 0 : changed;
        CommitAtRest();
    }

    public void SetMainFX(MainFX mainFX)
    {
        m_shaderMainFX = mainFX;
        // Only these two write a keyword here; any other value leaves the count at 0.
        m_activedMainFXCount = mainFX is MainFX.Side_Lit or MainFX.Rim_Lit
            ? SetMaterialsKeyword(ShaderFactory._Main_FX, Ternary.Yes, (int)mainFX, ShaderFactory.ShaderKeyword_MainFX, AllSlots, null) : 0;
        if (mainFX == MainFX.None && dirty) SetMaterialsKeyword(ShaderFactory._Main_FX, Ternary.Default, 0, ShaderFactory.ShaderKeyword_MainFX, AllSlots, null);
        CommitAtRest();
    }

    public void SetAddonFX(AddonFX addon) => SetAddonFX(addon, AllSlots);

    public void SetAddonFX(AddonFX addon, int subMask)
    {
        // Read before the fields are overwritten, as the old effect has to be cleared where it was
        // put.
        int before = m_shaderAddonFX == null ? 0 : m_activedAddonFXMask;
        // With old slots 0b0110 and new 0b0001, None clears 0b0111, while another effect clears
        // 0b0110 and is then set on 0b0001 alone. Clearing must come first, or shared slots would
        // lose the new keyword.
        if (dirty) SetAddonKeyword(Ternary.Default, AddonFX.None, addon == AddonFX.None ? before | subMask : before);
        m_shaderAddonFX = addon;
        m_activedAddonFXMask = addon == AddonFX.None ? 0 : subMask;
        m_activedAddonFXCount = addon == AddonFX.Fluxy ? SetAddonKeyword(Ternary.Yes, addon, subMask) : 0;
        CommitAtRest();
    }

    int SetAddonKeyword(Ternary value, AddonFX addon, int subMask) =>
        SetMaterialsKeyword(ShaderFactory._Addon_FX, value, (int)addon, ShaderFactory.ShaderKeyword_AddonFX, subMask, ShaderFactory.AddonFXKeywordModifier);

    public int SetMaterialsKeyword(int id, Ternary value, int keywordIndex, string[] keywords, int subSlotMask, ShaderFactory.KeywordModifier? modifier)
    {
        int touched = 0;
        foreach (BaseMaterialsCache cache in Caches(subSlotMask)) touched += ShaderFactory.SetMaterialsKeyword(cache, id, value, keywordIndex, keywords, modifier);
        return touched;
    }

    /// <summary>True when a material has another shader now.</summary>
    public bool ChangeShaderState(StateId state, int subMask) => _ChangeShader((int)state, ShaderFactory.ChangeShaderState, subMask) > 0;

    /// <summary>Makes copies of the materials only when one of them can change. Gives the number that did.</summary>
    public int _ChangeShader(int value, ShaderFactory.ShaderChanger changer, int subMask)
    {
        int changed = 0;
        // This trial run asks for no shader copies, so a call that changes nothing ends here with
        // 0.
        if (!CanChange(value, changer, subMask)) return changed;
        foreach (BaseMaterialsCache cache in Caches(subMask))
        {
            foreach (MaterialPair pair in new ModelMaterials(cache, RequirePropFromRenderer.Shader))
            {
                // The last argument false applies the change; CanChange passes true only to ask.
                // Of three materials with one changed, the result is 1.
                if (changer(pair._2, value, false)) changed++;
            }
        }
        return changed;
    }

    /// <summary>A copy may have a state that its shared material never had.</summary>
    bool CanChange(int value, ShaderFactory.ShaderChanger changer, int subMask)
    {
        foreach (BaseMaterialsCache cache in Caches(subMask))
        {
            foreach (MaterialPair pair in new ModelMaterials(cache, RequirePropFromRenderer.Default))
            {
                // The copy is judged where there is one, otherwise the shared material.
                if (changer(pair._2 != null ? pair._2 : pair._1, value, true)) return true;
            }
        }
        return false;
    }

    /// <summary>A skinned mesh has a plain one for this; renderers without do not change. Gives the number of materials.</summary>
    int _ChangeShaderTechnique(Technique tech)
    {
        int changed = 0;
        // The mesh comes back also where the materials did so before.
        RequirePropFromRenderer needed = tech == Technique.None && !dirty ? RequirePropFromRenderer.Default : RequirePropFromRenderer.Keyword;
        // The technique's number is the index, so the table needs an entry for each value passed
        // in.
        string keyword = ShaderFactory.ShaderKeyword_VertexSkinning[(int)tech];
        foreach (BaseMaterialsCache cache in Caches(AllSlots))
        {
            foreach (BaseMaterialsCache.RendererInfo info in cache.GetAllRenderers(needed) ?? [])
            {
                // Runs before the checks below, so the mesh is switched even where no material is
                // touched.
                bool isSkinned = info.skinnedMeshInfo?.EnableSMesh(tech == Technique.Skinning) ?? false;
                // Only skinning needs a skinned mesh; other techniques go on to the materials
                // regardless.
                if (tech == Technique.Skinning && !isSkinned || info.renderer == null) continue;
                foreach (MaterialPair pair in info.materials ?? [])
                {
                    // Without a copy there is nothing to write to, and the shared material must
                    // stay as it is.
                    if (pair._2 == null) continue;
                    ShaderFactory.EnableKeyword(pair._2, keyword, ShaderFactory.ShaderKeyword_VertexSkinning, tech == Technique.Skinning);
                    pair._2.SetInt(ShaderFactory._VertexSkinning, (int)tech);
                    // The shadow caster's tag has to follow the keyword, so it is set in both
                    // directions.
                    MaterialInfoCache.sharedInstance?.SetOverrideTag(pair._2, "ShadowCaster", tech == Technique.Skinning ? "Yes-Skinning" : "Yes");
                    changed++;
                }
            }
        }
        return changed;
    }

    void CommitAtRest()
    {
        // In any other state nothing is committed here; the stored values simply remain.
        if (m_currentState != null && m_currentState == m_defaultState) GetCurrentState()?.Commit();
    }
}
