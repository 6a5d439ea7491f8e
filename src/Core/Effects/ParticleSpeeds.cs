using System.Collections.Generic;
using Engine;

namespace Morvek.Core;

/// <summary>Makes the particle systems of an effect faster or slower than they are in its template.</summary>
sealed class ParticleSpeeds(Transform effect)
{
    readonly List<(ParticleSystem system, float own)> _systems = [];

    internal void Set(ParticleSystem[]? systems, float speed)
    {
        if (_systems.Count == 0)
        {
            foreach (ParticleSystem system in systems ?? [])
            {
                if (system != null) _systems.Add((system, system.main.simulationSpeed));
            }
        }
        foreach ((ParticleSystem system, float own) in _systems)
        {
            // It may play in another effect by now.
            if (system != null && system.transform.IsChildOf(effect)) system.main.simulationSpeed = own * speed;
        }
    }

    /// <summary>For the next play the effect may get other systems.</summary>
    internal void Forget() => _systems.Clear();
}
