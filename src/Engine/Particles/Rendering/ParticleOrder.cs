using System;

namespace Engine;

/// <summary>The order in which particles are drawn: the last one lies in front.</summary>
static class ParticleOrder
{
    static long[] s_keys = [];
    static int[] s_order = [];

    /// <summary>Valid until the next call.</summary>
    /// <param name="toWorld">From the space of the particles.</param>
    internal static ReadOnlySpan<int> Sort(ReadOnlySpan<Particle> particles, ParticleSortMode mode, Camera camera, in Matrix4x4 toWorld)
    {
        int count = particles.Length;
        if (s_order.Length < count) (s_keys, s_order) = (new long[count * 2], new int[count * 2]);
        for (int i = 0; i < count; i++) s_order[i] = mode == ParticleSortMode.OldestInFront ? count - 1 - i : i;
        if (mode != ParticleSortMode.Distance) return s_order.AsSpan(0, count);
        Vector3 eye = camera.transform.position, forward = camera.transform.forward;
        // A parallel view has no eye that things could be near to, only a depth.
        bool isFlat = camera.orthographic;
        for (int i = 0; i < count; i++)
        {
            Vector3 way = toWorld.MultiplyPoint3x4(particles[i].Position) - eye;
            s_keys[i] = KeyOf(isFlat ? -Vector3.Dot(way, forward) : -way.sqrMagnitude, i);
        }
        s_keys.AsSpan(0, count).Sort();
        for (int i = 0; i < count; i++) s_order[i] = (int)s_keys[i];
        return s_order.AsSpan(0, count);
    }

    /// <summary>Equal ones are sorted by their age: they would flicker if they changed places.</summary>
    static long KeyOf(float value, int index)
    {
        int bits = BitConverter.SingleToInt32Bits(value);
        // The bits of numbers below 0 count the other way.
        return (long)(bits ^ (bits >> 31 & int.MaxValue)) << 32 | (uint)index;
    }
}
