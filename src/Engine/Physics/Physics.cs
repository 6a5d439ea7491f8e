using System;

namespace Engine;

/// <summary>Questions to the colliders. What moved, changed its layer or was switched a moment ago counts.</summary>
public static class Physics
{
    internal static readonly LayerPairs Ignored = new();

    /// <summary>The nearest collider in the way. One that the ray starts inside of is not hit.</summary>
    public static bool Raycast(
        Vector3 origin, Vector3 direction, out RaycastHit hit, float distance = float.PositiveInfinity, int layerMask = -1, bool triggers = false) =>
        PhysicsWorld.RayCast(origin, direction, distance, layerMask, triggers, out hit);

    public static bool Raycast(Vector3 origin, Vector3 direction, float distance = float.PositiveInfinity, int layerMask = -1) =>
        Raycast(origin, direction, out _, distance, layerMask);

    /// <summary>Fills the buffer with the nearest hits, in order; gives their count.</summary>
    public static int RaycastNonAlloc(
        Vector3 origin, Vector3 direction, Span<RaycastHit> results, float distance = float.PositiveInfinity, int layerMask = -1, bool triggers = false) =>
        PhysicsWorld.RayCastAll(origin, direction, distance, layerMask, triggers, results);

    /// <summary>Whether colliders of two layers hear of each other; rays are not concerned.</summary>
    public static void IgnoreLayerCollision(int layer1, int layer2, bool ignore = true)
    {
        if (Ignored[layer1, layer2] == ignore) return;
        Ignored.Set(layer1, layer2, ignore);
        if (!ignore) PhysicsWorld.Note(layer1);
    }

    public static bool GetIgnoreLayerCollision(int layer1, int layer2) => Ignored[layer1, layer2];
}

public struct RaycastHit
{
    public Vector3 point, normal;
    public float distance;
    public Collider? collider;
}
