/*
 * Finds the entries of the cache that have lived long enough and drops them. A sweep starts at the
 * place an earlier one left, or at the first entry, asks Judge about each entry and hands the
 * condemned ones to Release, which takes them out of the table and frees their values. The owner's
 * functions that run on the way may change the cache, so the loop works on a local reference to
 * the table and checks again after they return.
 */
namespace Morvek.Base;

partial class DataCache<TKey, TValue>
{
    public bool EnableSweep(bool enable)
    {
        bool previous = _sweepEnabled;
        _sweepEnabled = enable;
        return previous;
    }

    public bool IsSweepEnabled() => _sweepEnabled;
    public bool IsSweepable() => _sweepEnabled && _sweeper.Sweepable();

    public bool MarkSweepStep()
    {
        _sweeper.MarkSweepStep();
        return true;
    }

    /// <summary>Drops entries; at the default level only when that is due. Returns how many.</summary>
    public int Sweep(DataCacheSweepLevel level = DataCacheSweepLevel.Default)
    {
        if (!_sweepEnabled || level == DataCacheSweepLevel.Default && !_sweeper.Sweepable()) return 0;
        _sweeper.MarkSweepStep();
        return _DoSweep(level);
    }

    int _DoSweep(DataCacheSweepLevel level)
    {
        if (_tank == null) return 0;
        Fx.Dictionary<TKey, Item> entries = _tank;
        Fx.Dictionary<TKey, Item>.Iterator it = _curSweepIt ?? entries.Begin(), end = entries.End();
        // Taken away before any of the owner's functions run, so that a sweep started from within
        // one does not go on from the same place.
        _curSweepIt = null;
        int removed = 0;
        while (it && it != end)
        {
            (TKey key, Item item) = (it.Key, it.Value);
            DataCacheCollectableFlag flags = Judge(item, level);
            if ((flags & DataCacheCollectableFlag.Yes) != 0)
            {
                if (Release(entries, key, item)) removed++;
            }
            // The owner's functions may have removed any entry, this one too.
            else if ((flags & DataCacheCollectableFlag.Touching) != 0 && item.owner == this) item.Touch();
            it.Next();
            if ((flags & DataCacheCollectableFlag.BreakCollect) == 0) continue;
            // A step that found nothing to drop goes on here next time, any other begins anew.
            if (removed == 0 && it && _tank == entries) _curSweepIt = it;
            break;
        }
        return removed;
    }

    /// <summary>
    /// The first function that is set decides; the other is asked only when the first is missing.
    /// With neither, or with None as the answer, an entry that Collectable lets through goes.
    /// </summary>
    DataCacheCollectableFlag Judge(Item item, DataCacheSweepLevel level)
    {
        if (!item.Collectable(level)) return DataCacheCollectableFlag.No;
        DataCacheCollectableFlag flags =
            _collectableFunc?.Invoke(item.value) ?? _collectableAltFunc?.Invoke(item.ExtractInfo()) ?? DataCacheCollectableFlag.Yes;
        return flags == DataCacheCollectableFlag.None ? DataCacheCollectableFlag.Yes : flags;
    }
}
