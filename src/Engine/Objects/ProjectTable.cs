using System;
using System.Collections.Generic;
using System.Reflection;

namespace Engine;

/// <summary>What a project names once for all its scenes: layers, tags, sorting layers, execution orders.</summary>
public sealed class ProjectTable
{
    /// <summary>The table in use; a host replaces it before the first object is made.</summary>
    public static ProjectTable Current { get; set; } = new();

    public string[] Tags { get; init; } = DefaultTags();

    /// <summary>By number, 32 of them.</summary>
    public string[] Layers { get; init; } = DefaultLayers();

    /// <summary>In drawing order.</summary>
    public SortingLayer[] SortingLayers { get; init; } = [new SortingLayer("Default", 0, 0)];

    /// <summary>Execution orders by the full name of the type, for types that do not name their own.</summary>
    public Dictionary<string, int> ExecutionOrders { get; init; } = new()
    {
        ["PreUpdateProxy"] = -30000,
        ["UpdateProxy"] = -20000,
        ["LateUpdateProxy"] = 30000,
    };

    internal int ExecutionOrder(Type type)
    {
        if (type.FullName != null && ExecutionOrders.TryGetValue(type.FullName, out int order)) return order;
        return type.GetCustomAttribute<ExecutionOrderAttribute>()?.Order ?? 0;
    }

    static string[] DefaultTags()
    {
        string[] tags = new string[24];
        string[] named = ["Untagged", "Respawn", "Finish", "EditorOnly", "MainCamera", "Player", "GameController", "GraphicOccluder", "ShadowReceiver"];
        for (int i = 0; i < tags.Length; i++) tags[i] = i < named.Length ? named[i] : $"TAG_CUSTOM{i - named.Length}";
        return tags;
    }

    static string[] DefaultLayers()
    {
        string[] layers = new string[32];
        string[] named =
        [
            "Default", "TransparentFX", "Ignore Raycast", "Invisible", "Water", "UI", "Background",
            "Ground", "Unit", "Trigger", "Obstacle", "Projectile", "Distortion",
        ];
        for (int i = 0; i < layers.Length; i++) layers[i] = i < named.Length ? named[i] : i < 24 ? $"UserLayer{i}" : $"LAYER_CUSTOM{i - 24}";
        return layers;
    }
}
