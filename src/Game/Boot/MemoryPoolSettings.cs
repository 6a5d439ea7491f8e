using System;
using Morvek.Base;

namespace Game;

/// <summary>Sets when the byte pool frees its spare blocks: pools of small blocks are trimmed, those of large ones are emptied.</summary>
public static class MemoryPoolSettings
{
    const int LargestExponent = 15, LargestTrimmed = 256, TrimIntervalMS = 120_000, ClearIntervalMS = 60_000;

    public static void Setup()
    {
        for (int i = 0; i <= LargestExponent; i++)
        {
            int size = 1 << i;
            if (BlockPool<byte>.sharedInstance.TryGet(size) is not { } allocator) continue;
            allocator.sweeper = size <= LargestTrimmed ? Every(TrimIntervalMS, allocator.TrimExcess) : Every(ClearIntervalMS, allocator.Clear);
        }
    }

    static BlockAllocator<byte>.SweepAction Every(int interval, Action work)
    {
        long last = 0;
        return _ =>
        {
            long now = Utils.GetSystemTicksMS64();
            if (now - last <= interval) return;
            last = now;
            work();
        };
    }
}
