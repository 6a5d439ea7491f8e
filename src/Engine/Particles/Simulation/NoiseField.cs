/*
 * Reads a speed for a particle out of a smooth random field at its position, keeping nothing
 * between calls. At adds up one to four octaves of Value, remaps the sum if asked to, and scales
 * it by strength and amount. Value blends random numbers that are hashed from the corners of the
 * surrounding unit cell.
 */
using System;

namespace Engine;

/// <summary>Soft random speeds that belong to places: particles close to each other go the same way.</summary>
static class NoiseField
{
    internal static Vector3 At(ParticleNoise noise, in Particle particle, float time)
    {
        float share = particle.Share, random = particle.Random(ParticleRandom.Noise), frequency = noise.frequency, weight = 1;
        Vector3 place = particle.Position, speed = default;
        float scroll = time * noise.scrollSpeed.Evaluate(share, random);
        // With a multiplier of 0.5 and a scale of 2, the second octave counts half as much and
        // changes twice as fast from place to place.
        for (int octave = 0; octave < Math.Clamp(noise.octaveCount, 1, 4); octave++)
        {
            Vector3 at = place * frequency + Vector3.one * scroll;
            // The same field, looked at from three places far apart.
            speed += weight * new Vector3(Value(at, 0), Value(at, 1), Value(at, 2));
            weight *= noise.octaveMultiplier;
            frequency *= noise.octaveScale;
        }
        if (noise.remapEnabled) speed = Remap(noise, speed);
        Vector3 strength = noise.separateAxes
            ? ParticleCurve.Evaluate(noise.strengthX, noise.strengthY, noise.strengthZ, share, random)
            : Vector3.one * noise.strength.Evaluate(share, random);
        // Fast changes would otherwise throw particles about.
        if (noise.damping && noise.frequency > 0) strength /= noise.frequency;
        return Vector3.Scale(speed, strength) * noise.positionAmount.Evaluate(share, random);
    }

    /// <summary>
    /// Moves -1 to 1 onto 0 to 1, where the curves are read: a speed of 0 looks up 0.5. What the
    /// curve returns replaces the speed.
    /// </summary>
    static Vector3 Remap(ParticleNoise noise, Vector3 speed) => noise.separateAxes
        ? new Vector3(noise.remapX.Evaluate(speed.x / 2 + 0.5f), noise.remapY.Evaluate(speed.y / 2 + 0.5f), noise.remapZ.Evaluate(speed.z / 2 + 0.5f))
        : new Vector3(noise.remap.Evaluate(speed.x / 2 + 0.5f), noise.remap.Evaluate(speed.y / 2 + 0.5f), noise.remap.Evaluate(speed.z / 2 + 0.5f));

    /// <summary>-1 to 1; random at whole numbers, smooth between them.</summary>
    static float Value(Vector3 at, uint layer)
    {
        // Floor rather than a cast, which would round towards 0: -0.3 belongs to the cell that
        // starts at -1, with a part of 0.7.
        Vector3 low = new(MathF.Floor(at.x), MathF.Floor(at.y), MathF.Floor(at.z)), part = at - low;
        (float x, float y, float z) = (Smooth(part.x), Smooth(part.y), Smooth(part.z));
        var (i, j, k) = ((int)low.x, (int)low.y, (int)low.z);
        // Blends the eight corners along x, then y, then z. Neighbouring cells share corners, so
        // the field has no jumps between them.
        return float.Lerp(Side(k), Side(k + 1), z);

        float Side(int k) => float.Lerp(float.Lerp(Corner(i, j, k), Corner(i + 1, j, k), x), float.Lerp(Corner(i, j + 1, k), Corner(i + 1, j + 1, k), x), y);
        // The layer enters the hash so that the three axes get different numbers at the same
        // corner; overflow is meant to wrap.
        float Corner(int i, int j, int k) => Particle.Mix(unchecked((uint)i * 73856093 ^ (uint)j * 19349663 ^ (uint)k * 83492791 ^ layer * 0x9E3779B9)) * 2 - 1;
    }

    /// <summary>
    /// Flat at both 0 and 1, so the field has no kinks where cells meet; 0.25 gives 0.0625 * 2.5,
    /// about 0.16.
    /// </summary>
    static float Smooth(float part) => part * part * (3 - 2 * part);
}
