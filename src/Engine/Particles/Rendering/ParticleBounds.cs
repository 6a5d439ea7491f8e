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
            size = System.Math.Max(size, System.Math.Max(particle.Size.x, particle.Size.y));
            speed = System.Math.Max(speed, particle.Velocity.sqrMagnitude);
        }
        box.SetMinMax(min, max);
        float reach = renderer.renderMode == ParticleRenderMode.Stretch ? renderer.lengthScale + renderer.velocityScale * System.MathF.Sqrt(speed) : 1;
        box.Expand(size * 2 * System.Math.Max(1, reach));
        return system.main.simulationSpace == ParticleSpace.Local ? box : box.Transformed(renderer.transform.worldToLocalMatrix * system.ToWorld);
    }
}
