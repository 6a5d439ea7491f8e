/*
 * Switches a model's renderers, particles, trails and colliders on or off and moves them between
 * layers. RendererInfo holds the recorded state of a renderer, so a change made on the renderer
 * itself can be undone from it by ResetAllRenderers or by SetModelActive with null. Renderer
 * changes go through ForEachRenderer, and the recursive setters repeat a change on the models in
 * the slots.
 */
using System;
using Engine;
using Morvek.Base;
using Morvek.Gfx;

namespace Morvek.Core;

// Showing and hiding a model, and its layers.
partial class ModelInfoCache
{
    public RendererInfo? FindRenderer(Renderer? renderer)
    {
        // Without this, null would match the first entry whose renderer is missing.
        if (renderer == null) return null;
        return Array.Find(m_mainRenderers ?? [], info => info?.renderer == renderer) ?? Array.Find(m_otherRenderers ?? [], info => info?.renderer == renderer);
    }

    /// <summary>For a template that lists none: all below it but for those of effects and of other models. Null without any.</summary>
    RendererInfo[]? FindRenderers()
    {
        using GlobalBuffer<Renderer> renderers = GlobalBuffer<Renderer>.Get();
        GetComponentsInChildren(true, renderers);
        // The nearest model above a renderer owns it, so those of a model hanging in a slot are
        // left out.
        renderers.RemoveAll(renderer => renderer is ParticleSystemRenderer or TrailRenderer || renderer.GetComponentInParent<ModelInfoCache>() != this);
        return renderers.Count == 0 ? null : [.. renderers.ConvertAll(static renderer =>
        {
            var info = new RendererInfo();
            info.Init(renderer);
            return info;
        })];
    }

    /// <summary>Effects are shown or hidden at once, renderers when their settings are applied the next time.</summary>
    public void EnableAllRenderers(bool enable)
    {
        // Only the record changes here; ResetAllRenderers and SetModelActive(null) copy it to the
        // renderer, while SetModelActive(true) ignores it.
        ForEachRenderer(enable, static (enable, info) => info.enabled = enable);
        foreach (ParticleSystem system in m_particleSystems ?? [])
        {
            if (system != null && system.gameObject.TryGetComponent(out ParticleSystemRenderer? renderer)) renderer.enabled = enable;
        }
        foreach (TrailRenderer trail in m_trailRenderers ?? [])
        {
            if (trail != null) trail.enabled = enable;
        }
    }

    /// <summary>Gives the number of renderers.</summary>
    public int SetGraphicLayer(int layer)
    {
        // The record in info.layer stays as it was, so ResetAllRenderers can bring the old layer
        // back. Particle systems move too but are not counted.
        int count = ForEachRenderer(layer, static (layer, info) => info.renderer!.gameObject.layer = layer);
        foreach (ParticleSystem system in m_particleSystems ?? [])
        {
            if (system != null) system.gameObject.layer = layer;
        }
        return count;
    }

    /// <summary>Gives the number of colliders.</summary>
    public int SetPhysicsLayer(int layer)
    {
        int count = 0;
        foreach (ColliderInfo info in m_allColliders ?? [])
        {
            // Entries without a collider are not counted: three entries, one of them empty, give
            // 2.
            if (info?.collider == null) continue;
            info.collider.gameObject.layer = layer;
            count++;
        }
        return count;
    }

    /// <summary>Also of the models in the slots.</summary>
    public int SetGraphicLayerRecursively(int layer) => SetRecursively(layer, static (model, layer) => model.SetGraphicLayer(layer));
    public int SetPhysicsLayerRecursively(int layer) => SetRecursively(layer, static (model, layer) => model.SetPhysicsLayer(layer));

    /// <summary>Everything as the model had it at first.</summary>
    public void ResetAllRenderers()
    {
        ForEachRenderer(0, static (_, info) => (info.renderer!.enabled, info.renderer.gameObject.layer) = (info.enabled, info.layer));
        foreach (VFXInfo_PS info in m_particleSystemsInfo ?? [])
        {
            // The cast turns a negative index into a huge number, so one comparison rejects both
            // ends: -1 becomes 4294967295. A missing array counts as length 0 and rejects every
            // index.
            if ((uint)info.index >= (uint)(m_particleSystems?.Length ?? 0) || m_particleSystems![info.index] == null) continue;
            ParticleMain main = m_particleSystems[info.index].main;
            // Lifts the scaling by density that ReflushSelfLOD put on the limit.
            main.maxParticles = info.maxParticle;
        }
        foreach (TrailRenderer trail in m_trailRenderers ?? [])
        {
            if (trail != null) trail.Clear();
        }
    }

    /// <param name="active">None shows what the model itself shows.</param>
    public void SetModelActive(bool? active)
    {
        // The record is not touched, so a renderer recorded as off shows after true and is hidden
        // again after null.
        ForEachRenderer(active, static (active, info) => info.renderer!.enabled = active ?? info.enabled);
        foreach (TrailRenderer trail in m_trailRenderers ?? [])
        {
            if (trail != null) trail.enabled = active ?? trail.gameObject.activeSelf;
        }
        foreach (ParticleSystem system in m_particleSystems ?? [])
        {
            if (system == null) continue;
            // False leaves child systems alone, as this loop handles just the listed ones.
            system.Clear(false);
            system.time = 0;
            // With null, a system whose object ReflushSelfLOD has switched off is stopped, not
            // played.
            if (active ?? system.gameObject.activeSelf) system.Play(false);
            else system.Stop(false);
        }
    }

    /// <summary>
    /// Visits the main renderers, then the others, and gives the number visited. Entries without a
    /// renderer are skipped, so a visit may use info.renderer unchecked. The context parameter lets
    /// callers pass static lambdas that capture nothing.
    /// </summary>
    int ForEachRenderer<C>(C context, Action<C, RendererInfo> visit)
    {
        int count = 0;
        for (int i = 0; i < 2; i++)
        {
            foreach (RendererInfo info in (i == 0 ? m_mainRenderers : m_otherRenderers) ?? [])
            {
                if (info?.renderer == null) continue;
                visit(context, info);
                count++;
            }
        }
        return count;
    }

    int SetRecursively(int layer, Func<ModelInfoCache, int, int> set)
    {
        int count = set(this, layer);
        using GlobalBuffer<ModelInfoCache> models = GlobalBuffer<ModelInfoCache>.Get();
        FillSubsTo(models);
        // FillSubsTo puts this model at index 0, and it has been set above, so the loop starts at
        // 1. With 4 renderers here and 2 and 1 on two attached models, the result is 7.
        for (int i = 1; i < models.Count; i++) count += set(models[i], layer);
        return count;
    }
}
