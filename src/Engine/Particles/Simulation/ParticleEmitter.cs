using System;

namespace Engine;

/// <summary>Makes the particles of a system: how many there are in a step, and how each begins.</summary>
sealed class ParticleEmitter(ParticleSystem system, ParticleMotion motion)
{
    /// <summary>In one step. Of rounds that last next to nothing there would be an endless number.</summary>
    const int MostRounds = 1000;

    readonly ParticleSystem _system = system;
    readonly ParticleMain _main = system.main;
    readonly ParticleMotion _motion = motion;

    /// <summary>Seconds until the emission begins.</summary>
    float _delay;
    /// <summary>Parts of particles that the steps so far have left over.</summary>
    float _owed, _owedOverDistance;
    /// <summary>How many of this step took the place of an older one.</summary>
    int _replacements;

    internal void Reset()
    {
        // Half a particle at the start: rounding never loses the last one.
        (_owed, _owedOverDistance) = (0.5f, 0);
        _delay = _main.startDelay.Evaluate(0, _system.RandomNumbers.NextSingle());
    }

    /// <summary>Emits what falls into the coming step; each particle has already lived the part of it after its birth.</summary>
    internal void Emit(float seconds)
    {
        _replacements = 0;
        _motion.Follow(seconds);
        if (_delay > 0)
        {
            _delay -= seconds;
            if (_delay > 0) return;
            seconds = -_delay;
        }
        // The program set it, or made the round shorter. What lies beyond was never lived through.
        if (_main.loop && _main.duration > 0 && _system.time > _main.duration) _system.time %= _main.duration;
        if (_main.loop) seconds = Math.Min(seconds, _main.duration * MostRounds);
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
            for (int left = CountOf(burst, 0); left > 0 && !IsFull; left--) Spawn(0, shift);
        }
    }

    /// <param name="after">Time left of the step once this part is over.</param>
    void EmitPart(float seconds, float after, float end)
    {
        if (!_system.emission.enabled) return;
        float share = _system.time / _main.duration, rate = _system.emission.rateOverTime.Evaluate(share, _system.RandomNumbers.NextSingle());
        // Those that the system has no room for are never made, however fast they would come.
        rate = Math.Min(rate, _main.Most / seconds);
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
        // After a jump across the world there would be millions.
        _owedOverDistance = Math.Min(_owedOverDistance + Math.Min(rate, float.MaxValue) * _motion.Way.magnitude, _main.Most);
        int count = (int)_owedOverDistance;
        for (int i = 0; i < count; i++) Spawn(seconds * (count - i - 0.5f) / count);
        _owedOverDistance -= count;
    }

    void EmitBurst(in ParticleBurst burst, float end, float after)
    {
        // More of them than the system has room for would come at once.
        float every = burst.repeatInterval > 0 ? Math.Max(burst.repeatInterval, (end - _system.time) / _main.Most) : 0;
        double round = every > 0 ? Math.Max(0, Math.Floor((_system.time - burst.time) / every)) : 0;
        for (; burst.cycleCount == 0 || round < burst.cycleCount; round++)
        {
            float at = (float)(burst.time + round * every);
            if (!(at < end)) return;
            if (at >= _system.time && _system.RandomNumbers.NextSingle() <= burst.probability)
            {
                for (int left = CountOf(burst, _system.time / _main.duration); left > 0 && !IsFull; left--) Spawn(after + end - at);
            }
            if (every <= 0) return;
        }
    }

    int CountOf(in ParticleBurst burst, float share) =>
        (int)Math.Min(MathF.Round(burst.count.Evaluate(share, _system.RandomNumbers.NextSingle())), _main.Most);

    /// <summary>Where new ones take the place of the oldest, there is room once in a step for as many as there may be.</summary>
    bool IsFull => _system.Store.Count >= _main.Most
        && (_main.ringBufferMode == 0 || _system.Store.Count == 0 || _replacements >= _main.Most);

    /// <param name="age">How long ago the particle was born; the emitter was elsewhere then.</param>
    /// <param name="shift">From the place where the shape would have it, in the space that the particles live in.</param>
    void Spawn(float age, Vector3 shift = default)
    {
        if (IsFull) return;
        if (_system.Store.Count >= _main.Most)
        {
            _system.Store.DropOldest();
            _replacements++;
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
        // A size, speed or life that is no number would hide all others, or never end.
        if (float.IsNaN(born.Position.sqrMagnitude + born.Size.sqrMagnitude + born.Lifetime)) born.Lifetime = 0;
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
