/*
 * Advances the living particles of one system by a step: age, velocity, drift, position and
 * rotation. MoveAll runs Prepare, which stores what the whole step shares, then takes either the
 * short loop in Fall or the full Move for each particle. ParticleEmitter calls Follow at the start
 * of Emit, then Release and Move for a newborn, so that it catches up on the time since its birth.
 * Move and Inherited read what Prepare and Follow stored last, so those have to run first. The
 * dead stay in the store, marked only by an age that has reached their lifetime.
 */
using System;

namespace Engine;

/// <summary>Moves the particles of a system, and knows the way of the emitter, which some of them take along.</summary>
sealed class ParticleMotion(ParticleSystem system)
{
    static readonly Vector3 s_gravity = new(0, -9.81f, 0);

    readonly ParticleSystem _system = system;
    readonly ParticleMain _main = system.main;

    /// <summary>Since the start, over all rounds.</summary>
    double _lived;
    /// <summary>Where the emitter is, and where it was a step ago.</summary>
    Vector3 _place, _placeBefore;
    /// <summary>
    /// Seconds given to the last Follow. Way divided by it is the emitter's velocity; Inherited
    /// returns zero while it is 0, so nothing is divided by it then.
    /// </summary>
    float _stepLength;

    /// <summary>Gravity of the present step, in the space that the particles live in.</summary>
    Vector3 _pull;
    /// <summary>Nothing but gravity changes the way of the particles.</summary>
    bool _isPlain;
    /// <summary>Turn directions of the world, or of the emitter, into the space that the particles live in.</summary>
    Quaternion _fromWorld, _fromLocal;

    /// <summary>How far the emitter has moved in the last step.</summary>
    internal Vector3 Way => _place - _placeBefore;

    internal void Reset()
    {
        _lived = 0;
        // Both are set alike, so Way is zero and a move made before the start does not count as
        // travel.
        _place = _placeBefore = _system.transform.position;
    }

    /// <summary>Notes where the emitter has come to.</summary>
    internal void Follow(float seconds) => (_placeBefore, _place, _stepLength) = (_place, _system.transform.position, seconds);

    internal void MoveAll(float seconds)
    {
        _lived += seconds;
        Prepare();
        // Living is a span over the store's present array. Adding particles inside this loop could
        // move them to another array and leave these references on the old one.
        if (_isPlain) Fall(seconds);
        else foreach (ref Particle particle in _system.Store.Living) Move(ref particle, seconds);
    }

    /// <summary>Reads what is the same for all particles of a step.</summary>
    internal void Prepare()
    {
        _fromWorld = Quaternion.Inverse(_system.AxesInWorld);
        // Local particles share the emitter's axes and need no turn; for others its directions go
        // by way of the world.
        _fromLocal = _main.simulationSpace == ParticleSpace.Local ? Quaternion.identity : _fromWorld * _system.transform.rotation;
        // A module that changes velocity, rotation or age has to be listed here, or Fall would
        // pass over it. The ring buffer counts too, because Fall does not call StayAlive.
        _isPlain = !_system.forceOverLifetime.enabled && !_system.limitVelocityOverLifetime.enabled && !_system.velocityOverLifetime.enabled
            && !_system.rotationOverLifetime.enabled && !_system.rotationBySpeed.enabled && !_system.inheritVelocity.enabled
            && !_system.noise.enabled && _main.ringBufferMode == 0;
        _pull = _fromWorld * s_gravity * _main.gravityModifier.Evaluate(_main.duration > 0 ? _system.time / _main.duration : 0);
    }

    /// <summary>From the emitter's own space into the one that the particles live in.</summary>
    internal void Release(ref Particle born, float age)
    {
        Matrix4x4 pose = _system.transform.localToWorldMatrix;
        float share = _stepLength > 0 ? Math.Clamp(age / _stepLength, 0, 1) : 0;
        // With an age of 0.005 in a step of 0.02 seconds the share is 0.25, so the particle begins
        // a quarter of the way back to the emitter's earlier place. Way is in world space, hence
        // the change to a custom space comes afterwards.
        born.Position = pose.MultiplyPoint3x4(born.Position) - Way * share;
        // Turned by the rotation alone, so the emitter's scale does not alter the start speed.
        born.Velocity = _system.transform.rotation * born.Velocity;
        if (_main.simulationSpace != ParticleSpace.Custom || _main.customSimulationSpace == null) return;
        born.Position = _main.customSimulationSpace.InverseTransformPoint(born.Position);
        born.Velocity = _main.customSimulationSpace.InverseTransformDirection(born.Velocity);
    }

    /// <summary>What <see cref="Move"/> comes to for most systems.</summary>
    void Fall(float seconds)
    {
        Vector3 pull = _pull * seconds;
        foreach (ref Particle particle in _system.Store.Living)
        {
            particle.Age += seconds;
            particle.Velocity += pull;
            // Clears what Move left from a step in which a module was on; Particle.Speed would
            // still add it.
            particle.Drift = default;
            particle.Position += particle.Velocity * seconds;
        }
    }

    /// <summary>Lets the particle get older by that time.</summary>
    internal void Move(ref Particle particle, float seconds)
    {
        particle.Age += seconds;
        // Comes before the modules, because they look up their curves by Share, which depends on
        // the age.
        if (_main.ringBufferMode != 0) StayAlive(ref particle);
        particle.Velocity += _pull * seconds;
        Vector3 speed = particle.Velocity;
        if (_system.forceOverLifetime.enabled) speed = particle.Velocity += Push(particle) * seconds;
        if (_system.limitVelocityOverLifetime.enabled) speed = particle.Velocity = Limit(particle, seconds);
        // From here on only the local speed changes. Gravity, forces and the limit above are kept
        // in Velocity, while these additions end up in Drift and do not pile up from step to step.
        if (_system.velocityOverLifetime.enabled) speed = Speed(particle);
        if (_system.inheritVelocity is { enabled: true, mode: 1 }) speed += Inherited(particle.Share);
        if (_system.noise.enabled) speed += NoiseField.At(_system.noise, particle, (float)_lived);
        // Set before Turn, since rotation by speed reads Velocity and Drift together.
        particle.Drift = speed - particle.Velocity;
        if (_system.rotationOverLifetime.enabled || _system.rotationBySpeed.enabled) Turn(ref particle, seconds);
        particle.Position += speed * seconds;
    }

    void StayAlive(ref Particle particle)
    {
        (float from, float to) = _main.ringBufferMode == 2 ? (_main.ringBufferLoopRange.x, _main.ringBufferLoopRange.y) : (1, 1);
        float beyond = particle.Age - to * particle.Lifetime, round = (to - from) * particle.Lifetime;
        // With a lifetime of 10 and a loop from 0.2 to 0.8, an age of 8.5 is 0.5 beyond the end
        // and goes back to 2.5. Without a loop the age stops just below the lifetime, because
        // RemoveDead drops a particle as soon as the two are equal.
        if (beyond >= 0) particle.Age = Math.Min(round > 0 ? from * particle.Lifetime + beyond % round : particle.Age, MathF.BitDecrement(particle.Lifetime));
    }

    Vector3 Push(in Particle particle)
    {
        ParticleForce force = _system.forceOverLifetime;
        // A randomized force draws a new number at each call, so it jitters from step to step;
        // otherwise the seed gives the particle the same number for life.
        float share = particle.Share, random = force.randomized ? _system.RandomNumbers.NextSingle() : particle.Random(ParticleRandom.Force);
        return ToParticleSpace(force.space, ParticleCurve.Evaluate(force.x, force.y, force.z, share, random));
    }

    Vector3 Speed(in Particle particle)
    {
        float share = particle.Share, random = particle.Random(ParticleRandom.Velocity);
        ParticleVelocity velocity = _system.velocityOverLifetime;
        Vector3 added = ToParticleSpace(velocity.space, ParticleCurve.Evaluate(velocity.x, velocity.y, velocity.z, share, random));
        Vector3 around = ParticleCurve.Evaluate(velocity.orbitalX, velocity.orbitalY, velocity.orbitalZ, share, random);
        float outwards = velocity.radial.Evaluate(share, random);
        if (around != Vector3.zero || outwards != 0)
        {
            Vector3 center = ParticleCurve.Evaluate(velocity.orbitalOffsetX, velocity.orbitalOffsetY, velocity.orbitalOffsetZ, share, random);
            Vector3 arm = particle.Position - center - (_main.simulationSpace == ParticleSpace.Local ? Vector3.zero : _place);
            // The cross product is at right angles to the arm and grows with it: around (0, 0, 1)
            // with an arm of (2, 0, 0) gives (0, 2, 0). The radial part has the same strength at
            // any distance.
            added += Vector3.Cross(around, arm) + arm.normalized * outwards;
        }
        // The modifier scales the particle's own velocity too, but only in the result; Move leaves
        // the stored Velocity as it is.
        return (particle.Velocity + added) * velocity.speedModifier.Evaluate(share, random);
    }

    Vector3 Limit(in Particle particle, float seconds)
    {
        float share = particle.Share, random = particle.Random(ParticleRandom.Limit);
        ParticleVelocityLimit limits = _system.limitVelocityOverLifetime;
        // The part that is kept of what lies above the limit; stated for a thirtieth of a second.
        float kept = MathF.Pow(1 - Math.Clamp(limits.dampen, 0, 1), seconds * 30);
        Vector3 velocity = particle.Velocity;
        if (limits.separateAxes)
        {
            // Turns from the axes of the limits into the particles' space; the inverse brings the
            // velocity to those axes, where each is cut by itself, and the result is turned back.
            Quaternion turned = limits.space == ParticleSpace.Local ? _fromLocal : _fromWorld;
            velocity = Quaternion.Inverse(turned) * velocity;
            velocity = turned * new Vector3(
                Cut(velocity.x, limits.limitX.Evaluate(share, random), kept),
                Cut(velocity.y, limits.limitY.Evaluate(share, random), kept),
                Cut(velocity.z, limits.limitZ.Evaluate(share, random), kept));
        }
        else if (velocity.magnitude is > 0 and var speed)
        {
            velocity *= Cut(speed, limits.limit.Evaluate(share, random), kept) / speed;
        }
        float drag = limits.drag.Evaluate(share, random);
        if (drag <= 0) return velocity;
        if (limits.multiplyDragByParticleSize) drag *= particle.Size.x * particle.Size.x;
        if (limits.multiplyDragByParticleVelocity) drag *= velocity.magnitude;
        // Held at 0, so that strong drag stops the particle instead of reversing it: drag 5 over
        // 0.5 seconds would otherwise give a factor of -1.5.
        return velocity * Math.Max(0, 1 - drag * seconds);
    }

    /// <summary>
    /// Shrinks only the excess and keeps the sign: speed -10 with limit 4 and half kept becomes -7.
    /// </summary>
    static float Cut(float speed, float limit, float kept)
    {
        float above = MathF.Abs(speed) - limit;
        return above > 0 ? MathF.CopySign(limit + above * kept, speed) : speed;
    }

    void Turn(ref Particle particle, float seconds)
    {
        float random = particle.Random(ParticleRandom.Rotation);
        Vector3 turn = default;
        if (_system.rotationOverLifetime.enabled) turn += _system.rotationOverLifetime.Evaluate(particle.Share, random);
        if (_system.rotationBySpeed.enabled) turn += _system.rotationBySpeed.Evaluate(particle.SpeedShare(_system.rotationBySpeed.range), random);
        particle.Rotation += turn * seconds;
    }

    /// <summary>Particles in the emitter's own space move with it anyway.</summary>
    internal Vector3 Inherited(float share) => _main.simulationSpace == ParticleSpace.Local || _stepLength <= 0
        ? Vector3.zero : _fromWorld * Way * (_system.inheritVelocity.curve.Evaluate(share) / _stepLength);

    Vector3 ToParticleSpace(ParticleSpace space, Vector3 vector) => (space == ParticleSpace.Local ? _fromLocal : _fromWorld) * vector;
}
