using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Gfx;

/// <summary>What a model wishes for.</summary>
public enum ShadowQuality { None, Low, Middle, High, /* One more than the game's setting. */ Better, /* As the game's setting. */ Auto }
public enum ShadowType { None, /* A round one on the ground. */ Simple, RealTime }
/// <summary>What the game allows: nothing, round shadows only, or real ones in one of the two ways.</summary>
public enum ShadowTechnique { None, Simple, Projector, ShadowMap }

/// <summary>Gives a model its shadow: a round one below it, or a real one, by its own wish and the game's settings.</summary>
public class ShadowCaster : CachedBehaviour, ISpawnable
{
    static readonly List<ShadowCaster> s_allCasters = [];
    static ShadowTechnique s_globalTechnique = ShadowTechnique.Projector;
    static ShadowQuality s_globalQuality = ShadowQuality.Middle;

    [Stored] ShadowQuality m_shadowQuality = ShadowQuality.Low;
    [Stored] LayerMask m_fsLayerMask;
    [Stored] float m_fsGirth = 0.75f, m_fsHoverHeight = FS_ShadowSimple.DefaultShadowHoverHeight;
    [Stored] bool m_forceUseSimple;
    ModelInfoCache? _owner;
    FS_ShadowSimple? _simple;
    /// <summary>What a pooled model comes with to each of its users; null until it has been seen.</summary>
    (ShadowQuality Quality, bool IsSimple, LayerMask Ground, float Girth, float HoverHeight)? _own;

    public static ShadowTechnique globalTechnique
    {
        get => s_globalTechnique;
        set
        {
            if (value == s_globalTechnique) return;
            s_globalTechnique = value;
            RefreshAll();
        }
    }

    /// <summary>Up to high; the other values are for single models.</summary>
    public static ShadowQuality globalQuality
    {
        get => s_globalQuality;
        set
        {
            if (value > ShadowQuality.High || value == s_globalQuality) return;
            s_globalQuality = value;
            RefreshAll();
        }
    }

    public ShadowType type { get; private set; }

    public ShadowQuality quality
    {
        get => m_shadowQuality;
        set => Refresh(value, m_forceUseSimple);
    }

    /// <summary>A round shadow, whatever the settings allow.</summary>
    public bool forceUseSimple
    {
        get => m_forceUseSimple;
        set => Refresh(m_shadowQuality, value);
    }

    /// <summary>On what a round shadow falls, how large it is, and how far above the ground.</summary>
    public LayerMask fsLayerMask
    {
        get => m_fsLayerMask;
        set
        {
            m_fsLayerMask = value;
            ApplySimple();
        }
    }

    public float fsGirth
    {
        get => m_fsGirth;
        set
        {
            m_fsGirth = value;
            ApplySimple();
        }
    }

    public float fsHoverHeight
    {
        get => m_fsHoverHeight;
        set
        {
            m_fsHoverHeight = value;
            ApplySimple();
        }
    }

    /// <summary>Real shadows cost more the finer they are; without anybody who has one they are switched off.</summary>
    public static void RefreshAll()
    {
        // Who hears that real shadows begin or end may make and destroy models.
        using GlobalBuffer<ShadowCaster> casters = GlobalBuffer<ShadowCaster>.Get();
        casters.AddRange(s_allCasters);
        foreach (ShadowCaster caster in casters)
        {
            if (caster != null) caster.Refresh();
        }
        if (s_globalQuality == ShadowQuality.None || ShadowRenderer.sharedInstance is not { } renderer) return;
        bool isFine = s_globalQuality == ShadowQuality.High;
        renderer.enabled = s_globalQuality > ShadowQuality.Low || s_allCasters.Exists(static caster => caster.type == ShadowType.RealTime);
        int resolution = isFine ? 512 : 256;
        if (renderer.GetShadowResolution() != resolution) renderer.SetShadowResolution(resolution);
        renderer.m_blur = isFine;
    }

    public static ShadowType SelectShadowType(ShadowQuality quality)
    {
        if (s_globalTechnique == ShadowTechnique.None) return ShadowType.None;
        if (quality == ShadowQuality.Auto) quality = s_globalQuality;
        if (quality == ShadowQuality.Better) quality = s_globalQuality < ShadowQuality.High ? s_globalQuality + 1 : ShadowQuality.High;
        if (quality == ShadowQuality.None) return ShadowType.None;
        bool isReal = quality == ShadowQuality.High && s_globalTechnique != ShadowTechnique.Simple && ShadowRenderer.sharedInstance is { isSupported: true };
        return isReal ? ShadowType.RealTime : ShadowType.Simple;
    }

    public void Refresh(ShadowQuality quality, bool forceUseSimple)
    {
        if (quality == m_shadowQuality && forceUseSimple == m_forceUseSimple) return;
        (m_shadowQuality, m_forceUseSimple) = (quality, forceUseSimple);
        Refresh();
    }

    public void SetOwner(ModelInfoCache? owner, ShadowQuality quality, bool forceUseSimple)
    {
        RefreshSubModels(owner);
        Refresh(quality, forceUseSimple);
    }

    /// <summary>After something was attached to the model or taken off.</summary>
    public void RefreshSubModels(ModelInfoCache? owner)
    {
        _owner = owner;
        Refresh();
    }

    public void Refresh()
    {
        type = SelectShadowType(m_shadowQuality);
        if (m_forceUseSimple && type == ShadowType.RealTime) type = ShadowType.Simple;
        ActivateSimple(type == ShadowType.Simple);
        if (type == ShadowType.RealTime && ShadowRenderer.sharedInstance is { } renderer)
        {
            renderer.enabled = true;
            renderer.SetMode(s_globalTechnique == ShadowTechnique.Projector);
        }
        if (_owner == null && !TryGetComponent(out _owner)) return;
        // What hangs on the model now: others may have been taken off, and have shadows of their own.
        using GlobalBuffer<ModelInfoCache> models = GlobalBuffer<ModelInfoCache>.Get();
        _owner.FillSubsTo(models);
        foreach (ModelInfoCache model in models) model.m_castShadows = type == ShadowType.RealTime;
    }

    protected override void OnAwake()
    {
        if (m_fsLayerMask.value == 0) m_fsLayerMask = LayerUtils.GroundMask;
        _own = (m_shadowQuality, m_forceUseSimple, m_fsLayerMask, m_fsGirth, m_fsHoverHeight);
        s_allCasters.Add(this);
        Refresh();
    }

    protected override void OnFinish()
    {
        s_allCasters.Remove(this);
        _owner = null;
        // At once: a caster that comes in this frame would take it for its own.
        if (_simple != null) DestroyImmediate(_simple);
    }

    /// <summary>By the pool: the model may hang elsewhere now, and other things on it.</summary>
    public void OnSpawned()
    {
        _owner = null;
        Refresh();
    }

    public void OnDespawned()
    {
        _owner = null;
        if (_own is not { } own) return;
        (m_fsLayerMask, m_fsGirth, m_fsHoverHeight) = (own.Ground, own.Girth, own.HoverHeight);
        Refresh(own.Quality, own.IsSimple);
        _owner = null;
    }

    void ActivateSimple(bool isOn)
    {
        if (_simple == null && !isOn) return;
        _simple ??= RequireComponent<FS_ShadowSimple>(gameObject)!;
        _simple.enabled = isOn;
        ApplySimple();
    }

    void ApplySimple()
    {
        if (_simple != null) (_simple.layerMask, _simple.girth, _simple.shadowHoverHeight) = (m_fsLayerMask, m_fsGirth, m_fsHoverHeight);
    }
}
