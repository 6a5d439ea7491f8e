/*
 * Holds the two rotation settings of a particle system, one over a particle's lifetime and one by
 * its speed. In both, CopyFrom reads a module that is on and ApplyTo writes the values to another
 * system and switches its module on. ParticleSystemData makes each record only when the module is
 * on, and a missing record turns it off.
 */
using Engine;

namespace Morvek.Core.Gfx;

public sealed class RotationOverLifetimeModule
{
    public MinMaxCurve x, y, z;
    public float xMultiplier, yMultiplier, zMultiplier;
    public bool separateAxes;

    public bool CopyFrom(ParticleRotationOverLifetime source)
    {
        // False means nothing was read and the fields are unchanged.
        if (!source.enabled) return false;
        (x, xMultiplier, y, yMultiplier, z, zMultiplier) = (source.x, source.xMultiplier, source.y, source.yMultiplier, source.z, source.zMultiplier);
        separateAxes = source.separateAxes;
        return true;
    }

    public bool ApplyTo(ParticleSystem system)
    {
        // Values are written straight to the system's module; nothing is assigned back afterwards.
        ParticleRotationOverLifetime target = system.rotationOverLifetime;
        target.enabled = true;
        (target.x, target.xMultiplier, target.y, target.yMultiplier, target.z, target.zMultiplier) = (x, xMultiplier, y, yMultiplier, z, zMultiplier);
        target.separateAxes = separateAxes;
        return true;
    }
}

public sealed class RotationBySpeedModule
{
    public MinMaxCurve x, y, z;
    public float xMultiplier, yMultiplier, zMultiplier;
    public bool separateAxes;
    /// <summary>
    /// The one setting that the lifetime record doesn't have.
    /// </summary>
    public Vector2 range;

    public bool CopyFrom(ParticleRotationBySpeed source)
    {
        if (!source.enabled) return false;
        (x, xMultiplier, y, yMultiplier, z, zMultiplier) = (source.x, source.xMultiplier, source.y, source.yMultiplier, source.z, source.zMultiplier);
        (separateAxes, range) = (source.separateAxes, source.range);
        return true;
    }

    public bool ApplyTo(ParticleSystem system)
    {
        ParticleRotationBySpeed target = system.rotationBySpeed;
        target.enabled = true;
        (target.x, target.xMultiplier, target.y, target.yMultiplier, target.z, target.zMultiplier) = (x, xMultiplier, y, yMultiplier, z, zMultiplier);
        (target.separateAxes, target.range) = (separateAxes, range);
        return true;
    }
}
