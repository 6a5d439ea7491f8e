using System.Collections.Generic;

namespace Engine;

/// <summary>The copy of each object of a tree that is being copied: references inside the tree lead to the copies, all others stay.</summary>
sealed class CopyContext
{
    readonly Dictionary<int, EngineObject> _objects = [];
    readonly Dictionary<object, object> _values = new(ReferenceEqualityComparer.Instance);

    internal void Add(EngineObject source, EngineObject copy) => _objects.Add(source.instanceId, copy);

    /// <summary>Gets every object that a reference leads to, for who wants to know them.</summary>
    internal ICollection<EngineObject>? Passed { get; init; }

    internal EngineObject Find(EngineObject source)
    {
        Passed?.Add(source);
        return _objects.TryGetValue(source.instanceId, out EngineObject? copy) ? copy : source;
    }

    /// <summary>
    /// Nested plain objects keep their own shape too: one that is referred to twice is copied once. Only a field that cannot be assigned
    /// has a copy of its own, to which later references lead.
    /// </summary>
    internal void Add(object source, object copy) => _values[source] = copy;

    internal object? FindValue(object source) => _values.GetValueOrDefault(source);

    internal void Clear()
    {
        _objects.Clear();
        _values.Clear();
    }
}
