/*
 * Turns a shape value into an object with a mesh, the default model material and a matching
 * collider, added in that order.
 */
using System;

namespace Engine;

/// <summary>
/// The numbers have gaps, so a cast from 1, 2 or 4 compiles but makes Create throw.
/// </summary>
public enum PrimitiveType { Sphere = 0, Cube = 3, Quad = 5 }

/// <summary>Makes objects of simple shapes, ready to be seen and hit.</summary>
static class Primitives
{
    internal static GameObject Create(PrimitiveType type)
    {
        var (mesh, collider) = type switch
        {
            PrimitiveType.Sphere => (BuiltinMeshes.Sphere, typeof(SphereCollider)),
            PrimitiveType.Cube => (BuiltinMeshes.Cube, typeof(BoxCollider)),
            PrimitiveType.Quad => (BuiltinMeshes.Quad, typeof(MeshCollider)),
            _ => throw new ArgumentOutOfRangeException(nameof(type), type, "There is no such primitive"),
        };
        // The object is named after the enum member, for example "Cube".
        var primitive = new GameObject(type.ToString());
        primitive.AddComponent<MeshFilter>().sharedMesh = mesh;
        primitive.AddComponent<MeshRenderer>().sharedMaterial = DefaultMaterials.Model;
        primitive.AddComponent(collider);
        return primitive;
    }
}
