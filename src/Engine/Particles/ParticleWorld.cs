using System.Collections.Generic;

namespace Engine;

/// <summary>Advances particle systems and trails once per frame.</summary>
static class ParticleWorld
{
    static readonly List<ParticleSystem> s_systems = [];
    static readonly List<TrailRenderer> s_trails = [];
    static readonly List<ParticleSystem> s_step = [];

    internal static void Add(ParticleSystem system) => s_systems.Add(system);
    internal static void Remove(ParticleSystem system) => s_systems.Remove(system);
    internal static void Add(TrailRenderer trail) => s_trails.Add(trail);
    internal static void Remove(TrailRenderer trail) => s_trails.Remove(trail);

    internal static void Update()
    {
        // A system that ends may switch off its object, and others with it.
        s_step.Clear();
        s_step.AddRange(s_systems);
        foreach (ParticleSystem system in s_step)
        {
            if (system.TakesPart) system.AdvanceFrame();
        }
        foreach (TrailRenderer trail in s_trails) trail.Follow();
    }
}
