using System;

namespace Engine;

/// <summary>What every particle starts with, and how the system as a whole runs.</summary>
public sealed class ParticleMain
{
    public float duration = 5;
    public bool loop = true;
    public bool prewarm;
    public ParticleCurve startDelay;
    public ParticleCurve startLifetime = 5;
    public ParticleCurve startSpeed = 5;
    public bool startSize3D;
    public ParticleCurve startSize = 1;
    public ParticleCurve startSizeX = 1;
    public ParticleCurve startSizeY = 1;
    public ParticleCurve startSizeZ = 1;
    public bool startRotation3D;
    public ParticleCurve startRotation;
    public ParticleCurve startRotationX;
    public ParticleCurve startRotationY;
    public ParticleCurve startRotationZ;
    public float flipRotation;
    public ParticleColor startColor = Color.white;
    public ParticleCurve gravityModifier;
    public ParticleSpace simulationSpace;
    public Transform? customSimulationSpace;
    public float simulationSpeed = 1;
    public bool useUnscaledTime;
    public ParticleScaling scalingMode = ParticleScaling.Local;
    public bool playOnAwake = true;
    public int maxParticles = 1000;
    public ParticleStopAction stopAction;
    /// <summary>1: particles wait at their end until others need their place; 2: they live through a part of their life again and again.</summary>
    public int ringBufferMode;
    /// <summary>That part, as shares of the lifetime.</summary>
    public Vector2 ringBufferLoopRange = new(0, 1);

    /// <summary>Data of any origin must neither fill the memory nor hold a frame for minutes.</summary>
    const int Limit = 100_000;

    /// <summary>How many there can be.</summary>
    internal int Most => Math.Min(maxParticles, Limit);

    // Kept without effect.
    public int emitterVelocityMode;
    public int cullingMode;

    public float startDelayMultiplier { get => startDelay.multiplier; set => startDelay.multiplier = value; }
    public float startLifetimeMultiplier { get => startLifetime.multiplier; set => startLifetime.multiplier = value; }
    public float startSpeedMultiplier { get => startSpeed.multiplier; set => startSpeed.multiplier = value; }
    public float startSizeMultiplier { get => startSize.multiplier; set => startSize.multiplier = value; }
    public float startSizeXMultiplier { get => startSizeX.multiplier; set => startSizeX.multiplier = value; }
    public float startSizeYMultiplier { get => startSizeY.multiplier; set => startSizeY.multiplier = value; }
    public float startSizeZMultiplier { get => startSizeZ.multiplier; set => startSizeZ.multiplier = value; }
    public float startRotationMultiplier { get => startRotation.multiplier; set => startRotation.multiplier = value; }
    public float startRotationXMultiplier { get => startRotationX.multiplier; set => startRotationX.multiplier = value; }
    public float startRotationYMultiplier { get => startRotationY.multiplier; set => startRotationY.multiplier = value; }
    public float startRotationZMultiplier { get => startRotationZ.multiplier; set => startRotationZ.multiplier = value; }
    public float gravityModifierMultiplier { get => gravityModifier.multiplier; set => gravityModifier.multiplier = value; }
}
