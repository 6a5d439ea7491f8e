using System;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

partial class PrefabPool
{
    public struct Settings
    {
        public static readonly Settings Default = new() { waterLevelControllingDelaySweepCycles = 2 };

        /// <summary>Nobody can change the pool's settings afterwards; they also serve every later pool of the name.</summary>
        public bool globalReadonly;
        public int preloadAmount, preloadFrames;
        public float preloadDelay;
        public int sweepIntervalMS;
        /// <summary>Spare instances are destroyed once there are more than the high level, until the average is left. 0: whenever they are old.</summary>
        public int waterLevelHigh, waterLevelAvg;
        public int waterLevelControllingDelaySweepCycles;
        public Action<PrefabPool>? onInitCallback;

        /// <summary>Values that make no sense are brought into range.</summary>
        public readonly void Apply(PrefabPool pool)
        {
            if (pool.isSettingsReadonly) return;
            pool.isSettingsReadonly = globalReadonly;
            pool._culler.SetInterval(sweepIntervalMS);
            pool.waterLevelHigh = Math.Max(0, Math.Max(waterLevelAvg, waterLevelHigh));
            pool.waterLevelAvg = Math.Max(0, Math.Min(waterLevelAvg, waterLevelHigh));
            pool.waterLevelControllingDelaySweepCycles = Math.Max(0, waterLevelControllingDelaySweepCycles);
            (pool.preloadDelay, pool.preloadFrames) = (Math.Max(0, preloadDelay), Math.Max(0, preloadFrames));
            pool.preloadAmount = Math.Max(0, Math.Min(preloadAmount, pool.waterLevelHigh));
        }
    }

    /// <summary>Destroys spare instances: those that are old, or with <paramref name="force"/> all. Gives how many.</summary>
    public int Sweep(bool force)
    {
        ForgetDestroyed();
        if (force) _subscriptions.Release(true);
        return _culler.Sweep(force);
    }

    public void ResetCacheGeneration()
    {
        if (strongRefCount == 0) _culler.ResetGeneration();
    }

    void Cull(Transform instance)
    {
        _instanceLockers.Remove(instance);
        if (_despawnedSet.Remove(instance)) _despawned.Remove(instance);
        DestroyInstance(instance);
    }

    /// <summary>An instance that waits without having been used can grow old too.</summary>
    internal void MarkFree(Transform instance) => _culler.Mark(instance, isDespawned: true);

    bool IsLocked(Transform instance) => _instanceLockers.Count > 0 && _instanceLockers.ContainsKey(instance);

    /// <summary>Remembers how long each instance has not been used.</summary>
    sealed class InstanceCuller
    {
        readonly DataCache<Transform, bool> _isDespawned;
        readonly WaterLevelStrategy _sweeper;

        public InstanceCuller(PrefabPool pool)
        {
            _sweeper = new WaterLevelStrategy(pool);
            _isDespawned = new DataCache<Transform, bool>(sweeper: _sweeper, gen: PoolGenerations.sharedInstance, collectableAltFunc: item =>
            {
                if (item.key == null) return DataCacheCollectableFlag.Yes;
                if (!item.value || pool.IsLocked(item.key)) return DataCacheCollectableFlag.No;
                pool.Cull(item.key);
                return DataCacheCollectableFlag.Yes;
            }, allocator: DataCache<Transform, bool>.Allocator.Pooled);
        }

        public void SetInterval(int intervalMS) => _sweeper.SetInterval(intervalMS < 1 ? WaterLevelStrategy.DefaultInterval : intervalMS);
        public void Mark(Transform instance, bool isDespawned) => _isDespawned.Set(instance, isDespawned);
        public void Forget(Transform instance) => _isDespawned.Remove(instance);
        public void ResetGeneration() => _isDespawned.ResetGeneration();
        public int Sweep(bool force) => _isDespawned.Sweep(force ? DataCacheSweepLevel.ForceCollect : DataCacheSweepLevel.Default);

        public void Reset()
        {
            _isDespawned.Clear();
            _sweeper.Rearm();
        }
    }

    /// <summary>Holds the sweeps back as long as a template has no more spare instances than it may keep.</summary>
    sealed class WaterLevelStrategy(PrefabPool pool) : GcSweepingStrategy(DefaultInterval)
    {
        public const int DefaultInterval = 240;
        const int NotArmed = -1;

        int _delayCycles = NotArmed;

        public void Rearm()
        {
            _delayCycles = NotArmed;
            SetInterval(DefaultInterval);
            MarkSweepStep();
        }

        public override bool Sweepable()
        {
            int free = pool.freeCount;
            if (free == 0) _delayCycles = NotArmed;
            return free > 0 && (pool.waterLevelHigh == 0 || IsAboveLevel(free)) && base.Sweepable();
        }

        bool IsAboveLevel(int free)
        {
            if (free > pool.waterLevelHigh && _delayCycles == NotArmed) _delayCycles = pool.waterLevelControllingDelaySweepCycles;
            if (_delayCycles == NotArmed) return false;
            if (_delayCycles > 0)
            {
                _delayCycles--;
                return false;
            }
            if (free <= pool.waterLevelAvg) _delayCycles = NotArmed;
            return free > pool.waterLevelAvg;
        }
    }
}

/// <summary>Templates and instances are old after 1.8 to 7.2 seconds without use, by how often they were used before.</summary>
public sealed class PoolGenerations : IGcGenerationStrategy
{
    public static readonly PoolGenerations sharedInstance = new();

    const int LifeTimeMS = 1800;

    public int GetMaxGenerationCount() => 4;
    public bool Collectable(int gen, int lived) => gen * LifeTimeMS < lived;
    public float CollectableWeight(int gen, int lived) => gen < 1 ? 0 : Math.Clamp(1f / (gen * LifeTimeMS) * lived, 0, 1);
}
