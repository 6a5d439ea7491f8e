/*
 * Puts one of two materials into a slot of a renderer, and sets shadow and mirror types on
 * materials. Switch replaces the shared material, through Assign when there are several slots, or
 * for an overlapped binding hands the current one to a callback through Transfer. The type setters
 * write a number with SetValue and then bring the shader keywords in line with SetKeyword. They
 * raise their dirty flag but do not clear it, so a caller can gather changes over several calls.
 */
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Gfx;

/// <summary>Changes the materials of a scene's renderers, and what these say about shadows and mirrors.</summary>
static class SceneMaterials
{
    internal static readonly int ShadowType = Shader.PropertyToID("_ShadowType"), PlaneReflection = Shader.PropertyToID("_PlaneReflection"),
        SourceBlend = Shader.PropertyToID("_SrcBlend");

    static readonly int s_bumpMap = Shader.PropertyToID("_BumpMap");
    static readonly int[] s_mirrorValues =
        System.Array.ConvertAll(["_RefIntensity", "_RefDisScaleFactor", "_RefFresnelRange", "_RimBias", "_RimIntensity"], Shader.PropertyToID);

    /// <summary>False when the slot or the wanted material is missing.</summary>
    internal static bool Switch(
        in SceneObjectCache.MaterialDynamicBinding binding, bool enable, SceneObjectCache.MaterialTransfer? transfer, List<Material?>? buffer)
    {
        if (UDebug.enabled && (binding.renderer == null || binding.srcMaterial == null || binding.dstMaterial == null))
            ULogFile.Shared.instance.Log("Dynamic material bindings is missing, scene = {0}", SceneManager.GetActiveScene().name);
        Material? wanted = enable ? binding.dstMaterial : binding.srcMaterial;
        // Holds for overlapped bindings too, although those do not put the wanted material into
        // the slot.
        if (binding.renderer == null || wanted == null) return false;
        using GlobalBuffer<Material?>? own = buffer == null ? GlobalBuffer<Material?>.Get() : null;
        // A buffer from the caller is overwritten with the renderer's materials; one taken here is
        // disposed at the end of the method.
        buffer ??= own!;
        binding.renderer.GetSharedMaterials(buffer);
        // The cast catches negative indices as well: -1 becomes 4294967295, which is never below
        // Count.
        if ((uint)binding.matIndex >= (uint)buffer.Count) return false;
        if (binding.overlapped) Transfer(binding, enable, transfer);
        else if (buffer.Count == 1) binding.renderer.sharedMaterial = wanted;
        else
        {
            buffer[binding.matIndex] = wanted;
            Assign(binding.renderer, buffer);
        }
        return true;
    }

    internal static bool SetKeyword(Material material, string keyword, bool enable)
    {
        if (material.IsKeywordEnabled(keyword) == enable) return false;
        if (enable) material.EnableKeyword(keyword);
        else material.DisableKeyword(keyword);
        return true;
    }

    /// <summary>0 none, 1 the engine's, 2 those of the models. False for a material that knows no shadows.</summary>
    internal static bool SetShadowType(Material? material, int type, ref bool dirty)
    {
        if (!SetValue(material, ShadowType, type, ref dirty)) return false;
        // The keywords are set even when the number was right already, which mends a material
        // whose keywords disagree with it. Type 2 turns on the two projector keywords and turns
        // off the other three. The |= calls SetKeyword in every case, where || would skip it once
        // dirty is true.
        dirty |= SetKeyword(material!, "_SHADOWTYPE_OFF", type == 0);
        dirty |= SetKeyword(material!, "_SHADOWTYPE_PROJECTOR", type == 2);
        dirty |= SetKeyword(material!, "_SHADOWTYPE_BUILTIN", type == 1);
        dirty |= SetKeyword(material!, "_ENABLE_BUILTIN_SHADOW", type != 2);
        dirty |= SetKeyword(material!, "USE_PROJECTOR_SHADOW", type == 2);
        return true;
    }

    /// <summary>0 none, 1 a plain mirror, 2 a rippled one. False for a material that knows no mirrors.</summary>
    internal static bool SetPlanarReflectionType(Material? material, int type, ref bool dirty)
    {
        if (!SetValue(material, PlaneReflection, type, ref dirty)) return false;
        dirty |= SetKeyword(material!, "_PLANEREFLECTION_OFF", type == 0);
        dirty |= SetKeyword(material!, "_PLANEREFLECTION_SIMPLE", type == 1);
        dirty |= SetKeyword(material!, "_PLANEREFLECTION_BUMPY", type == 2);
        dirty |= SetKeyword(material!, "_USE_PLANAR_REFLECTION", type != 0);
        return true;
    }

    /// <summary>Makes a material mirror as another does.</summary>
    internal static void CopyMirror(Material? source, Material target)
    {
        if (source == null) return;
        int type = (int)source.GetFloat(PlaneReflection);
        bool dirty = false;
        SetPlanarReflectionType(target, type, ref dirty);
        foreach (int value in s_mirrorValues) target.SetFloat(value, source.GetFloat(value));
        // The bump map is copied for a rippled mirror alone; with type 0 or 1 the target keeps its
        // own.
        if (type == 2 && source.HasProperty(s_bumpMap)) target.SetTexture(s_bumpMap, source.GetTexture(s_bumpMap));
    }

    internal static Material MakeSeeThrough(Material solid)
    {
        const int SourceAlpha = 5, OneMinusSourceAlpha = 10, Transparent = 3000;
        const float Opacity = 0.28f;
        // Works on a copy, so renderers that share the solid material keep it. With this blending
        // an alpha of 0.28 shows 0.28 of the colour and 0.72 of what lies behind.
        var clear = new Material(solid) { name = solid.name, renderQueue = Transparent };
        clear.SetFloat(SourceBlend, SourceAlpha);
        clear.SetFloat("_DstBlend", OneMinusSourceAlpha);
        clear.SetFloat("_ZWrite", 0);
        clear.SetColor("_Color", solid.GetColor("_Color") with { a = Opacity });
        return clear;
    }

    static bool SetValue(Material? material, int property, float value, ref bool dirty)
    {
        if (material == null || !material.HasProperty(property)) return false;
        // An equal value is a success that does not raise dirty: the result tells whether the
        // material has the property, not whether it changed.
        if (material.GetFloat(property) == value) return true;
        material.SetFloat(property, value);
        return dirty = true;
    }

    static void Transfer(in SceneObjectCache.MaterialDynamicBinding binding, bool enable, SceneObjectCache.MaterialTransfer? transfer)
    {
        if (transfer == null || !Application.isPlaying) return;
        // Reading material or materials gives the renderer copies of its own, so the callback does
        // not change what other renderers share.
        Material? current = binding.matIndex == 0 ? binding.renderer!.material : binding.renderer!.materials[binding.matIndex];
        if (current != null) transfer(enable, current, binding.srcMaterial, binding.dstMaterial);
    }

    static void Assign(Renderer renderer, List<Material?> materials)
    {
        // The array must be as long as the list, since its length sets the number of the
        // renderer's slots.
        Material?[] array = MaterialInfoCache.GetStackMaterialArray(materials.Count);
        try
        {
            materials.CopyTo(array);
            renderer.sharedMaterials = array;
        }
        finally
        {
            // Runs even when copying or assigning throws.
            MaterialInfoCache.ClearStackMaterialArray(materials.Count);
        }
    }
}
