/*
 * Switches on the shader keywords by which materials show shadows, in one of two ways. With
 * globalReceiverEnabled the keyword is set for all shaders at once. Otherwise, if instancing is
 * on, objects with the receiver tag get copies of their materials, and only those copies carry the
 * keyword. Both ways follow enabled and m_projectorMode, so a refresh is needed after either
 * changes.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Gfx;

// What shows the shadows: all that asks for them, or only objects that are marked.
partial class ShadowRenderer
{
    const string ProjectorKeyword = "USE_PROJECTOR_SHADOW", SimpleKeyword = "USE_SIMPLE_SHADOW", ReceiverTag = "ShadowReceiver";

    static readonly int s_shadowType = Shader.PropertyToID("_ShadowType");
    /// <summary>Shaders of the ground have one of these in their names.</summary>
    static readonly string[] ShaderTags_ShadowReceiver = ["Master", "T4M", "litmap", "t4m"];

    bool m_globalReceiverEnabled;
    /// <summary>Marked objects get materials of their own.</summary>
    [Stored] bool m_enableMaterialInstancing;

    /// <summary>All shaders that can show shadows do.</summary>
    public bool globalReceiverEnabled
    {
        get => m_globalReceiverEnabled;
        set
        {
            // Outside play mode this is true whatever is asked for, as no material copies are made
            // there.
            m_globalReceiverEnabled = value || !Application.isPlaying;
            RefreshInstancedShadowReceivers(enabled);
        }
    }

    public static bool DoesSupportsProjectorShadow(Material? material) =>
        material != null && material.HasProperty(s_shadowType) && material.GetFloat(s_shadowType) == ShadowType_Projector;

    public static void DisableGlobalShaders()
    {
        Shader.DisableKeyword(ProjectorKeyword);
        Shader.DisableKeyword(SimpleKeyword);
    }

    public void RefreshShaderKeywords()
    {
        // Both are cleared first, so that after a change of mode the old keyword does not stay on
        // beside the new one.
        DisableGlobalShaders();
        if (enabled && m_globalReceiverEnabled) Shader.EnableKeyword(m_projectorMode ? ProjectorKeyword : SimpleKeyword);
    }

    /// <summary>Of one material; those that want no shadow of this kind stay as they are.</summary>
    public void RefreshShaderKeywords(Material? material)
    {
        // The kind is checked only while enabled; when disabled, both keywords are taken off any
        // material given.
        if (material == null || enabled && !DoesSupportsProjectorShadow(material)) return;
        Set(material, ProjectorKeyword, enabled && m_projectorMode);
        Set(material, SimpleKeyword, enabled && !m_projectorMode);
    }

    /// <summary>For a new place, whose marked objects show no shadows yet.</summary>
    public void RefreshInstancedShadowReceivers(bool on)
    {
        if (UDebug.enabled) ULogFile.Shared.instance.Log("RefreshInstancedShadowReceivers( {0} ), globalReceiverEnabled = {1}, enabled = {2}, instancing = {3}", on, m_globalReceiverEnabled, enabled, m_enableMaterialInstancing);
        RefreshShaderKeywords();
        // The flag on only allows new copies to be made. Copies from an earlier call are refreshed
        // either way, and their keywords follow enabled, not on.
        if (!Application.isPlaying || !m_enableMaterialInstancing || m_globalReceiverEnabled && enabled && !on) return;
        GameObject[] receivers = GameObject.FindGameObjectsWithTag(ReceiverTag);
        // Shared by all receivers of this call: ten stones with one material get one copy between
        // them, not ten.
        Dictionary<Material, Material> copies = [];
        foreach (GameObject receiver in receivers)
        {
            foreach (Renderer renderer in receiver.GetComponentsInChildren<Renderer>())
            {
                if (renderer is MeshRenderer or SkinnedMeshRenderer) UpdateMaterials(on, renderer, copies);
            }
        }
        ULogFile.Shared.instance.Log("ShadowReceiver count: {0}, material count: {1}", receivers.Length, copies.Count);
    }

    void UpdateMaterials(bool on, Renderer renderer, Dictionary<Material, Material> copies)
    {
        // The shared materials are read because asking for the renderer's own would make a copy
        // for each renderer.
        Material?[] materials = renderer.sharedMaterials;
        bool isChanged = false;
        for (int i = 0; i < materials.Length; i++)
        {
            if (materials[i] is not { } material || material == null || material.shader == null) continue;
            if (!copies.TryGetValue(material, out Material? own))
            {
                if (!DoesSupportsProjectorShadow(material) || !Array.Exists(ShaderTags_ShadowReceiver, material.shader.name.Contains)) continue;
                // The name tells a copy from an earlier call, which is used again instead of being
                // copied twice. Renaming such a material would break this.
                bool isCopy = material.name.Contains("(Clone)");
                if (!isCopy && !on) continue;
                own = isCopy ? material : new Material(material) { name = material.name + "(Clone)" };
                RefreshShaderKeywords(own);
                copies.Add(material, own);
            }
            // A copy used again stands for itself, so a renderer that has only such materials is
            // not written to.
            isChanged |= own != material;
            materials[i] = own;
        }
        if (isChanged) renderer.sharedMaterials = materials!;
    }

    static void Set(Material material, string keyword, bool isOn)
    {
        if (isOn) material.EnableKeyword(keyword);
        else material.DisableKeyword(keyword);
    }
}
