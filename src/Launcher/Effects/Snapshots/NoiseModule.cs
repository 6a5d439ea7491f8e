/*
 * Holds the noise settings of one particle system so that they can be put on another. CopyFrom
 * reads them from a noise module that is on, and ApplyTo writes them to a system's own module and
 * switches it on. ParticleSystemData makes a record while it copies a system and takes a missing
 * one to mean that noise is off. Both methods go through the same fields, so a new field has to be
 * added to both or it is lost on the way.
 */
using Engine;

namespace Morvek.Core.Gfx;

public sealed class NoiseModule
{
    public bool separateAxes, damping, remapEnabled;
    /// <summary>
    /// Curves go together with the multiplier of the same name below; the three amounts at the end
    /// have none.
    /// </summary>
    public MinMaxCurve strength, strengthX, strengthY, strengthZ, scrollSpeed, remap, remapX, remapY, remapZ, positionAmount, rotationAmount, sizeAmount;
    public float strengthMultiplier, strengthXMultiplier, strengthYMultiplier, strengthZMultiplier, frequency, octaveMultiplier, octaveScale,
        scrollSpeedMultiplier, remapMultiplier, remapXMultiplier, remapYMultiplier, remapZMultiplier;
    public int octaveCount, quality;

    public bool CopyFrom(ParticleNoise source)
    {
        // A module that is off leaves the fields as they were and gives false. ParticleSystemData
        // tests the same flag before it makes a record, so it doesn't look at the result.
        if (!source.enabled) return false;
        (separateAxes, strength, strengthMultiplier) = (source.separateAxes, source.strength, source.strengthMultiplier);
        (strengthX, strengthXMultiplier) = (source.strengthX, source.strengthXMultiplier);
        (strengthY, strengthYMultiplier) = (source.strengthY, source.strengthYMultiplier);
        (strengthZ, strengthZMultiplier, frequency, damping) = (source.strengthZ, source.strengthZMultiplier, source.frequency, source.damping);
        (octaveCount, octaveMultiplier, octaveScale, quality) = (source.octaveCount, source.octaveMultiplier, source.octaveScale, source.quality);
        (scrollSpeed, scrollSpeedMultiplier, remapEnabled) = (source.scrollSpeed, source.scrollSpeedMultiplier, source.remapEnabled);
        (remap, remapMultiplier, remapX, remapXMultiplier) = (source.remap, source.remapMultiplier, source.remapX, source.remapXMultiplier);
        (remapY, remapYMultiplier, remapZ, remapZMultiplier) = (source.remapY, source.remapYMultiplier, source.remapZ, source.remapZMultiplier);
        (positionAmount, rotationAmount, sizeAmount) = (source.positionAmount, source.rotationAmount, source.sizeAmount);
        return true;
    }

    public bool ApplyTo(ParticleSystem system)
    {
        // Nothing hands the target back to the system, so this relies on writes to it reaching the
        // system directly.
        ParticleNoise target = system.noise;
        target.enabled = true;
        (target.separateAxes, target.strength, target.strengthMultiplier) = (separateAxes, strength, strengthMultiplier);
        (target.strengthX, target.strengthXMultiplier) = (strengthX, strengthXMultiplier);
        (target.strengthY, target.strengthYMultiplier) = (strengthY, strengthYMultiplier);
        (target.strengthZ, target.strengthZMultiplier, target.frequency, target.damping) = (strengthZ, strengthZMultiplier, frequency, damping);
        (target.octaveCount, target.octaveMultiplier, target.octaveScale, target.quality) = (octaveCount, octaveMultiplier, octaveScale, quality);
        (target.scrollSpeed, target.scrollSpeedMultiplier, target.remapEnabled) = (scrollSpeed, scrollSpeedMultiplier, remapEnabled);
        (target.remap, target.remapMultiplier, target.remapX, target.remapXMultiplier) = (remap, remapMultiplier, remapX, remapXMultiplier);
        (target.remapY, target.remapYMultiplier, target.remapZ, target.remapZMultiplier) = (remapY, remapYMultiplier, remapZ, remapZMultiplier);
        (target.positionAmount, target.rotationAmount, target.sizeAmount) = (positionAmount, rotationAmount, sizeAmount);
        return true;
    }
}
