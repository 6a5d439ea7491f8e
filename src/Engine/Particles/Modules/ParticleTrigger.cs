using System.Collections.Generic;

namespace Engine;

/// <summary>Kept for programs that read it back; has no effect.</summary>
public sealed class ParticleTrigger
{
    public bool enabled;
    public int inside = 1, outside, enter, exit;
    public float radiusScale = 1;

    /// <summary>A fresh system has none; writing a slot that does not exist does nothing.</summary>
    [Stored] List<Component?> _colliders = [];

    public int colliderCount => _colliders.Count;

    public Component? GetCollider(int index) => index >= 0 && index < _colliders.Count ? _colliders[index] : null;

    public void SetCollider(int index, Component? collider)
    {
        if (index >= 0 && index < _colliders.Count) _colliders[index] = collider;
    }

    public void AddCollider(Component? collider) => _colliders.Add(collider);
}
