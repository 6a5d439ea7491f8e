using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Base;

/// <summary>All pools that drop unused spares over time; one of them is visited per frame. Main thread only.</summary>
public static class SimplePoolSweeper
{
    public struct PoolInfo
    {
        public string name;
        public Action? clear;
        /// <summary>Takes the frame number.</summary>
        public Action<int>? sweep;
        public Action<int>? tick;
        /// <summary>Bytes held by the pool's spares.</summary>
        public Func<int>? totalSize;
    }

    static readonly List<PoolInfo> s_pools = [];

    static SimplePoolSweeper()
    {
        // These pools register themselves when they are made.
        _ = BlockPool<int>.sharedInstance;
        _ = BlockPool<Vector2>.sharedInstance;
        _ = BlockPool<Vector3>.sharedInstance;
        _ = BlockPool<Vector4>.sharedInstance;
        _ = BlockPool<Color32>.sharedInstance;
    }

    public static void Register(
        string name, Action? clearAction, Action<int>? sweepAction, Action<int>? tickAction, Func<int>? getTotalSizeAction) =>
        s_pools.Add(new PoolInfo
        {
            name = name, clear = clearAction, sweep = sweepAction, tick = tickAction, totalSize = getTotalSizeAction,
        });

    /// <summary>Visits the pool whose turn it is in this frame; a negative number ticks all of them.</summary>
    public static void Sweep(int frameCount)
    {
        int count = s_pools.Count;
        if (count < 1) return;
        if (frameCount >= 0)
        {
            s_pools[frameCount % count].sweep?.Invoke(frameCount);
            return;
        }
        for (int i = 0; i < count; i++) s_pools[i].tick?.Invoke(frameCount);
    }
}
