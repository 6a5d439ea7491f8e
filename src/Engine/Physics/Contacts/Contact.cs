namespace Engine;

/// <summary>A pair that touches, and what is known of it.</summary>
struct Contact
{
    internal Collider First, Second;
    internal Vector3 Point, Normal;
    internal bool IsTrigger;

    internal readonly bool IsBroken => !First.TakesPart || !Second.TakesPart;

    /// <summary>Looks again when one of them has moved; false when they no longer touch.</summary>
    internal bool Renew()
    {
        if (!First.HasMoved && !Second.HasMoved) return true;
        if (!First.Touches(Second, out Vector3 point, out Vector3 normal)) return false;
        (Point, Normal) = (point, normal);
        return true;
    }
}
