using System;
using System.Runtime.InteropServices;
using Engine;
using Morvek.Base;

namespace ZUVovadar;

/// <summary>
/// Texts that float by again and again, such as the numbers of damage, in native memory: encoded once, and found by a number that the caller chooses.
/// One that is not used for a while goes, unless a floating text still has to read it. Main thread only, but for the reference counts.
/// </summary>
public static unsafe class TextBytesCache
{
    const int FramesBetweenSweeps = 600;

    static readonly DataCache<int, RawData> s_texts = Create();

    public struct Block
    {
        public FixedText32 text;
        /// <summary>Number of floating texts that have still to read the block.</summary>
        public int refcount;
    }

    /// <summary>A block that belongs to the caller, until the cache has accepted it.</summary>
    public struct RawData
    {
        public Block* block;

        public static RawData Malloc()
        {
            var made = new RawData { block = (Block*)NativeMemory.AllocZeroed((nuint)sizeof(Block)) };
            UnsafeMemoryStat.Increment(sizeof(Block));
            return made;
        }

        public void Free()
        {
            if (block == null) return;
            NativeMemory.Free(block);
            UnsafeMemoryStat.Decrement(sizeof(Block));
            block = null;
        }
    }

    /// <summary>A generation lasts 0.6 seconds, and there are 60.</summary>
    sealed class GcGenerationStrategy : IGcGenerationStrategy
    {
        const int DEFAULT_MAX_GENERATION_INDEX = 60, GenerationLife = 600;

        public int GetMaxGenerationCount() => DEFAULT_MAX_GENERATION_INDEX;
        public bool Collectable(int gen, int lived) => gen * GenerationLife < lived;
        public float CollectableWeight(int gen, int lived) => gen < 1 ? 0 : Math.Clamp(lived / (float)(gen * GenerationLife), 0, 1);
    }

    /// <summary>Looks a text up; the block is null when there is none.</summary>
    public static (int key, bool found) TryGet(int key, out RawData data, bool sweep) => (key, s_texts.TryGetValue(key, out data, sweep));

    /// <summary>False when the cache has a text of this key; the block then remains the caller's.</summary>
    public static bool Add(int key, ref RawData data) => s_texts.Add(key, data);

    public static int Sweep(DataCacheSweepLevel level) => s_texts.Sweep(level);

    /// <summary>Frees all blocks, also those that are still in use.</summary>
    public static void Clear() => s_texts.Clear();

    static DataCache<int, RawData> Create() => new(
        sweeper: new GcFramebasedSweepingStrategy(FramesBetweenSweeps), gen: new GcGenerationStrategy(), valueReleaser: static data => data.Free(),
        collectableFunc: static data =>
            data.block->refcount < 1 ? DataCacheCollectableFlag.Yes : DataCacheCollectableFlag.No | DataCacheCollectableFlag.Touching,
        allocator: DataCache<int, RawData>.Allocator.Pooled);
}
