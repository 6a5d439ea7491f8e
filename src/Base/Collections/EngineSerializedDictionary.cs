using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Base;

/// <summary>
/// A map that scenes, templates and clones keep: they store lists but no maps, so its entries are mirrored into two lists
/// before a save and come back from them after a load.
/// </summary>
public abstract class EngineSerializedDictionary<TKey, TValue> : Dictionary<TKey, TValue> where TKey : notnull
{
    [Stored] readonly List<TKey> keyData = [];
    [Stored] readonly List<TValue> valueData = [];

    public virtual void OnBeforeSerialize()
    {
        keyData.Clear();
        valueData.Clear();
        foreach ((TKey key, TValue value) in this)
        {
            keyData.Add(key);
            valueData.Add(value);
        }
    }

    public virtual void OnAfterDeserialize()
    {
        Clear();
        int count = Math.Min(keyData.Count, valueData.Count);
        for (int i = 0; i < count; i++) this[keyData[i]] = valueData[i];
    }
}
