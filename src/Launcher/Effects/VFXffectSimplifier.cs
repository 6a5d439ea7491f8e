using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Gfx;
using PoolingType = VFXParticleSystemPool.PoolingType;

/// <summary>
/// On an effect's template: its instances have particle systems only while they play. The first copy of the template gives its systems to one pool for
/// all effects and keeps their description; the instances, which are copied from it, take systems out of the pool and have them look as described.
/// Systems that emit others stay in every copy, and are only linked again.
/// </summary>
public sealed class VFXffectSimplifier : Behaviour
{
    public enum Status
    {
        /// <summary>The effect keeps its own systems.</summary>
        Obsoleted = -1,
        Normal = 0,
        /// <summary>The systems are out.</summary>
        Simplified = 1,
        /// <summary>Pooled systems are in their places.</summary>
        Reconstructed = 2,
    }

    static VFXffectSimplifierAPI.Settings? s_settings;
    /// <summary>The systems that the running <see cref="Build"/> has taken from the pool.</summary>
    static readonly List<ParticleSystem?> s_taken = [];

    public Status status;
    /// <summary>Systems that emit others come last, and each system comes before the one that it hangs below.</summary>
    public List<ParticleSystemData>? particleSystems;
    /// <summary>Refers to the copy that has the description. All copies that are made from it share this object.</summary>
    public ExternalEngineObject? source;
    [NotStored] public List<ParticleSystemData>? backup_particleSystems;
    [NotStored] public bool dataOwner;

    /// <summary>Read once. The game says by <c>ready</c> when it may begin.</summary>
    public static VFXffectSimplifierAPI.Settings cfgSettings
    {
        get
        {
            if (s_settings != null) return s_settings;
            s_settings = new VFXffectSimplifierAPI.Settings();
            Utils.PCall(static () =>
            {
                if (ApplicationStreamingAssetsLoader.Config.global["vfx_particle_pool_settings"] is not { } settings) return;
                s_settings.enabled = settings.Get("enable", false);
                s_settings.dynamic_sorting_order = settings.Get("dynamic_sorting_order", false);
            });
            return s_settings;
        }
    }

    public static bool cfgEnabled => cfgSettings is { enabled: true, ready: true };

    /// <summary>The copy that this one was made from.</summary>
    public VFXffectSimplifier? template => source != null && source.reference is VFXffectSimplifier owner && owner != null && owner != this ? owner : null;
    public List<ParticleSystemData>? purePSList => particleSystems ?? backup_particleSystems;
    public bool empty => purePSList is not { Count: > 0 };

    public static void ExportAPIs() =>
        (VFXffectSimplifierAPI.API_get_cfgSettings, VFXffectSimplifierAPI.API_get_cfgEnabled) = (static () => cfgSettings, static () => cfgEnabled);

    public void AsDataOwner() => dataOwner = true;

    /// <summary>Moves the description to where no copy gets it. False for a component that is off, as in all copies of a template that did this.</summary>
    public bool Expire()
    {
        if (particleSystems == null || source != null || !enabled) return false;
        (backup_particleSystems, particleSystems) = (particleSystems, null);
        if (status != Status.Obsoleted)
        {
            source = DataAsset.Create<ExternalEngineObject>();
            source.reference = this;
        }
        enabled = false;
        return true;
    }

    /// <summary>Puts pooled systems into the effect before it plays. After a failure it plays without particles, and the next play tries again.</summary>
    public void Build()
    {
        if (status != Status.Simplified || source == null || source.reference is not VFXffectSimplifier { purePSList: { } systems } owner || owner == null)
            return;
        if (!TryGetComponent(out VFXffect? effect)) return;
        try
        {
            PlaceSystems(systems, effect);
            LinkSubEmitters(systems, effect.m_particleSystems);
            foreach (Animator animator in systems.Count > 0 ? effect.m_animators ?? [] : [])
            {
                if (animator != null) animator.Rebind();
            }
            effect.ForgetDensity();
            status = Status.Reconstructed;
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            ULogFile.Shared.instance.LogError(
                "VFXffectSimplifier.Build error! assetPath: '{0}'", TryGetComponent(out VFXffectData? data) ? data.m_assetPath : name);
            GiveBack(effect);
        }
        s_taken.Clear();
    }

    /// <summary>Takes out all systems that the pool can have.</summary>
    public void RemoveAllPurePS(PoolingType poolingType)
    {
        if (status is Status.Normal or Status.Reconstructed) Utils.PCall(static (simplifier, type) => simplifier.Remove(type), this, poolingType);
        status = Status.Simplified;
    }

    static bool IsPooled(ParticleSystemData record) => record.version >= 0 && record.subEmittersModule == null;

    void PlaceSystems(List<ParticleSystemData> systems, VFXffect effect)
    {
        var places = new Places(effect.transform);
        for (int i = systems.Count - 1; i >= 0; i--)
        {
            ParticleSystemData record = systems[i];
            if (!IsPooled(record) || places.Find(record.parentHierarchyPath) is not { } parent) continue;
            ParticleSystem system = AllocPS(parent);
            s_taken.Add(system);
            if (record.psArrayIndex >= 0) effect.ReplaceParticleSystem(record.psArrayIndex, system);
            if (record.psKeyframeIndex >= 0 && effect.m_particleSystemTimeline is { } timeline)
                timeline[record.psKeyframeIndex].renderer = system.GetComponent<ParticleSystemRenderer>();
            record.ApplyTo(system, false, effect.m_particleSystems, null);
            system.gameObject.SetActive(record.active);
        }
    }

    static void LinkSubEmitters(List<ParticleSystemData> systems, ParticleSystem[]? all)
    {
        for (int i = systems.Count - 1; i >= 0; i--)
        {
            if (systems[i].version < 0) continue;
            if (systems[i].subEmittersModule == null) break;
            systems[i].ApplyTo(all![systems[i].psArrayIndex], true, all, null);
        }
    }

    /// <summary>
    /// Takes the systems out again after a failure, so that the next try does not add more. Those that were placed last hang below others, and go first.
    /// </summary>
    void GiveBack(VFXffect effect)
    {
        for (int i = s_taken.Count - 1; i >= 0; i--)
        {
            ParticleSystem? system = s_taken[i];
            if (effect.m_particleSystems is { } all && Array.IndexOf(all, system) is >= 0 and int index) all[index] = null!;
            FreePS(ref system, PoolingType.Recycled);
        }
    }

    void Remove(PoolingType poolingType)
    {
        if ((dataOwner ? this : template)?.purePSList is not { } systems) return;
        // While the template wakes, its effect knows no systems yet.
        ParticleSystem[]? all = TryGetComponent(out VFXffect? effect) && effect.m_particleSystems != null ? effect.m_particleSystems
            : TryGetComponent(out VFXffectData? data) ? data.m_particleSystems : null;
        var places = new Places(transform);
        foreach (ParticleSystemData record in systems)
        {
            if (!IsPooled(record))
            {
                // Until it is linked again it would set off systems of others.
                if (record.version >= 0 && (uint)record.psArrayIndex < (uint)(all?.Length ?? 0) && all![record.psArrayIndex] is { } emitter && emitter != null)
                    emitter.subEmitters.enabled = false;
                continue;
            }
            ParticleSystem? system = null;
            if (dataOwner) (system, record.source) = (record.source, null);
            if ((uint)record.psArrayIndex < (uint)(all?.Length ?? 0))
            {
                if (system == null) system = all![record.psArrayIndex];
                // The pool may give it to another effect.
                all![record.psArrayIndex] = null!;
            }
            if (system == null) system = places.Find(record.parentHierarchyPath)?.Find(record.name)?.GetComponent<ParticleSystem>();
            FreePS(ref system, poolingType);
        }
    }

    static ParticleSystem AllocPS(Transform parent)
    {
        if (VFXParticleSystemPool.sharedInstance is { } pool) return pool.Alloc(parent);
        ParticleSystem made = VFXParticleSystemPool.CreateTemplate();
        made.transform.SetParent(parent, false);
        return made;
    }

    static void FreePS(ref ParticleSystem? system, PoolingType poolingType)
    {
        if (system == null) return;
        if (poolingType != PoolingType.No && VFXParticleSystemPool.valid) VFXParticleSystemPool.sharedInstance!.Free(ref system);
        else DestroyImmediate(system.gameObject);
    }

    /// <summary>A template that was made by hand has no description yet.</summary>
    void OnAfterDeserialize()
    {
        if (status != Status.Normal || particleSystems != null || source != null || !TryGetComponent(out VFXffectData? data) || data.m_disableSimplifier)
            return;
        data.Prepare();
        particleSystems = EffectSnapshot.Take(data);
    }

    void OnDestroy()
    {
        if (source == null || source.reference != this) return;
        // Copies that are left no longer find the description, and keep what they have.
        DestroyImmediate(source);
        source = null;
    }

    /// <summary>Finds parents by their path; systems that follow one another mostly have the same.</summary>
    struct Places(Transform root)
    {
        string? _path;
        Transform? _found;

        internal Transform? Find(string path)
        {
            if (path.Length == 0) return root;
            if (path == _path) return _found;
            Transform? found = root.Find(path);
            if (found != null) (_path, _found) = (path, found);
            return found;
        }
    }
}
