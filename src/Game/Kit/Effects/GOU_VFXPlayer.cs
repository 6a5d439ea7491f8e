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
public sealed partial class GOU_VFXPlayer : Behaviour
{
    /// <summary>Seconds; each request is looked at every few frames only, and counts just these.</summary>
    public const float DefaultTimeout = 10;

    const int FewestFrames = 4;

    [Stored] VFXLODMode m_lodMode;
    List<VFXPlayInstance>? m_vfx;
    /// <summary>In the order of their ids.</summary>
    List<Request>? m_reqQueue;
    /// <summary>The tags that were played. Some may have ended meanwhile.</summary>
    int m_tagMask;
    TaggedCounter? m_reqTaggedCounter;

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
    public int count => m_vfx?.Count ?? 0;

    TaggedCounter reqTaggedCounter => m_reqTaggedCounter ??= new TaggedCounter();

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
        m_tagMask |= VFXBase.TagToMask(capped.vfxTag);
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

    public bool Pending(int id) => _FindReq(id, out _) != null;

    public void GetAll(List<int>? buff)
    {
        if (buff == null || !VFXManager.valid) return;
        buff.Clear();
        for (int i = 0; i < count; i++)
        {
            if (IsPlaying(m_vfx![i])) buff.Add(m_vfx[i].id);
        }
    }

    /// <summary>How many effects play with the tag, whoever plays them, and how many this player has asked for.</summary>
    public int GetTaggedCounter(int tag)
    {
        int playing = VFXManager.TryGet(out VFXManager? manager) ? manager!.GetTaggedCounter(tag) : 0;
        return playing + Math.Max(0, m_reqTaggedCounter?.Get(tag) ?? 0);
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
        m_reqQueue ??= SimpleListPool<Request>.Allocate();
        int place = _LowerBound(m_reqQueue, id);
        if (place < m_reqQueue.Count && m_reqQueue[place].instanceId == id) return VFXBase.InvalidId;
        Request request = DisposableObjectPool<Request>.Allocate();
        request.Start(this, id, args, binded, asyncOwner);
        m_reqQueue.Insert(place, request);
        reqTaggedCounter.Add(args.vfxTag);
        handle = new VFXHandle(id, HandleRef<VFXBase>.Null, request.makeref());
        return id;
    }

    void Track(in VFXPlayInstance played) => (m_vfx ??= SimpleListPool<VFXPlayInstance>.Allocate()).Add(played);

    void Update()
    {
        int playing = Tick();
        if (m_reqQueue is not { Count: > 0 })
        {
            if (playing == 0) enabled = false;
            return;
        }
        int index = Time.frameCount % m_reqQueue.Count;
        Request request = m_reqQueue[index];
        request.timeout -= Time.unscaledDeltaTime;
        if (request.isPending && (request.timeout > 0 || Time.frameCount - request.startFrame < FewestFrames)) return;
        DropRequest(index);
        if (m_reqQueue.Count == 0 && playing == 0) m_tagMask = 0;
    }

    /// <summary>Forgets effects that have ended, and gives the number of the others.</summary>
    int Tick()
    {
        if (m_vfx is not { Count: > 0 } || !VFXManager.valid || GlobalStatus.appQuited) return 0;
        for (int i = m_vfx.Count - 1; i >= 0; i--)
        {
            if (!IsPlaying(m_vfx[i])) m_vfx.RemoveAtUnordered(i);
        }
        if (m_vfx.Count == 0 && m_reqQueue is not { Count: > 0 }) m_tagMask = 0;
        return m_vfx.Count;
    }

    static bool IsPlaying(VFXPlayInstance played) => played.vfx.refvalue is { state: not VFXState.Finished };

    void OnDestroy()
    {
        StopAll();
        SimpleListPool<VFXPlayInstance>.Free(ref m_vfx);
        SimpleListPool<Request>.Free(ref m_reqQueue);
    }
}
