/*
 * Turns renderers into a list of distinct draw states and draws each of them once. The collecting
 * methods append a RendererInfo per material, including materials that the scene may swap in. Draw
 * drops repeats by hash, puts the rest on the shared quads through Place, and calls Refresh for
 * each full batch and for a last partial one.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Gfx;

namespace Game;

partial class MaterialWarmupHelper
{
    /// <summary>A material, and what else decides how the driver draws it.</summary>
    public readonly record struct RendererInfo(
        Material? material, bool receiveShadows, byte reflectionProbeUsage, byte shadowCastingMode, byte lightProbeUsage, sbyte lightmapIndex)
    {
        const int Factor = 52;

        public override int GetHashCode()
        {
            unchecked
            {
                // 52 is even, so the product has a clear lowest bit, which the next line uses for
                // the shadow flag: id 10 gives 520, or 521 with shadows.
                int hash = material != null ? material.instanceId * Factor : 0;
                hash |= receiveShadows ? 1 : 0;
                hash = hash * Factor + reflectionProbeUsage;
                hash = hash * Factor + shadowCastingMode;
                hash = hash * Factor + lightProbeUsage;
                // The cast to byte keeps the index from being negative: -1 counts as 255.
                return hash * Factor + (byte)lightmapIndex;
            }
        }
    }

    static void CollectRendererInfo(Renderer renderer, List<RendererInfo> output)
    {
        foreach (Material? material in renderer.sharedMaterials) output.Add(Describe(material, renderer));
    }

    /// <summary>What the scene may put in the place of a material, or has put there.</summary>
    static void CollectReplacements(TArrayView<SceneObjectCache.MaterialDynamicBinding> bindings, Renderer renderer, List<RendererInfo> output)
    {
        // A negative length is read as an empty list.
        foreach (SceneObjectCache.MaterialDynamicBinding binding in new ReadOnlySpan<SceneObjectCache.MaterialDynamicBinding>(bindings.InternalData, 0, Math.Max(0, bindings.Length)))
        {
            // As uint, a negative index becomes a huge one, so a single comparison rejects both
            // ends.
            if (binding.renderer != renderer || (uint)binding.matIndex >= (uint)renderer.sharedMaterials.Length) continue;
            Material? now = renderer.sharedMaterials[binding.matIndex];
            // Adds whichever of the two materials is not on the renderer now.
            if (now == binding.srcMaterial) output.Add(Describe(binding.dstMaterial, renderer));
            else if (now == binding.dstMaterial) output.Add(Describe(binding.srcMaterial, renderer));
        }
    }

    static RendererInfo Describe(Material? material, Renderer renderer) => new(
        material, renderer.receiveShadows, (byte)renderer.reflectionProbeUsage, (byte)renderer.shadowCastingMode, (byte)renderer.lightProbeUsage, (sbyte)renderer.lightmapIndex);

    /// <summary>What is drawn alike is drawn once.</summary>
    internal int Draw(List<RendererInfo> infos)
    {
        int placed = 0;
        using (var known = GlobalHashSet<int>.Get())
        {
            foreach (RendererInfo info in infos)
            {
                if (!known.Add(info.GetHashCode())) continue;
                // The slot is taken before the count rises: the 64th info goes to quad 63, and the
                // next line then draws the batch.
                Place(info, m_meshRenderers[placed++ % MaxWarmupNumInBatch]);
                if (placed % MaxWarmupNumInBatch == 0) Refresh();
            }
        }
        if (placed % MaxWarmupNumInBatch is > 0 and int rest)
        {
            // With 70 distinct infos, 6 are left: quads 6 to 63 still show the first batch and are
            // turned off.
            for (int i = rest; i < MaxWarmupNumInBatch; i++) m_meshRenderers[i].enabled = false;
            Refresh();
        }
        // Leaves the quads hidden and holding no material.
        foreach (MeshRenderer quad in m_meshRenderers) (quad.enabled, quad.sharedMaterial) = (false, null);
        return placed;
    }

    static void Place(RendererInfo info, MeshRenderer quad)
    {
        (quad.enabled, quad.sharedMaterial, quad.lightmapIndex) = (true, info.material, info.lightmapIndex);
        (quad.lightProbeUsage, quad.reflectionProbeUsage, quad.shadowCastingMode) =
            ((LightProbeUsage)info.lightProbeUsage, (ReflectionProbeUsage)info.reflectionProbeUsage, (ShadowCastingMode)info.shadowCastingMode);
    }
}
