using System;

namespace PlumeGame;

/// <summary>The game's own layers, on those that the project leaves free.</summary>
public static class UserLayers
{
    public enum LayerUsage { Graphic = 0, Physics = 1 }

    public enum GraphicFeatureLayer { Reflectable = 0, Far = 1, Near = 2 }

    [Flags]
    public enum GraphicFeatureLayerMask { None = 0, Reflectable = 1, Far = 2, Reflectable_Far = 3, Near = 4 }

    public enum PhysicsLayer
    {
        Default = 0,
        LevelflowTriggerOnly = 1,
        PhysicsLayer1 = 2, PhysicsLayer2, PhysicsLayer3, PhysicsLayer4, PhysicsLayer5, PhysicsLayer6, PhysicsLayer7,
    }

    public static void Setup() { }

    /// <summary>The engine's layer; -1 when there is none for the features.</summary>
    public static int GraphicFeatureLayerToEngine(GraphicFeatureLayerMask mask) => -1;
}
