namespace Engine;

/// <summary>Colliders, ray casts and contacts.</summary>
static partial class PhysicsWorld
{
    internal static void Step(float seconds) { }
}
