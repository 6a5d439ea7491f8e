/*
 * Goes through the living particles once for the extremes of their positions and for the largest
 * size and speed, then widens the box by how far such a particle can reach. The box is built in
 * the space of the particles and, unless they are simulated locally, converted at the end. At
 * least one particle must live, since the first one seeds the box.
 */
using System;

namespace Engine;

/// <summary>The box around all particles, in the renderer's own space.</summary>
static class ParticleBounds
{
    internal static Bounds Measure(ParticleSystem system, ParticleSystemRenderer renderer)
    {
        var living = system.Store.Living;
        var box = new Bounds(living[0].Position, Vector3.zero);
        (Vector3 min, Vector3 max) = (box.min, box.max);
        float size = 0, speed = 0;
        foreach (ref readonly Particle particle in living)
        {
            min = Vector3.Min(min, particle.Position);
            max = Vector3.Max(max, particle.Position);
            Vector3 now = system.SizeOf(particle);
            size = Math.Max(size, Math.Max(now.x, Math.Max(now.y, now.z)));
            // Squares are enough for comparing, so the root is taken once, after the loop.
            speed = Math.Max(speed, particle.Speed.sqrMagnitude);
        }
        box.SetMinMax(min, max);
        // Sizes need not follow the scale of the object, in whose space the box is wanted.
        Matrix4x4 toWorld = system.ToWorld;
        Vector3 axes = toWorld.lossyScale, sizes = system.SizeScale;
        // Dividing by the smallest axis gives the widest margin; the lower limit keeps a flattened
        // object from dividing by 0.
        float scale = Math.Max(1e-5f, Math.Min(MathF.Abs(axes.x), Math.Min(MathF.Abs(axes.y), MathF.Abs(axes.z))));
        float largest = Math.Max(MathF.Abs(sizes.x), Math.Max(MathF.Abs(sizes.y), MathF.Abs(sizes.z)));
        // Expand adds to the full width, half of it per side, hence the 2. With sizes scaled by 3
        // and an object scale of 0.5, a reach of 1 becomes 6 on each side.
        box.Expand(2 * Math.Max(1, largest / scale) * Reach(renderer, size, MathF.Sqrt(speed)));
        return system.main.simulationSpace == ParticleSpace.Local ? box : box.Transformed(renderer.transform.worldToLocalMatrix * toWorld);
    }

    /// <summary>How far a particle can be seen from its place.</summary>
    static float Reach(ParticleSystemRenderer renderer, float size, float speed) => renderer.renderMode switch
    {
        ParticleRenderMode.Stretch => size * Math.Max(1, renderer.lengthScale) + speed * renderer.velocityScale,
        ParticleRenderMode.Mesh when renderer.mesh != null => size * (renderer.mesh.bounds.center.magnitude + renderer.mesh.bounds.extents.magnitude),
        _ => size * (1 + renderer.pivot.magnitude),
    };
}
