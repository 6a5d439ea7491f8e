/*
 * Carries the settings of two colour modules from one particle system to another: CopyFrom reads
 * them and ApplyTo writes them. CopyFrom returns false for a disabled source and leaves the fields
 * as they were, while ApplyTo enables the module in every case.
 */
using Engine;

namespace Morvek.Core.Gfx;

public sealed class ColorOverLifetimeModule
{
    public MinMaxGradient color;

    public bool CopyFrom(ParticleColorOverLifetime source)
    {
        if (!source.enabled) return false;
        color = source.color;
        return true;
    }

    public bool ApplyTo(ParticleSystem system)
    {
        // Nothing assigns target back to the system, so the writes rely on it being a view of that
        // system's own module.
        ParticleColorOverLifetime target = system.colorOverLifetime;
        target.enabled = true;
        target.color = color;
        return true;
    }
}

public sealed class ColorBySpeedModule
{
    public MinMaxGradient color;
    public Vector2 range;

    public bool CopyFrom(ParticleColorBySpeed source)
    {
        if (!source.enabled) return false;
        (color, range) = (source.color, source.range);
        return true;
    }

    public bool ApplyTo(ParticleSystem system)
    {
        ParticleColorBySpeed target = system.colorBySpeed;
        target.enabled = true;
        (target.color, target.range) = (color, range);
        return true;
    }
}
