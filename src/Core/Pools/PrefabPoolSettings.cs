using System;
using System.Collections.Generic;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>How the pools of some templates behave, told before they exist.</summary>
public sealed class PrefabPoolSettings(SpawnPool owner)
{
    readonly Dictionary<string, PrefabPool.Settings> _byName = [];

    /// <summary>False when there are settings for the template already.</summary>
    public bool Add(string prefabName, PrefabPool.Settings settings) => Set(prefabName, settings, false);

    public bool Set(string prefabName, PrefabPool.Settings settings, bool overwrite)
    {
        if (!overwrite && _byName.ContainsKey(prefabName)) return false;
        _byName[prefabName] = settings;
        if (owner.GetPrefabPool(prefabName) is { } pool) settings.Apply(pool);
        return true;
    }

    public void Modify(string prefabName, Func<PrefabPool.Settings, PrefabPool.Settings>? modifier)
    {
        if (modifier != null) Set(prefabName, modifier(_byName.GetValueOrDefault(prefabName, PrefabPool.Settings.Default)), true);
    }

    public bool Remove(string prefabName) => _byName.Remove(prefabName);

    /// <summary>Settings serve one pool, those that are marked so every later one of the name too.</summary>
    internal void ApplyTo(PrefabPool pool)
    {
        if (!_byName.TryGetValue(pool.prefabName, out PrefabPool.Settings settings)) return;
        Utils.PCall(settings.onInitCallback, pool);
        Forget(pool.prefabName);
        settings.Apply(pool);
    }

    internal void Forget(string prefabName)
    {
        if (_byName.TryGetValue(prefabName, out PrefabPool.Settings settings) && !settings.globalReadonly) _byName.Remove(prefabName);
    }
}
