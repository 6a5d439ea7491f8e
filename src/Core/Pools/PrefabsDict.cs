using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Core;

/// <summary>One template of a pool: its record, its root, and the pool of its instances.</summary>
/// <param name="variant">In whose folder the template was looked for by this path; another path can have led to it without one.</param>
public readonly record struct PrefabsDictValue(PrefabPool? prefabPool, AssetObject? asset, Transform? prefab, string variant = "")
{
    /// <summary>False once the template or its record has gone.</summary>
    public bool valid => prefab != null && asset != null && prefabPool != null && asset.obj == prefab.gameObject && ReferenceEquals(prefabPool.asset, asset);

    /// <summary>No sweep takes a locked pool. Gives the number of locks.</summary>
    public int Lock() => prefabPool?.Lock() ?? 0;
    public int Unlock() => prefabPool?.Unlock() ?? 0;
}

/// <summary>The templates of a pool, by the paths as callers write them: one template can have several.</summary>
public sealed class PrefabsDict
{
    readonly Dictionary<string, PrefabsDictValue> _prefabs = new(NTStringComparer.sharedInstance);

    public int Count => _prefabs.Count;
    public IReadOnlyCollection<string> Keys => _prefabs.Keys;
    public IReadOnlyCollection<PrefabsDictValue> Values => _prefabs.Values;

    public bool TryGetValue(ReadOnlySpan<char> name, out PrefabsDictValue entry) =>
        _prefabs.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(name, out entry);
    public bool ContainsKey(ReadOnlySpan<char> name) => TryGetValue(name, out _);
    public bool Remove(ReadOnlySpan<char> name) => _prefabs.GetAlternateLookup<ReadOnlySpan<char>>().Remove(name);

    internal PrefabsDictValue _Add(PrefabPool prefabPool, string prefabName, Transform? prefab, AssetObject? asset, string variant) =>
        prefab == null ? default : _prefabs[prefabName] = new PrefabsDictValue(prefabPool, asset, prefab, variant);

    /// <summary>Removes a template with all its paths.</summary>
    internal void _Remove(PrefabPool prefabPool)
    {
        foreach ((string name, PrefabsDictValue entry) in _prefabs)
        {
            if (entry.prefabPool == prefabPool) _prefabs.Remove(name);
        }
    }

    internal void _Clear() => _prefabs.Clear();

    public override string ToString() => $"[{string.Join(", ", _prefabs.Keys)}]";
}
