/*
 * Checks the leased collections and the manager above them: Get takes the newest spare from a
 * stack kept per closed generic type, and Dispose empties the collection and pushes it back. Those
 * stacks are static and outlive a test, so the tests mostly use element types of their own or
 * clear the stack first. GlobalBufferManager reaches across the types to list, measure and clear
 * them, and also lends argument arrays and shared boxes.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using System.Threading.Tasks;
using Morvek.Base;

public class LeasedCollectionTests
{
    enum Mark { A }

    [Fact]
    public void Newest_spare_comes_back_first_and_empty()
    {
        GlobalBuffer<DateTime> first = GlobalBuffer<DateTime>.Get(), second = GlobalBuffer<DateTime>.Get();
        second.Add(default);
        first.Dispose();
        second.Dispose();
        // The repeated Dispose must not push the buffer a second time, or the third Get below
        // would return it while it is still held.
        second.Dispose();

        Assert.Same(second, GlobalBuffer<DateTime>.Get());
        Assert.Empty(second);
        Assert.Same(first, GlobalBuffer<DateTime>.Get());
        Assert.NotSame(second, GlobalBuffer<DateTime>.Get());
    }

    [Theory]
    [InlineData(5000, 5000, 1024)]
    [InlineData(1537, 1537, 1024)]
    [InlineData(1536, 1536, 1536)]
    public void Only_the_oldest_spare_may_stay_large(int capacity, int alone, int behindAnother)
    {
        // The first buffer must land on an empty stack to count as the oldest, and the previous
        // row has left two spares behind.
        GlobalBuffer<Mark>.ClearAll();
        GlobalBuffer<Mark> first = GlobalBuffer<Mark>.Get(), second = GlobalBuffer<Mark>.Get();
        first.Capacity = second.Capacity = capacity;
        first.Dispose();
        second.Dispose();

        Assert.Equal((alone, behindAnother), (first.Capacity, second.Capacity));
        // For the first row this is (5000 + 1024) * 4 = 24096 bytes, as the enum is stored as an
        // int.
        Assert.Equal((alone + behindAnother) * sizeof(Mark), GlobalBuffer<Mark>.GetTotalMemoryUsed());
    }

    [Fact]
    public void Stack_of_spares_is_bounded()
    {
        // Taking 17 also drains whatever an earlier user has left, since 16 is the most the stack
        // keeps. The last one returned, at index 16, is therefore the one turned away.
        GlobalHashSet<Mark>[] leases = [.. Enumerable.Range(0, 17).Select(_ => GlobalHashSet<Mark>.Get())];
        foreach (GlobalHashSet<Mark> lease in leases) lease.Dispose();

        for (int i = 15; i >= 0; i--) Assert.Same(leases[i], GlobalHashSet<Mark>.Get());
        Assert.NotSame(leases[16], GlobalHashSet<Mark>.Get());
    }

    [Fact]
    public async Task Leases_returned_on_other_threads_never_have_two_holders()
    {
        await Task.WhenAll(Enumerable.Range(0, 8).Select(holder => Task.Run(async () =>
        {
            for (int i = 0; i < 2000; i++)
            {
                GlobalBuffer<long> buffer = GlobalBuffer<long>.Get();
                GlobalDictionary<int, long> map = GlobalDictionary<int, long>.Get();
                Assert.Empty(buffer);
                Assert.Empty(map);
                buffer.Add(holder);
                map.Add(holder, i);
                // The rest of the round may resume on another thread, so a lease can be returned
                // on a thread that did not take it. A collection with two holders would show a
                // second number here or fail on a duplicate key.
                await Task.Yield();
                Assert.Equal([holder], buffer);
                Assert.Equal([holder], map.Keys);
                buffer.Dispose();
                map.Dispose();
            }
        })));
    }

    [Fact]
    public void Manager_knows_every_type_in_use()
    {
        GlobalDictionary<string, Version>.Get().Dispose();
        GlobalBuffer<Version> lease = GlobalBuffer<Version>.Get();
        lease.Capacity = 100;
        lease.Dispose();
        var types = new List<Type>();

        Assert.Equal(types.Count, GlobalBufferManager.GetAllTypes(null));
        // The order of the arguments matters: the call fills the list first, and only then is its
        // count read. Above, the list is still empty, so null has to give 0.
        Assert.Equal(GlobalBufferManager.GetAllTypes(types), types.Count);
        // One entry comes from the dictionary, listed under its value type, and one from the
        // buffer.
        Assert.Equal(2, types.Count(type => type == typeof(Version)));
        Assert.True(GlobalBufferManager.GetTotalMemoryUsed() >= 100 * IntPtr.Size);
        GlobalBufferManager.Clear();
        Assert.Equal(0, GlobalBufferManager.GetTotalMemoryUsed());
        Assert.NotSame(lease, GlobalBuffer<Version>.Get());
    }

    [Fact]
    public void Argument_arrays_are_leased_once_per_length()
    {
        GlobalBufferManager.TempArray outer = GlobalBufferManager.MakeTempArray("a", "b", out object?[] pooled);
        GlobalBufferManager.TempArray inner = GlobalBufferManager.MakeTempArray(new object[] { 1 }, 2);
        Assert.Equal(["a", "b"], pooled);
        // The array counts as the first argument and is not spread over the slots. The outer lease
        // still holds its own array of length 2, which must stay untouched.
        Assert.IsType<object[]>(inner[0]);
        inner.Dispose();
        outer.Dispose();
        // A write through an ended lease must go nowhere, or "late" would turn up in the array
        // that the next holder gets.
        outer.Set(0, "late");

        using GlobalBufferManager.TempArray again = new(2);
        Assert.Same(pooled, again.ToArray());
        Assert.Equal([null, null], pooled);
        Assert.Equal((0, null), (outer.Length, outer.ToArray()));
        Assert.Equal(40, new GlobalBufferManager.TempArray(40).Length);
        Assert.Throws<ArgumentOutOfRangeException>(() => new GlobalBufferManager.TempArray(-1));
    }

    [Fact]
    public void Common_values_have_one_box_each()
    {
        Assert.Same(GlobalBufferManager.GetBoxedInt(1), GlobalBufferManager.GetBoxedInt(1));
        // Only some values have a shared box; 2 gets a new one at each call, so callers can't rely
        // on identity.
        Assert.NotSame(GlobalBufferManager.GetBoxedInt(2), GlobalBufferManager.GetBoxedInt(2));
        Assert.Equal(2, GlobalBufferManager.GetBoxedInt(2));
        Assert.Same(GlobalBufferManager.GetBoxedSingle(0f), GlobalBufferManager.GetBoxedSingle(-0f));
        // NaN equals nothing under the == operator, so a lookup by comparison has to fall through
        // to a box with the right value.
        Assert.Equal(float.NaN, GlobalBufferManager.GetBoxedSingle(float.NaN));
        Assert.Equal(Engine.Vector3.zero, GlobalBufferManager.GetBoxedVector3(new(0.000001f, 0, 0)));
        Assert.Equal(new Engine.Color(1, 1, 1, 0), GlobalBufferManager.GetBoxedColor(new(1, 1, 1, 0)));
        Assert.Same(GlobalBufferManager.GetBoxedLayerMask(-1), GlobalBufferManager.GetBoxedLayerMask(-1));
        Assert.Equal(new ID32(-1), GlobalBufferManager.GetBoxedID32(-1));
    }
}
