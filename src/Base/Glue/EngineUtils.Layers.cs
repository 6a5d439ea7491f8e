/*
 * Builds layer masks and sets the layer or sorting order of an object, on request with everything
 * below it. Recursive layer changes all end in the overload with a mask, where a mask of 0 spares
 * no object.
 */
using Engine;

namespace Morvek.Base;

partial class EngineUtils
{
    /// <summary>An unknown name counts as the highest layer.</summary>
    public static int GetLayerMask(params string[] layers)
    {
        int mask = 0;
        // Layers 5 and 8 give 32 | 256 = 288. An unknown name comes back as -1, and -1 & 31 is 31.
        foreach (string layer in layers) mask |= 1 << (LayerMask.NameToLayer(layer) & 31);
        return mask;
    }

    public static void SetLayer(Transform trans, int layer, bool recursively)
    {
        if (recursively) SetLayerRecursively(trans, layer);
        else trans.gameObject.layer = layer;
    }

    public static void SetLayerRecursively(Transform trans, int layer) => SetLayerRecursively(trans, layer, 0);

    /// <summary>Objects on a layer of the mask keep it; those below them are still set.</summary>
    public static void SetLayerRecursively(Transform trans, int layer, int ignoreLayerMask)
    {
        // The shift binds before the &, so a mask of 32 spares objects on layer 5.
        if ((ignoreLayerMask & 1 << trans.gameObject.layer) == 0) trans.gameObject.layer = layer;
        for (int i = 0; i < trans.childCount; i++) SetLayerRecursively(trans.GetChild(i), layer, ignoreLayerMask);
    }

    public static void SetRenderOrder(Transform trans, int orderId, bool recursive)
    {
        if (trans.TryGetComponent(out Renderer? renderer)) renderer.sortingOrder = orderId;
        for (int i = 0; recursive && i < trans.childCount; i++) SetRenderOrder(trans.GetChild(i), orderId, true);
    }
}
