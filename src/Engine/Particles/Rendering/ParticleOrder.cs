using System;

namespace Engine;

/// <summary>The order in which particles are drawn: the last one lies in front.</summary>
static class ParticleOrder
{
    static float[] s_keys = [];
    static int[] s_order = [];

    /// <summary>Good until the next call.</summary>
    internal static ReadOnlySpan<int> Sort(ReadOnlySpan<Particle> particles, ParticleSortMode mode, Vector3 eye)
    {
        int count = particles.Length;
        if (s_order.Length < count) (s_keys, s_order) = (new float[count * 2], new int[count * 2]);
        for (int i = 0; i < count; i++) s_order[i] = mode == ParticleSortMode.OldestInFront ? count - 1 - i : i;
        if (mode != ParticleSortMode.Distance) return s_order.AsSpan(0, count);
        for (int i = 0; i < count; i++) s_keys[i] = -(particles[i].Position - eye).sqrMagnitude;
        Array.Sort(s_keys, s_order, 0, count);
        return s_order.AsSpan(0, count);
    }
}
