/*
 * Builds a ready-made scene object from a shape value: one switch picks the mesh and the collider
 * type together, and the new object then gets a filter, a renderer and that collider.
 */
using System;

namespace Engine;

public enum PrimitiveType { Sphere = 0, Cube = 3, Quad = 5 }

public sealed partial class GameObject
{
    /// <summary>A new object with mesh, default material and a collider of the same shape.</summary>
    public static GameObject CreatePrimitive(PrimitiveType type)
    {
        // Choosing before the object is made means an unlisted value, such as (PrimitiveType)1,
        // throws without leaving a half-built object.
        var (mesh, collider) = type switch
        {
            PrimitiveType.Sphere => (BuiltinMeshes.Sphere, typeof(SphereCollider)),
            PrimitiveType.Cube => (BuiltinMeshes.Cube, typeof(BoxCollider)),
            PrimitiveType.Quad => (BuiltinMeshes.Quad, typeof(MeshCollider)),
            _ => throw new ArgumentOutOfRangeException(nameof(type), type, "There is no such primitive"),
        };
        var primitive = new GameObject(type.ToString());
        primitive.AddComponent<MeshFilter>().sharedMesh = mesh;
        primitive.AddComponent<MeshRenderer>().sharedMaterial = DefaultMaterials.Model;
        primitive.AddComponent(collider);
        return primitive;
    }
}
