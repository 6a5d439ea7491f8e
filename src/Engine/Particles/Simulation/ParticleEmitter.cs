using System;

namespace Engine;

/// <summary>Makes the particles of a system: how many there are in a step, and how each begins.</summary>
sealed class ParticleEmitter(ParticleSystem system, ParticleMotion motion)
{
    readonly ParticleSystem _system = system;
    readonly ParticleMain _main = system.main;
    readonly ParticleMotion _motion = motion;

    /// <summary>Seconds until the emission begins.</summary>
    float _delay;
    /// <summary>Parts of particles that the steps so far have left over.</summary>
    float _owed, _owedOverDistance;

    internal void Reset()
    {
        // Half a particle at the start: rounding never loses the last one.
        (_owed, _owedOverDistance) = (0.5f, 0);
        _delay = _main.startDelay.Evaluate(0, _system.RandomNumbers.NextSingle());
    }

    /// <summary>Emits what falls into the coming step; each particle has already lived the part of it after its birth.</summary>
    internal void Emit(float seconds)
    {
        _motion.Follow(seconds);
        if (_delay > 0)
        {
            _delay -= seconds;
            if (_delay > 0) return;
            seconds = -_delay;
        }
        // The program set it, or made the round shorter. What lies beyond was never lived through.
        if (_main.loop && _main.duration > 0 && _system.time > _main.duration) _system.time %= _main.duration;
        for (float left = seconds; left > 0 && !_system.IsEnding;)
        {
            // The next part begins exactly where this one ends: no burst falls into both, or between them.
            float end = Math.Min(_main.duration, _system.time + left), part = end - _system.time;
            if (part > 0) EmitPart(part, left - part, end);
            _system.time = end;
            left -= part;
            if (_system.time < _main.duration) break;
            if (!_main.loop || _main.duration <= 0) return;
            _system.time = 0;
        }
    }

    /// <summary>The first of each burst, at a place in the world instead of the emitter's own.</summary>
    internal void EmitFirstBursts(Vector3 place)
    {
        _motion.Prepare();
        Matrix4x4 fromWorld = _system.ToWorld.inverse;
        Vector3 shift = fromWorld.MultiplyPoint3x4(place) - fromWorld.MultiplyPoint3x4(_system.transform.position);
        foreach (ref readonly ParticleBurst burst in _system.emission.Bursts)
        {
            int count = (int)MathF.Round(burst.count.Evaluate(0, _system.RandomNumbers.NextSingle()));
            for (int i = 0; i < count; i++) Spawn(0, shift);
        }
    }

    /// <param name="after">Time left of the step once this part is over.</param>
    void EmitPart(float seconds, float after, float end)
    {
        if (!_system.emission.enabled) return;
        float share = _system.time / _main.duration, rate = _system.emission.rateOverTime.Evaluate(share, _system.RandomNumbers.NextSingle());
        if (rate > 0)
        {
            float before = _owed;
            _owed += rate * seconds;
            for (int i = 1; i <= (int)_owed; i++) Spawn(after + seconds - (i - before) / rate);
            _owed -= (int)_owed;
        }
        EmitOverDistance(share, seconds + after);
        foreach (ref readonly ParticleBurst burst in _system.emission.Bursts) EmitBurst(burst, end, after);
    }

    void EmitOverDistance(float share, float seconds)
    {
        float rate = _system.emission.rateOverDistance.Evaluate(share, _system.RandomNumbers.NextSingle());
        if (rate <= 0) return;
        _owedOverDistance += rate * _motion.Way.magnitude;
        // After a jump across the world there would be millions.
        int owed = (int)_owedOverDistance, count = Math.Min(owed, _main.maxParticles);
        for (int i = 0; i < count; i++) Spawn(seconds * (count - i - 0.5f) / count);
        _owedOverDistance -= owed;
    }

    void EmitBurst(in ParticleBurst burst, float end, float after)
    {
        int round = burst.repeatInterval > 0 ? Math.Max(0, (int)((_system.time - burst.time) / burst.repeatInterval)) : 0;
        for (; burst.cycleCount == 0 || round < burst.cycleCount; round++)
        {
            float at = burst.time + round * burst.repeatInterval;
            if (at >= end) return;
            if (at >= _system.time && _system.RandomNumbers.NextSingle() <= burst.probability)
            {
                int count = (int)MathF.Round(burst.count.Evaluate(_system.time / _main.duration, _system.RandomNumbers.NextSingle()));
                for (int i = 0; i < count; i++) Spawn(after + end - at);
            }
            if (burst.repeatInterval <= 0) return;
        }
    }

    /// <param name="age">How long ago the particle was born; the emitter was elsewhere then.</param>
    /// <param name="shift">From the place where the shape would have it, in the space that the particles live in.</param>
    void Spawn(float age, Vector3 shift = default)
    {
        if (_system.Store.Count >= _main.maxParticles)
        {
            if (_main.ringBufferMode == 0 || _system.Store.Count == 0) return;
            _system.Store.DropOldest();
        }
        ShapePoint.Pick(_system.shape, ref _system.RandomNumbers, out Vector3 position, out Vector3 direction);
        ref Particle born = ref _system.Store.Add();
        born = default;
        born.Seed = _system.RandomNumbers.NextUInt32();
        float share = _main.duration > 0 ? _system.time / _main.duration : 0;
        born.Lifetime = _main.startLifetime.Evaluate(share, _system.RandomNumbers.NextSingle());
        born.Velocity = direction * _main.startSpeed.Evaluate(share, _system.RandomNumbers.NextSingle());
        born.Position = position;
        born.Color = _main.startColor.Evaluate(share, _system.RandomNumbers.NextSingle());
        (born.Size, born.Rotation) = (StartSize(share), StartRotation(share));
        if (_main.simulationSpace != ParticleSpace.Local) _motion.Release(ref born, age);
        born.Position += shift;
        if (_system.inheritVelocity is { enabled: true, mode: 0 }) born.Velocity += _motion.Inherited(0);
        _motion.Move(ref born, Math.Max(0, age));
        SetOffOthers(ParticleSubEmitterType.Birth, born);
    }

    /// <summary>Lets other systems emit where something happens to a particle of this one.</summary>
    internal void SetOffOthers(ParticleSubEmitterType type, in Particle particle)
    {
        if (!_system.subEmitters.enabled) return;
        foreach (ParticleSubEmitter other in _system.subEmitters.Emitters)
        {
            if (other.type != type || other.system == null || ReferenceEquals(other.system, _system)) continue;
            if (_system.RandomNumbers.NextSingle() <= other.emitProbability) other.system.EmitAt(_system.ToWorld.MultiplyPoint3x4(particle.Position));
        }
    }

    Vector3 StartSize(float share)
    {
        float random = _system.RandomNumbers.NextSingle();
        return _main.startSize3D
            ? ParticleCurve.Evaluate(_main.startSizeX, _main.startSizeY, _main.startSizeZ, share, random)
            : Vector3.one * _main.startSize.Evaluate(share, random);
    }

    Vector3 StartRotation(float share)
    {
        float random = _system.RandomNumbers.NextSingle(), way = _system.RandomNumbers.NextSingle() < _main.flipRotation ? -1 : 1;
        return way * (_main.startRotation3D
            ? ParticleCurve.Evaluate(_main.startRotationX, _main.startRotationY, _main.startRotationZ, share, random)
            : new Vector3(0, 0, _main.startRotation.Evaluate(share, random)));
    }
}
