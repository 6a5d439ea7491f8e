/*
 * Makes the new particles of each step. Emit splits the step at the ends of rounds, and EmitPart
 * turns rate, distance travelled and bursts into births for each part. They all end in Bear, which
 * picks a place from the shape, draws the start values and moves the particle on by its age.
 * ResetEmission has to run before the first step, and PrepareStep before Bear, whose calls to Move
 * and Inherited use its results. Random numbers come from one stream, so the order of the draws
 * decides what a seed gives.
 */
using System;

namespace Engine;

public sealed partial class ParticleSystem
{
    RandomStream _random;
    /// <summary>
    /// _owed and _owedByWay carry fractions of particles from step to step, so that low rates still
    /// emit.
    /// </summary>
    float _time, _delay, _owed, _owedByWay, _stepLength;
    Vector3 _place, _placeBefore;
    /// <summary>Since the start, over all rounds.</summary>
    double _lived;

    /// <summary>Seconds into the present round.</summary>
    public float time { get => _time; set => _time = Math.Max(0, value); }

    void ResetEmission()
    {
        if (useAutoRandomSeed) randomSeed = (uint)Random.Range(1, int.MaxValue);
        _random = new RandomStream((int)randomSeed);
        // Half a particle at the start: rounding never loses the last one.
        (_lived, _owed, _owedByWay) = (0, 0.5f, 0);
        _delay = main.startDelay.Evaluate(0, _random.NextSingle());
        // Otherwise the first step would count the way from an earlier run's place as distance
        // travelled.
        _place = _placeBefore = transform.position;
    }

    /// <summary>Emits what falls into the coming step; each particle has already lived the part of it after its birth.</summary>
    void Emit(float seconds)
    {
        (_placeBefore, _place, _stepLength) = (_place, transform.position, seconds);
        if (_delay > 0)
        {
            _delay -= seconds;
            if (_delay > 0) return;
            // Only the time beyond the delay is emitted: a delay of 0.1 and a step of 0.25 leave
            // 0.15.
            seconds = -_delay;
        }
        // With a duration of 5, _time at 4.9 and a step of 0.3, the first part lasts 0.1 and the
        // second runs from 0 to 0.2 of the next round.
        for (float left = seconds; left > 0 && !_isEnding;)
        {
            // The next part begins exactly where this one ends: no burst falls into both, or between them.
            float end = Math.Min(main.duration, _time + left), part = end - _time;
            if (part > 0) EmitPart(part, left - part, end);
            _time = end;
            left -= part;
            if (_time < main.duration) break;
            // Without looping, _time stays at the duration, which marks the end of emission. A
            // duration of zero must leave here too, as left would never shrink.
            if (!main.loop || main.duration <= 0) return;
            _time = 0;
        }
    }

    /// <param name="after">Time left of the step once this part is over.</param>
    void EmitPart(float seconds, float after, float end)
    {
        if (!emission.enabled) return;
        float share = _time / main.duration, rate = emission.rateOverTime.Evaluate(share, _random.NextSingle());
        if (rate > 0)
        {
            float before = _owed;
            _owed += rate * seconds;
            // At a rate of 10, with 0.5 owed and a part of 0.1 seconds, _owed becomes 1.5: one
            // particle is born 0.05 seconds into the part, and 0.5 stays owed.
            for (int i = 1; i <= (int)_owed; i++) Bear(after + seconds - (i - before) / rate);
            _owed -= (int)_owed;
        }
        EmitByWay(share, seconds + after);
        foreach (ref readonly ParticleBurst burst in emission.Bursts) EmitBurst(burst, end, after);
    }

    void EmitByWay(float share, float seconds)
    {
        float rate = emission.rateOverDistance.Evaluate(share, _random.NextSingle());
        if (rate <= 0) return;
        _owedByWay += rate * (_place - _placeBefore).magnitude;
        int count = (int)_owedByWay;
        // Spreads the births evenly over the time: two particles in 0.1 seconds get ages of 0.075
        // and 0.025.
        for (int i = 0; i < count; i++) Bear(seconds * (count - i - 0.5f) / count);
        _owedByWay -= count;
    }

    void EmitBurst(in ParticleBurst burst, float end, float after)
    {
        // Jumps to the last repeat that isn't after _time. With a first burst at 0, an interval of
        // 0.5 and _time at 1.2, it starts at round 2; that one, at 1.0, is passed over and 1.5
        // comes next.
        int round = burst.repeatInterval > 0 ? Math.Max(0, (int)((_time - burst.time) / burst.repeatInterval)) : 0;
        for (; burst.cycleCount == 0 || round < burst.cycleCount; round++)
        {
            float at = burst.time + round * burst.repeatInterval;
            if (at >= end) return;
            if (at >= _time && _random.NextSingle() <= burst.probability)
            {
                int count = (int)MathF.Round(burst.count.Evaluate(_time / main.duration, _random.NextSingle()));
                for (int i = 0; i < count; i++) Bear(after + end - at);
            }
            // Without an interval each further round would fall on the same moment, and a
            // cycleCount of 0 would never end.
            if (burst.repeatInterval <= 0) return;
        }
    }

    /// <param name="age">How long ago the particle was born; the emitter was elsewhere then.</param>
    /// <param name="shift">From the place where the shape would have it, in the space that the particles live in.</param>
    void Bear(float age, Vector3 shift = default)
    {
        if (Store.Count >= main.maxParticles)
        {
            // A full system refuses the newcomer, unless a ring buffer mode lets it replace the
            // oldest.
            if (main.ringBufferMode == 0 || Store.Count == 0) return;
            Store.DropOldest();
        }
        ShapePoint.Pick(shape, ref _random, out Vector3 position, out Vector3 direction);
        ref Particle born = ref Store.Add();
        born = default;
        born.Seed = _random.NextUInt32();
        float share = main.duration > 0 ? _time / main.duration : 0;
        born.Lifetime = main.startLifetime.Evaluate(share, _random.NextSingle());
        born.Velocity = direction * main.startSpeed.Evaluate(share, _random.NextSingle());
        born.Position = position;
        born.Color = main.startColor.Evaluate(share, _random.NextSingle());
        (born.Size, born.Rotation) = (StartSize(share), StartRotation(share));
        if (main.simulationSpace != ParticleSpace.Local) Leave(ref born, age);
        born.Position += shift;
        if (inheritVelocity is { enabled: true, mode: 0 }) born.Velocity += Inherited(0);
        // Catches up on the time since birth, so that the particles of one step don't all sit at
        // the emitter.
        Move(ref born, Math.Max(0, age));
        RunSubEmitters(ParticleSubEmitterType.Birth, born);
    }

    /// <summary>From the emitter's own space into the one that the particles live in.</summary>
    void Leave(ref Particle born, float age)
    {
        Matrix4x4 pose = transform.localToWorldMatrix;
        float share = _stepLength > 0 ? Math.Clamp(age / _stepLength, 0, 1) : 0;
        // Takes back the emitter's way since the birth: an age of 0.025 in a step of 0.1 moves the
        // particle back by a quarter of it.
        born.Position = pose.MultiplyPoint3x4(born.Position) - (_place - _placeBefore) * share;
        // Only turned, so the emitter's scale changes the position but not the speed.
        born.Velocity = transform.rotation * born.Velocity;
        if (main.simulationSpace != ParticleSpace.Custom || main.customSimulationSpace == null) return;
        born.Position = main.customSimulationSpace.InverseTransformPoint(born.Position);
        born.Velocity = main.customSimulationSpace.InverseTransformDirection(born.Velocity);
    }

    Vector3 StartSize(float share)
    {
        // One number serves all three axes, so they vary together.
        float random = _random.NextSingle();
        return main.startSize3D
            ? ParticleCurve.Evaluate(main.startSizeX, main.startSizeY, main.startSizeZ, share, random)
            : Vector3.one * main.startSize.Evaluate(share, random);
    }

    Vector3 StartRotation(float share)
    {
        // flipRotation is the chance of a negated rotation. Both numbers are drawn whatever the
        // settings, which keeps the stream in step.
        float random = _random.NextSingle(), way = _random.NextSingle() < main.flipRotation ? -1 : 1;
        return way * (main.startRotation3D
            ? ParticleCurve.Evaluate(main.startRotationX, main.startRotationY, main.startRotationZ, share, random)
            : new Vector3(0, 0, main.startRotation.Evaluate(share, random)));
    }
}
