/*
 * Writes four vertices per living particle, in drawing order. The outer Write sorts the particles
 * and computes once, in a QuadFrame, what they share; the inner one limits the size, gets the axes
 * from the frame, then shifts, mirrors and sets the corners.
 */
using System;

namespace Engine;

/// <summary>Flat particles: turned to the camera, to an axis, or along their way.</summary>
static class ParticleQuads
{
    internal static void Write(ParticleSystem system, ParticleSystemRenderer renderer, Camera camera, GeometryWriter writer)
    {
        ReadOnlySpan<Particle> living = system.Store.Living;
        Matrix4x4 toWorld = system.ToWorld;
        // Points into buffers that the next Sort overwrites, so it has to be used up before then.
        ReadOnlySpan<int> order = ParticleOrder.Sort(living, renderer.sortMode, camera, toWorld);
        var frame = new QuadFrame(system, renderer, camera);
        Span<GeometryVertex> vertices = writer.AddQuads(living.Length);
        for (int i = 0; i < order.Length; i++) Write(system, renderer, frame, living[order[i]], toWorld, vertices.Slice(i * 4, 4));
    }

    static void Write(
        ParticleSystem system, ParticleSystemRenderer renderer, in QuadFrame frame, in Particle particle, in Matrix4x4 toWorld, Span<GeometryVertex> quad)
    {
        Vector3 center = toWorld.MultiplyPoint3x4(particle.Position), size = system.SizeOf(particle) * frame.Scale;
        // The larger side sets one factor for both, which keeps the proportions. This comes before
        // GetAxes, so the length gained by stretching is not limited.
        size *= frame.FitScreen(center, Math.Max(size.x, size.y));
        frame.GetAxes(particle, toWorld, center, out Vector3 right, out Vector3 up, ref size);
        (right, up) = (right * (size.x / 2), up * (size.y / 2));
        // Both axes are half a side long here, so a pivot of 1 moves the particle by its whole
        // size. Done before mirroring, which would otherwise turn the shift around.
        if (renderer.pivot != Vector3.zero) center += 2 * (right * renderer.pivot.x + up * renderer.pivot.y);
        if (particle.Random(ParticleRandom.FlipX) < renderer.flip.x) right = -right;
        if (particle.Random(ParticleRandom.FlipY) < renderer.flip.y) up = -up;
        Color32 color = system.ColorOf(particle);
        Rect uv = SheetCell.Of(system.textureSheetAnimation, particle);
        for (int i = 0; i < 4; i++)
        {
            // Bottom left, top left, top right, bottom right.
            int toRight = i >> 1, toTop = toRight ^ (i & 1);
            // Turns 0 and 1 into -1 and 1. For i = 2, toRight is 1 and toTop is 1 ^ 0 = 1: the top
            // right corner.
            quad[i].position = center + right * (toRight * 2 - 1) + up * (toTop * 2 - 1);
            quad[i].normal = frame.Normal;
            quad[i].color = color;
            quad[i].uv = new Vector2(uv.x + uv.width * toRight, uv.y + uv.height * toTop);
        }
    }
}
