using System;
using System.Collections.Generic;
using System.Linq;
using System.Text;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace PlumeGame;

/// <summary>
/// The game's own layers, on those that the project leaves free. One of these serves a set of graphic features and a physics layer at
/// once: what is put on it for its features collides with nothing, and needs no collider.
/// </summary>
public static class UserLayers
{
    /// <summary>What a layer is used for; each has its own names.</summary>
    public enum LayerUsage { Graphic = 0, Physics = 1 }

    public enum GraphicFeatureLayer { Reflectable = 0, Far = 1, Near = 2 }

    [Flags]
    public enum GraphicFeatureLayerMask { None = 0, Reflectable = 1, Far = 2, Reflectable_Far = 3, Near = 4 }

    public enum PhysicsLayer
    {
        Default = 0, LevelflowTriggerOnly = 1, PhysicsLayer1 = 2, PhysicsLayer2 = 3, PhysicsLayer3 = 4,
        PhysicsLayer4 = 5, PhysicsLayer5 = 6, PhysicsLayer6 = 7, PhysicsLayer7 = 8,
    }

    /// <summary>The names of the game's layers, by usage and number.</summary>
    static Dictionary<int, string>[] s_maskToKey = [];

    static UserLayers() => Utils.PCall(Reset);

    public static void Setup() => ULogFile.Shared.instance.Log("UserLayers Setup.");

    /// <summary>The engine's layer for a set of features; -1 without one.</summary>
    public static int GraphicFeatureLayerToEngine(GraphicFeatureLayerMask mask) =>
        s_maskToKey[(int)LayerUsage.Graphic].TryGetValue((int)mask, out string? name) ? DynamicLayers.ConvertUserLayer2Engine(name) : -1;

    public static void Reset()
    {
        DynamicLayers.Clear();
        DynamicLayers.RegisterCustomBuiltinLayers(typeof(Layers.LayerName), typeof(Layers.Integer), "LAYER_CUSTOM");
        s_maskToKey = [MapFeatures(DynamicLayers.definedCount), MapPhysics(DynamicLayers.definedCount)];
        DynamicLayers.Dump();
        IgnoreAllDynamicLayerCollision(true, false);
    }

    /// <summary>Switches all collisions of the game's physics layers off or on.</summary>
    public static void IgnoreAllDynamicLayerCollision(bool ignore, bool withLog)
    {
        StringBuilder? text = withLog ? StringBuilderPool.Alloc(true) : null;
        text?.AppendLine(nameof(IgnoreAllDynamicLayerCollision));
        foreach (string name in s_maskToKey[(int)LayerUsage.Physics].Values) IgnoreCollisions(DynamicLayers.ConvertUserLayer2Engine(name), ignore, text);
        if (text == null) return;
        ULogFile.Shared.instance.Log(text.ToString());
        StringBuilderPool.Free(ref text);
    }

    static void IgnoreCollisions(int layer, bool ignore, StringBuilder? text)
    {
        for (int other = 0; other <= layer; other++)
        {
            if (LayerMask.LayerToName(other).Length == 0) continue;
            Physics.IgnoreLayerCollision(layer, other, ignore);
            Physics2D.IgnoreLayerCollision(layer, other, ignore);
            text?.AppendLine($"Physics.IgnoreLayerCollision( '{LayerMask.LayerToName(layer)}', '{LayerMask.LayerToName(other)}', ignore = {ignore} )");
        }
    }

    /// <summary>Gives each set of features a layer of its own.</summary>
    static Dictionary<int, string> MapFeatures(int available)
    {
        string[] features = Enum.GetNames<GraphicFeatureLayer>();
        var names = new Dictionary<int, string>();
        for (int mask = 1; mask <= Math.Min(available, (1 << features.Length) - 1); mask++)
        {
            names[mask] = string.Join(" | ", features.Where((_, feature) => (mask & 1 << feature) != 0));
            DynamicLayers.RemapUserLayer(names[mask], mask, (int)LayerUsage.Graphic);
        }
        return names;
    }

    static Dictionary<int, string> MapPhysics(int available)
    {
        var names = new Dictionary<int, string>();
        foreach (PhysicsLayer layer in Enum.GetValues<PhysicsLayer>().Where(static layer => layer > 0).Take(available))
        {
            names[(int)layer] = layer.ToString();
            DynamicLayers.RemapUserLayer(names[(int)layer], (int)layer, (int)LayerUsage.Physics);
        }
        return names;
    }
}
