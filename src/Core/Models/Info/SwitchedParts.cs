using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Gfx;

namespace Morvek.Core;

/// <summary>Switches parts of a model, and knows how they were before: so the model's next user gets them.</summary>
sealed class SwitchedParts
{
    readonly Dictionary<RendererInfo, bool> _wishes = [];
    readonly Dictionary<Renderer, bool> _renderers = [];
    readonly Dictionary<GameObject, bool> _objects = [];
    /// <summary>Known from the start, as others move whole models.</summary>
    readonly Dictionary<GameObject, int> _layers = [];

    /// <summary>Takes effect when the renderer's settings are applied the next time.</summary>
    internal void Enable(RendererInfo info, bool enable)
    {
        _wishes.TryAdd(info, info.enabled);
        info.enabled = enable;
    }

    internal void Enable(Renderer renderer, bool enable)
    {
        _renderers.TryAdd(renderer, renderer.enabled);
        renderer.enabled = enable;
    }

    /// <param name="own">Whether the part is on by itself.</param>
    internal void SetActive(GameObject part, bool active, bool own)
    {
        _objects.TryAdd(part, own);
        part.SetActive(active);
    }

    internal void KnowLayer(GameObject part) => _layers.TryAdd(part, part.layer);

    internal void SetLayer(GameObject part, int layer)
    {
        KnowLayer(part);
        part.layer = layer;
    }

    internal void Restore()
    {
        Restore(_wishes, static (info, enabled) => info.enabled = enabled);
        Restore(_renderers, static (renderer, enabled) => renderer.enabled = enabled);
        Restore(_objects, static (part, active) => part.SetActive(active));
        foreach ((GameObject part, int layer) in _layers)
        {
            if (part != null) part.layer = layer;
        }
    }

    /// <summary>What appears or disappears may switch others in turn: then all are set once more.</summary>
    static void Restore<P, V>(Dictionary<P, V> before, Action<P, V> set) where P : class
    {
        using var parts = GlobalBuffer<KeyValuePair<P, V>>.Get();
        while (parts.Count < before.Count)
        {
            parts.Clear();
            parts.AddRange(before);
            foreach ((P part, V value) in parts)
            {
                if (part is not EngineObject known || known != null) set(part, value);
            }
        }
        before.Clear();
    }
}
