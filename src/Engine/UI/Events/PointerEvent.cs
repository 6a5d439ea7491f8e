using System.Collections.Generic;

namespace Engine;

/// <summary>What the pointer did, and where.</summary>
public sealed class PointerEvent(Vector2 position)
{
    /// <summary>In pixels from the window's bottom left.</summary>
    public Vector2 position { get; } = position;

    /// <summary>The uppermost object under the pointer.</summary>
    public GameObject? hit { get; internal set; }

    internal readonly List<GameObject> Hits = [];
}
