using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Gfx;

namespace Morvek.Core;

public enum VFXState { Invalid = 0, New = 1, Playing = 2, Pause = 3, Stoped = 4, Finishing = 5, Finished = 6 }

/// <summary>
/// An effect that comes out of a pool and goes back to it. <see cref="VFXManager"/> gives it its number and steps it; from its return on, handles on
/// it read as none.
/// </summary>
public abstract class VFXBase : CachedBehaviour, IRefable, ISpawnable
{
    /// <summary>Seconds for the last animation of an effect.</summary>
    public const float MaxLifeTime = 30;
    public const int InvalidId = 0;
    public const string PlaceHolderPrefix = "PlaceHolder_";

    static int s_instanceIdGen;

    // Data of the template, which instances copy.
    [Stored] protected bool m_isPlaceholder, m_isParentPrefab, m_isLoop = true;
    [Stored] protected float m_duration;
    [Stored] protected AxisMask m_initRotateMask;
    [Stored] protected Timeline? m_timeline;
    [Stored] protected LocalClock? m_clock;
    [Stored] protected TimelineChild[]? m_subTimelines;
    [Stored] protected int m_complexRenderPassCount;
    [Stored] protected VFXLOD_Groups m_lodGroups;

    /// <summary>Whether the effect plays, as its copies learn it.</summary>
    [Stored] bool _isOut;
    /// <summary>Whether somebody has copied an object together with the effect that played on it.</summary>
    bool _isStray;

    int _instId;
    protected float m_time, m_lastTime = -1, m_finishingTime;
    protected bool m_playOnce = true;
    VFXState _state;
    AxisMask _curRotateMask;
    int? _vfxTag;
    int _ownerMask = -1;
    protected VFXLOD m_curLOD = VFXLOD._3;
    protected float m_curParticleDensity = 1;
    SpawnPool? _fromPool;
    /// <summary>How fast the parts play, measured by the template.</summary>
    protected float m_speed = 1;

    /// <summary>Called each time the effect has ended.</summary>
    [NotStored] public ActionClosure onFinish;
    /// <summary>Called with each step, as long as it does not fail. Some effects also end that when it answers false.</summary>
    [NotStored] public FuncClosure<VFXBase, bool> userClockSynchronizer;
    /// <summary>What this effect adds to the counters of all active effects.</summary>
    int _activeEmmiterCount, _activeComplexRenderPassCount;
    /// <summary>The parts that the effect came with, itself first, and their layers: it can be moved to others, also together with what it hangs on.</summary>
    readonly List<(Transform part, int layer)> _ownParts = [];

    /// <summary>Runs for each effect that wakes.</summary>
    public static Action<VFXBase>? awakeHook { get; set; }
    /// <summary>Gets the root of each effect that is played, and for whom.</summary>
    public static Action<Transform, int>? applyOwnerMask { get; set; }

    public struct ClockInitParams
    {
        public Timeline? timeline;
        public LocalClock? clock;
        public TimelineChild[]? subTimelines;
    }

    public int id => _instId;
    public VFXState state => _state;
    public float duration => m_duration;
    public float time => m_time;
    public bool isLoop => m_isLoop;
    public bool isPlaceholder => m_isPlaceholder;
    public bool isParentPrefab => m_isParentPrefab;
    public VFXLOD curLOD => m_curLOD;
    public Timeline? timeline => m_timeline;
    public LocalClock? clock => m_clock;
    public TimelineChild[]? subTimelines => m_subTimelines;
    public float baseSpeedScale { get; set; } = 1;
    public float randomSeed { get; set; }
    /// <summary>The axes about which the effect never turns in the world.</summary>
    public AxisMask rotateMask { get => _curRotateMask; set => _curRotateMask = value; }

    /// <summary>Set relative to the speed that the effect was played at.</summary>
    public float speedScale { get => m_clock != null ? m_clock.localTimeScale : m_speed; set => SetSpeed(baseSpeedScale * value); }

    /// <summary>The highest level that shows something of its own.</summary>
    public VFXLOD maxLOD => !m_lodGroups.valid ? VFXLOD._3
        : m_lodGroups._3.childCount > 0 ? m_lodGroups._3.lod : m_lodGroups._2.childCount > 0 ? m_lodGroups._2.lod : VFXLOD._1;

    public int? vfxTag { get => _vfxTag; internal set => _vfxTag = value ?? _vfxTag; }

    public static int GenId() => ++s_instanceIdGen;
    public static int TagToMask(int tag) => 1 << (tag & 31);

    /// <summary>Tags that are not counted become 0.</summary>
    public static void CheckTag(ref int tag) => tag = tag is >= 0 and < 32 ? tag : 0;

    /// <summary>0 for an effect that has ended, or lies in its pool.</summary>
    public ID64 GetRefID() => new(_state is VFXState.Playing or VFXState.Pause or VFXState.Stoped ? _instId : 0);

    /// <summary>The template that still loads, while this is the placeholder that plays in its place.</summary>
    internal string? AwaitedPath { get; set; }
    internal bool EndsWhenDone => m_playOnce;

    internal int GenInstanceId(int instId) => _instId = instId == 0 ? GenId() : instId;

    public void SetLOD(VFXLOD lod, bool force)
    {
        if (lod == m_curLOD && !force) return;
        m_curLOD = lod;
        Utils.PCall(static effect => effect.OnLODChanged(), this);
    }

    /// <summary>From 0 to 1: how many particles there may be.</summary>
    public void SetParticleDensity(float value)
    {
        value = Math.Clamp(value, 0, 1);
        if (value == m_curParticleDensity && !m_lodGroups.valid) return;
        m_curParticleDensity = value;
        Utils.PCall(static effect => effect.OnParticleDensityChanged(), this);
    }

    /// <param name="playOnce">The effect ends when it is done; otherwise it waits.</param>
    public bool Play(int ownerMask, bool playOnce)
    {
        _ownerMask = ownerMask;
        applyOwnerMask?.Invoke(transform, ownerMask);
        return OnPlay(playOnce);
    }

    internal void SetSpeed(float speed)
    {
        if (m_clock != null) m_clock.localTimeScale = speed;
        if (speed == m_speed) return;
        m_speed = speed;
        Utils.PCall(static effect => effect.OnSpeedChanged(), this);
    }

    /// <summary>Goes on in place of another effect: for its callers, at its place and as it was played.</summary>
    internal void TakeOver(VFXBase other)
    {
        transform.SetParent(other.transform.parent, transform is not RectTransform);
        transform.SetPositionAndRotation(other.transform.position, other.transform.rotation);
        transform.localScale = other.transform.localScale;
        if (other._ownParts is [(_, var layer), ..] && layer != other.gameObject.layer) VFXManager.SetLayer(transform, other.gameObject.layer);
        // What has been hung on it meanwhile.
        for (int i = 0; i < other.transform.childCount;)
        {
            Transform below = other.transform.GetChild(i);
            if (other._ownParts.Exists(own => own.part == below)) i++;
            else below.SetParent(transform, false);
        }
        (_instId, _vfxTag, baseSpeedScale, randomSeed) = (other._instId, other._vfxTag, other.baseSpeedScale, other.randomSeed);
        (onFinish, userClockSynchronizer) = (other.onFinish, other.userClockSynchronizer);
        SetLOD(other.m_curLOD, true);
        SetParticleDensity(other.m_curParticleDensity);
        Play(other._ownerMask, other.m_playOnce);
        SetSpeed(other.speedScale);
    }

    /// <summary>Shows the effect as it is at some time.</summary>
    public void SetTimeline(float time)
    {
        time = Math.Max(0, time);
        (m_lastTime, m_time) = (m_time, time);
        Sample(time, time - m_lastTime);
    }

    public void SetLookAt(Vector3 target)
    {
        Vector3 direction = target - transform.position;
        if (direction.sqrMagnitude >= 1e-10f) transform.rotation = Quaternion.LookRotation(direction, Vector3.up);
    }

    /// <summary>Called with the data that are stored in the template.</summary>
    public void InitSerializeFields(
        Transform root, float duration, bool isLoop, bool isPlaceholder, AxisMask rotateMask, ClockInitParams? clocks, int complexRenderPassCount,
        VFXLOD_Groups? groups)
    {
        (m_transform, m_isParentPrefab, m_duration, m_isLoop, m_isPlaceholder) = (root, true, duration, isLoop, isPlaceholder);
        (m_initRotateMask, m_complexRenderPassCount) = (rotateMask, complexRenderPassCount);
        if (groups is { valid: true } given) m_lodGroups = given;
        if (clocks is { } own) (m_timeline, m_clock, m_subTimelines) = (own.timeline, own.clock, own.subTimelines);
    }

    public abstract bool OnPlay(bool playOnce);
    public abstract bool Stop();
    /// <summary>Ends the effect, after its last animation if it has one.</summary>
    public abstract bool Finish();
    public virtual void StopEmitting() { }
    public virtual void Sample(float time, float dt) { }
    public virtual bool HasFinishingState() => false;
    protected virtual void OnParticleDensityChanged() { }
    protected virtual void OnLODChanged() { }
    protected virtual void OnSpeedChanged() { }
    protected virtual void OnCreate() { }
    protected virtual void OnRelease() { }
    protected virtual (float duration, bool isLoop) GetDuration() => (1, false);

    /// <summary>Finds the parts of an effect whose template has no data.</summary>
    public virtual void CacheComponents()
    {
        m_isPlaceholder = gameObject.name.AsSpan().Trim().StartsWith(PlaceHolderPrefix);
        (m_duration, m_isLoop) = GetDuration();
    }

    /// <summary>Once a frame while the effect is registered.</summary>
    public virtual void Tick(float deltaTime)
    {
        m_time += StepTime(deltaTime);
        if (!Synchronize()) userClockSynchronizer.Reset();
        _UpdateRotate();
    }

    protected bool ChangeState(VFXState state)
    {
        if (_state == state) return false;
        _state = state;
        // Whoever ends several effects ends all of them, whatever a listener does.
        if (state == VFXState.Finished && onFinish) Utils.PCall(static effect => effect.onFinish.Invoke(), this);
        return true;
    }

    protected float StepTime(float deltaTime) => m_timeline != null ? m_timeline.deltaTime : deltaTime * m_speed;

    /// <summary>Calls the user's synchronizer and gives its result.</summary>
    protected bool Synchronize()
    {
        if (!userClockSynchronizer) return true;
        try
        {
            return userClockSynchronizer.Invoke(this);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            userClockSynchronizer.Reset();
            return false;
        }
    }

    protected void _UpdateRotate()
    {
        if (_curRotateMask == AxisMask.None) return;
        Vector3 angles = transform.eulerAngles;
        transform.eulerAngles = new Vector3(
            (_curRotateMask & AxisMask.X) != 0 ? 0 : angles.x, (_curRotateMask & AxisMask.Y) != 0 ? 0 : angles.y,
            (_curRotateMask & AxisMask.Z) != 0 ? 0 : angles.z);
    }

    void OnBeforeSerialize() => _isOut = _isStray || _instId != InvalidId;

    /// <summary>A copy of the effect itself is in no place yet, and belongs to whoever made it.</summary>
    void OnAfterDeserialize() => _isStray = _isOut && transform.parent != null;

    protected override void OnAwake()
    {
        if (_isStray)
        {
            // Nobody else would end it.
            Destroy(gameObject);
            return;
        }
        Utils.PCall(awakeHook, this);
        m_transform ??= transform;
    }

    // Leaving the pool and going back to it.

    public static int totalComplexRenderPassCount { get; private set; }
    public static int totalActiveEmmiterCount { get; private set; }

    public virtual void OnSpawned()
    {
        if (_fromPool is not null) return;
        _fromPool = SpawnPool.current;
        FindOwnParts();
        if (_state == VFXState.New) return;
        (m_time, m_lastTime, m_finishingTime, _instId, m_playOnce) = (0, -1, 0, InvalidId, true);
        (_state, _curRotateMask) = (VFXState.New, m_initRotateMask);
        ForgetCallers();
        Utils.PCall(static effect => effect.OnCreate(), this);
    }

    public virtual void OnDespawned()
    {
        if (WentToOwnPool()) return;
        (_fromPool, AwaitedPath) = (null, null);
        if (_state == VFXState.Invalid) return;
        SetSpeed(1);
        Utils.PCall(static effect => effect.OnRelease(), this);
        ResetLayer();
        CountActive(0, 0);
        ForgetCallers();
        (_instId, _state, _curRotateMask, baseSpeedScale, _vfxTag, m_curLOD) = (InvalidId, VFXState.Invalid, m_initRotateMask, 1, 0, VFXLOD._3);
        if (m_clock != null) (m_clock.localTimeScale, m_clock.parent) = (1, null);
        if (m_timeline == null) return;
        m_timeline.Reset();
        m_timeline.ResetRecording();
        (m_timeline.mode, m_timeline.globalClockKey) = (TimelineMode.Local, "");
    }

    /// <summary>An effect can also be destroyed together with its parent, without going back to its pool.</summary>
    protected override void OnFinish() => CountActive(0, 0);

    /// <summary>Updates the counters by what this effect shows now.</summary>
    protected void CountActive(int emitters, int complexRenderPasses)
    {
        totalActiveEmmiterCount += emitters - _activeEmmiterCount;
        totalComplexRenderPassCount += complexRenderPasses - _activeComplexRenderPassCount;
        (_activeEmmiterCount, _activeComplexRenderPassCount) = (emitters, complexRenderPasses);
    }

    /// <summary>An effect that hangs on a model or on another effect does not go into their pool. One that goes back by itself is not out any more.</summary>
    bool WentToOwnPool()
    {
        if (SpawnPool.current == null || _fromPool is not { } own || own == null || !own.IsSpawned(transform) || !GameObjectPool.valid) return false;
        own.Despawn(transform, true, false);
        return _fromPool is null;
    }

    /// <summary>For this play only. Objects that distort the picture stay on their layer.</summary>
    internal void MoveToLayer(int layer)
    {
        if (_ownParts.Count == 0) FindOwnParts();
        EngineUtils.SetLayerRecursively(transform, layer, LayerUtils.IgnoreVFXMask);
    }

    /// <summary>Gives each part the layer that it has in the template.</summary>
    public void ResetLayer()
    {
        foreach ((Transform part, int layer) in _ownParts)
        {
            // A particle system may play in another effect by now.
            if (part != null && part.IsChildOf(transform)) part.gameObject.layer = layer;
        }
    }

    void FindOwnParts()
    {
        _ownParts.Clear();
        EngineUtils.WalkHierarchy(transform, static (part, parts) =>
        {
            parts.Add((part, part.gameObject.layer));
            return true;
        }, _ownParts);
    }

    void ForgetCallers()
    {
        onFinish.Reset();
        userClockSynchronizer.Reset();
    }
}
