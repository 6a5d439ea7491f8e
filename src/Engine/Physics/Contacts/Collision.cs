namespace Engine;

/// <summary>Two colliders that touch, as one of them hears of it.</summary>
/// <param name="collider">The other one.</param>
/// <param name="normal">Points away from the other one.</param>
public readonly record struct Collision(Collider collider, Vector3 point, Vector3 normal);
