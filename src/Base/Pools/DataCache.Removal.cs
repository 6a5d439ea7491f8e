using System;

namespace Morvek.Base;

// Entries leave the table before their values are released: whatever the owner's functions do, or fail to do, nobody finds a
// released value.
partial class DataCache<TKey, TValue>
{
    /// <summary>Without a release, the value and the entry object go on living for the caller.</summary>
    public bool Remove(TKey key, bool doRelease = true)
    {
        if (_tank == null || !_tank.TryGetValue(key, out Item? item)) return false;
        if (doRelease) return Release(_tank, key, item);
        _curSweepIt = null;
        return _tank.Remove(key);
    }

    /// <summary>Removes the entries that match, or all. Returns how many.</summary>
    public int RemoveAll(Predicate<DataCacheItem>? match = null, bool doRelease = true) =>
        RemoveAll(match, match == null ? null : static (match, info) => match!(info), doRelease);

    public int RemoveAll<TCtx>(TCtx ctx, Func<TCtx, DataCacheItem, bool>? match, bool doRelease = true)
    {
        int removed = 0;
        if (_tank == null) return removed;
        Fx.Dictionary<TKey, Item> entries = _tank;
        for (Fx.Dictionary<TKey, Item>.Iterator i = entries.Begin(); i; i.Next())
        {
            if (Matches(ctx, match, i.Value) && Release(entries, i.Key, i.Value, doRelease)) removed++;
        }
        return removed;
    }

    static bool Matches<TCtx>(TCtx ctx, Func<TCtx, DataCacheItem, bool>? match, Item item)
    {
        try
        {
            return match == null || match(ctx, item.ExtractInfo());
        }
        catch (Exception)
        {
            return false;
        }
    }

    public void Clear()
    {
        if (_tank == null) return;
        Fx.Dictionary<TKey, Item> entries = _tank;
        _tank = null;
        _curSweepIt = null;
        if (_releaseValueFunc != null)
        {
            for (Fx.Dictionary<TKey, Item>.Iterator i = entries.Begin(); i; i.Next()) Release(entries, i.Key, i.Value);
        }
        // Ends a sweep that this call came from.
        entries.Clear();
    }

    bool Release(Fx.Dictionary<TKey, Item> entries, TKey key, Item item, bool withValue = true)
    {
        _curSweepIt = null;
        // The owner, who was asked about this entry, may have put another in its place meanwhile.
        if (!entries.TryGetValue(key, out Item? held) || held != item) return false;
        entries.Remove(key);
        try
        {
            if (withValue) _releaseValueFunc?.Invoke(item.value);
            if (_allocator.dtor == null) return true;
            item.Reset();
            _allocator.dtor(item);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            ULogFile.Shared.instance.Log("DataCache.ReleaseValue error: '{0}'", key);
        }
        return true;
    }
}
