/*
 * Lets a caller hold one effect through a small value, whether it is still loading or already
 * playing. Members try the effect first and fall back to the request, so a place set during the
 * load is stored in the request and one set later moves the transform directly. The effect is
 * found by its id on the first successful read of vfx and then kept as a reference. Since this is
 * a struct, that change, like the reset in Release, affects only the copy it is made on.
 */
using System;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace ZUVovadar;

partial class GOU_VFXPlayer
{
    /// <summary>
    /// An effect to move and to end, from the call that asked for it on: while it loads, its place is kept for its arrival. After the effect
    /// has ended the handle is none.
    /// </summary>
    public struct VFXHandle : IDisposable
    {
        public static readonly VFXHandle Null;

        /// <summary>Id of the effect, as long as there is no reference to it.</summary>
        int _vfxId;
        HandleRef<VFXBase> _vfx;
        HandleRef<Request> _req;

        /// <summary>
        /// The id is kept only when no effect is given, so an id still held means that the effect
        /// has yet to be looked up.
        /// </summary>
        public VFXHandle(int id, HandleRef<VFXBase> vfx, HandleRef<Request> req) =>
            (_vfxId, _vfx, _req) = (vfx == HandleRef<VFXBase>.Null ? id : VFXBase.InvalidId, vfx, req);

        public VFXHandle(int id, VFXBase? vfx, IRefable? req) : this(id, vfx.makeref(), (req as Request).makeref()) { }

        public VFXBase? vfx
        {
            get
            {
                if (_vfx.refvalue is { } known) return known;
                // Finding the effect swaps the id for the reference. Once that effect has ended,
                // neither leads anywhere, and the result stays null.
                if (_vfxId == VFXBase.InvalidId || VFXManager.sharedInstance?.Get(_vfxId) is not { } found) return null;
                (_vfxId, _vfx) = (VFXBase.InvalidId, found);
                return found;
            }
        }

        public Request? req => _req.refvalue;

        /// <summary>0 once the effect or its load has ended.</summary>
        public int id => _vfx.refvalue?.id ?? req?.instanceId ?? vfx?.id ?? VFXBase.InvalidId;

        public Vector3 position
        {
            get => vfx is { } effect ? effect.transform.position : req is { } request ? PositionOf(request) : Vector3.zero;
            set
            {
                // Clears the local flag and sets the world flag, so that the stored value is read
                // as a world position on arrival. Without effect or request nothing happens.
                if (vfx is { } effect) effect.transform.position = value;
                else req?.MoveTo(value, (req.space ?? 0) & ~VFXSpace.LocalPosition | VFXSpace.WorldPosition);
            }
        }

        public Quaternion rotation
        {
            get => vfx is { } effect ? effect.transform.rotation : req is { } request ? RotationOf(request) : Quaternion.identity;
            set
            {
                if (vfx is { } effect) effect.transform.rotation = value;
                else req?.TurnTo(value, (req.space ?? 0) & ~VFXSpace.LocalRotation | VFXSpace.WorldRotation);
            }
        }

        public Vector3 localPosition
        {
            get
            {
                if (vfx is { } effect) return effect.transform.localPosition;
                if (req is not { } request) return Vector3.zero;
                // A place already given relative to the parent is returned as it stands. Otherwise
                // the world position is converted: with an unrotated, unscaled parent at (10, 0,
                // 0), a world position of (12, 0, 0) gives (2, 0, 0).
                if ((request.wantedSpace & VFXSpace.LocalPosition) != 0) return request.wantedPosition ?? Vector3.zero;
                return request.parent is { } parent ? parent.InverseTransformPoint(PositionOf(request)) : PositionOf(request);
            }
            set
            {
                // Starts from the wanted space, so the rotation flags from the play call stay in
                // force.
                if (vfx is { } effect) effect.transform.localPosition = value;
                else req?.MoveTo(value, req.wantedSpace & ~VFXSpace.WorldPosition | VFXSpace.LocalPosition);
            }
        }

        public Quaternion localRotation
        {
            get
            {
                if (vfx is { } effect) return effect.transform.localRotation;
                if (req is not { } request) return Quaternion.identity;
                if ((request.wantedSpace & VFXSpace.LocalRotation) != 0) return request.wantedRotation ?? Quaternion.identity;
                // Takes the parent's turn off the world rotation: 90 degrees in the world under a
                // parent turned by 30 about the same axis gives 60.
                return request.parent is { } parent ? Quaternion.Inverse(parent.rotation) * RotationOf(request) : RotationOf(request);
            }
            set
            {
                if (vfx is { } effect) effect.transform.localRotation = value;
                else req?.TurnTo(value, req.wantedSpace & ~VFXSpace.WorldRotation | VFXSpace.LocalRotation);
            }
        }

        /// <summary>
        /// A held id counts too, because after loading IsNull reports true until vfx is read.
        /// </summary>
        public static implicit operator bool(VFXHandle handle) => !handle.IsNull() || handle._vfxId != VFXBase.InvalidId;

        /// <summary>Also true for an effect that has finished loading, until <see cref="vfx"/> is read.</summary>
        public bool IsNull() => _vfx.IsNull() && _req.IsNull();

        /// <summary>Ends the effect, or cancels its load.</summary>
        public void Release()
        {
            // The request comes first because its Stop goes through the player, which either
            // cancels the load or ends the effect and forgets it.
            if (req is { } request) request.Stop();
            else if (vfx is { } effect) VFXManager.sharedInstance?.Remove(effect);
            // Makes a second Release or a later Dispose on this copy do nothing.
            this = Null;
        }

        public void Dispose() => Release();

        /// <summary>
        /// Rotation is left out of both the arguments and the flags, so only the position is worked
        /// out.
        /// </summary>
        static Vector3 PositionOf(Request request) =>
            VFXPlayAtParams.RefreshPose(request.wantedPosition, null, request.parent, request.wantedSpace & ~VFXSpace.Rotation).position;

        static Quaternion RotationOf(Request request) =>
            VFXPlayAtParams.RefreshPose(null, request.wantedRotation, request.parent, request.wantedSpace & ~VFXSpace.Position).rotation;
    }
}
