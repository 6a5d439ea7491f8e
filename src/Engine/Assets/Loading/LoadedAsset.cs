using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>
/// The objects that one asset was loaded as. Each of them refers to this, and the bundle does so weakly:
/// while any is in use all are there, and the same path gives the same objects.
/// </summary>
sealed class LoadedAsset(BundleAsset source)
{
    readonly List<(string Part, EngineObject Object)> _objects = [];

    /// <summary>False once one was destroyed or its memory freed: loading the asset again mends that.</summary>
    internal bool IsWhole => _objects.Count > 0 && !_objects.Exists(static entry => entry.Object.IsDestroyed || entry.Object.IsFreed);

    /// <summary>Freed memory can be filled again from the bundle.</summary>
    internal bool CanReturn => source.Contents.IsOpen;

    /// <inheritdoc cref="BundleContents.IsInstalled"/>
    internal bool IsInstalled => source.Contents.IsInstalled;

    internal bool HasFreed => _objects.Exists(static entry => entry.Object.IsFreed);

    /// <summary>Reads the asset again for objects whose memory was freed.</summary>
    internal void Return() => source.Load();

    internal void Add(EngineObject loaded, string part)
    {
        loaded.Source = this;
        int index = _objects.FindIndex(entry => entry.Part == part);
        if (index < 0) _objects.Add((part, loaded));
        else _objects[index] = (part, loaded);
    }

    /// <summary>The main object for "", else the part of that name.</summary>
    internal EngineObject? Find(string part)
    {
        foreach (var entry in _objects)
            if (entry.Part == part && !entry.Object.IsDestroyed) return entry.Object;
        return null;
    }

    /// <summary>The main object if it is of the type, else the first part that is. A template gives the component on its root.</summary>
    internal EngineObject? Find(Type? type)
    {
        foreach (var entry in _objects)
            if (As(entry.Object, type) is { } found) return found;
        return null;
    }

    internal EngineObject[] FindAll(Type? type)
    {
        var found = new List<EngineObject>(_objects.Count);
        foreach (var entry in _objects)
            if (As(entry.Object, type) is { } match) found.Add(match);
        return [.. found];
    }

    static EngineObject? As(EngineObject loaded, Type? type)
    {
        if (type == null || type.IsInstanceOfType(loaded)) return loaded;
        return loaded is GameObject template && type.IsAssignableTo(typeof(Component)) ? template.GetComponent(type) : null;
    }

    internal void Destroy()
    {
        foreach (var (_, loaded) in _objects)
        {
            if (loaded is GameObject) EngineObject.DestroyImmediate(loaded, allowAssets: true);
            else loaded.MarkDestroyed();
        }
    }
}
