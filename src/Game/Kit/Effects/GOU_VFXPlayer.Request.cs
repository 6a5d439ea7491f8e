/*
 * Carries one effect through its asynchronous load until the loaded instance plays. The player
 * takes a request from a pool and calls Start, which begins the load; when that ends, OnInvoke
 * runs and Arrive registers the instance with the manager, plays it and has the player track it.
 * Moves, turns and layers asked for meanwhile are stored here and applied on arrival. A non-zero
 * _load marks the request as pending; once it is zero, the player's Update drops the request.
 */
using System;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace ZUVovadar;

partial class GOU_VFXPlayer
{
    /// <summary>One effect from the call until it has arrived; then it plays under the number that was given out.</summary>
    public sealed class Request : TActionWrapper<Transform?, object?>, IRefable, IComparable<Request>
    {
        GOU_VFXPlayer? _player;
        /// <summary>None when the load has ended.</summary>
        ID64 _load;
        HandleRef<IRefable>? _owner;
        internal VFXPlayAtParams playParams;
        internal float timeout;
        /// <summary>
        /// Guards against a timeout after a few long frames: a load started in frame 100 can't time
        /// out before frame 104, however much time has passed.
        /// </summary>
        internal int startFrame;
        internal bool binded;
        // What was asked for since the start.
        internal int? layer;
        internal Vector3? position;
        internal Quaternion? rotation;
        internal VFXSpace? space;

        public int instanceId { get; private set; }
        internal bool isPending => _load != ID64.Zero;

        /// <summary>Where it shall stand, as far as it was told.</summary>
        internal Vector3? wantedPosition => position ?? playParams.originalPosition;
        internal Quaternion? wantedRotation => rotation ?? playParams.originalRotation;
        internal VFXSpace wantedSpace => space ?? playParams.space;
        /// <summary>
        /// A destroyed parent equals null but is still a reference. It becomes a real null here, so
        /// that tests with "is { }" don't use a dead object.
        /// </summary>
        internal Transform? parent => playParams.parent != null ? playParams.parent : null;

        public override string ToString() => $"{playParams.prefabPath}: ({instanceId})";
        public int CompareTo(Request? other) => instanceId.CompareTo(other?.instanceId ?? 0);
        public ID64 GetRefID() => new(instanceId);

        internal void Start(GOU_VFXPlayer player, int id, in VFXPlayAtParams args, bool binded, HandleRef<IRefable>? owner)
        {
            (_player, instanceId, playParams, this.binded, _owner) = (player, id, args, binded, owner);
            (timeout, startFrame) = (DefaultTimeout, Time.frameCount);
            _load = AsyncLoad(
                args.prefabPath, function, null, args.withRootPath == VFXPathWithRoot.True, AssetLoadOption.InstantiatePrefab,
                args.vfxTag, args.assetUsageScopeMask, new PrefabPoolOpArgs { pose = args.GetPose() });
        }

        /// <summary>
        /// Also works between arrival and removal from the queue: the player looks among its
        /// playing effects first, and they carry the same id.
        /// </summary>
        internal void Stop() => _player?.Stop(instanceId);
        /// <summary>
        /// TurnTo overwrites the same space, so the flags passed here must suit the rotation as
        /// well.
        /// </summary>
        internal void MoveTo(in Vector3 position, VFXSpace space) => (this.position, this.space) = (position, space);
        internal void TurnTo(in Quaternion rotation, VFXSpace space) => (this.rotation, this.space) = (rotation, space);

        protected override void OnInvoke(Transform? instance, object? context)
        {
            try
            {
                if (instance != null) Arrive(instance);
            }
            finally
            {
                // Cleared even when Arrive throws, so the player can drop the request, but not
                // earlier, since Arrive refuses an instance whose request is no longer pending.
                _load = ID64.Zero;
            }
        }

        protected override void OnDispose()
        {
            // Only a running load is cancelled. The fields are then reset because the object is
            // used again for other effects.
            if (isPending) AssetLoader.CancelAsyncLoading(ref _load);
            (_player, instanceId, _load, playParams, _owner) = (null, VFXBase.InvalidId, ID64.Zero, default, null);
            (timeout, startFrame, binded) = (0, 0, false);
            (layer, position, rotation, space) = (null, null, null, null);
        }

        void Arrive(Transform instance)
        {
            VFXManager? manager = VFXManager.valid ? VFXManager.sharedInstance : null;
            VFXffect? effect = manager != null && isPending && !IsAbandoned() ? VFXManager.Require<VFXffect>(instance.gameObject, manager.pool) : null;
            if (effect == null || !manager!.EnCache(effect, playParams.vfxTag, instanceId))
            {
                if (GameObjectPool.TryGetPool(PoolName.VFX, out SpawnPool? pool)) pool.Despawn(instance, true, false);
                return;
            }
            VFXManager.SetLayer(instance, playParams.layer);
            VFXManager.Prepare(effect, playParams);
            if (!effect.Play(playParams.ownerMask, playParams.playOnce))
            {
                // By now the manager knows the effect, so it is removed there and not despawned
                // directly as above.
                manager.Remove(effect);
                return;
            }
            _player!.Track(new VFXPlayInstance { id = instanceId, vfx = effect, args = playParams, asyncOwner = _owner, binded = binded });
            // Null needs no move, as SetLayer has already applied the layer of the play call.
            if (layer != null) MoveToLayer(effect, layer, playParams.layer);
            // Without a parent or a new place it stands where it was spawned.
            if (parent == null && position == null && rotation == null && space == null) return;
            (effect.transform.position, effect.transform.rotation) = VFXPlayAtParams.RefreshPose(wantedPosition, wantedRotation, parent, wantedSpace);
        }

        /// <summary>Whoever wanted the effect, or what it should hang on, is gone.</summary>
        bool IsAbandoned() => _owner is { } known && known.IsNull() || playParams.parent is not null && playParams.parent == null;
    }
}
