using System;

namespace Morvek.Base;

partial class DataCache<TKey, TValue>
{
    /// <summary>
    /// The entry for one key. Its age is <see cref="livedTime"/> and the time since <see cref="lastTouchedTime"/>, in
    /// milliseconds.
    /// </summary>
    public class Item
    {
        internal TKey _key = default!;
        public TValue value = default!;
        public int lastTouchedTime;
        public int livedTime;
        public int generation;
        /// <summary>Above 0, the entry is pinned.</summary>
        public int immortalCount;
        internal bool _discarded;
        public bool skipNextGC;
        public DataCache<TKey, TValue>? owner;

        static Item() => SimplePool<Item>.CreateInstance = static () => new Item();

        public TKey key => _key;

        IGcGenerationStrategy Generations => owner!._gen;

        internal void Ctor(TKey key, TValue source, DataCache<TKey, TValue> _owner, int initGCGen, IGcGenerationStrategy? gen)
        {
            owner = _owner;
            _key = key;
            Assign(source, initGCGen < 2 || gen == null ? 1 : Math.Min(initGCGen, Generations.GetMaxGenerationCount()));
        }

        internal void Assign(TValue source, int gen = 1, int now = 0)
        {
            value = source;
            generation = gen;
            lastTouchedTime = now < 1 ? GcGenerationStrategy.Now() : now;
            livedTime = 0;
        }

        /// <summary>Records a use. One that comes after the entry outlived its generation lifts it to the next.</summary>
        internal void Touch()
        {
            int now = GcGenerationStrategy.Now();
            livedTime += now - lastTouchedTime;
            lastTouchedTime = now;
            skipNextGC = true;
            if (Generations.Collectable(generation, livedTime) && generation < Generations.GetMaxGenerationCount()) generation++;
        }

        /// <summary>Whether a sweep may collect the entry. A use saves it from one test only.</summary>
        internal bool Collectable(DataCacheSweepLevel level)
        {
            bool touched = skipNextGC;
            skipNextGC = false;
            if (level <= DataCacheSweepLevel.ForceCollect && immortalCount > 0 && !_discarded) return false;
            if (level == DataCacheSweepLevel.Default && touched) return false;
            return level >= DataCacheSweepLevel.ForceCollect
                || Generations.Collectable(generation, livedTime + (GcGenerationStrategy.Now() - lastTouchedTime));
        }

        internal void ResetGeneration() => Assign(value);

        /// <summary>From now on, pins do not protect the entry.</summary>
        public void Discard() => _discarded = true;

        public DataCacheItem ExtractInfo() => new()
        {
            key = _key, value = value, lastTouchedTime = lastTouchedTime, livedTime = livedTime, generation = generation,
            immortalCount = immortalCount, discarded = _discarded, owner = owner, obj = this,
        };

        /// <summary>Makes the entry blank again.</summary>
        public void Reset()
        {
            owner = null;
            _key = default!;
            value = default!;
            lastTouchedTime = livedTime = generation = immortalCount = 0;
            _discarded = skipNextGC = false;
        }
    }
}
