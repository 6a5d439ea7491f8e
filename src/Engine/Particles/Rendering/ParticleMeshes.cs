/*
 * Writes one copy of the renderer's mesh per living particle, its vertices already moved, turned
 * and scaled into the world. The arrays of a mesh are kept in a weak table, so an entry does not
 * keep its mesh alive, and are read again once the version of the mesh differs. Particles follow
 * the order of the store, without sorting.
 */
using System;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>Particles that are small models.</summary>
static class ParticleMeshes
{
    /// <summary>Arrays of the meshes in use: reading them out of a mesh copies them.</summary>
    static readonly ConditionalWeakTable<Mesh, Form> s_forms = [];

    internal static void Write(ParticleSystem system, ParticleSystemRenderer renderer, GeometryWriter writer)
    {
        if (renderer.mesh == null || !renderer.mesh.isReadable) return;
        if (!s_forms.TryGetValue(renderer.mesh, out Form? form) || form.Version != renderer.mesh.Version)
            s_forms.AddOrUpdate(renderer.mesh, form = new Form(renderer.mesh));
        // Holds no position: places go through toWorld in the loop, sizes through SizeScale, so
        // the scale of the object does not reach the sizes by way of toWorld.
        Matrix4x4 toWorld = system.ToWorld, scaled = Matrix4x4.TRS(Vector3.zero, system.AxesInWorld, system.SizeScale);
        foreach (ref readonly Particle particle in system.Store.Living)
        {
            const float ToDegrees = 180 / MathF.PI;
            // Applied from right to left: the particle's own size and rotation, then those of the
            // system, then the move to its place. Rotation is in radians, while Euler takes
            // degrees.
            Matrix4x4 pose = Matrix4x4.Translate(toWorld.MultiplyPoint3x4(particle.Position)) * scaled
                * Matrix4x4.TRS(Vector3.zero, Quaternion.Euler(particle.Rotation * ToDegrees), system.SizeOf(particle));
            Color32 color = system.ColorOf(particle);
            writer.AddMesh(form.Positions.Length, form.Indices.Length, out var vertices, out var indices);
            form.Indices.CopyTo(indices);
            for (int i = 0; i < vertices.Length; i++)
            {
                vertices[i].position = pose.MultiplyPoint3x4(form.Positions[i]);
                // MultiplyVector leaves out the move, and normalizing undoes the change in length
                // that scaling brings. A mesh without normals gets up.
                vertices[i].normal = i < form.Normals.Length ? pose.MultiplyVector(form.Normals[i]).normalized : Vector3.up;
                vertices[i].uv = i < form.UVs.Length ? form.UVs[i] : Vector2.zero;
                vertices[i].color = color;
            }
        }
    }

    sealed class Form(Mesh mesh)
    {
        internal readonly int Version = mesh.Version;
        internal readonly Vector3[] Positions = mesh.vertices, Normals = mesh.normals;
        internal readonly Vector2[] UVs = mesh.uv;
        internal readonly int[] Indices = mesh.GetIndices(0);
    }
}
