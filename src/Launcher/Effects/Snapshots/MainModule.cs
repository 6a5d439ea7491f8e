/*
 * Carries the main settings of a particle system to another one: lifetime, speed, size, rotation,
 * colour, space and the way it runs. Unlike the other modules this one has no enabled flag to
 * test, so CopyFrom and ApplyTo do all their work on every call and return true. The curves and
 * the colour change between the engine's types and the stored ones in the assignments themselves,
 * through the implicit operators of MinMaxCurve and MinMaxGradient.
 */
using Engine;

namespace Morvek.Core.Gfx;

/// <summary>What particles start with, and how the system runs.</summary>
public sealed class MainModule
{
    /// <summary>
    /// Each multiplier is written right after the curve it belongs to, because a tuple assignment
    /// reads all its values first and then writes from left to right. Keep that order when the
    /// lines are rearranged.
    /// </summary>
    public float duration, startDelayMultiplier, startLifetimeMultiplier, startSpeedMultiplier, startSizeMultiplier, startSizeXMultiplier, startSizeYMultiplier,
        startSizeZMultiplier, startRotationMultiplier, startRotationXMultiplier, startRotationYMultiplier, startRotationZMultiplier, flipRotation,
        gravityModifierMultiplier, simulationSpeed;
    /// <summary>
    /// startSize3D and startRotation3D don't choose what is stored: the single value and the three
    /// axes are copied either way. ApplyTo writes each flag before the sizes or rotations that it
    /// concerns.
    /// </summary>
    public bool loop, prewarm, startSize3D, startRotation3D, useUnscaledTime, playOnAwake;
    /// <summary>
    /// A start speed between 2 and 5, for example, is kept as constantMin 2 and constantMax 5, with
    /// no curves and a curveMultiplier of 0.
    /// </summary>
    public MinMaxCurve startDelay, startLifetime, startSpeed, startSize, startSizeX, startSizeY, startSizeZ, startRotation, startRotationX, startRotationY,
        startRotationZ, gravityModifier;
    /// <summary>
    /// If this holds a gradient, the systems made from the record are given the same engine
    /// gradient, which Gradient keeps after its first use.
    /// </summary>
    public MinMaxGradient startColor;
    public ParticleSpace simulationSpace;
    /// <summary>
    /// Kept by reference, so a record applied to several systems gives them all the same transform;
    /// null is passed on too.
    /// </summary>
    public Transform? customSimulationSpace;
    public ParticleScaling scalingMode;
    public int maxParticles, emitterVelocityMode, ringBufferMode, cullingMode;
    public ParticleStopAction stopAction;
    public Vector2 ringBufferLoopRange;

    /// <summary>
    /// Every field is overwritten, so a record that is read again keeps nothing of the earlier
    /// source.
    /// </summary>
    public bool CopyFrom(ParticleMain source)
    {
        (duration, loop, prewarm) = (source.duration, source.loop, source.prewarm);
        (startDelay, startDelayMultiplier) = (source.startDelay, source.startDelayMultiplier);
        (startLifetime, startLifetimeMultiplier) = (source.startLifetime, source.startLifetimeMultiplier);
        (startSpeed, startSpeedMultiplier, startSize3D) = (source.startSpeed, source.startSpeedMultiplier, source.startSize3D);
        (startSize, startSizeMultiplier) = (source.startSize, source.startSizeMultiplier);
        (startSizeX, startSizeXMultiplier) = (source.startSizeX, source.startSizeXMultiplier);
        (startSizeY, startSizeYMultiplier) = (source.startSizeY, source.startSizeYMultiplier);
        (startSizeZ, startSizeZMultiplier, startRotation3D) = (source.startSizeZ, source.startSizeZMultiplier, source.startRotation3D);
        (startRotation, startRotationMultiplier) = (source.startRotation, source.startRotationMultiplier);
        (startRotationX, startRotationXMultiplier) = (source.startRotationX, source.startRotationXMultiplier);
        (startRotationY, startRotationYMultiplier) = (source.startRotationY, source.startRotationYMultiplier);
        (startRotationZ, startRotationZMultiplier, flipRotation) = (source.startRotationZ, source.startRotationZMultiplier, source.flipRotation);
        (startColor, gravityModifier, gravityModifierMultiplier) = (source.startColor, source.gravityModifier, source.gravityModifierMultiplier);
        (simulationSpace, customSimulationSpace, simulationSpeed) = (source.simulationSpace, source.customSimulationSpace, source.simulationSpeed);
        (useUnscaledTime, scalingMode, playOnAwake, maxParticles) = (source.useUnscaledTime, source.scalingMode, source.playOnAwake, source.maxParticles);
        (emitterVelocityMode, stopAction, ringBufferMode) = (source.emitterVelocityMode, source.stopAction, source.ringBufferMode);
        (ringBufferLoopRange, cullingMode) = (source.ringBufferLoopRange, source.cullingMode);
        return true;
    }

    /// <summary>
    /// Mirrors CopyFrom line by line. A new setting needs a field and a place in both methods; if
    /// it is missing here, the target silently keeps its own value.
    /// </summary>
    public bool ApplyTo(ParticleSystem system)
    {
        ParticleMain target = system.main;
        (target.duration, target.loop, target.prewarm) = (duration, loop, prewarm);
        (target.startDelay, target.startDelayMultiplier) = (startDelay, startDelayMultiplier);
        (target.startLifetime, target.startLifetimeMultiplier) = (startLifetime, startLifetimeMultiplier);
        (target.startSpeed, target.startSpeedMultiplier, target.startSize3D) = (startSpeed, startSpeedMultiplier, startSize3D);
        (target.startSize, target.startSizeMultiplier) = (startSize, startSizeMultiplier);
        (target.startSizeX, target.startSizeXMultiplier) = (startSizeX, startSizeXMultiplier);
        (target.startSizeY, target.startSizeYMultiplier) = (startSizeY, startSizeYMultiplier);
        (target.startSizeZ, target.startSizeZMultiplier, target.startRotation3D) = (startSizeZ, startSizeZMultiplier, startRotation3D);
        (target.startRotation, target.startRotationMultiplier) = (startRotation, startRotationMultiplier);
        (target.startRotationX, target.startRotationXMultiplier) = (startRotationX, startRotationXMultiplier);
        (target.startRotationY, target.startRotationYMultiplier) = (startRotationY, startRotationYMultiplier);
        (target.startRotationZ, target.startRotationZMultiplier, target.flipRotation) = (startRotationZ, startRotationZMultiplier, flipRotation);
        (target.startColor, target.gravityModifier, target.gravityModifierMultiplier) = (startColor, gravityModifier, gravityModifierMultiplier);
        (target.simulationSpace, target.customSimulationSpace, target.simulationSpeed) = (simulationSpace, customSimulationSpace, simulationSpeed);
        (target.useUnscaledTime, target.scalingMode, target.playOnAwake, target.maxParticles) = (useUnscaledTime, scalingMode, playOnAwake, maxParticles);
        (target.emitterVelocityMode, target.stopAction, target.ringBufferMode) = (emitterVelocityMode, stopAction, ringBufferMode);
        (target.ringBufferLoopRange, target.cullingMode) = (ringBufferLoopRange, cullingMode);
        return true;
    }
}
