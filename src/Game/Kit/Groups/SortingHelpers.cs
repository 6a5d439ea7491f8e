/*
 * Looks up sorting layers in the engine's list on each call, and passes bounds through to a
 * renderer that is searched anew at each access, so neither type keeps state of its own.
 */
using System;
using Engine;

namespace ZUVovadar;

public static class SortingLayerHelper
{
    public static string[] sortingLayerNames => GetSortingLayerNames();

    public static string[] GetSortingLayerNames() => Array.ConvertAll(SortingLayer.layers, static layer => layer.name);
    /// <summary>
    /// Gives a position in SortingLayer.layers, not a value or an id; -1 when none matches.
    /// </summary>
    public static int GetSortingLayerIndexFromValue(int value) => Array.FindIndex(SortingLayer.layers, layer => layer.value == value);
    public static int GetSortingLayerIndexFromSortingLayerID(int id) => Array.FindIndex(SortingLayer.layers, layer => layer.id == id);
}

/// <summary>Lets scenes read and set the bounds of the renderer on its object. Without a renderer they are empty.</summary>
public sealed class GOU_RendererSortingOrderHelper : Behaviour
{
    Renderer? Own => TryGetComponent(out Renderer? own) ? own : null;

    public bool isPartOfStaticBatch => Own?.isPartOfStaticBatch ?? false;

    public Bounds bounds
    {
        get => Own?.bounds ?? default;
        set
        {
            // Without a renderer the assigned value is dropped silently.
            if (Own is { } renderer) renderer.bounds = value;
        }
    }

    public Bounds localBounds
    {
        get => Own?.localBounds ?? default;
        set
        {
            if (Own is { } renderer) renderer.localBounds = value;
        }
    }
}
