/*
 * Runs the steps of the simulation. Advance starts a fresh system, prepares the step, moves the
 * living, removes the dead, emits and then checks whether the system is over. Fall is the short
 * path for plain systems, while Move takes one particle through the modules and also serves Bear
 * for newborns. Velocity is what a particle keeps from step to step; velocity over lifetime, noise
 * and inheritance in mode 1 change only the speed of the present step, and Drift records the
 * difference. Positions and velocities are in the simulation space, into which _fromWorld and
 * _fromLocal turn other vectors.
 */
using System;

namespace Engine;

public sealed partial class ParticleSystem
{
    static readonly Vector3 s_gravity = new(0, -9.81f, 0);

    /// <summary>Pull, push and speed of the present step, in the space that the particles live in.</summary>
    Vector3 _pull;
    /// <summary>Nothing but gravity changes the way of the particles.</summary>
    bool _isPlain;
    /// <summary>
    /// Turn world axes and the emitter's axes into those of the simulation space; PrepareStep
    /// renews them.
    /// </summary>
    Quaternion _fromWorld, _fromLocal;

    /// <summary>One step of the simulation.</summary>
    internal void Advance(float seconds)
    {
        if (!isPlaying) return;
        // May call Advance again to prewarm; _isFresh is cleared first, so that doesn't recurse
        // further.
        StartIfFresh();
        seconds *= main.simulationSpeed;
        _lived += seconds;
        // Has to follow the start, which may change _time, and precede everything that moves or
        // bears particles.
        PrepareStep();
        if (Store.Count > main.maxParticles) Store.DropYoungest(main.maxParticles);
        if (_isPlain) Fall(seconds);
        else foreach (ref Particle particle in Store.Living) Move(ref particle, seconds);
        // The dead make room for those who come now. Some of these may be past their life again at the end of a long step.
        RemoveDead(0);
        int old = Store.Count;
        if (!_isEnding) Emit(seconds);
        if (Store.Count > old) RemoveDead(old);
        EndWhenOver();
    }

    /// <summary>
    /// The cap makes particles lag after a long frame instead of leaping in one great step.
    /// </summary>
    internal void AdvanceFrame() =>
        Advance(Math.Min(main.useUnscaledTime ? Time.unscaledDeltaTime : Time.deltaTime, Time.maximumParticleDeltaTime));

    void PrepareStep()
    {
        // In a custom space the emitter's vectors go by way of the world: turned applies first,
        // then back. The var pattern always matches and only names the inverse.
        Quaternion turned = transform.rotation;
        (_fromWorld, _fromLocal) = main.simulationSpace switch
        {
            ParticleSpace.Local => (Quaternion.Inverse(turned), Quaternion.identity),
            ParticleSpace.Custom when Quaternion.Inverse(AxesInWorld) is var back => (back, back * turned),
            _ => (Quaternion.identity, turned),
        };
        // A module that affects motion or age must be listed here, or Fall would pass over it.
        _isPlain = !forceOverLifetime.enabled && !limitVelocityOverLifetime.enabled && !velocityOverLifetime.enabled && !rotationOverLifetime.enabled
            && !rotationBySpeed.enabled && !inheritVelocity.enabled && !noise.enabled && main.ringBufferMode == 0;
        // Evaluated over the round, not the particle's life. No random number is given, so of two
        // constants the upper one counts.
        _pull = _fromWorld * s_gravity * main.gravityModifier.Evaluate(main.duration > 0 ? _time / main.duration : 0);
    }

    /// <summary>What <see cref="Move"/> comes to for most systems.</summary>
    void Fall(float seconds)
    {
        Vector3 pull = _pull * seconds;
        // Keeps the order of Move, velocity before position, so that both paths give the same
        // motion. Drift is cleared because an earlier step with modules may have left some.
        foreach (ref Particle particle in Store.Living)
        {
            particle.Age += seconds;
            particle.Velocity += pull;
            particle.Drift = default;
            particle.Position += particle.Velocity * seconds;
        }
    }

    /// <summary>
    /// The order matters: force and limit write to Velocity and so last, and the limit sees the
    /// force but not what velocity over lifetime, inheritance or noise add after it.
    /// </summary>
    void Move(ref Particle particle, float seconds)
    {
        particle.Age += seconds;
        if (main.ringBufferMode != 0) StayAlive(ref particle);
        particle.Velocity += _pull * seconds;
        Vector3 speed = particle.Velocity;
        if (forceOverLifetime.enabled) speed = particle.Velocity += Push(particle) * seconds;
        if (limitVelocityOverLifetime.enabled) speed = particle.Velocity = Limit(particle, seconds);
        // Speed already contains Velocity, so it replaces the value here instead of adding to it.
        if (velocityOverLifetime.enabled) speed = Speed(particle);
        if (inheritVelocity is { enabled: true, mode: 1 }) speed += Inherited(particle.Share);
        if (noise.enabled) speed += NoiseField.At(noise, particle, (float)_lived);
        particle.Drift = speed - particle.Velocity;
        if (rotationOverLifetime.enabled || rotationBySpeed.enabled) Turn(ref particle, seconds);
        particle.Position += speed * seconds;
    }

    void StayAlive(ref Particle particle)
    {
        (float from, float to) = main.ringBufferMode == 2 ? (main.ringBufferLoopRange.x, main.ringBufferLoopRange.y) : (1, 1);
        float beyond = particle.Age - to * particle.Lifetime, round = (to - from) * particle.Lifetime;
        // In mode 2, with a range of 0.25 to 0.75 and a lifetime of 4, an age of 3.5 is 0.5 beyond
        // 3 and goes back to 1.5. In the other modes the age stops at the largest float below the
        // lifetime, since RemoveDead takes those that reach it.
        if (beyond >= 0) particle.Age = Math.Min(round > 0 ? from * particle.Lifetime + beyond % round : particle.Age, MathF.BitDecrement(particle.Lifetime));
    }

    Vector3 Push(in Particle particle)
    {
        ParticleForce force = forceOverLifetime;
        // A randomized force draws a new number at each call; otherwise the particle's own number
        // is used.
        float share = particle.Share, random = force.randomized ? _random.NextSingle() : particle.Random(ParticleRandom.Force);
        return Into(force.space, ParticleCurve.Evaluate(force.x, force.y, force.z, share, random));
    }

    Vector3 Speed(in Particle particle)
    {
        float share = particle.Share, random = particle.Random(ParticleRandom.Velocity);
        ParticleVelocity velocity = velocityOverLifetime;
        Vector3 added = Into(velocity.space, ParticleCurve.Evaluate(velocity.x, velocity.y, velocity.z, share, random));
        Vector3 around = ParticleCurve.Evaluate(velocity.orbitalX, velocity.orbitalY, velocity.orbitalZ, share, random);
        float outwards = velocity.radial.Evaluate(share, random);
        if (around != Vector3.zero || outwards != 0)
        {
            Vector3 center = ParticleCurve.Evaluate(velocity.orbitalOffsetX, velocity.orbitalOffsetY, velocity.orbitalOffsetZ, share, random);
            // Local positions already count from the emitter, so only other spaces subtract
            // _place.
            Vector3 arm = particle.Position - center - (main.simulationSpace == ParticleSpace.Local ? Vector3.zero : _place);
            // The orbit gets faster with distance: around (0, 0, 2) and arm (3, 0, 0) give (0, 6,
            // 0). The outward speed doesn't, as it uses the unit arm.
            added += Vector3.Cross(around, arm) + arm.normalized * outwards;
        }
        return (particle.Velocity + added) * velocity.speedModifier.Evaluate(share, random);
    }

    /// <summary>
    /// Braking is a power of the time, so two steps of a sixtieth keep as much of the excess as one
    /// of a thirtieth.
    /// </summary>
    Vector3 Limit(in Particle particle, float seconds)
    {
        float share = particle.Share, random = particle.Random(ParticleRandom.Limit);
        ParticleVelocityLimit limits = limitVelocityOverLifetime;
        // The part that is kept of what lies above the limit; stated for a thirtieth of a second.
        float kept = MathF.Pow(1 - Math.Clamp(limits.dampen, 0, 1), seconds * 30);
        Vector3 velocity = particle.Velocity;
        if (limits.separateAxes)
        {
            Quaternion turned = limits.space == ParticleSpace.Local ? _fromLocal : _fromWorld;
            // Into the axes of the limits; the result is turned back afterwards.
            velocity = Quaternion.Inverse(turned) * velocity;
            velocity = turned * new Vector3(
                Cut(velocity.x, limits.limitX.Evaluate(share, random), kept),
                Cut(velocity.y, limits.limitY.Evaluate(share, random), kept),
                Cut(velocity.z, limits.limitZ.Evaluate(share, random), kept));
        }
        else if (velocity.magnitude is > 0 and var speed)
        {
            // Scales all axes alike, which keeps the direction; the check above rules out a
            // division by zero.
            velocity *= Cut(speed, limits.limit.Evaluate(share, random), kept) / speed;
        }
        float drag = limits.drag.Evaluate(share, random);
        if (drag <= 0) return velocity;
        if (limits.multiplyDragByParticleSize) drag *= particle.Size.x * particle.Size.x;
        if (limits.multiplyDragByParticleVelocity) drag *= velocity.magnitude;
        // Held at zero so that strong drag stops a particle instead of reversing it: a drag of 5
        // over 0.25 seconds gives a factor of 0, not -0.25.
        return velocity * Math.Max(0, 1 - drag * seconds);
    }

    static float Cut(float speed, float limit, float kept)
    {
        // With a limit of 2 and kept at 0.5, a speed of -6 is 4 above and becomes -4; the sign
        // survives.
        float above = MathF.Abs(speed) - limit;
        return above > 0 ? MathF.CopySign(limit + above * kept, speed) : speed;
    }

    void Turn(ref Particle particle, float seconds)
    {
        float random = particle.Random(ParticleRandom.Rotation);
        // The two modules add up to one turn per second and share a random number.
        Vector3 turn = default;
        if (rotationOverLifetime.enabled) turn += rotationOverLifetime.Evaluate(particle.Share, random);
        if (rotationBySpeed.enabled) turn += rotationBySpeed.Evaluate(particle.SpeedShare(rotationBySpeed.range), random);
        particle.Rotation += turn * seconds;
    }

    /// <summary>Particles in the emitter's own space move with it anyway.</summary>
    Vector3 Inherited(float share) => main.simulationSpace == ParticleSpace.Local || _stepLength <= 0
        ? Vector3.zero : _fromWorld * (_place - _placeBefore) * (inheritVelocity.curve.Evaluate(share) / _stepLength);

    /// <summary>
    /// Any space other than Local counts as the world here.
    /// </summary>
    Vector3 Into(ParticleSpace space, Vector3 vector) => (space == ParticleSpace.Local ? _fromLocal : _fromWorld) * vector;
}
