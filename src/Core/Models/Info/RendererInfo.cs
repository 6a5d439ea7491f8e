/*
 * Copies the settings of a collider or renderer into plain fields when Init is called; nothing
 * here writes them back.
 */
using Engine;

namespace Morvek.Gfx;

/// <summary>A collider as its model had it.</summary>
public sealed class ColliderInfo
{
    public Collider? collider;
    public bool enabled;
    public int layer;

    public void Init(Collider? collider) =>
        (this.collider, enabled, layer) = collider != null ? (collider, collider.enabled, collider.gameObject.layer) : (null, false, 0);
}

/// <summary>A renderer as its model had it.</summary>
public sealed class RendererInfo
{
    public Renderer? renderer;
    public int layer;
    /// <summary>
    /// SwitchedParts overwrites this as a wish, leaving the renderer itself untouched.
    /// </summary>
    public bool enabled;
    public LightProbeUsage lightProbeUsage;
    public ReflectionProbeUsage reflectionProbeUsage;
    public ShadowCastingMode shadowCastingMode;

    public void Init(Renderer? renderer)
    {
        // A destroyed object equals null though its reference remains; storing a real null drops
        // that reference, and the settings become defaults.
        this.renderer = renderer != null ? renderer : null;
        (layer, enabled, lightProbeUsage, reflectionProbeUsage, shadowCastingMode) = this.renderer == null ? default
            : (renderer!.gameObject.layer, renderer.enabled, renderer.lightProbeUsage, renderer.reflectionProbeUsage, renderer.shadowCastingMode);
    }
}
