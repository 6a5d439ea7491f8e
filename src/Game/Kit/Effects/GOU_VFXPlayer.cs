using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx;

namespace ZUVovadar;

/// <summary>
/// Plays effects for its object and remembers them, also those that are still loading: its owner can end them all at once, by tag, or those
/// that belong to it. It costs nothing while none plays.
/// </summary>
public sealed partial class GOU_VFXPlayer : Behaviour, ISpawnable
{
    /// <summary>
    /// Seconds that a load may take. One request is checked in each frame and counts only its own frames, so with many requests it takes longer.
    /// </summary>
    public const float DefaultTimeout = 10;

    const int FewestFrames = 4;

    [Stored] VFXLODMode m_lodMode;
    List<VFXPlayInstance>? _played;
    /// <summary>In the order of their ids.</summary>
    List<Request>? _requests;
    /// <summary>The tags that were played. Some may have ended meanwhile.</summary>
    int _tagMask;
    TaggedCounter? _requestTags;

    public struct VFXPlayInstance
    {
        public int id;
        public HandleRef<VFXBase> vfx;
        /// <summary>As it was played.</summary>
        public VFXPlayAtParams args;
        public HandleRef<IRefable>? asyncOwner;
        public bool binded;
    }

    public VFXLODMode lodMode { get => m_lodMode; set => m_lodMode = value; }
    public int count => _played?.Count ?? 0;

    TaggedCounter RequestTags => _requestTags ??= new TaggedCounter();

    public int Play(ref VFXPlayAtParams args, bool binded = false, HandleRef<IRefable>? asyncOwner = null) => Play(ref args, out _, binded, asyncOwner);

    /// <summary>Gives the number that the effect has, or will have when it is loaded; 0 when nothing plays.</summary>
    /// <param name="binded">The effect belongs to this object, and goes with it to other layers.</param>
    /// <param name="asyncOwner">When it has ended before the effect is loaded, nothing plays.</param>
    public int Play(ref VFXPlayAtParams args, out VFXHandle handle, bool binded = false, HandleRef<IRefable>? asyncOwner = null)
    {
        VFXPlayAtParams capped = args;
        FixVFXLOD(m_lodMode, ref capped.maxLod, ref capped.particleDensity);
        int id = capped.async != VFXUseAsyncLoad.False
            ? PlayWhenLoaded(capped, out handle, binded, asyncOwner)
            : PlayNow(ref capped, out handle, binded, asyncOwner);
        if (id == VFXBase.InvalidId) return id;
        _tagMask |= VFXBase.TagToMask(capped.vfxTag);
        enabled = true;
        return id;
    }

    /// <summary>Gives the number of the load.</summary>
    public static ID64 AsyncLoad(
        string prefabPath, Action<Transform?, object?> callback, object? context, bool withRootPath, AssetLoadOption options, int vfxTag,
        int assetUsageScopeMask, PrefabPoolOpArgs? poolOpArgs = null)
    {
        ID64 load = default;
        AssetLoader.LoadPrefabFromPoolAsync(
            VFXManager.FixPath(prefabPath, withRootPath), callback, context, VFXManager.sharedInstance!.pool!, ref load, options,
            AssetLoadFlag.StrongReferences, assetUsageScopeMask, poolOpArgs);
        return load;
    }

    /// <param name="checkPendingRequest">Also when it is still loading for this player.</param>
    public bool Exists(int id, bool checkPendingRequest) => VFXManager.valid && VFXManager.sharedInstance!.Contains(id) || checkPendingRequest && Pending(id);

    public bool Pending(int id) => FindRequest(id, out _) != null;

    public void GetAll(List<int>? buff)
    {
        if (buff == null || !VFXManager.valid) return;
        buff.Clear();
        for (int i = 0; i < count; i++)
        {
            if (IsPlaying(_played![i])) buff.Add(_played[i].id);
        }
    }

    /// <summary>How many effects play with the tag, whoever plays them, and how many this player has asked for.</summary>
    public int GetTaggedCounter(int tag)
    {
        int playing = VFXManager.TryGet(out VFXManager? manager) ? manager!.GetTaggedCounter(tag) : 0;
        return playing + Math.Max(0, _requestTags?.Get(tag) ?? 0);
    }

    /// <summary>Takes off what the device can't bear just now.</summary>
    static void FixVFXLOD(VFXLODMode lodMode, ref VFXLOD maxLod, ref float particleDensity)
    {
        if (lodMode != VFXLODMode.Adaptive) return;
        VFXLOD byLoad = VFXBase.totalActiveEmmiterCount switch { > 400 => VFXLOD._1, > 200 => VFXLOD._2, _ => VFXLOD._3 };
        (VFXLOD bySpeed, float density) = GamePlayerLoop.shortTerm_PerformanceFPS_Level switch
        {
            1 => (VFXLOD._1, 0.5f),
            2 => (VFXLOD._2, 0.75f),
            _ => (VFXLOD._3, 1f),
        };
        maxLod = (VFXLOD)Math.Min((int)maxLod, Math.Min((int)byLoad, (int)bySpeed));
        particleDensity = Math.Min(density, Math.Clamp(particleDensity, 0, 1));
    }

    int PlayNow(ref VFXPlayAtParams args, out VFXHandle handle, bool binded, HandleRef<IRefable>? asyncOwner)
    {
        handle = VFXHandle.Null;
        VFXBase? effect = null;
        int id = VFXManager.sharedInstance?.PlayAt(ref args, out effect) ?? VFXBase.InvalidId;
        if (id == VFXBase.InvalidId) return id;
        Track(new VFXPlayInstance { id = id, vfx = effect, args = args, asyncOwner = asyncOwner, binded = binded });
        handle = new VFXHandle(id, effect, null);
        return id;
    }

    int PlayWhenLoaded(in VFXPlayAtParams args, out VFXHandle handle, bool binded, HandleRef<IRefable>? asyncOwner)
    {
        handle = VFXHandle.Null;
        if (VFXManager.sharedInstance == null) return VFXBase.InvalidId;
        int id = VFXBase.GenId();
        _requests ??= SimpleListPool<Request>.Allocate();
        int place = LowerBound(_requests, id);
        if (place < _requests.Count && _requests[place].instanceId == id) return VFXBase.InvalidId;
        Request request = DisposableObjectPool<Request>.Allocate();
        request.Start(this, id, args, binded, asyncOwner);
        _requests.Insert(place, request);
        RequestTags.Add(args.vfxTag);
        handle = new VFXHandle(id, HandleRef<VFXBase>.Null, request.makeref());
        return id;
    }

    void Track(in VFXPlayInstance played) => (_played ??= SimpleListPool<VFXPlayInstance>.Allocate()).Add(played);

    void Update()
    {
        int playing = Tick();
        if (_requests is not { Count: > 0 })
        {
            if (playing == 0) enabled = false;
            return;
        }
        int index = Time.frameCount % _requests.Count;
        Request request = _requests[index];
        request.timeout -= Time.unscaledDeltaTime;
        if (request.isPending && (request.timeout > 0 || Time.frameCount - request.startFrame < FewestFrames)) return;
        DropRequest(index);
        if (_requests.Count == 0 && playing == 0) _tagMask = 0;
    }

    /// <summary>Forgets effects that have ended, and gives the number of the others.</summary>
    int Tick()
    {
        if (_played is not { Count: > 0 } || !VFXManager.valid || GlobalStatus.appQuited) return 0;
        for (int i = _played.Count - 1; i >= 0; i--)
        {
            if (!IsPlaying(_played[i])) _played.RemoveAtUnordered(i);
        }
        if (_played.Count == 0 && _requests is not { Count: > 0 }) _tagMask = 0;
        return _played.Count;
    }

    static bool IsPlaying(VFXPlayInstance played) => played.vfx.refvalue is { state: not VFXState.Finished };

    /// <summary>
    /// The next user of a pooled object has nothing to do with the effects that belong to it now, nor with those that would hang on it when they have loaded.
    /// </summary>
    public void OnDespawned()
    {
        StopAllBindedVFX(true);
        for (int i = (_requests?.Count ?? 0) - 1; i >= 0; i--)
        {
            if (_requests![i].parent is { } parent && parent.IsChildOf(transform)) DropRequest(i);
        }
    }

    void OnDestroy()
    {
        StopAll();
        SimpleListPool<VFXPlayInstance>.Free(ref _played);
        SimpleListPool<Request>.Free(ref _requests);
    }

    // What was started ends, goes its own way, or moves to another layer.

    public bool Stop(int id)
    {
        int index = IndexOf(id);
        if (index < 0) return Cancel(id);
        // It goes first: who hears of the end may play or stop others.
        _played!.RemoveAt(index);
        VFXManager.sharedInstance?.Remove(id);
        return true;
    }

    public bool Stop(ref int id)
    {
        int old = id;
        id = VFXBase.InvalidId;
        return Stop(old);
    }

    /// <summary>For one that is still loading: it never plays.</summary>
    public bool Cancel(int id)
    {
        if (FindRequest(id, out int index) == null) return false;
        DropRequest(index);
        return true;
    }

    public int StopAll()
    {
        int dropped = DropRequests(-1, null);
        _requestTags?.ClearAll();
        (_tagMask, enabled) = (0, false);
        return dropped + EndEffects(-1, null);
    }

    /// <summary>Gives the number of effects that played; those that are loading end too.</summary>
    public int StopAllWithTags(int tagMask)
    {
        if ((tagMask & _tagMask) == 0) return 0;
        _tagMask &= ~tagMask;
        DropRequests(tagMask, null);
        return EndEffects(tagMask, null);
    }

    public int StopAllBindedVFXWithTags(int tagMask) => (tagMask & _tagMask) == 0 ? 0 : DropRequests(tagMask, true) + EndEffects(tagMask, true);

    public int StopAllBindedVFX(bool isBinded) => DropRequests(-1, isBinded) + EndEffects(-1, isBinded);

    /// <summary>Those that belong to the object play on, and are nobody's from now on.</summary>
    public int DetchAllBindedVFX(List<int>? buff)
    {
        buff?.Clear();
        if (_played is not { Count: > 0 } || !VFXManager.valid) return 0;
        return _played.RemoveAll(buff, static (played, buff) =>
        {
            if (played.vfx.IsNull()) return true;
            if (played.binded) buff?.Add(played.id);
            return played.binded;
        });
    }

    public bool DetachBindedVFX(int id)
    {
        int index = IndexOf(id);
        if (index < 0 || !_played![index].binded) return false;
        _played.RemoveAt(index);
        return true;
    }

    /// <summary>Null takes the effect back to where it was played. An effect that is still loading is moved when it arrives.</summary>
    public bool SetAfterLayerToBindedVFX(int id, int? layer)
    {
        int index = IndexOf(id);
        if (index >= 0 && VFXManager.valid && _played![index] is { binded: true } played && played.vfx.refvalue is { } effect)
        {
            MoveToLayer(effect, layer, played.args.layer);
            return true;
        }
        if (FindRequest(id, out _) is not { binded: true } request) return false;
        request.layer = layer;
        return true;
    }

    public int SetAfterLayerToAllBindedVFX(int? layer)
    {
        int moved = 0;
        for (int i = 0; i < _requests?.Count; i++)
        {
            if (!_requests[i].binded) continue;
            _requests[i].layer = layer;
            moved++;
        }
        for (int i = 0; i < count && VFXManager.valid; i++)
        {
            VFXPlayInstance played = _played![i];
            if (!played.binded || played.vfx.refvalue is not { } effect) continue;
            MoveToLayer(effect, layer, played.args.layer);
            moved++;
        }
        return moved;
    }

    static void MoveToLayer(VFXBase effect, int? layer, int playedLayer)
    {
        if (!effect.TryGetComponent(out GOU_LayerKeeper? keeper))
        {
            // It stays with the pooled object, so it has to know the layers of the template, not that of this play.
            effect.ResetLayer();
            keeper = effect.gameObject.AddComponent<GOU_LayerKeeper>()!;
            keeper.Save();
        }
        keeper.SetLayer(layer, true, 0);
        if (layer == null) VFXManager.SetLayer(effect.transform, playedLayer);
    }

    int IndexOf(int id) => _played?.FindIndex(id, static (played, id) => played.id == id) ?? -1;

    /// <param name="binded">Without it, whether they belong to the object or not.</param>
    int DropRequests(int tagMask, bool? binded)
    {
        int dropped = 0;
        for (int i = (_requests?.Count ?? 0) - 1; i >= 0; i--)
        {
            Request request = _requests![i];
            if (!IsMeant(request.playParams.vfxTag, request.binded, tagMask, binded)) continue;
            DropRequest(i);
            dropped++;
        }
        return dropped;
    }

    /// <summary>All leave the list before the first one ends: who hears of the end may play or stop others.</summary>
    int EndEffects(int tagMask, bool? binded)
    {
        if (_played is not { Count: > 0 } || !VFXManager.valid) return 0;
        using var ended = GlobalBuffer<VFXBase>.Get();
        _played.RemoveAll((ended, tagMask, binded), static (played, wanted) =>
        {
            if (played.vfx.refvalue is not { } effect) return true;
            if (!IsMeant(effect.vfxTag ?? 0, played.binded, wanted.tagMask, wanted.binded)) return false;
            wanted.ended.Add(effect);
            return true;
        });
        foreach (VFXBase effect in ended) VFXManager.sharedInstance!.Remove(effect);
        return ended.Count;
    }

    static bool IsMeant(int tag, bool isBinded, int tagMask, bool? binded) => (VFXBase.TagToMask(tag) & tagMask) != 0 && (binded ?? isBinded) == isBinded;

    /// <summary>Only those whose load runs.</summary>
    Request? FindRequest(int id, out int index)
    {
        index = _requests != null ? LowerBound(_requests, id) : 0;
        return index < _requests?.Count && _requests[index] is { isPending: true } request && request.instanceId == id ? request : null;
    }

    /// <summary>The place of the first one that does not come before the id.</summary>
    static int LowerBound(List<Request> list, int id)
    {
        int low = 0;
        for (int high = list.Count; low < high;)
        {
            int middle = (low + high) / 2;
            if (list[middle].instanceId < id) low = middle + 1;
            else high = middle;
        }
        return low;
    }

    /// <summary>Ends its load too.</summary>
    void DropRequest(int index)
    {
        Request request = _requests![index];
        _requests.RemoveAt(index);
        RequestTags.Remove(request.playParams.vfxTag);
        DisposableObjectPool<Request>.Free(request);
    }
}
