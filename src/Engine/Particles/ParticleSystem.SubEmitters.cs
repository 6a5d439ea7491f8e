using System;

namespace Engine;

public sealed partial class ParticleSystem
{
    bool _isSetOff;

    /// <param name="first">Those before it have been looked at.</param>
    void RemoveDead(int first)
    {
        if (subEmitters.enabled)
        {
            foreach (ref readonly Particle particle in Store.Living[first..])
            {
                if (particle.Age >= particle.Lifetime) RunSubEmitters(ParticleSubEmitterType.Death, particle);
            }
        }
        Store.RemoveDead(first);
    }

    void RunSubEmitters(ParticleSubEmitterType type, in Particle particle)
    {
        if (!subEmitters.enabled) return;
        foreach (ParticleSubEmitter emitter in subEmitters.Emitters)
        {
            if (emitter.type != type || emitter.system == null || ReferenceEquals(emitter.system, this)) continue;
            if (_random.NextSingle() <= emitter.emitProbability) emitter.system.EmitAt(ToWorld.MultiplyPoint3x4(particle.Position));
        }
    }

    /// <summary>Sets off the first bursts of this system at a place in the world.</summary>
    void EmitAt(Vector3 place)
    {
        // Systems that set each other off would never end.
        if (_isSetOff || !TakesPart) return;
        _isSetOff = true;
        if (isStopped)
        {
            Restart();
            // Set off from outside it emits nothing at its own place.
            _isEnding = true;
        }
        StartIfFresh();
        PrepareStep();
        Matrix4x4 fromWorld = ToWorld.inverse;
        Vector3 shift = fromWorld.MultiplyPoint3x4(place) - fromWorld.MultiplyPoint3x4(transform.position);
        foreach (ref readonly ParticleBurst burst in emission.Bursts)
        {
            int count = (int)MathF.Round(burst.count.Evaluate(0, _random.NextSingle()));
            for (int i = 0; i < count; i++) Bear(0, shift);
        }
        _isSetOff = false;
    }

    /// <summary>From the space that the particles live in.</summary>
    internal Matrix4x4 ToWorld => main.simulationSpace switch
    {
        ParticleSpace.Local => transform.localToWorldMatrix,
        ParticleSpace.Custom when main.customSimulationSpace != null => main.customSimulationSpace.localToWorldMatrix,
        _ => Matrix4x4.identity,
    };

    /// <summary>How the axes of that space are turned.</summary>
    internal Quaternion AxesInWorld => main.simulationSpace switch
    {
        ParticleSpace.Local => transform.rotation,
        ParticleSpace.Custom when main.customSimulationSpace != null => main.customSimulationSpace.rotation,
        _ => Quaternion.identity,
    };
}
