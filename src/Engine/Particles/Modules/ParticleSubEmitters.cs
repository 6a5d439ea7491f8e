using System.Collections.Generic;

namespace Engine;

/// <summary>Other systems that emit where a particle is born or dies.</summary>
public sealed class ParticleSubEmitters
{
    public bool enabled;
    [Stored] List<ParticleSubEmitter> _emitters = [];

    public int subEmittersCount => _emitters.Count;

    internal List<ParticleSubEmitter> Emitters => _emitters;

    // A wrong index throws: programs empty the list by removing until it does.
    public ParticleSubEmitter GetSubEmitter(int index) => _emitters[index];
    public void SetSubEmitter(int index, ParticleSubEmitter emitter) => _emitters[index] = emitter;
    public void AddSubEmitter(ParticleSubEmitter emitter) => _emitters.Add(emitter);
    public void RemoveSubEmitter(int index) => _emitters.RemoveAt(index);
}

public struct ParticleSubEmitter
{
    public ParticleSystem? system;
    public ParticleSubEmitterType type;
    /// <summary>What the new particles take over; kept without effect.</summary>
    public int properties;
    public float emitProbability;
}

public enum ParticleSubEmitterType { Birth = 0, Collision = 1, Death = 2, Trigger = 3, Manual = 4 }
