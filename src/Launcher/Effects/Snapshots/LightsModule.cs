/*
 * Carries the lights settings of a particle system to another one, with the same contract as the
 * other modules: CopyFrom returns false and changes nothing for a disabled source, and ApplyTo
 * always enables the target.
 */
using Engine;

namespace Morvek.Core.Gfx;

public sealed class LightsModule
{
    public float ratio, rangeMultiplier, intensityMultiplier;
    public bool useRandomDistribution, useParticleColor, sizeAffectsRange, alphaAffectsIntensity;
    /// <summary>
    /// Held by reference and not as an index, unlike the force fields of ExternalForcesModule, so
    /// systems that get the same record all use this very light. Null is passed on as it is.
    /// </summary>
    public Light? light;
    public MinMaxCurve range, intensity;
    public int maxLights;

    public bool CopyFrom(ParticleLights source)
    {
        if (!source.enabled) return false;
        (ratio, useRandomDistribution, light, useParticleColor) = (source.ratio, source.useRandomDistribution, source.light, source.useParticleColor);
        (sizeAffectsRange, alphaAffectsIntensity) = (source.sizeAffectsRange, source.alphaAffectsIntensity);
        (range, rangeMultiplier, intensity, intensityMultiplier) = (source.range, source.rangeMultiplier, source.intensity, source.intensityMultiplier);
        maxLights = source.maxLights;
        return true;
    }

    public bool ApplyTo(ParticleSystem system)
    {
        ParticleLights target = system.lights;
        target.enabled = true;
        (target.ratio, target.useRandomDistribution, target.light, target.useParticleColor) = (ratio, useRandomDistribution, light, useParticleColor);
        (target.sizeAffectsRange, target.alphaAffectsIntensity) = (sizeAffectsRange, alphaAffectsIntensity);
        (target.range, target.rangeMultiplier, target.intensity, target.intensityMultiplier) = (range, rangeMultiplier, intensity, intensityMultiplier);
        target.maxLights = maxLights;
        return true;
    }
}
