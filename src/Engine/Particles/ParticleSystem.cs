using System;

namespace Engine;

/// <summary>Emits particles and moves them. Every property may be written at any time, in any order.</summary>
[Requires(typeof(ParticleSystemRenderer))]
public sealed partial class ParticleSystem : Component
{
    [Stored] public readonly ParticleMain main = new();
    [Stored] public readonly ParticleEmission emission = new();
    [Stored] public readonly ParticleShape shape = new();
    [Stored] public readonly ParticleVelocity velocityOverLifetime = new();
    [Stored] public readonly ParticleVelocityLimit limitVelocityOverLifetime = new();
    [Stored] public readonly ParticleInheritedVelocity inheritVelocity = new();
    [Stored] public readonly ParticleForce forceOverLifetime = new();
    [Stored] public readonly ParticleColorOverLifetime colorOverLifetime = new();
    [Stored] public readonly ParticleColorBySpeed colorBySpeed = new();
    [Stored] public readonly ParticleSizeOverLifetime sizeOverLifetime = new();
    [Stored] public readonly ParticleSizeBySpeed sizeBySpeed = new();
    [Stored] public readonly ParticleRotationOverLifetime rotationOverLifetime = new();
    [Stored] public readonly ParticleRotationBySpeed rotationBySpeed = new();
    [Stored] public readonly ParticleTextureSheet textureSheetAnimation = new();
    [Stored] public readonly ParticleNoise noise = new();
    [Stored] public readonly ParticleSubEmitters subEmitters = new();
    [Stored] public readonly ParticleExternalForces externalForces = new();
    [Stored] public readonly ParticleCollision collision = new();
    [Stored] public readonly ParticleTrigger trigger = new();
    [Stored] public readonly ParticleLights lights = new();
    [Stored] public readonly ParticleTrails trails = new();
    [Stored] public readonly ParticleCustomData customData = new();

    public uint randomSeed { get; set; }
    /// <summary>Takes another seed at every start.</summary>
    public bool useAutoRandomSeed { get; set; } = true;

    public int particleCount => Store.Count;

    internal ParticleStore Store { get; } = new();

    /// <summary>Copies the oldest particles; gives their count.</summary>
    public int GetParticles(Span<ParticleInfo> particles)
    {
        ReadOnlySpan<Particle> living = Store.Living;
        int count = Math.Min(particles.Length, living.Length);
        for (int i = 0; i < count; i++) particles[i] = new ParticleInfo(living[i].Position, ColorOf(living[i]));
        return count;
    }

    internal Color ColorOf(in Particle particle)
    {
        Color color = particle.Color;
        if (!colorOverLifetime.enabled && !colorBySpeed.enabled) return color;
        float random = particle.Random(ParticleRandom.Color);
        if (colorOverLifetime.enabled) color *= colorOverLifetime.color.Evaluate(particle.Share, random);
        if (colorBySpeed.enabled) color *= colorBySpeed.color.Evaluate(particle.SpeedShare(colorBySpeed.range), random);
        return color;
    }

    /// <summary>What sizes are multiplied by, along the axes of the space that the particles live in.</summary>
    internal Vector3 SizeScale => main.scalingMode switch
    {
        ParticleScaling.Hierarchy => transform.lossyScale,
        ParticleScaling.Local => transform.localScale,
        _ => Vector3.one,
    };

    internal Vector3 SizeOf(in Particle particle)
    {
        Vector3 size = particle.Size;
        if (!sizeOverLifetime.enabled && !sizeBySpeed.enabled) return size;
        float random = particle.Random(ParticleRandom.Size);
        if (sizeOverLifetime.enabled) size = Vector3.Scale(size, sizeOverLifetime.Evaluate(particle.Share, random));
        if (sizeBySpeed.enabled) size = Vector3.Scale(size, sizeBySpeed.Evaluate(particle.SpeedShare(sizeBySpeed.range), random));
        return size;
    }
}

/// <param name="position">In the space that the system is simulated in.</param>
/// <param name="color">As it is now.</param>
public readonly record struct ParticleInfo(Vector3 position, Color color);
