/*
 * Exercises DataCache: how age and use decide what a sweep removes, how levels and pins change
 * that, and what happens when the owner's callbacks change the cache in the middle of a sweep.
 * Time moves only through the host's Step, so ages are exact. Removed values are logged by the
 * releaser in _released, whose order and length the tests compare. Reads pass sweep: false where a
 * sweep by Get itself would disturb the counts.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using static Morvek.Base.DataCacheSweepLevel;

public class DataCacheTests
{
    readonly HeadlessHost _host = TestHost.Get();
    readonly List<string> _released = [];

    DataCache<int, string> Cache(Func<string, DataCacheCollectableFlag>? collectable = null) =>
        new(valueReleaser: _released.Add, collectableFunc: collectable);

    void Pass(double seconds) => _host.Step(seconds);

    [Fact]
    public void Entries_that_are_used_live_longer()
    {
        // Both entries start at 0 s. The sweep at 61 s takes "idle", while the read just before
        // has put "used" in generation 2. That one survives the sweep at 111 s and goes at 121 s.
        DataCache<int, string> cache = Cache();
        cache.Add(1, "used");
        cache.Add(2, "idle");
        Pass(61);
        Assert.Equal("used", cache.Get(1, sweep: false));
        Assert.True(cache.TryGetValueInfo(1, out DataCache<int, string>.DataCacheItem info));
        Assert.Equal((2, 61000), (info.generation, info.livedTime));

        Assert.Equal(1, cache.Sweep());
        Pass(50);
        Assert.Equal(0, cache.Sweep());
        Pass(10);
        Assert.Equal(1, cache.Sweep());
        Assert.Equal(["idle", "used"], _released);
    }

    [Fact]
    public void Sweep_is_due_once_per_interval_and_spares_what_was_just_used()
    {
        DataCache<int, string> cache = Cache();
        cache.Add(1, "a");
        Pass(200);
        cache.Get(1, sweep: false);
        // The entry is 200 s old, and only the read just before keeps it.
        Assert.Equal(0, cache.Sweep());
        Assert.Equal(0, cache.Sweep());
        // Exactly 8 seconds after the last sweep is still too early; one more millisecond makes
        // the next one due. By then the earlier read no longer protects the entry.
        Pass(8);
        Assert.False(cache.IsSweepable());
        Pass(0.001);
        Assert.Equal(1, cache.Sweep());
    }

    /// <summary>
    /// The entry is brand new, so ForceSweep finds nothing old enough. ForceCollect ignores age but
    /// respects a pin, and All ignores both.
    /// </summary>
    [Theory]
    [InlineData(ForceSweep, false, 0)]
    [InlineData(ForceCollect, false, 1)]
    [InlineData(ForceCollect, true, 0)]
    [InlineData(All, true, 1)]
    public void Level_decides_how_hard_a_sweep_collects(DataCacheSweepLevel level, bool pinned, int removed)
    {
        DataCache<int, string> cache = Cache();
        cache.Add(1, "a");
        // To let go of what nobody has pinned takes nothing from the next pin.
        cache.DecreaseImmortalCount(1);
        if (pinned) cache.IncreaseImmortalCount(1);
        Assert.Equal(removed, cache.Sweep(level));
    }

    [Fact]
    public void Owner_can_keep_entries_and_end_a_step()
    {
        var asked = new List<string>();
        DataCache<int, string> cache = Cache(value =>
        {
            asked.Add(value);
            // BreakCollect ends the sweep after the value just asked about, with or without Yes,
            // so each sweep asks one question.
            return value == "drop" ? DataCacheCollectableFlag.Yes | DataCacheCollectableFlag.BreakCollect : DataCacheCollectableFlag.BreakCollect;
        });
        // Count is read before each Add, which gives the keys 0 to 3.
        foreach (string value in new[] { "a", "b", "drop", "c" }) cache.Add(cache.Count, value);

        int[] removed = [cache.Sweep(ForceCollect), cache.Sweep(ForceCollect), cache.Sweep(ForceCollect), cache.Sweep(ForceCollect)];
        Assert.Equal([0, 0, 1, 0], removed);
        // Sweeps resume where the last one stopped. After "drop" is removed, the fourth starts
        // over at "a".
        Assert.Equal(["a", "b", "drop", "a"], asked);
    }

    [Fact]
    public void Released_value_is_never_found_whatever_the_owners_functions_do()
    {
        DataCache<int, string> cache = null!;
        var found = new List<string?>();
        var spares = new Stack<DataCache<int, string>.Item>();
        cache = new DataCache<int, string>(
            valueReleaser: value =>
            {
                _released.Add(value);
                // The entry must already be out of the cache when its releaser runs, so this finds
                // null. The nested sweep then releases "b" from inside the release of "a".
                found.Add(cache.Get(0, sweep: false));
                cache.Sweep(All);
                throw new InvalidOperationException();
            },
            collectableFunc: value => value == "bad" ? throw new FormatException() : DataCacheCollectableFlag.Yes,
            allocator: new DataCache<int, string>.Allocator { ctor = () => spares.TryPop(out var spare) ? spare : new(), dtor = spares.Push });
        cache.Add(0, "a");
        cache.Add(1, "b");
        // The outer sweep counts only "a"; "b" belongs to the nested call's own result. The
        // exceptions thrown by the releaser do not come out of Sweep.
        Assert.Equal(1, cache.Sweep(All));
        Assert.Equal(["a", "b"], _released);
        Assert.Equal([null, null], found);

        cache.Add(1, "bad");
        // An exception from the collectable function does come out, and the entry it was judging
        // stays.
        Assert.Throws<FormatException>(() => cache.Sweep(All));
        Assert.Equal("bad", cache.Get(1, sweep: false));
        cache.Clear();
        Assert.Equal(0, cache.Count);
    }

    [Fact]
    public void Entry_that_its_owner_removes_while_it_is_judged_serves_the_next_key()
    {
        DataCache<int, string> cache = null!;
        cache = new DataCache<int, string>(
            collectableFunc: value => cache.Remove(1) ? DataCacheCollectableFlag.Touching : DataCacheCollectableFlag.No,
            allocator: DataCache<int, string>.Allocator.Pooled);
        cache.Add(1, "a");
        cache.IncreaseImmortalCount(1);
        cache.TryGetValueInfo(1, out DataCache<int, string>.DataCacheItem first);
        // The owner's own Remove empties the cache, so the sweep has nothing of its own to count
        // and returns 0.
        Assert.Equal((0, 0), (cache.Sweep(All), cache.Count));

        cache.Add(2, "b");
        cache.TryGetValueInfo(2, out DataCache<int, string>.DataCacheItem second);
        Assert.Same(first.target, second.target);
        // The pooled item had a pin and was reported as Touching after its removal. Neither may
        // leak into key 2: no pins, and generation 1 as for any new entry.
        Assert.Equal(("b", 0, 1), (second.value, second.immortalCount, second.generation));
    }

    [Fact]
    public void Value_that_took_the_place_of_the_one_judged_stays()
    {
        DataCache<int, string> cache = null!;
        // The Yes was given for "old", which is gone by the time it is returned. Applying it to
        // whatever now sits under key 1 would release "new".
        cache = Cache(old => cache.Remove(1) && cache.Add(1, "new") ? DataCacheCollectableFlag.Yes : DataCacheCollectableFlag.No);
        cache.Add(1, "old");
        cache.Sweep(All);
        Assert.Equal("new", cache.Get(1, sweep: false));
        Assert.Equal(["old"], _released);
    }

    [Fact]
    public void Entry_can_move_under_another_key()
    {
        DataCache<int, string> cache = Cache();
        Assert.True(cache.Add(1, "a"));
        Assert.False(cache.Add(1, "b"));
        cache.TryGetValueInfo(1, out DataCache<int, string>.DataCacheItem info);
        // Without release the item stays usable, so it can be added again under key 2 with its
        // value intact.
        Assert.True(cache.Remove(1, doRelease: false));
        Assert.True(cache.Add(2, info.target));
        Assert.True(cache.Set(2, "c", 40));

        Assert.Equal((null, "c"), (cache.Get(1), cache.Get(2)));
        // The predicate sees key 2, so adding the item has also rewritten the key it carries.
        Assert.Equal(1, cache.RemoveAll(entry => entry.key == 2));
        // "a" is missing here because neither the detaching Remove nor the Set that replaced it
        // releases the value.
        Assert.Equal(["c"], _released);
    }
}
