/*
 * Covers the pools of single objects: what a return does to the instance and to the caller's
 * reference, how spares are trimmed, and how the sweeper shares frames among the pools. SimplePool
 * keeps its callbacks and its shared instance in statics per element type, which is why most tests
 * have an empty class of their own. Callbacks have to be set before the pool first needs them.
 * Tick and Clear act on one pool, while SimplePoolSweeper.Sweep reaches the registered ones.
 */
using System;
using System.Collections.Generic;
using System.Text;
using Morvek.Base;

public class ObjectPoolTests
{
    sealed class Part : IDisposable
    {
        public int Disposed;
        public void Dispose() => Disposed++;
    }

    sealed class Spare;
    sealed class Refused;
    sealed class Failing;
    sealed class Needed;
    sealed class Leaking;

    [Fact]
    public void Returned_instance_is_handed_out_next()
    {
        Part? part = DisposableObjectPool<Part>.Allocate(), same = part;
        DisposableObjectPool<Part>.Free(ref part);
        Assert.Null(part);
        Assert.Equal(1, same.Disposed);
        // This also takes the part out again. Left in the pool, it could reach the other test that
        // uses this type, or come back here with a higher Disposed count.
        Assert.Same(same, DisposableObjectPool<Part>.Allocate());

        List<int>? list = SimpleListPool<int>.Allocate();
        list.Capacity = 64;
        list.Add(1);
        SimpleListPool<int>.Free(ref list);
        list = SimpleListPool<int>.Allocate();
        Assert.Equal((0, 64), (list.Count, list.Capacity));
    }

    [Fact]
    public void Value_gives_back_what_it_holds()
    {
        var part = DisposableObjectPool<Part>.Allocate();
        SValue value = default, other = default;
        value.Set(part);
        other.Set("text");
        DisposableObjectPool<Part>.Free(ref value);
        // A string is no Part and can't enter this pool, but the value is emptied all the same.
        DisposableObjectPool<Part>.Free(ref other);

        Assert.Equal((false, false), (value.HasValue, other.HasValue));
        Assert.Same(part, DisposableObjectPool<Part>.Allocate());
    }

    [Fact]
    public void Element_type_may_refuse_a_return_and_its_failures_are_logged()
    {
        TestHost.Get();
        SimplePool<Refused>.DtorCheckFunc = _ => false;
        SimplePool<Refused>.CreateInstance = () => new Refused();
        Refused? refused = SimplePool<Refused>.sharedInstance.Allocate();
        SimplePool<Refused>.sharedInstance.Free(ref refused);
        // A refused return leaves the reference with the caller, who still owns the object. A
        // failing cleanup, below, is logged and not thrown, and the reference is cleared.
        Assert.NotNull(refused);

        using var log = new LogNotes();
        SimplePool<Failing>.CreateInstance = () => new Failing();
        SimplePool<Failing>.DtorFunc = _ => throw new InvalidOperationException("dirty");
        Failing? failing = SimplePool<Failing>.sharedInstance.Allocate();
        SimplePool<Failing>.sharedInstance.Free(ref failing);
        Assert.Null(failing);
        Assert.Equal("dirty", Assert.Single(log.Entries).exception?.Message);
    }

    [Fact]
    public void Trim_leaves_what_was_needed_since_the_last_one()
    {
        SimplePool<Spare> pool = SimplePool<Spare>.sharedInstance;
        int released = 0;
        SimplePool<Spare>.CreateInstance = () => new Spare();
        SimplePool<Spare>.ReleaseFunc = _ => released++;
        pool.Preload(25);
        pool.Tick(1);
        Assert.Equal(0, released);
        pool.Tick(60);
        // A tenth of 25 is 2.5, rounded to 2, which leaves 23.
        Assert.Equal(2, released);

        Spare?[] taken = new Spare?[22];
        for (int i = 0; i < taken.Length; i++) taken[i] = pool.Allocate();
        for (int i = 0; i < taken.Length; i++) pool.Free(ref taken[i]);
        pool.Tick(60);
        // With 22 of the 23 out at once, only one spare was unused in this period, so only that
        // one goes, although all are back by now.
        Assert.Equal(3, released);

        SimplePoolDebugger.Sample sample = pool.GetStatisticsData();
        Assert.Equal((25, 3, 22, 25, 22), (sample.TotalCreate, sample.TotalDestory, sample.TotalUsed, sample.SpareMax, sample.SpareCurrent));
        // The spares stood at 25, 23 and 22 at the three ticks: 70 / 3 is 23 in whole numbers.
        Assert.Equal((25 + 23 + 22) / 3, sample.SpareAverage);
    }

    [Fact]
    public void Whoever_clears_a_pool_hears_of_a_failed_release_and_the_pool_is_empty()
    {
        SimplePool<Leaking>.CreateInstance = static () => new Leaking();
        SimplePool<Leaking>.ReleaseFunc = static _ => throw new InvalidOperationException("leak");
        SimplePool<Leaking>.sharedInstance.Preload(3);
        // Unlike a failure during a return, this one reaches the caller. The other spares must not
        // stay behind because of it.
        Assert.Throws<InvalidOperationException>(SimplePool<Leaking>.sharedInstance.Clear);
        Assert.Equal(0, SimplePool<Leaking>.sharedInstance.GetStatisticsData().SpareCurrent);
    }

    [Fact]
    public void Each_frame_sweeps_one_pool()
    {
        var visited = new List<string>();
        for (int i = 0; i < 3; i++)
        {
            // The callbacks need a copy for each round, as a for loop has a single variable that
            // would read 3 in all of them.
            int pool = i;
            SimplePoolSweeper.Register($"{pool}", null, frame => visited.Add($"{pool}: {frame}"), frame => visited.Add($"tick {pool}"), null);
        }
        // Pools of other tests may be registered too and use up frames, so the loop waits for
        // three visits and doesn't count on three frames.
        for (int frame = 0; visited.Count < 3; frame++) SimplePoolSweeper.Sweep(frame);
        Assert.Equal(["0", "1", "2"], visited.ConvertAll(visit => visit[..1]));
        visited.Clear();
        // A negative frame picks no single pool: it runs the tick callback of each of the three
        // and leaves their sweep callback alone.
        SimplePoolSweeper.Sweep(-1);
        Assert.Equal(["tick 0", "tick 1", "tick 2"], visited);
    }

    [Fact]
    public void Frames_that_pass_quickly_take_no_spares_away()
    {
        SimplePool<Needed>.CreateInstance = () => new Needed();
        SimplePool<Needed> pool = SimplePool<Needed>.sharedInstance;
        Needed?[] all = new Needed?[40];
        for (int frame = 0; frame < 3600; frame++)
        {
            if (frame % 60 == 0)
            {
                for (int i = 0; i < all.Length; i++) all[i] = pool.Allocate();
                for (int i = 0; i < all.Length; i++) pool.Free(ref all[i]);
            }
            SimplePoolSweeper.Sweep(frame);
        }
        // Each 60th frame needs all 40 at once. A single spare trimmed between two such frames
        // would have to be created anew and raise the total above 40.
        Assert.Equal(all.Length, pool.GetStatisticsData().TotalCreate);
    }

    [Fact]
    public void Text_builders_come_back_empty_and_very_large_ones_are_dropped()
    {
        StringBuilder? kept = new("text", 513), dropped = new("text", 204801), keptToo = kept, droppedToo = dropped;
        // The large builder goes first, so that if it were kept it would lie under the other one
        // and come out at the second Alloc below.
        StringBuilderPool.Free(ref dropped);
        StringBuilderPool.Free(ref kept);

        Assert.Equal((null, null, 0, 0), (kept, dropped, keptToo.Length, droppedToo.Length));
        Assert.Same(keptToo, StringBuilderPool.Alloc(true));
        Assert.NotSame(droppedToo, StringBuilderPool.Alloc(true));
    }
}
