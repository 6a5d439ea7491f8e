namespace Engine;

/// <summary>A pair that touches, and what is known of it.</summary>
struct Contact
{
    internal Collider First, Second;
    internal Vector3 Point, Normal;
    internal bool IsTrigger;

    internal readonly bool HasChanged => First.HasMoved || Second.HasMoved;
    internal readonly bool IsBroken => !First.TakesPart || !Second.TakesPart;
}
