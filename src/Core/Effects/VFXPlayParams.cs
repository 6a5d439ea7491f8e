/*
 * Holds the settings for one effect play. The constructor takes the prefab path, the field
 * initializers give the other settings their defaults, and GetPose turns the placement fields into
 * a world pose. A default value of the struct skips the initializers, so its scales, density and
 * masks are zero.
 */
using Engine;
using Morvek.Base;
using Morvek.Gfx;

namespace Morvek.Core;

/// <summary>An effect that belongs to an object.</summary>
public struct VFXPlayParams(string prefabPath)
{
    public string prefabPath = prefabPath;
    /// <summary>The effect moves with the owner, or with <see cref="trans"/>.</summary>
    public VFXBindType bind = VFXBindType.True;
    public Transform? trans;
    /// <summary>Where the effect looks, in the world.</summary>
    public Vector3? direction;
    public int layer = VFXPlayAtParams.AnyLayer;
    public float speedScale = 1, scaleSize = 1;
    public Vector3? localPosition;
    public VFXPathWithRoot withRootPath = VFXPathWithRoot.True;
    public VFXUseAsyncLoad async;
    /// <summary>For the caller's own use.</summary>
    public bool hideWithPlaceholder;
    public float particleDensity = 1;
    public VFXLOD maxLod = VFXLOD._Max;
    public int vfxTag;
    public bool playOnce = true;
    public int assetUsageScopeMask = (int)UserAssetUsageScopeMask.Default;
    public FuncClosure<VFXBase, bool>? userClockSynchronizer;
    public int ownerMask = -1;
    public ID64 subscribeId;

    public readonly TransformWorldPose GetPose(Transform? owner)
    {
        // An explicit trans wins over the owner. With neither, the pose starts from
        // TransformWorldPose.Default.
        Transform? reference = trans != null ? trans : owner;
        TransformWorldPose pose = reference != null ? new TransformWorldPose(reference.position, reference.rotation) : TransformWorldPose.Default;
        // A direction shorter than 1e-5 (its square is below 1e-10) gives no usable forward, so
        // the rotation of the reference stays.
        if (direction is { sqrMagnitude: >= 1e-10f } forward) pose.rotation = Quaternion.LookRotation(forward, Vector3.up);
        // TransformPoint includes scale: a local x of 1 under a scale of 2 lands 2 units away.
        if (bind == VFXBindType.True && owner != null && localPosition is { } local) pose.position = reference!.TransformPoint(local);
        return pose;
    }
}
