/*
 * Gathers what an effect's template consists of, so that playing it needs no search. After
 * loading, Prepare calls CacheComponents if the version is still 0. That finds the parts, sorts
 * systems and trails by level, and only then builds the level groups and measures the duration, as
 * both read the lists made before. Last, it removes clocks from the root. VFXffectSimplifier also
 * calls Prepare, before it describes the systems.
 */
using System;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Gfx;
using PlumeGame.Authoring;

namespace PlumeGame.Authoring
{
    /// <summary>What was done for an effect's speed when it was made.</summary>
    [Flags]
    public enum VFXOptimizeFlags { LOD = 1, Overdraw = 2, Batches = 4, SetpassCalls = 8, Layer = 16 }
}

namespace Morvek.Core
{
    [Flags]
    public enum VFXUsageFlags { UI = 1, World = 2, NoClock = 4 }

    /// <summary>
    /// On the root of each effect's template: its parts, sorted by the level that shows them, and how long it lasts. A template without these data gets
    /// them when it is loaded. When a copy of it wakes, the game adds the effect itself.
    /// </summary>
    [ExcludeComponents(typeof(VFXffect), typeof(ModelInfoData), typeof(ModelInfoCache))]
    public sealed class VFXffectData : BehaviourBinder
    {
        /// <summary>The version that complete data have.</summary>
        public const byte Version = 3;

        public enum VFXBudgetType { Undefined = 0, B1 = 1, B2 = 2, B3 = 3, B4 = 4, C1 = 5, C2 = 6, UI = 100 }

        /// <summary>
        /// Hides the inherited member of the same name; GetInitHook hands out this one.
        /// </summary>
        public static new Func<BaseBehaviourBinder, Component?>? InitHook;

        [EnumFlags] public VFXUsageFlags m_usageFlags;
        /// <summary>
        /// When set, VFXffectSimplifier takes no description of a template that has none yet.
        /// </summary>
        public bool m_disableSimplifier;
        public VFXBudgetType m_budgetType;
        public float m_estimatedBudgetValue;
        public VFXOptimizeFlags m_optimizeFlags;
        public Animator[]? m_animators;
        public Engine.Animation[]? m_animations;
        /// <summary>
        /// The simplifier finds systems by their index in this array, so the order must not change
        /// once a description exists. Entries become null when it takes systems out.
        /// </summary>
        public ParticleSystem[]? m_particleSystems;
        public ParticleSystemForceField[]? m_particleSystemForceFields;
        public TrailRenderer[]? m_trailRenderers;
        /// <summary>
        /// Runs parallel to m_particleSystems: an index found here is used there.
        /// </summary>
        public VFXInfo_PS[]? m_particleSystemsInfo;
        public VFXInfo_TR[]? m_trailRenderersInfo;
        /// <summary>
        /// Not filled by CacheComponents. While it is null, the effect counts as having no
        /// finishing state.
        /// </summary>
        public VFXAnimatorStateInfo[]? m_animatorStatesInfo;
        public VFXLOD_Groups m_lodGroups;
        public VFXInfo_ActiveKeyFrame[]? m_particleSystemTimeline;
        public Transform? m_transform;
        public float m_duration;
        public bool m_isLoop = true, m_isPlaceholder;
        public AxisMask m_rotateMask;
        public byte m_complexRenderPassCount, m_version;

        public VFXUsageFlags usageFlags { get => m_usageFlags; set => m_usageFlags = value; }
        public bool disableSimplifier { get => m_disableSimplifier; set => m_disableSimplifier = value; }
        public VFXOptimizeFlags optimizeFlags => m_optimizeFlags;
        public byte version => m_version;
        public float GetEstimatedBudgetValue() => m_estimatedBudgetValue;
        public void SetEstimatedBudgetValue(float value) => m_estimatedBudgetValue = value;

        public bool doesHaveFinishingState => HasState(VFXffect.AnimatorStateName_finishing) && HasState(VFXffect.AnimatorStateName_finished);

        public override Func<BaseBehaviourBinder, Component?>? GetInitHook() => InitHook;
        public override bool IsPrefabRootScript() => true;

        void OnAfterDeserialize() => Prepare();

        internal void Prepare()
        {
            // Only 0 starts the search; data with any other version are kept as stored.
            if (m_version == 0) CacheComponents();
        }

        /// <summary>Finds the parts and what is known of them.</summary>
        public void CacheComponents()
        {
            // Set first, so that a further Prepare does nothing.
            m_version = Version;
            // The name is tested only while m_transform is unset; a later call keeps the earlier
            // answer.
            if (m_transform == null) (m_transform, m_isPlaceholder) = (transform, gameObject.name.AsSpan().Trim().StartsWith(VFXBase.PlaceHolderPrefix));
            // Find gives null for no match, so an earlier list survives. Systems and trails below
            // are replaced even then.
            m_animations = Find<Engine.Animation>(static animation => animation.clipCount > 0) ?? m_animations;
            m_animators = Find<Animator>(static animator => animator.controller != null) ?? m_animators;
            m_particleSystemForceFields = Find<ParticleSystemForceField>() ?? m_particleSystemForceFields;
            (m_particleSystems, m_particleSystemsInfo) = EffectLevels.Sort(Find<ParticleSystem>(IsSeen), m_transform);
            (m_trailRenderers, m_trailRenderersInfo) = EffectLevels.Sort(Find<TrailRenderer>(), m_transform);
            SetupLODGroups();
            (m_duration, m_isLoop) = GetDuration();
            // The effect follows the clock of whoever plays it.
            foreach (Component clock in GetComponents<Component>())
            {
                if (clock is LocalClock or Timeline or TimelineChild) DestroyImmediate(clock);
            }
        }

        /// <summary>The parts that each level adds; none for an effect that is the same on all.</summary>
        public void SetupLODGroups()
        {
            m_lodGroups = default;
            // The lists are sorted, so the last entry has the highest level; a null or empty list
            // counts as 1. Systems on 1, 1, 3 and trails on 1, 2 give 3.
            int highest = Math.Max(m_particleSystemsInfo is [.., var system] ? system.lod : 1, m_trailRenderersInfo is [.., var trail] ? trail.lod : 1);
            if (highest < 2) return;
            m_lodGroups = new VFXLOD_Groups { valid = true, _1 = MakeGroup(1), _2 = MakeGroup(2), _3 = MakeGroup(3) };
            m_lodGroups._1.complexRenderPassCount = m_complexRenderPassCount;
        }

        public (float duration, bool isLoop) GetDuration()
        {
            (float duration, bool isLoop) = EffectDuration.Measure(m_particleSystems);
            foreach (Engine.Animation animation in m_animations ?? [])
            {
                // A component may have clips but no default one; only the default clip counts.
                if (animation.clip is not { } clip) continue;
                duration = Math.Max(duration, clip.length);
                // One looping part makes the whole effect loop. Systems of 1.5 seconds that end
                // and a looping clip of 2 give (2, true).
                isLoop |= clip.wrapMode is not (WrapMode.Once or WrapMode.Default);
            }
            return (duration, isLoop);
        }

        public void SetTimerType(bool useUnscaledTime)
        {
            foreach (ParticleSystem system in m_particleSystems ?? []) system.main.useUnscaledTime = useUnscaledTime;
        }

        VFXLOD_Groups.Group MakeGroup(int level)
        {
            int systems = m_particleSystemsInfo?.Count(info => info.lod == level) ?? 0, trails = m_trailRenderersInfo?.Count(info => info.lod == level) ?? 0;
            if (systems + trails == 0) return default;
            // Looks for a direct child of the root, such as level_2. Without it the group has no
            // object but keeps its counts.
            Transform? owner = m_transform!.Find($"level_{level}");
            // With systems on 1, 1, 2, 2, 2 and one trail on 2, level 2 gets offset 2,
            // particleCount 3 and childCount 4. The offset works only because the levels are
            // sorted. Counts are bytes, so at most 255 fit.
            return new VFXLOD_Groups.Group
            {
                group = owner != null ? owner.gameObject : null, lod = (VFXLOD)level, childCount = (byte)(systems + trails),
                particleOffset = (byte)(systems > 0 ? Array.FindIndex(m_particleSystemsInfo!, info => info.lod == level) : 0), particleCount = (byte)systems,
            };
        }

        bool HasState(string name) => Array.Exists(m_animatorStatesInfo ?? [], info => info.layer == 0 && info.animator != null && info.name == name);

        T[]? Find<T>(Predicate<T>? isPart = null) where T : Component
        {
            // Includes the root itself and inactive children.
            T[] found = m_transform!.GetComponentsInChildren<T>(true);
            if (isPart != null) found = Array.FindAll(found, isPart);
            return found.Length > 0 ? found : null;
        }

        /// <summary>Whether the system draws anything. One that does not is left out of the effect, as it would cost as much as others.</summary>
        static bool IsSeen(ParticleSystem system)
        {
            if (!system.TryGetComponent(out ParticleSystemRenderer? renderer)) return false;
            // Both are needed to be seen. Otherwise the test also changes the template: the
            // renderer goes off and drops its material, so it no longer refers to that asset.
            if (renderer.enabled && renderer.sharedMaterial != null) return true;
            (renderer.enabled, renderer.sharedMaterial) = (false, null);
            return false;
        }
    }
}
