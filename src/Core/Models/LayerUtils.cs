using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>The game's layers, looked up once.</summary>
public static class LayerUtils
{
    public static readonly int Default = Find("Default"), TransparentFX = Find("TransparentFX"), IgnoreRaycast = Find("Ignore Raycast"), Water = Find("Water"),
        UI = Find("UI"), Invisible = Find("Invisible"), Background = Find("Background"), Ground = Find("Ground"), Unit = Find("Unit"),
        Trigger = Find("Trigger"), Obstacle = Find("Obstacle"), Projectile = Find("Projectile"), Distortion = Find("Distortion");

    public static readonly int GroundMask = LayerToMask(Ground), UnitMask = LayerToMask(Unit), TriggerMask = LayerToMask(Trigger);
    /// <summary>Effects leave objects on these layers where they are.</summary>
    public static readonly int IgnoreVFXMask = LayerToMask(Distortion);
    public static readonly int MainCameraCullingMask = ~(LayerToMask(UI) | LayerToMask(Distortion) | LayerToMask(Invisible));

    public static void Setup() => ULogFile.Shared.instance.Log("LayerUtils.Setup");

    public static int LayerToMask(int layer) => 1 << (layer & 31);

    /// <summary>
    /// For an object that goes back to its pool and restores its layers itself: keepers know those that it had when they moved it, and must not bring them
    /// back later.
    /// </summary>
    internal static void EndKeeping(Component owner)
    {
        using GlobalBuffer<ILayerKeeper> keepers = GlobalBuffer<ILayerKeeper>.Get();
        owner.GetComponentsInChildren(true, keepers);
        foreach (ILayerKeeper keeper in keepers) (keeper as ISpawnable)?.OnDespawned();
    }

    static int Find(string name) => LayerMask.NameToLayer(name);
}
