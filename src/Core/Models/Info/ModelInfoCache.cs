using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Gfx;

namespace Morvek.Core;

/// <summary>
/// The parts of a model: its renderers, effects, colliders and slots, and the models that hang in these. They are filled in by the hook that runs when
/// the model wakes. Main thread.
/// </summary>
public class ModelInfoCache : CachedBehaviour, ISpawnable
{
    public const int VFXLOD_Min = VFXInfo_Utils.LowestLOD, VFXLOD_Max = VFXInfo_Utils.HighestLOD;

    /// <summary>All enabled models. Each knows its index in the list.</summary>
    static readonly List<ModelInfoCache> s_allModels = [];

    static Func<ModelInfoCache, bool>? s_classOverrideHandler;

    /// <summary>Switch for the game's code.</summary>
    public static bool AnimationClipBankEnabled = true;

    static readonly List<ModelInfoCache> s_allModelsWithVFX = [];
    static int s_globalVFXLOD = VFXLOD_Max;
    static float s_particleDensity = 1;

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
    BetterEvent<ModelInfoCache> _userTicker;
    [Stored] AxisMask m_curRotateMask;
    bool _isParentPrefab;
    SpawnPool? _fromPool;
    int _place = -1;
    /// <summary>As the model woke; null until then.</summary>
    (int Layer, float ClockSpeed, Clock? ClockParent, float AnimatorSpeed)? _own;
    readonly SwitchedParts _switched = new();
    /// <summary>The points to which things can be attached.</summary>
    public Transform[]? m_subSlots;

    /// <summary>By slot: the index in <see cref="m_subSlots"/> plus 1, or 0 for a missing slot.</summary>
    readonly byte[] _subSlotsLut = new byte[(int)SlotTool.Slot.MaxCount];
    Transform[]? _lutPoints;

    public int m_defaultVFXLOD = VFXLOD_Max;
    public ParticleSystem[]? m_particleSystems;
    public VFXInfo_PS[]? m_particleSystemsInfo;
    public TrailRenderer[]? m_trailRenderers;
    public VFXInfo_TR[]? m_trailRenderersInfo;
    public AnimVfxInfo[]? m_animVfxInfos;
    [Stored] List<GameObject>? _leftOut;
    /// <summary>0 follows the global level.</summary>
    int _selfVFXLOD;
    /// <summary>The level and the density that the effects have now; a level of 0 for effects as the template has them.</summary>
    int _realVFXLOD;
    float _realDensity;

    /// <summary>Fills in a model that wakes, and ends with <see cref="InitSerializeFields"/>.</summary>
    public static Action<ModelInfoCache>? awakeHook { get; set; }

    /// <summary>Adds the component that a model names. The result is not used.</summary>
    public static Func<ModelInfoCache, bool>? classOverrideHandler
    {
        get => s_classOverrideHandler;
        set
        {
            if (s_classOverrideHandler == value) return;
            s_classOverrideHandler = value;
            ULogFile.Shared.instance.Log("ModelInfoCache ClassOverrideHandler changed.");
        }
    }

    public static int activeCount => s_allModels.Count;
    /// <summary>The number of extra shader passes of all enabled models.</summary>
    public static int complexRenderPassCount { get; private set; }
    public static int outlineRenderPassCount { get; private set; }

    public bool isPlaceholder => m_isPlaceholder;
    public bool isParentPrefab => _isParentPrefab;
    public float curScale => transform.lossyScale.x;
    public bool castShadows { get => m_castShadows; set => m_castShadows = value; }
    public AxisMask rotateMask { get => m_curRotateMask; set => m_curRotateMask = value; }

    /// <summary>Called every frame.</summary>
    public event Action<ModelInfoCache> userTicker
    {
        add => _userTicker += value;
        remove => _userTicker -= value;
    }

    /// <summary>Models may come and go meanwhile.</summary>
    public static void ForEach(Action<ModelInfoCache>? func)
    {
        if (func != null) ForEach(func, static (func, model) => func(model));
    }

    public static void ForEach<C>(C context, Action<C, ModelInfoCache> func)
    {
        for (int i = s_allModels.Count - 1; i >= 0; i--)
        {
            if (i < s_allModels.Count) func(context, s_allModels[i]);
        }
    }

    /// <summary>Called by the hook that has filled in the parts of the model.</summary>
    public void InitSerializeFields(Transform? thisTransform, AxisMask rotateMask)
    {
        (_isParentPrefab, m_rotateMask, m_curRotateMask) = (true, rotateMask, rotateMask);
        if (m_transform == null) m_transform = thisTransform;
        InitSubSlotsLut();
    }

    /// <summary>Adds the component that the model names. A model that was filled in by <see cref="InitSerializeFields"/> only gets it when forced.</summary>
    public void HandleClassOverride(bool force)
    {
        if ((force || !_isParentPrefab) && m_classOverride.Length > 0 && s_classOverrideHandler is { } handler) Utils.PRCall(handler, this, false);
    }

    protected override void OnAwake()
    {
        Utils.PCall(awakeHook, this);
        (float clockSpeed, Clock? clockParent) = m_clock != null ? (m_clock.localTimeScale, m_clock.parent) : (1, null);
        _own = (gameObject.layer, clockSpeed, clockParent, m_animator != null ? m_animator.speed : 1);
        if (m_mainRenderers == null && m_otherRenderers == null) m_mainRenderers = FindRenderers();
        InitSubSlotsLut();
        foreach (ParticleSystem system in m_particleSystems ?? [])
        {
            if (system != null) _switched.KnowLayer(system.gameObject);
        }
        foreach (TrailRenderer trail in m_trailRenderers ?? [])
        {
            if (trail != null) trail.enabled = false;
        }
        HandleClassOverride(false);
    }

    protected override void OnFinish()
    {
        _userTicker.Reset();
        FollowGlobalLOD(false);
    }

    void OnEnable()
    {
        _place = s_allModels.Count;
        s_allModels.Add(this);
        complexRenderPassCount += m_complexRenderPassCount;
        outlineRenderPassCount += m_outlineRenderPassCount;
        ReflushSelfLOD(false);
        // Needed also when the level is right already, as the global one can change.
        EnableLODCheck(true);
    }

    void OnDisable()
    {
        ModelInfoCache last = s_allModels[^1];
        (s_allModels[_place], last._place) = (last, _place);
        s_allModels.RemoveAt(s_allModels.Count - 1);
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
        if (_userTicker) Utils.PCall(static model => model._userTicker.Invoke(model), this);
    }

    /// <summary>Called by the pool with each use.</summary>
    public void OnSpawned()
    {
        if (_fromPool != null) return;
        _fromPool = SpawnPool.current;
        m_castShadows = false;
        // The shadow caster may have been spawned before this model was.
        if (TryGetComponent(out ShadowCaster? caster)) caster.Refresh();
    }

    public void OnDespawned()
    {
        _fromPool = null;
        _userTicker.Reset();
        m_curRotateMask = m_rotateMask;
        LayerUtils.EndKeeping(this);
        if (_own is { } own)
        {
            gameObject.layer = own.Layer;
            if (m_clock != null) (m_clock.localTimeScale, m_clock.parent) = (own.ClockSpeed, own.ClockParent);
            if (m_animator != null) m_animator.speed = own.AnimatorSpeed;
        }
        foreach (ColliderInfo info in m_allColliders ?? [])
        {
            if (info.collider != null) (info.collider.enabled, info.collider.gameObject.layer) = (info.enabled, info.layer);
        }
        _switched.Restore();
        ResetAllRenderers();
        // The particle systems have their full limits again.
        (_selfVFXLOD, _realVFXLOD) = (0, 0);
    }

    // Where things hang on a model, and the models among them.

    public override Transform[]? subSlots => m_subSlots;

    public void InitSubSlotsLut()
    {
        _lutPoints = m_subSlots;
        Array.Clear(_subSlotsLut);
        for (int i = 0; i < m_subSlots?.Length && i < byte.MaxValue; i++)
        {
            if (m_subSlots[i] != null && SlotTool.GetSlot(m_subSlots[i].name) is var slot and not SlotTool.Slot.UnDefined)
                _subSlotsLut[(int)slot] = (byte)(i + 1);
        }
    }

    public Transform? GetSlot(SlotTool.Slot slot)
    {
        // The points may have been set after the model woke.
        if (_lutPoints != m_subSlots) InitSubSlotsLut();
        if ((uint)slot >= (uint)_subSlotsLut.Length || _subSlotsLut[(int)slot] is not (> 0 and var place) || place > m_subSlots?.Length) return null;
        return m_subSlots![place - 1] is { } found && found != null ? found : null;
    }

    /// <summary>Also finds points that are no slots, such as bones.</summary>
    public Transform? GetSlot(string name) => GetSlot(SlotTool.GetSlot(name)) ?? Array.Find(m_subSlots ?? [], point => point != null && point.name == name);

    /// <summary>Adds this model and all that hang in its slots. The result is their number.</summary>
    public int FillSubsTo(List<ModelInfoCache>? list) => ModelTree.Fill(this, list);

    /// <summary>Adds the material caches of this model and of all in its slots. The result is their number.</summary>
    public int FillSubsTo(List<BaseMaterialsCache>? list) => ModelTree.Fill(this, list);

    // Showing and hiding a model, and its layers.

    public RendererInfo? FindRenderer(Renderer? renderer)
    {
        if (renderer == null) return null;
        return Array.Find(m_mainRenderers ?? [], info => info?.renderer == renderer) ?? Array.Find(m_otherRenderers ?? [], info => info?.renderer == renderer);
    }

    /// <summary>Finds the renderers of a template that lists none: all below it except those of effects and other models. Null without any.</summary>
    RendererInfo[]? FindRenderers()
    {
        using GlobalBuffer<Renderer> renderers = GlobalBuffer<Renderer>.Get();
        GetComponentsInChildren(true, renderers);
        renderers.RemoveAll(renderer => renderer is ParticleSystemRenderer or TrailRenderer || renderer.GetComponentInParent<ModelInfoCache>() != this);
        return renderers.Count == 0 ? null : [.. renderers.ConvertAll(static renderer =>
        {
            var info = new RendererInfo();
            info.Init(renderer);
            return info;
        })];
    }

    /// <summary>Effects are shown or hidden at once, renderers when their settings are applied the next time.</summary>
    public void EnableAllRenderers(bool enable)
    {
        ForEachRenderer((enable, _switched), static (change, info) => change._switched.Enable(info, change.enable));
        foreach (ParticleSystem system in m_particleSystems ?? [])
        {
            if (system != null && system.gameObject.TryGetComponent(out ParticleSystemRenderer? renderer)) _switched.Enable(renderer, enable);
        }
        foreach (TrailRenderer trail in m_trailRenderers ?? [])
        {
            if (trail != null) _switched.Enable(trail, enable);
        }
    }

    /// <summary>Gives the number of renderers.</summary>
    public int SetGraphicLayer(int layer)
    {
        int count = ForEachRenderer(layer, static (layer, info) => info.renderer!.gameObject.layer = layer);
        foreach (ParticleSystem system in m_particleSystems ?? [])
        {
            if (system != null) _switched.SetLayer(system.gameObject, layer);
        }
        return count;
    }

    /// <summary>Gives the number of colliders.</summary>
    public int SetPhysicsLayer(int layer)
    {
        int count = 0;
        foreach (ColliderInfo info in m_allColliders ?? [])
        {
            if (info?.collider == null) continue;
            info.collider.gameObject.layer = layer;
            count++;
        }
        return count;
    }

    /// <summary>Also of the models in the slots.</summary>
    public int SetGraphicLayerRecursively(int layer) => SetRecursively(layer, static (model, layer) => model.SetGraphicLayer(layer));
    public int SetPhysicsLayerRecursively(int layer) => SetRecursively(layer, static (model, layer) => model.SetPhysicsLayer(layer));

    /// <summary>Restores the renderers and colliders as the template had them.</summary>
    public void ResetAllRenderers()
    {
        ForEachRenderer(0, static (_, info) => (info.renderer!.enabled, info.renderer.gameObject.layer) = (info.enabled, info.layer));
        foreach (VFXInfo_PS info in m_particleSystemsInfo ?? [])
        {
            if ((uint)info.index >= (uint)(m_particleSystems?.Length ?? 0) || m_particleSystems![info.index] == null) continue;
            ParticleMain main = m_particleSystems[info.index].main;
            main.maxParticles = info.maxParticle;
        }
        foreach (TrailRenderer trail in m_trailRenderers ?? [])
        {
            if (trail != null) trail.Clear();
        }
    }

    /// <param name="active">Null restores the model's own state.</param>
    public void SetModelActive(bool? active)
    {
        ForEachRenderer(active, static (active, info) => info.renderer!.enabled = active ?? info.enabled);
        foreach (TrailRenderer trail in m_trailRenderers ?? [])
        {
            if (trail != null) _switched.Enable(trail, active ?? trail.gameObject.activeSelf);
        }
        foreach (ParticleSystem system in m_particleSystems ?? [])
        {
            if (system == null) continue;
            system.Clear(false);
            system.time = 0;
            if (active ?? system.gameObject.activeSelf) system.Play(false);
            else system.Stop(false);
        }
    }

    int ForEachRenderer<C>(C context, Action<C, RendererInfo> visit)
    {
        int count = 0;
        for (int i = 0; i < 2; i++)
        {
            foreach (RendererInfo info in (i == 0 ? m_mainRenderers : m_otherRenderers) ?? [])
            {
                if (info?.renderer == null) continue;
                visit(context, info);
                count++;
            }
        }
        return count;
    }

    int SetRecursively(int layer, Func<ModelInfoCache, int, int> set)
    {
        int count = set(this, layer);
        using GlobalBuffer<ModelInfoCache> models = GlobalBuffer<ModelInfoCache>.Get();
        FillSubsTo(models);
        for (int i = 1; i < models.Count; i++) count += set(models[i], layer);
        return count;
    }

    // The particles and trails of models: fewer on slow devices.

    /// <summary>How much of the effects is shown, from 1 to 3.</summary>
    public static int globalVFXLOD
    {
        get => s_globalVFXLOD;
        set
        {
            value = Math.Clamp(value, VFXLOD_Min, VFXLOD_Max);
            if (value == s_globalVFXLOD) return;
            s_globalVFXLOD = value;
            ReflushLOD(false);
        }
    }

    /// <summary>The share of their particles that effects have.</summary>
    public static float particleDensity
    {
        get => s_particleDensity;
        set
        {
            value = Math.Clamp(value, 0, 1);
            if (value == s_particleDensity) return;
            s_particleDensity = value;
            ReflushLOD(true);
        }
    }

    public int selfVFXLOD
    {
        get => _selfVFXLOD;
        set
        {
            value = FixLOD(value);
            if (value == _selfVFXLOD) return;
            if ((value == 0) != (_selfVFXLOD == 0)) EnableLODCheck(value == 0);
            _selfVFXLOD = value;
            ReflushSelfLOD(false);
        }
    }

    public static void ReflushLOD(bool force)
    {
        for (int i = s_allModelsWithVFX.Count - 1; i >= 0; i--)
        {
            // Hiding parts of a model can disable other models below them, which then leave the list.
            if (i < s_allModelsWithVFX.Count) s_allModelsWithVFX[i].ReflushSelfLOD(force);
        }
    }

    public static int FixLOD(int value) => Math.Clamp(value, 0, VFXLOD_Max);

    /// <summary>Scales a limit of particles by the density; a limit of one stays.</summary>
    public static int FixMaxParticle(float density, int maxParticles) => VFXInfo_Utils.ScaleLimit(maxParticles, density);

    /// <summary>
    /// Shows the effects that the level allows. Gives the new limit of particles, 1 for a model with trails only, and 0 when nothing changed.
    /// </summary>
    public int ReflushSelfLOD(bool force)
    {
        int level = _selfVFXLOD >= VFXLOD_Min ? _selfVFXLOD : s_globalVFXLOD, count = m_trailRenderers is { Length: > 0 } ? 1 : 0;
        if (!force && level == _realVFXLOD && s_particleDensity == _realDensity) return count;
        (_realVFXLOD, _realDensity) = (level, s_particleDensity);
        foreach (VFXInfo_PS info in m_particleSystemsInfo ?? [])
        {
            if ((uint)info.index >= (uint)(m_particleSystems?.Length ?? 0) || m_particleSystems![info.index] == null) continue;
            ParticleSystem system = m_particleSystems[info.index];
            LeftOutParts.Show(system.gameObject, level >= info.lod, ref _leftOut);
            if (level < info.lod) continue;
            ParticleMain main = system.main;
            main.maxParticles = FixMaxParticle(s_particleDensity, info.maxParticle);
            count += main.maxParticles;
        }
        return count;
    }

    /// <summary>Whether the model follows the global level. One without particles has nothing to follow with.</summary>
    public void EnableLODCheck(bool enable)
    {
        if (m_particleSystems is { Length: > 0 }) FollowGlobalLOD(enable);
    }

    /// <summary>Shows or hides the objects that belong to an animation.</summary>
    public void SetAnimVfxActive(string name, bool active)
    {
        foreach (AnimVfxInfo info in m_animVfxInfos ?? [])
        {
            if (!string.Equals(info.groupName, name, StringComparison.OrdinalIgnoreCase)) continue;
            foreach (GameObject[]? level in (ReadOnlySpan<GameObject[]?>)[info.animVfxs_Level0, info.animVfxs_Level1, info.animVfxs_Level2])
            {
                foreach (GameObject shown in level ?? [])
                {
                    // What is not shown because of the quality is not off by itself; from now on the caller decides.
                    if (shown != null) _switched.SetActive(shown, active, _leftOut?.Remove(shown) == true || shown.activeSelf);
                }
            }
            return;
        }
    }

    public static void SetAnimVfxActive(GameObject[]? objects, bool active)
    {
        foreach (GameObject shown in objects ?? [])
        {
            if (shown != null) shown.SetActive(active);
        }
    }

    void FollowGlobalLOD(bool enable)
    {
        bool follows = s_allModelsWithVFX.Contains(this);
        if (enable && !follows) s_allModelsWithVFX.Add(this);
        else if (!enable && follows) s_allModelsWithVFX.Remove(this);
    }
}
