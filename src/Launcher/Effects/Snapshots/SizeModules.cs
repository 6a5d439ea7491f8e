/*
 * Holds the two size settings of a particle system, over lifetime and by speed. CopyFrom fills a
 * record from a module that is on, and ApplyTo writes it to another system and switches that
 * module on. ParticleSystemData makes the records and turns a module off when its record is
 * missing.
 */
using Engine;

namespace Morvek.Core.Gfx;

public sealed class SizeOverLifetimeModule
{
    /// <summary>
    /// The single curve and the three axis curves are both kept, whatever separateAxes says, so the
    /// target gets the complete set.
    /// </summary>
    public MinMaxCurve size, x, y, z;
    public float sizeMultiplier, xMultiplier, yMultiplier, zMultiplier;
    public bool separateAxes;

    public bool CopyFrom(ParticleSizeOverLifetime source)
    {
        // When the module is off the old values stay and the result is false.
        if (!source.enabled) return false;
        (size, sizeMultiplier, x, xMultiplier) = (source.size, source.sizeMultiplier, source.x, source.xMultiplier);
        (y, yMultiplier, z, zMultiplier, separateAxes) = (source.y, source.yMultiplier, source.z, source.zMultiplier, source.separateAxes);
        return true;
    }

    public bool ApplyTo(ParticleSystem system)
    {
        ParticleSizeOverLifetime target = system.sizeOverLifetime;
        target.enabled = true;
        (target.size, target.sizeMultiplier, target.x, target.xMultiplier) = (size, sizeMultiplier, x, xMultiplier);
        (target.y, target.yMultiplier, target.z, target.zMultiplier, target.separateAxes) = (y, yMultiplier, z, zMultiplier, separateAxes);
        return true;
    }
}

public sealed class SizeBySpeedModule
{
    public MinMaxCurve size, x, y, z;
    public float sizeMultiplier, xMultiplier, yMultiplier, zMultiplier;
    public bool separateAxes;
    /// <summary>
    /// Exists only here: the lifetime record has no such setting, and is otherwise the same.
    /// </summary>
    public Vector2 range;

    public bool CopyFrom(ParticleSizeBySpeed source)
    {
        if (!source.enabled) return false;
        (size, sizeMultiplier, x, xMultiplier) = (source.size, source.sizeMultiplier, source.x, source.xMultiplier);
        (y, yMultiplier, z, zMultiplier, separateAxes, range) = (source.y, source.yMultiplier, source.z, source.zMultiplier, source.separateAxes, source.range);
        return true;
    }

    public bool ApplyTo(ParticleSystem system)
    {
        // Writes go directly to the system's module, with no step to store it back.
        ParticleSizeBySpeed target = system.sizeBySpeed;
        target.enabled = true;
        (target.size, target.sizeMultiplier, target.x, target.xMultiplier) = (size, sizeMultiplier, x, xMultiplier);
        (target.y, target.yMultiplier, target.z, target.zMultiplier, target.separateAxes, target.range) = (y, yMultiplier, z, zMultiplier, separateAxes, range);
        return true;
    }
}
