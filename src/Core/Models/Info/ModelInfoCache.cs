using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Gfx;

namespace Morvek.Core;

/// <summary>
/// All that others need of a model, at hand: its renderers, effects, colliders and slots, and the models that hang in these. Whoever makes the model
/// fills it in, in the hook that runs when it wakes. Main thread.
/// </summary>
public partial class ModelInfoCache : CachedBehaviour, ISpawnable
{
    /// <summary>All that are switched on. Each knows its place in the list.</summary>
    static readonly List<ModelInfoCache> _allModels = [];

    static Func<ModelInfoCache, bool>? _classOverrideHandler;

    public bool m_isPlaceholder;
    /// <summary>Full name of a component that the handler adds when the model wakes.</summary>
    public string m_classOverride = "";
    public float m_modelHeight = 1;
    public RendererInfo[]? m_mainRenderers, m_otherRenderers;
    public SkinnedMeshInfo[]? m_skinnedMeshInfos;
    public ColliderInfo[]? m_allColliders;
    public Animator? m_animator;
    public Engine.Animation? m_animation;
    public LocalClock? m_clock;
    public Timeline? m_timeline;
    public TimelineChild[]? m_timelineChildren;
    public int m_complexRenderPassCount, m_outlineRenderPassCount;
    /// <summary>The axes about which the model never turns.</summary>
    public AxisMask m_rotateMask;
    /// <summary>The model has a real shadow; its shadow caster decides.</summary>
    [NotStored] public bool m_castShadows;
    [NotStored] BetterEvent<ModelInfoCache> m_userTicker;
    [Stored] AxisMask m_curRotateMask;
    bool m_isParentPrefab;
    SpawnPool? m_fromPool;
    int _place = -1, _ownLayer;

    /// <summary>Fills in a model that wakes, and ends with <see cref="InitSerializeFields"/>.</summary>
    public static Action<ModelInfoCache>? awakeHook { get; set; }

    /// <summary>Adds the component that a model names. Its answer is nobody's concern.</summary>
    public static Func<ModelInfoCache, bool>? classOverrideHandler
    {
        get => _classOverrideHandler;
        set
        {
            if (_classOverrideHandler == value) return;
            _classOverrideHandler = value;
            ULogFile.Shared.instance.Log("ModelInfoCache ClassOverrideHandler changed.");
        }
    }

    public static int activeCount => _allModels.Count;
    /// <summary>What the models in use cost: passes of their shaders.</summary>
    public static int complexRenderPassCount { get; private set; }
    public static int outlineRenderPassCount { get; private set; }

    public bool isPlaceholder => m_isPlaceholder;
    public bool isParentPrefab => m_isParentPrefab;
    public float curScale => transform.lossyScale.x;
    public bool castShadows { get => m_castShadows; set => m_castShadows = value; }
    public AxisMask rotateMask { get => m_curRotateMask; set => m_curRotateMask = value; }

    /// <summary>Called every frame.</summary>
    public event Action<ModelInfoCache> userTicker
    {
        add => m_userTicker += value;
        remove => m_userTicker -= value;
    }

    /// <summary>Models may come and go meanwhile.</summary>
    public static void ForEach(Action<ModelInfoCache>? func)
    {
        if (func != null) ForEach(func, static (func, model) => func(model));
    }

    public static void ForEach<C>(C context, Action<C, ModelInfoCache> func)
    {
        for (int i = _allModels.Count - 1; i >= 0; i--)
        {
            if (i < _allModels.Count) func(context, _allModels[i]);
        }
    }

    /// <summary>For whoever has filled in the parts.</summary>
    public void InitSerializeFields(Transform? thisTransform, AxisMask rotateMask)
    {
        (m_isParentPrefab, m_rotateMask, m_curRotateMask) = (true, rotateMask, rotateMask);
        if (m_transform == null) m_transform = thisTransform;
        InitSubSlotsLut();
    }

    /// <summary>A model that was filled in is the pattern of others: these get the component, each when it wakes.</summary>
    public void HandleClassOverride(bool force)
    {
        if ((force || !m_isParentPrefab) && m_classOverride.Length > 0 && _classOverrideHandler is { } handler) Utils.PRCall(handler, this, false);
    }

    protected override void OnAwake()
    {
        Utils.PCall(awakeHook, this);
        _ownLayer = gameObject.layer;
        if (m_mainRenderers == null && m_otherRenderers == null) m_mainRenderers = FindRenderers();
        InitSubSlotsLut();
        foreach (TrailRenderer trail in m_trailRenderers ?? [])
        {
            if (trail != null) trail.enabled = false;
        }
        HandleClassOverride(false);
    }

    protected override void OnFinish()
    {
        m_userTicker.Reset();
        FollowGlobalLOD(false);
    }

    void OnEnable()
    {
        _place = _allModels.Count;
        _allModels.Add(this);
        complexRenderPassCount += m_complexRenderPassCount;
        outlineRenderPassCount += m_outlineRenderPassCount;
        ReflushSelfLOD(false);
        // Also one that has its level already: the global one may change.
        EnableLODCheck(true);
    }

    void OnDisable()
    {
        ModelInfoCache last = _allModels[^1];
        (_allModels[_place], last._place) = (last, _place);
        _allModels.RemoveAt(_allModels.Count - 1);
        _place = -1;
        complexRenderPassCount -= m_complexRenderPassCount;
        outlineRenderPassCount -= m_outlineRenderPassCount;
        FollowGlobalLOD(false);
    }

    void Update()
    {
        if (m_curRotateMask != AxisMask.None)
        {
            Vector3 angles = transform.eulerAngles;
            if ((m_curRotateMask & AxisMask.X) != 0) angles.x = 0;
            if ((m_curRotateMask & AxisMask.Y) != 0) angles.y = 0;
            if ((m_curRotateMask & AxisMask.Z) != 0) angles.z = 0;
            transform.eulerAngles = angles;
        }
        if (m_userTicker) Utils.PCall(static model => model.m_userTicker.Invoke(model), this);
    }

    /// <summary>By the pool, with each use.</summary>
    public void OnSpawned()
    {
        if (m_fromPool != null) return;
        m_fromPool = SpawnPool.current;
        m_castShadows = false;
        // It may have heard of the use before this model did.
        if (TryGetComponent(out ShadowCaster? caster)) caster.Refresh();
    }

    public void OnDespawned()
    {
        m_fromPool = null;
        m_userTicker.Reset();
        m_curRotateMask = m_rotateMask;
        gameObject.layer = _ownLayer;
        foreach (ColliderInfo info in m_allColliders ?? [])
        {
            if (info.collider != null) (info.collider.enabled, info.collider.gameObject.layer) = (info.enabled, info.layer);
        }
        ResetAllRenderers();
        // Its particle systems have their full limits again.
        m_realVFXLOD = 0;
    }
}
