/*
 * Keeps the settings of four particle modules that change how particles move: velocity, its limit,
 * inherited velocity and force. The four classes are independent of each other and work alike.
 * CopyFrom takes the values of an enabled module and gives true, or gives false and changes
 * nothing. ApplyTo fetches the matching module of the given system, turns it on, overwrites the
 * settings held here and gives true in every case.
 */
using Engine;

namespace Morvek.Core.Gfx;

/// <summary>
/// Each of the eleven curves has a multiplier of its own, and both are stored as the module reports
/// them; nothing is multiplied here. With a curve x and an xMultiplier of 2, the target is given
/// that same curve and 2.
/// </summary>
public sealed class VelocityOverLifetimeModule
{
    public MinMaxCurve x, y, z, orbitalX, orbitalY, orbitalZ, orbitalOffsetX, orbitalOffsetY, orbitalOffsetZ, radial, speedModifier;
    public float xMultiplier, yMultiplier, zMultiplier, orbitalXMultiplier, orbitalYMultiplier, orbitalZMultiplier, orbitalOffsetXMultiplier,
        orbitalOffsetYMultiplier, orbitalOffsetZMultiplier, radialMultiplier, speedModifierMultiplier;
    /// <summary>
    /// One space is kept for the whole module, not one for each axis.
    /// </summary>
    public ParticleSpace space;

    public bool CopyFrom(ParticleVelocity source)
    {
        // Only the module's own switch decides. An enabled module whose curves are all zero is
        // still copied and gives true.
        if (!source.enabled) return false;
        (x, xMultiplier, y, yMultiplier, z, zMultiplier) = (source.x, source.xMultiplier, source.y, source.yMultiplier, source.z, source.zMultiplier);
        (orbitalX, orbitalXMultiplier, orbitalY, orbitalYMultiplier) = (source.orbitalX, source.orbitalXMultiplier, source.orbitalY, source.orbitalYMultiplier);
        (orbitalZ, orbitalZMultiplier) = (source.orbitalZ, source.orbitalZMultiplier);
        (orbitalOffsetX, orbitalOffsetXMultiplier) = (source.orbitalOffsetX, source.orbitalOffsetXMultiplier);
        (orbitalOffsetY, orbitalOffsetYMultiplier) = (source.orbitalOffsetY, source.orbitalOffsetYMultiplier);
        (orbitalOffsetZ, orbitalOffsetZMultiplier) = (source.orbitalOffsetZ, source.orbitalOffsetZMultiplier);
        (radial, radialMultiplier) = (source.radial, source.radialMultiplier);
        (speedModifier, speedModifierMultiplier, space) = (source.speedModifier, source.speedModifierMultiplier, source.space);
        return true;
    }

    public bool ApplyTo(ParticleSystem system)
    {
        ParticleVelocity target = system.velocityOverLifetime;
        // Set before the values. The tuples below assign from left to right, so each curve is
        // written before its multiplier; keep that order, because a setter of the one may also
        // affect the other.
        target.enabled = true;
        (target.x, target.xMultiplier, target.y, target.yMultiplier, target.z, target.zMultiplier) = (x, xMultiplier, y, yMultiplier, z, zMultiplier);
        (target.orbitalX, target.orbitalXMultiplier, target.orbitalY, target.orbitalYMultiplier) = (orbitalX, orbitalXMultiplier, orbitalY, orbitalYMultiplier);
        (target.orbitalZ, target.orbitalZMultiplier) = (orbitalZ, orbitalZMultiplier);
        (target.orbitalOffsetX, target.orbitalOffsetXMultiplier) = (orbitalOffsetX, orbitalOffsetXMultiplier);
        (target.orbitalOffsetY, target.orbitalOffsetYMultiplier) = (orbitalOffsetY, orbitalOffsetYMultiplier);
        (target.orbitalOffsetZ, target.orbitalOffsetZMultiplier) = (orbitalOffsetZ, orbitalOffsetZMultiplier);
        (target.radial, target.radialMultiplier) = (radial, radialMultiplier);
        (target.speedModifier, target.speedModifierMultiplier, target.space) = (speedModifier, speedModifierMultiplier, space);
        return true;
    }
}

/// <summary>
/// Holds the speed limits together with the drag, as both belong to the same module.
/// </summary>
public sealed class LimitVelocityOverLifetimeModule
{
    public MinMaxCurve limitX, limitY, limitZ, limit, drag;
    public float limitXMultiplier, limitYMultiplier, limitZMultiplier, limitMultiplier, dampen, dragMultiplier;
    /// <summary>
    /// Whichever way separateAxes is set, the limits for the single axes and the common limit are
    /// all copied, so switching it later on the target still finds values for both cases.
    /// </summary>
    public bool separateAxes, multiplyDragByParticleSize, multiplyDragByParticleVelocity;
    public ParticleSpace space;

    public bool CopyFrom(ParticleVelocityLimit source)
    {
        // On false the earlier contents stay, so the result has to be checked before this object
        // is applied.
        if (!source.enabled) return false;
        (limitX, limitXMultiplier, limitY, limitYMultiplier) = (source.limitX, source.limitXMultiplier, source.limitY, source.limitYMultiplier);
        (limitZ, limitZMultiplier, limit, limitMultiplier) = (source.limitZ, source.limitZMultiplier, source.limit, source.limitMultiplier);
        (dampen, separateAxes, space, drag, dragMultiplier) = (source.dampen, source.separateAxes, source.space, source.drag, source.dragMultiplier);
        (multiplyDragByParticleSize, multiplyDragByParticleVelocity) = (source.multiplyDragByParticleSize, source.multiplyDragByParticleVelocity);
        return true;
    }

    public bool ApplyTo(ParticleSystem system)
    {
        ParticleVelocityLimit target = system.limitVelocityOverLifetime;
        // A limit that was off on the target comes on here, even if this object was never filled.
        target.enabled = true;
        (target.limitX, target.limitXMultiplier, target.limitY, target.limitYMultiplier) = (limitX, limitXMultiplier, limitY, limitYMultiplier);
        (target.limitZ, target.limitZMultiplier, target.limit, target.limitMultiplier) = (limitZ, limitZMultiplier, limit, limitMultiplier);
        (target.dampen, target.separateAxes, target.space, target.drag, target.dragMultiplier) = (dampen, separateAxes, space, drag, dragMultiplier);
        (target.multiplyDragByParticleSize, target.multiplyDragByParticleVelocity) = (multiplyDragByParticleSize, multiplyDragByParticleVelocity);
        return true;
    }
}

/// <summary>
/// The smallest of the four: a mode, one curve and its multiplier. The mode is kept as a plain
/// number and handed on without a check of its range.
/// </summary>
public sealed class InheritVelocityModule
{
    public int mode;
    public MinMaxCurve curve;
    public float curveMultiplier;

    public bool CopyFrom(ParticleInheritedVelocity source)
    {
        // Off means no record, not a record with a curve of zero.
        if (!source.enabled) return false;
        (mode, curve, curveMultiplier) = (source.mode, source.curve, source.curveMultiplier);
        return true;
    }

    public bool ApplyTo(ParticleSystem system)
    {
        ParticleInheritedVelocity target = system.inheritVelocity;
        // Needed because the target may be a system whose module is off; the values alone would
        // not turn it on.
        target.enabled = true;
        (target.mode, target.curve, target.curveMultiplier) = (mode, curve, curveMultiplier);
        return true;
    }
}

/// <summary>
/// Has the same three axes as the velocity module, but its own space and the randomized switch, so
/// the two cannot stand in for each other.
/// </summary>
public sealed class ForceOverLifetimeModule
{
    public MinMaxCurve x, y, z;
    public float xMultiplier, yMultiplier, zMultiplier;
    public ParticleSpace space;
    public bool randomized;

    public bool CopyFrom(ParticleForce source)
    {
        // Tested first, so that false leaves all the fields as they were.
        if (!source.enabled) return false;
        (x, xMultiplier, y, yMultiplier, z, zMultiplier) = (source.x, source.xMultiplier, source.y, source.yMultiplier, source.z, source.zMultiplier);
        (space, randomized) = (source.space, source.randomized);
        return true;
    }

    public bool ApplyTo(ParticleSystem system)
    {
        ParticleForce target = system.forceOverLifetime;
        // There is no way to turn a force off through this method: for a system that shall have
        // none, it must not be called.
        target.enabled = true;
        (target.x, target.xMultiplier, target.y, target.yMultiplier, target.z, target.zMultiplier) = (x, xMultiplier, y, yMultiplier, z, zMultiplier);
        (target.space, target.randomized) = (space, randomized);
        return true;
    }
}
