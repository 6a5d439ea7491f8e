/*
 * Switches the material slots of a scene between two quality states, one table for each kind of
 * effect. The public methods choose a table, a flag and, where values change in place, a transfer;
 * Switch or SwitchBack runs the table through ActiveMaterialDynamicBindings and logs the count.
 * Shadow receivers take a longer way, because an occluder can share a slot with a receiver:
 * TellOccluders must look at the slots before they change, and the clear ones are set again
 * afterwards. The small setters at the end pass on to SceneMaterials.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Gfx;

// Each switch gives the number of slots that now have the wanted material.
partial class SceneObjectCache
{
    /// <summary>
    /// The transfers ignore the flag and write fixed values, so the caller has to pick the one that
    /// fits: 0 takes shadows away, 2 gives them.
    /// </summary>
    static readonly MaterialTransfer s_noShadows = static (_, current, _, _) => SetShadowType(current, 0), s_modelShadows = static (_, current, _, _) => SetShadowType(current, 2),
        s_noMirror = static (_, current, _, _) => SetPlanarReflectionType(current, 0), s_mirror = static (_, current, source, _) => SceneMaterials.CopyMirror(source, current);

    /// <summary>Changes a slot's own material in place of replacing it.</summary>
    public delegate void MaterialTransfer(bool on, Material current, Material? source, Material? destination);

    public int ActiveShadowReceivers(bool enable) => SwitchReceivers(enable, isBack: false);
    public int DeactiveShadowReceivers() => SwitchReceivers(false, isBack: true);
    public int ActiveGraphicOccluders(bool enable) => Switch("ActiveGraphicOccluders", m_graphicOccluders, enable, null);
    public int DeactiveGraphicOccluders() => SwitchBack("DeactiveGraphicOccluders", m_graphicOccluders, false, null);
    public int ActiveLowQualityTerrains(bool enable) => Switch("ActiveLowQualityTerrains", m_terrainRenderers, enable, null);
    public int DeactiveLowQualityTerrains() => SwitchBack("DeactiveLowQualityTerrains", m_terrainRenderers, false, null);

    /// <summary>Here the first material of a slot is the one with a mirror.</summary>
    public int ActivePlanarReflectors(bool enable) => Switch("ActivePlanarReflectors", m_planarReflectionRenderers, !enable, enable ? s_mirror : s_noMirror);
    /// <summary>
    /// True chooses the second material, the side without a mirror, just as
    /// ActivePlanarReflectors(false) does; only the logged text differs.
    /// </summary>
    public int DeactivePlanarReflectors() => SwitchBack("DeactivePlanarReflectors", m_planarReflectionRenderers, true, s_noMirror);

    public static bool ActiveMaterialDynamicBinding(in MaterialDynamicBinding binding, bool enable, MaterialTransfer? matPropsTransfer, List<Material?>? buff) =>
        SceneMaterials.Switch(binding, enable, matPropsTransfer, buff);

    /// <summary>A slot that fails is logged, and does not count.</summary>
    public static int ActiveMaterialDynamicBindings(MaterialDynamicBinding[]? bindings, bool enable, MaterialTransfer? matPropsTransfer)
    {
        int switched = 0;
        if (bindings is not { Length: > 0 }) return switched;
        // One buffer serves the whole table and is given back when the method is left.
        using var buffer = GlobalBuffer<Material?>.Get();
        foreach (MaterialDynamicBinding binding in bindings)
        {
            // The try is inside the loop, so one slot that throws does not keep the rest from
            // being switched.
            try
            {
                if (SceneMaterials.Switch(binding, enable, matPropsTransfer, buffer)) switched++;
            }
            catch (Exception failure)
            {
                ULogFile.Shared.instance.LogException(failure);
            }
        }
        return switched;
    }

    /// <summary>What is clear at the moment stays so.</summary>
    int SwitchReceivers(bool receives, bool isBack)
    {
        using GlobalBuffer<int> clear = GlobalBuffer<int>.Get();
        // This has to come first: once the receivers are switched, a clear slot may no longer hold
        // the clear material by which it is recognised.
        TellOccluders(receives, clear);
        MaterialTransfer transfer = receives ? s_modelShadows : s_noShadows;
        int switched = isBack ? SwitchBack("DeactiveShadowReceivers", m_shadowReceivers, receives, transfer)
            : Switch("ActiveShadowReceivers", m_shadowReceivers, receives, transfer);
        // The receiver switch may have replaced the clear material, so it is put back. The indices
        // come from the table itself, which is why it cannot be null here.
        foreach (int occluder in clear) SceneMaterials.Switch(m_graphicOccluders![occluder], true, null, null);
        return switched;
    }

    /// <summary>What can turn clear comes back from there as the shadows have it from now on.</summary>
    /// <param name="clear">Gets those that are clear now.</param>
    void TellOccluders(bool receives, List<int> clear)
    {
        using GlobalBuffer<Material?> slots = GlobalBuffer<Material?>.Get();
        // With no table the length is null, the comparison is false and the loop does not run.
        for (int i = 0; i < m_graphicOccluders?.Length; i++)
        {
            // By reference, because the bindings are structs: a new srcMaterial written to a copy
            // would be lost.
            ref MaterialDynamicBinding occluder = ref m_graphicOccluders[i];
            (Renderer? renderer, int slot) = (occluder.renderer, occluder.matIndex);
            if (renderer == null || m_shadowReceivers == null) continue;
            // Overlapped receivers are passed over, as they keep their material and the occluder's
            // way back stays valid.
            int receiver = Array.FindIndex(m_shadowReceivers, other => !other.overlapped && other.matIndex == slot && other.renderer == renderer);
            if (receiver < 0) continue;
            renderer.GetSharedMaterials(slots);
            if (slot < slots.Count && slots[slot] == occluder.dstMaterial) clear.Add(i);
            // With shadows on, the way back leads to the receiver's second material, the one with
            // shadows; with shadows off, to its first.
            occluder.srcMaterial = receives ? m_shadowReceivers[receiver].dstMaterial : m_shadowReceivers[receiver].srcMaterial;
        }
    }

    public static bool SetKeywordEnable(Material material, string keyword, bool enable) => SceneMaterials.SetKeyword(material, keyword, enable);

    public static bool SetShadowType(Material? material, int value)
    {
        bool dirty = false;
        return SceneMaterials.SetShadowType(material, value, ref dirty);
    }

    public static bool SetShadowType(Material? material, int value, ref bool dirty) => SceneMaterials.SetShadowType(material, value, ref dirty);

    public static bool SetPlanarReflectionType(Material? material, int value)
    {
        bool dirty = false;
        return SceneMaterials.SetPlanarReflectionType(material, value, ref dirty);
    }

    public static bool SetPlanarReflectionType(Material? material, int value, ref bool dirty) => SceneMaterials.SetPlanarReflectionType(material, value, ref dirty);

    static int Switch(string operation, MaterialDynamicBinding[]? bindings, bool flag, MaterialTransfer? transfer)
    {
        int switched = ActiveMaterialDynamicBindings(bindings, flag, transfer);
        // A switch that changed nothing leaves no line in the log.
        if (switched > 0) ULogFile.Shared.instance.Log("{0}( {1} ) -> {2}", operation, flag, switched);
        return switched;
    }

    static int SwitchBack(string operation, MaterialDynamicBinding[]? bindings, bool flag, MaterialTransfer? transfer)
    {
        int switched = ActiveMaterialDynamicBindings(bindings, flag, transfer);
        if (switched > 0) ULogFile.Shared.instance.Log("{0}() -> {1}", operation, switched);
        return switched;
    }
}
