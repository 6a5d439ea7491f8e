/*
 * Keeps a despawned flag for each marked instance of one template and culls those left unused. The
 * cache's callback decides per entry and hands spare instances to the pool's Cull. The strategy,
 * passed to the cache as its sweeper, holds sweeps back by the pool's free count and water levels.
 * Reset clears the entries and rearms the strategy together, so no countdown outlives them.
 */
using Engine;
using Morvek.Base;

namespace Morvek.Core;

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
            // A destroyed instance only has its entry dropped; one in use or locked is kept.
            if (item.key == null) return DataCacheCollectableFlag.Yes;
            if (!item.value || pool.IsLocked(item.key)) return DataCacheCollectableFlag.No;
            pool.Cull(item.key);
            return DataCacheCollectableFlag.Yes;
        }, allocator: DataCache<Transform, bool>.Allocator.Pooled);
    }

    public void SetInterval(int intervalMS) => _sweeper.SetInterval(intervalMS < 1 ? WaterLevelStrategy.DefaultInterval : intervalMS);
    public void Mark(Transform instance, bool isDespawned) => _isDespawned.Set(instance, isDespawned);
    public void Remove(Transform instance) => _isDespawned.Remove(instance);
    public void ResetGeneration() => _isDespawned.ResetGeneration();
    public int Sweep(bool force) => _isDespawned.Sweep(force ? DataCacheSweepLevel.ForceCollect : DataCacheSweepLevel.Default);

    public void Reset()
    {
        _isDespawned.Clear();
        _sweeper.Rearm();
    }
}

/// <summary>Skips sweeps as long as a template has no more spare instances than it may keep.</summary>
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

    /// <summary>
    /// Passing the high level arms a countdown, one step per call; sweeping then goes on down to
    /// the average level. With high 10, average 5 and delay 3, 12 free gives false three times,
    /// then true until free falls to 5, which disarms it.
    /// </summary>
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
