/*
 * Builds the tables of shadow receivers, mirrors and occluders by walking each material slot of
 * the renderers below the scene root. Awake calls FindBindings while m_version is zero, before it
 * tells its listeners. The walk sets no renderer's materials: it records which material a slot has
 * and which can take its place, and the switch methods read that later. The materials it makes are
 * gathered in one list at the end.
 */
using System.Collections.Generic;
using System.Linq;
using Engine;

namespace Morvek.Gfx;

// The tables of a scene that no tool has filled.
partial class SceneObjectCache
{
    const string OccluderTag = "GraphicOccluder";

    /// <summary>What receives shadows gets a material with and one without them, for all slots that share the first; what also mirrors changes its own copy.
    /// What is tagged as standing in the way can turn clear.</summary>
    void FindBindings()
    {
        m_version = Version;
        List<MaterialDynamicBinding> receivers = [], mirrors = [], occluders = [];
        // Keyed by the shared material: three slots with one receiving material give one pair, so
        // two copies and not six.
        Dictionary<Material, (Material Without, Material With)> copies = [];
        Dictionary<Material, Material> clear = [];
        foreach (Renderer renderer in GetComponentsInChildren<Renderer>(true))
        {
            Material?[] slots = renderer.sharedMaterials;
            for (int i = 0; i < slots.Length; i++)
            {
                if (slots[i] is not { } material || material == null) continue;
                bool isMirror = material.HasProperty(SceneMaterials.PlaneReflection) && material.GetFloat(SceneMaterials.PlaneReflection) > 0;
                var slot = new MaterialDynamicBinding { renderer = renderer, matIndex = i, srcMaterial = material, dstMaterial = material, overlapped = isMirror };
                if (isMirror) mirrors.Add(slot);
                // This stands before the shadow test, whose continue would otherwise skip
                // occluders that receive no shadows.
                if (renderer.CompareTag(OccluderTag) && material.HasProperty(SceneMaterials.SourceBlend))
                {
                    if (!clear.TryGetValue(material, out Material? seeThrough)) clear[material] = seeThrough = SceneMaterials.MakeSeeThrough(material);
                    occluders.Add(slot with { dstMaterial = seeThrough });
                }
                if (!material.HasProperty(SceneMaterials.ShadowType) || material.GetFloat(SceneMaterials.ShadowType) != 2) continue;
                // A mirror's slot keeps the scene's own material on both sides, because its values
                // are changed in place.
                if (!isMirror)
                {
                    if (!copies.TryGetValue(material, out var pair)) copies[material] = pair = (Copy(material, 0), Copy(material, 2));
                    (slot.srcMaterial, slot.dstMaterial) = pair;
                }
                receivers.Add(slot);
            }
        }
        (m_shadowReceivers, m_planarReflectionRenderers, m_graphicOccluders) = ([.. receivers], [.. mirrors], [.. occluders]);
        m_ownMaterials = [.. copies.Values.SelectMany(static pair => new[] { pair.Without, pair.With }), .. clear.Values];
    }

    static Material Copy(Material receiver, int shadowType)
    {
        var copy = new Material(receiver) { name = receiver.name };
        SetShadowType(copy, shadowType);
        return copy;
    }
}
