using System;

namespace Morvek.Core;

partial class PrefabPool
{
    /// <summary>How a template's pool behaves, told before it exists or later.</summary>
    public struct Settings
    {
        public static readonly Settings Default = new() { waterLevelControllingDelaySweepCycles = 2 };

        /// <summary>The pool's settings can't be changed afterwards, and are used for every later pool of that name too.</summary>
        public bool globalReadonly;
        /// <summary>How many instances are made ahead: never more than the high level below, and none without one.</summary>
        public int preloadAmount;
        /// <summary>Frames over which these are spread.</summary>
        public int preloadFrames;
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
}
