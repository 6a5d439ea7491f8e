/*
 * Carries the trail settings of a particle system from one system to another. CopyFrom fills the
 * fields from a module that is on, and ApplyTo writes them to a system's trails and turns these
 * on. The fields are the only link between the two calls, so one filled object can serve several
 * systems.
 */
using Engine;

namespace Morvek.Core.Gfx;

public sealed class TrailModule
{
    /// <summary>
    /// A setting that is added here has to go into both methods: if CopyFrom leaves it out, ApplyTo
    /// writes its default over what the system had.
    /// </summary>
    public int mode, textureMode, ribbonCount;
    public float ratio, lifetimeMultiplier, minVertexDistance, widthOverTrailMultiplier, shadowBias;
    public MinMaxCurve lifetime, widthOverTrail;
    public bool worldSpace, dieWithParticles, sizeAffectsWidth, sizeAffectsLifetime, inheritParticleColor, generateLightingData, splitSubEmitterRibbons,
        attachRibbonsToTransform;
    public MinMaxGradient colorOverLifetime, colorOverTrail;

    public bool CopyFrom(ParticleTrails source)
    {
        // Leaves before the first assignment, so a refused copy never mixes old and new values.
        if (!source.enabled) return false;
        (mode, ratio, lifetime, lifetimeMultiplier) = (source.mode, source.ratio, source.lifetime, source.lifetimeMultiplier);
        (minVertexDistance, textureMode, worldSpace) = (source.minVertexDistance, source.textureMode, source.worldSpace);
        (dieWithParticles, sizeAffectsWidth, sizeAffectsLifetime) = (source.dieWithParticles, source.sizeAffectsWidth, source.sizeAffectsLifetime);
        (inheritParticleColor, colorOverLifetime) = (source.inheritParticleColor, source.colorOverLifetime);
        (widthOverTrail, widthOverTrailMultiplier, colorOverTrail) = (source.widthOverTrail, source.widthOverTrailMultiplier, source.colorOverTrail);
        (generateLightingData, ribbonCount, shadowBias) = (source.generateLightingData, source.ribbonCount, source.shadowBias);
        (splitSubEmitterRibbons, attachRibbonsToTransform) = (source.splitSubEmitterRibbons, source.attachRibbonsToTransform);
        return true;
    }

    public bool ApplyTo(ParticleSystem system)
    {
        ParticleTrails target = system.trails;
        // Turned on without a test, as no field here remembers an off state. Apply only after
        // CopyFrom gave true; an object that was never filled would switch trails on with default
        // values.
        target.enabled = true;
        (target.mode, target.ratio, target.lifetime, target.lifetimeMultiplier) = (mode, ratio, lifetime, lifetimeMultiplier);
        (target.minVertexDistance, target.textureMode, target.worldSpace) = (minVertexDistance, textureMode, worldSpace);
        (target.dieWithParticles, target.sizeAffectsWidth, target.sizeAffectsLifetime) = (dieWithParticles, sizeAffectsWidth, sizeAffectsLifetime);
        (target.inheritParticleColor, target.colorOverLifetime) = (inheritParticleColor, colorOverLifetime);
        (target.widthOverTrail, target.widthOverTrailMultiplier, target.colorOverTrail) = (widthOverTrail, widthOverTrailMultiplier, colorOverTrail);
        (target.generateLightingData, target.ribbonCount, target.shadowBias) = (generateLightingData, ribbonCount, shadowBias);
        (target.splitSubEmitterRibbons, target.attachRibbonsToTransform) = (splitSubEmitterRibbons, attachRibbonsToTransform);
        return true;
    }
}
