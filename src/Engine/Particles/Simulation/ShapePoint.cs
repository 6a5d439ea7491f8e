/*
 * Gives each newborn particle a start position and a direction, which ParticleEmitter.Spawn
 * multiplies by the start speed. Pick begins with the centre and forward, lets the shape's case
 * replace them in the shape's own axes, and hands both to Place for scatter, scale, rotation and
 * offset. The random stream comes by reference and advances with each draw, so changing the order
 * or number of draws changes the particles that follow.
 */
using System;

namespace Engine;

/// <summary>Picks where in a shape a particle begins, and where it flies.</summary>
static class ShapePoint
{
    internal static void Pick(ParticleShape shape, ref RandomStream random, out Vector3 position, out Vector3 direction)
    {
        (position, direction) = (Vector3.zero, Vector3.forward);
        if (!shape.enabled) return;
        switch (shape.shapeType)
        {
            case ParticleShapeType.Sphere or ParticleShapeType.Hemisphere:
                direction = random.UnitVector();
                // Mirrors the lower half upwards, which keeps the spread even without drawing
                // again.
                if (shape.shapeType == ParticleShapeType.Hemisphere) direction.z = MathF.Abs(direction.z);
                position = direction * (shape.radius * Depth(shape, ref random, 3));
                break;
            case ParticleShapeType.Cone:
                PickCone(shape, ref random, out position, out direction);
                break;
            case ParticleShapeType.Box:
                // Sides of length 1 around the centre, which Place stretches by the scale; the
                // direction stays forward.
                position = new Vector3(random.Range(-0.5f, 0.5f), random.Range(-0.5f, 0.5f), random.Range(-0.5f, 0.5f));
                break;
            case ParticleShapeType.Circle:
                direction = Around(shape, ref random);
                position = direction * (shape.radius * Depth(shape, ref random, 2));
                break;
            case ParticleShapeType.SingleSidedEdge:
                (position, direction) = (Vector3.right * random.Range(-shape.radius, shape.radius), Vector3.up);
                break;
        }
        Place(shape, ref random, ref position, ref direction);
    }

    /// <summary>Particles fly away from the cone's tip, which lies behind its base.</summary>
    static void PickCone(ParticleShape shape, ref RandomStream random, out Vector3 position, out Vector3 direction)
    {
        Vector3 around = Around(shape, ref random);
        float share = Depth(shape, ref random, 2), angle = shape.angle * MathF.PI / 180 * share;
        position = around * (shape.radius * share);
        // The lean grows from the middle to the rim: at angle 30, a share of 0.5 leans by 15
        // degrees. The two parts are at right angles, so the length stays 1.
        direction = around * MathF.Sin(angle) + Vector3.forward * MathF.Cos(angle);
    }

    static Vector3 Around(ParticleShape shape, ref RandomStream random)
    {
        float angle = random.Range(0, shape.arc) * MathF.PI / 180;
        return new Vector3(MathF.Cos(angle), MathF.Sin(angle), 0);
    }

    /// <summary>Share of the radius, spread evenly over the part of the shape that its thickness leaves.</summary>
    static float Depth(ParticleShape shape, ref RandomStream random, int dimensions)
    {
        // Drawn as a share of area or volume and turned back into a radius by the root. In two
        // dimensions a thickness of 0.5 draws from 0.25 to 1, which gives radii from 0.5 to 1;
        // thickness 0 leaves only the rim.
        float inner = MathF.Pow(1 - Math.Clamp(shape.radiusThickness, 0, 1), dimensions);
        return MathF.Pow(random.Range(inner, 1), 1f / dimensions);
    }

    static void Place(ParticleShape shape, ref RandomStream random, ref Vector3 position, ref Vector3 direction)
    {
        if (shape.randomPositionAmount > 0) position += random.UnitVector() * (shape.randomPositionAmount * random.NextSingle());
        // Uses the scattered position while it is still measured from the shape's centre; at the
        // centre itself there is no way outwards.
        if (shape.sphericalDirectionAmount > 0 && position != Vector3.zero)
            direction = Vector3.Lerp(direction, position.normalized, shape.sphericalDirectionAmount).normalized;
        if (shape.randomDirectionAmount > 0) direction = Vector3.Lerp(direction, random.UnitVector(), shape.randomDirectionAmount).normalized;
        Quaternion turned = Quaternion.Euler(shape.rotation);
        // Scaled first, along the shape's own axes, then turned and shifted. The direction below
        // is only turned, so scale does not change the speed.
        position = shape.position + turned * Vector3.Scale(position, shape.scale);
        direction = turned * direction;
    }
}
