using System;
using Engine;
using Morvek.Core;

namespace PlumeGame;

partial class Setup
{
    const int FewInstances = 4, FewestFrames = 15;
    const float PeakSeconds = 5, PeakShare = 0.75f;

    /// <summary>
    /// Whether a template's pool keeps more instances ready for somebody. The longer its peak is over, the more of it counts: then the instances of that
    /// time will soon be wanted again.
    /// </summary>
    public static bool? SubscribeArgs_CheckSubscribePermissionHook(SubscribeArgs args, PrefabPool pool, int? countOverwrite)
    {
        int count = countOverwrite is >= 1 and int given ? given : args.count;
        int ready = pool.subscriptionCount + pool.freeCount;
        return count < 2 || ready < FewInstances || LimitOf(count, pool.spawnedCountPeak, Time.frameCount, GamePlayerLoop.longTermFPS) > ready;
    }

    internal static float LimitOf(int count, (int Count, int Frame) peak, int frame, float framesPerSecond)
    {
        float frames = framesPerSecond * PeakSeconds, share = 0;
        int window = Math.Max(float.IsFinite(frames) ? (int)frames : int.MinValue, FewestFrames);
        if (peak.Frame >= 1 && (frame - peak.Frame) / window is >= 0 and int elapsed) share = Math.Min(elapsed, 1) * PeakShare;
        return share * (peak.Count - count) + count + FewInstances;
    }
}
