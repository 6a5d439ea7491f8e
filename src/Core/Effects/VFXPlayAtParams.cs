/*
 * Describes one request to play an effect: what to load, where to put it and how to run it. The
 * position and rotation are kept as the caller gave them, with null for "not given", and the world
 * pose is derived from them, the parent and the space. The constructor settles the space and
 * computes the pose once. After a change, GetPose gives a fresh pose without storing it, while
 * RefreshPose updates the public fields.
 */
using System;
using Engine;
using Morvek.Base;
using Morvek.Gfx;

namespace Morvek.Core;

/// <summary>How a position and a rotation are meant.</summary>
[Flags]
public enum VFXSpace
{
    /// <summary>
    /// The constructor replaces it by World or Local. If it is set afterwards on a request with a
    /// parent, the given values are ignored and the parent's own pose is used.
    /// </summary>
    Auto = 0,
    LocalPosition = 1,
    LocalRotation = 2,
    WorldPosition = 4,
    WorldRotation = 8,
    Local = LocalPosition | LocalRotation,
    World = WorldPosition | WorldRotation,
    Position = LocalPosition | WorldPosition,
    Rotation = LocalRotation | WorldRotation,
}

public enum VFXBindType { False = 0, True = 1 }
public enum VFXUseAsyncLoad { False = 0, True = 1 }

public enum VFXPathWithRoot
{
    /// <summary>The path is used as it is.</summary>
    False = 0,
    /// <summary>The path lies below the folder of effects, or that of reduced ones.</summary>
    True = 1,
    /// <summary>The path is complete already.</summary>
    Full = 2,
}

/// <summary>An effect that is played at some place and left alone. Make it by its constructor: a bare one is invisible.</summary>
public struct VFXPlayAtParams
{
    /// <summary>
    /// Below 0, so SetLayer leaves the layers of the instance alone.
    /// </summary>
    public const int AnyLayer = -1;

    public string prefabPath;
    /// <summary>In the world, as of the last <see cref="RefreshPose()"/>.</summary>
    public Vector3 position;
    /// <summary>
    /// Derived like the position: the next RefreshPose overwrites it, and GetPose does not read it.
    /// </summary>
    public Quaternion rotation;
    public Vector3 scale;
    public Transform? parent;
    public VFXSpace space;
    public int layer;
    public float speedScale;
    public bool playOnce;
    public VFXPathWithRoot withRootPath;
    public VFXUseAsyncLoad async;
    public int vfxTag;
    public int assetUsageScopeMask;
    public FuncClosure<VFXBase, bool>? userClockSynchronizer;
    public int ownerMask;
    public VFXLOD maxLod;
    public float particleDensity;
    public ID64 subscribeId;
    /// <summary>
    /// The value as given, in the terms of space. Null is not the same as zero: in local space it
    /// means the parent's own place.
    /// </summary>
    Vector3? _position;
    readonly Quaternion? _rotation;

    public VFXPlayAtParams(
        string prefabPath, Vector3? position = null, Quaternion? rotation = null, Vector3? scale = null, Transform? parent = null,
        VFXSpace space = VFXSpace.Auto, VFXUseAsyncLoad async = VFXUseAsyncLoad.False, VFXPathWithRoot withRootPath = VFXPathWithRoot.True,
        int layer = AnyLayer, int vfxTag = 0, float speedScale = 1, bool playOnce = true, int assetUsageScopeMask = (int)UserAssetUsageScopeMask.Default,
        FuncClosure<VFXBase, bool>? userClockSynchronizer = null, int ownerMask = -1, VFXLOD maxLod = VFXLOD._Max, float particleDensity = 1,
        ID64 subscribeId = default)
    {
        (this.prefabPath, _position, _rotation, this.scale, this.parent) = (prefabPath, position, rotation, scale ?? Vector3.one, parent);
        // Decided once. A parent assigned later does not change it, so a request made without one
        // keeps reading its position as a world position.
        this.space = space != VFXSpace.Auto ? space : parent == null ? VFXSpace.World : VFXSpace.Local;
        (this.async, this.withRootPath, this.layer, this.vfxTag, this.speedScale, this.playOnce) = (async, withRootPath, layer, vfxTag, speedScale, playOnce);
        (this.assetUsageScopeMask, this.userClockSynchronizer, this.ownerMask) = (assetUsageScopeMask, userClockSynchronizer, ownerMask);
        (this.maxLod, this.particleDensity, this.subscribeId) = (maxLod, particleDensity, subscribeId);
        // Comes last because it reads the raw pose, the parent and the space set above.
        RefreshPose();
    }

    public readonly Vector3? originalPosition => _position;
    public readonly Quaternion? originalRotation => _rotation;

    /// <summary>
    /// GetPose follows at once, but the public position keeps its old value until RefreshPose is
    /// called.
    /// </summary>
    public void SetPosition(Vector3 value) => _position = value;

    /// <summary>The pose as of now: the parent may have moved since.</summary>
    public readonly TransformWorldPose GetPose()
    {
        (Vector3 position, Quaternion rotation) = RefreshPose(_position, _rotation, parent, space);
        return new TransformWorldPose(position, rotation);
    }

    public void RefreshPose() => (position, rotation) = RefreshPose(_position, _rotation, parent, space);

    public static (Vector3 position, Quaternion rotation) RefreshPose(Vector3? position, Quaternion? rotation, Transform? parent, VFXSpace space)
    {
        // Without a parent the space does not matter, and even local values are taken as world
        // values.
        if (parent == null) return (position ?? Vector3.zero, rotation ?? Quaternion.identity);
        // The local flag wins if both are set. Example: with an unrotated parent at (10, 0, 0) and
        // scale 2, a position of (1, 0, 0) gives (12, 0, 0) as local and (1, 0, 0) as world. With
        // null it gives the parent's place or the origin.
        Vector3 place = (space & VFXSpace.LocalPosition) != 0 ? position is { } local ? parent.TransformPoint(local) : parent.position
            : (space & VFXSpace.WorldPosition) != 0 ? position ?? Vector3.zero : parent.position;
        // Chosen apart from the position, so LocalPosition with WorldRotation places an effect at
        // its parent without taking over the turn. The parent's rotation stands on the left, so
        // the own one is applied within the parent's axes.
        Quaternion turn = (space & VFXSpace.LocalRotation) != 0 ? rotation is { } own ? parent.rotation * own : parent.rotation
            : (space & VFXSpace.WorldRotation) != 0 ? rotation ?? Quaternion.identity : parent.rotation;
        return (place, turn);
    }
}
